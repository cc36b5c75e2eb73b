/** A sale whose payment was found later ends as it would have at the cashier screen: with its slips and notices. */
import { MEMBERS } from '@/backend/contract/classes';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { answerLater } from '@/core/calls/backend';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { fetchedBefore } from './fetched-before';
import { printDelivery } from './further-slips';
import { printStoredSale } from './print-stored-sale';
import { memberNo } from './slip';
import { storedReceipt } from './stored-receipt';

/** `print`: the receipt of an exchange, on which the shop chooses how the member's mobile is masked. */
export async function finishFoundSale(sale: StoredSaleDetail, print?: () => void): Promise<void> {
  const { memberId, salesNo, salesDate, isSendHomeFlag, sendHomeFlag } = sale.goodssales;
  const found = memberId ? await answerLater([MEMBERS, 'queryMsMemberByMemberId', memberId]) : null;
  const member = (found?.end === 'done' && found.data) || null;
  const hidden = print ? undefined : hiddenMilldeMobile;
  if (print) print();
  else
    printStoredSale({ ...sale, msMember: member ?? {}, hidden }, false, (stored) => {
      const { tplType, data } = storedReceipt(stored);
      return { tplType, data: { ...data, remark: fetchedBefore(sale.preSalesOrder) } };
    });
  if (isSendHomeFlag === 'Y' || sendHomeFlag)
    printDelivery({ salesNo, date: salesDate, member }, memberNo(member ?? {}, hidden));
  dealMemberTicketSms(memberId, 'sales', 'Y', salesNo, sale.goodssalesDetail);
}
