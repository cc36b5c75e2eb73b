/** The slips of a finished sale or return once more, from the store's records. Nothing stored changes. */
import type { GoodsSales } from '@/backend/contract/sales-record';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { couponSlip } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';
import { printStoredSale } from '@/view/slips/print-stored-sale';
import { memberNo } from '@/view/slips/slip';
import { headerOf, linesOf, type StoredDocument } from './stored-documents';

/**
 * Without a memberId the result is an empty object, even if the sale carries a name or mobile
 * number.
 */
const memberOf = ({
  memberId,
  memberNo: no,
  msName: name,
  msMobile: mobile,
  remainPointAmount,
}: GoodsSales) => (memberId ? { id: memberId, no, name, mobile, remainPointAmount } : {});

export function printReceipt(document: StoredDocument): void {
  const goodssales = headerOf(document);
  // A document without a sale part, such as a return, leaves both values undefined instead of
  // throwing.
  const { ticketTotalNumber, giftCouponsCount } = document.sale ?? {};
  tellInPassing('正在打印...');
  printStoredSale(
    {
      goodssales,
      goodssalesDetail: linesOf(document),
      msMember: memberOf(goodssales),
      ticketTotalNumber,
      giftCouponsCount,
    },
    { delivered: 'sales', depositNeedsNetwork: false },
  );
}

/** One slip for each coupon that the sale gave. */
export function printCoupons(document: StoredDocument): void {
  const { salesNo, msMobile: mobile, memberNo: no } = headerOf(document);
  const answer = answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'queryTicketBySalesNO', salesNo]);
  // A failed request gives false and an answer without data gives nothing; both become an empty
  // list, so the one length test below covers them.
  const coupons = (answer.end === 'done' && answer.data) || [];
  if (coupons.length === 0) {
    // The reason found in the answer goes first; the fixed text is for an answer that holds no
    // refusal but also no coupons.
    showBox({ text: refusalIn(answer) ?? '券信息不存在', kind: 'warning' });
    return;
  }
  // The mobile number decides: without it the dashes are printed even when a member number exists.
  // Three coupons make three slips with this same text, sent in one print call.
  const member = mobile ? memberNo({ mobile, no }) : '----';
  printSlips(coupons.map((coupon) => couponSlip(coupon, member)));
}
