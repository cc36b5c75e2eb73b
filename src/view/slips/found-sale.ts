/** A sale whose payment was found later ends as it would have at the cashier screen: with its slips and notices. */
import { MEMBERS } from '@/backend/contract/classes';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { answerLater } from '@/core/calls/backend';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { printDelivery } from './further-slips';
import { printStoredSale } from './print-stored-sale';

/** `print`: the receipt of a sale that has one of its own. */
export async function finishFoundSale(sale: StoredSaleDetail, print?: () => void): Promise<void> {
  const { memberId, salesNo, salesDate, isSendHomeFlag } = sale.goodssales;
  const found = memberId ? await answerLater([MEMBERS, 'queryMsMemberByMemberId', memberId]) : null;
  const member = (found?.end === 'done' && found.data) || null;
  if (print) print();
  else printStoredSale({ ...sale, msMember: member ?? {} }, false);
  if (isSendHomeFlag === 'Y') printDelivery({ salesNo, date: salesDate, member });
  dealMemberTicketSms(memberId, 'sales', 'Y', salesNo, sale.goodssalesDetail);
}
