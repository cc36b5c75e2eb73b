import type { SalesGoodsLine, SecurityCodeRow } from './goods-record';
import type { JsonText } from './json-text';
import type { RefundType, ReturnLine } from './returns';

/** What the back office makes of a serial or anti-counterfeit code. */
export interface CheckedCode {
  verifyMode?: string;
  newSeriesNumber?: string;
  newSecurityCode?: string;
}

type CodesOfCart = [
  codes: JsonText<{ goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]> }>,
  lines: JsonText<SalesGoodsLine[]>,
  nothing: '',
];

export interface GoodsSalesDetailExtendUtils {
  checkValidBottomCode(goodsId: string, code: string, checkType: string): CheckedCode;
  /** "WEAK" leaves it to the cashier; an error refuses. */
  checkSalesRepeatBottomCode(...codes: CodesOfCart): true | 'WEAK';
  checkSalesValidBottomCode(...codes: CodesOfCart): true | 'WEAK';
  /** Whether the codes of a stored sale are still its own. */
  checkReSalesRepeatBottomCode(saleId: string): boolean;
  /** The same of pieces that come back; without a sale they name none. */
  checkRefundSalesBottomCode(
    codes: JsonText<{
      salesNo?: string;
      goodsSalesDetailSecurityList: Record<string, SecurityCodeRow[]>;
    }>,
    lines: JsonText<ReturnLine[]>,
    refundType: RefundType,
  ): true | 'WEAK';
}
