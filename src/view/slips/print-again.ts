/** The slips of a finished sale or return once more, from the store's records. Nothing stored changes. */
import { GOODS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { couponSlip } from './further-slips';
import { printSlips } from './print-slips';
import { printStoredSale } from './print-stored-sale';
import { memberNo } from './slip';
import type { PrintedSale } from './stored-receipt';

/** The member as the document names him. */
export const memberOf = ({
  memberId,
  memberNo: no,
  msName: name,
  msMobile: mobile,
  remainPointAmount,
}: Partial<
  Pick<GoodsSales, 'memberId' | 'memberNo' | 'msName' | 'msMobile' | 'remainPointAmount'>
>): Partial<Member> => ({
  id: memberId,
  no,
  name,
  mobile,
  remainPointAmount,
});

/** The member is the one whom the sale names. */
export function printReceipt(sale: Omit<PrintedSale, 'msMember'>): void {
  tellInPassing('正在打印...');
  printStoredSale(
    { ...sale, msMember: memberOf(sale.goodssales) },
    { delivered: 'sales', depositNeedsNetwork: false },
  );
}

/** One slip for each coupon that the sale gave. */
export function printCoupons(sale: GoodsSales): void {
  const answer = answerTo([GOODS, 'queryTicketBySalesNO', sale.salesNo]);
  const coupons = (answer.end === 'done' && answer.data) || [];
  if (coupons.length === 0) {
    showBox({ text: refusalIn(answer) ?? '券信息不存在', kind: 'warning' });
    return;
  }
  const member = memberNo(memberOf(sale), hiddenMilldeMobile);
  printSlips(coupons.map((coupon) => couponSlip(coupon, member)));
}
