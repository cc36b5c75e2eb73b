/** The return within an exchange, as the store is told of it: a document of its own beside the new sale. */
import type { RefundType, ReturnHeader, ReturnLine } from '@/backend/contract/returns';
import type { SalesInfo } from '@/backend/contract/settlement';
import type { Money } from '@/services/money';
import { returnedMoney } from '@/view/exchange/both-halves';
import type { HandedBack } from '@/view/exchange/handed-back';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { lineWorth } from '@/view/refund/refund-request';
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
    oriExchangeGoodsSalesDetailList: sentLines(handedBack),
    exchangePayMoney: handedBack.credit,
    exchangeDepositType: sale.handOver.isDeposit ? '1' : someStay,
    currentRefundPointAmount: handedBack.takenBack.points,
  };
}

const sentLines = ({ refund }: HandedBack): ReturnLine[] =>
  refund.lines.map((line) => ({ ...line, totalPrice: -lineWorth(line) }));

const sum = (amounts: Money[]): Money => Math.round(amounts.reduce((total, amount) => total + amount, 0));

function returnHeader({ refund, takenBack }: HandedBack, payment: ReadyPayment): ReturnHeader {
  const { sale, lines, guide, codes } = refund;
  const duePay = -Math.abs(sum(lines.map(lineWorth)));
  const saved = lines.map(
    ({ salesPrice, dealPrice, salesReturnNo }) => (salesPrice - dealPrice) * salesReturnNo,
  );
  return {
    ...sale,
    guideId: guide?.id ?? null,
    duePay,
    ...returnedMoney({ duePay, useGiftCouponsMoney: sale?.useGiftCouponsMoney }, payment),
    discount: -Math.abs(sum(saved)),
    promotionAcctBookList: takenBack.promotionAcctBookList,
    goodsSalesDetailSecurityList: codes,
  };
}

/** It goes by the lines, however the exchange was begun: some units may have come back before. */
export const refundTypeOf = ({ refund }: HandedBack): RefundType =>
  refund.lines.some(
    ({ dealPrice, salesReturnNo, salesNumber }) => dealPrice >= 0 && salesReturnNo !== salesNumber,
  )
    ? 'PART'
    : 'FULL';
