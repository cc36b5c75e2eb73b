import type { JsonBack } from './json-text';
import type { RebateOfReturn, RefundType, ReturnHeader, ReturnLine } from './returns';

export interface GoodsBaseRefundCash {
  /**
   * The rebate that the sale earned. Beside the data `info` says "0" when it is covered, "1" to go on without a
   * question, "2" with a text for data when the customer must recharge first; any other text is a question.
   */
  refundCash(
    header: JsonBack<Partial<ReturnHeader>>,
    lines: JsonBack<ReturnLine[]>,
    refundType: RefundType,
  ): RebateOfReturn | string | null;
}
