/** The return within an exchange, as the store is told of it: a document of its own beside the new sale. */
import type { RefundType, ReturnHeader } from '@/backend/contract/returns';
import type { SalesInfo } from '@/backend/contract/settlement';
import { withSet } from '@/core/calls/as-it-came';
import { returnedMoney } from '@/view/exchange/both-halves';
import type { HandedBack } from '@/view/exchange/handed-back';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { discountBack, linesWorth, sentLines } from '@/view/refund/refund-request';
import { isPartDeposit, type Sale } from '../sale-state';

type ExchangeInfo = Pick<
  SalesInfo,
  | 'oriExchangeGoodsSales'
  | 'oriExchangeGoodsSalesDetailList'
  | 'exchangePayMoney'
  | 'exchangeDepositType'
  | 'currentRefundPointAmount'
>;

/** What the header of the new sale says of the goods that came back for it. */
export function exchangeInfo(sale: Sale, handedBack: HandedBack, payment: ReadyPayment): ExchangeInfo {
  const someStay = isPartDeposit(sale) ? '2' : '0';
  return {
    oriExchangeGoodsSales: returnHeader(handedBack, payment),
    oriExchangeGoodsSalesDetailList: sentLines(handedBack.refund.lines),
    exchangePayMoney: handedBack.credit,
    exchangeDepositType: sale.handOver.isDeposit ? '1' : someStay,
    currentRefundPointAmount: handedBack.takenBack.points,
  };
}

function returnHeader({ refund, takenBack }: HandedBack, payment: ReadyPayment): ReturnHeader {
  const { sale, lines, guide, codes } = refund;
  const duePay = -Math.abs(linesWorth(lines));
  return withSet(sale ?? {}, {
    guideId: guide?.id ?? null,
    duePay,
    ...returnedMoney({ duePay, useGiftCouponsMoney: sale?.useGiftCouponsMoney }, payment),
    discount: discountBack(lines),
    promotionAcctBookList: takenBack.promotionAcctBookList,
    goodsSalesDetailSecurityList: codes,
  });
}

/** Whole or part goes by the lines, however the exchange was begun: some units may have come back before. */
export const refundTypeOf = ({ refund }: HandedBack): RefundType =>
  refund.lines.some(
    ({ dealPrice, salesReturnNo, salesNumber }) => dealPrice >= 0 && salesReturnNo !== salesNumber,
  )
    ? 'PART'
    : 'FULL';
