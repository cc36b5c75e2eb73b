import type { DeductionGoodsLine } from './deduction-ticket-service';
import type { DepositGoodsRow, DepositOrderLine, LineForDeposit } from './deposit';
import type { ExchangedLine } from './goods-exchange-utils';
import type { SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { JsonBack, JsonText } from './json-text';
import type { RefundType, ReturnLine } from './returns';

/** What the back office makes of a serial or anti-counterfeit code. */
export interface CheckedCode {
  verifyMode?: string;
  newSeriesNumber?: string;
  newSecurityCode?: string;
}

type Codes = JsonText<{ goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]> }>;

/** Goods that are sold now, handed out for a voucher or given for others, or that were left in the shop and are fetched. */
type CodesThatLeave =
  | [
      codes: Codes,
      sold: JsonText<
        | SalesGoodsLine[]
        | DeductionGoodsLine[]
        | Pick<SalesGoodsLine, 'goodsId' | 'goodsName' | 'securityCodeFlag'>[]
      >,
      nothing: '',
    ]
  | [codes: Codes, nothing: '', fetched: JsonBack<(DepositOrderLine | DepositGoodsRow)[]>];

export interface GoodsSalesDetailExtendUtils {
  checkValidBottomCode(goodsId: string, code: string, checkType: string): CheckedCode;
  /** "WEAK" leaves it to the cashier; an error refuses. */
  checkSalesRepeatBottomCode(...codes: CodesThatLeave): true | 'WEAK';
  checkSalesValidBottomCode(...codes: CodesThatLeave): true | 'WEAK';
  /** Whether the codes of a stored sale are still its own. */
  checkReSalesRepeatBottomCode(saleId: string): boolean;
  /** The same of pieces that come back to stay in the shop. */
  checkDepositSalesBottomCode(
    codes: JsonText<{
      salesNo: string;
      businessType: 'DEPOSIT';
      goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]>;
    }>,
    lines: JsonBack<LineForDeposit[]>,
  ): true | 'WEAK';
  /** The same of pieces that come back for other goods. */
  checkExchangeRefundSalesBottomCode(
    codes: JsonText<{
      salesNo: string;
      businessType: 'EXCHANGE';
      goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]>;
    }>,
    lines: JsonBack<ExchangedLine[]>,
  ): true | 'WEAK';
  /** The same of pieces that come back for money; `salesNo` is missing when there is no sale. */
  checkRefundSalesBottomCode(
    codes: JsonText<{
      salesNo?: string;
      goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]>;
    }>,
    lines: JsonBack<ReturnLine[]>,
    refundType: RefundType,
  ): true | 'WEAK';
}
