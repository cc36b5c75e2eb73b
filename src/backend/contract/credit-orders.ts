/** What members have taken on credit and pay later: their books of credit, the orders in them, and repayments. */
import type { Member } from './member';
import type { GoodsSalesDetail } from './stored-sales';

export interface CreditAcct {
  /** A book without an id can't be repaid. */
  id?: string | null;
  name: string;
  acctType?: string;
  acctConfigId?: string | number | null;
  creditLimit?: number;
  usedCredit?: number;
  availableCredit?: number;
}

/** A sale on credit of which something is still owed. */
export interface CreditAcctOrder {
  id: string;
  salesId: string;
  orderType: string;
  remainderMoney: number;
}

/** Goods or services that were sold on credit. */
export type CreditOrderLine = Pick<GoodsSalesDetail, 'goodsName' | 'barCode' | 'dealPrice' | 'salesNumber'>;

export interface CreditRepaymentLog {
  operDate: string;
  /** The document with which it was paid. */
  billId: string;
  /** Below 0. */
  money: number;
  remarks?: string | null;
  /** The sale that was repaid. */
  salesId: string;
  guideName?: string | null;
  shopName?: string | null;
}

/** A repayment by phone that the store has opened and nobody has finished. */
export interface CreditRepaymentFail {
  /** The document that has its pay lines. */
  repaymentId: string;
  /** By this the provider knows document and pay line. */
  payId: string;
  payType?: string;
  payWay: string;
  onlinePayId: string;
  oriTrxid?: string | null;
  createDate: string;
  balance: number;
  creditOrderId: string;
  creditOrderBillId: string;
  guideId?: string | null;
  remarks?: string | null;
}

export interface CreditQuestions {
  /** By the member's id, or by his number, mobile or name. */
  getMsMemberHaveCreditAcct(
    memberId: string | null,
    condition: string | null,
  ): { creditAcctList?: CreditAcct[] | null; msMember?: Member | null };
  getMsMemberCreditAcctOrder(bookId: string): { creditAcctOrderList?: CreditAcctOrder[] | null };
  /** What was sold on credit. */
  getMsMemberCreditAcctOrderDetail(
    salesId: string,
    orderType: string,
  ): { creditAcctOrderDetailList?: CreditOrderLine[] | null };
  getCreditRepaymentLogList(bookId: string): { creditRepaymentLogList?: CreditRepaymentLog[] | null };
  getCreditOrderRepaymentFailList(bookId: string): {
    creditOrderRepaymentFailList?: CreditRepaymentFail[] | null;
  };
  /** Gives up a repayment that nobody has paid. */
  cancelMemberCreditRechargeFail(repaymentId: string): unknown;
}
