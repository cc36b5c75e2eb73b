/** Scan-to-pay through the payment provider. Amounts are in fen. */
import type { JsonText } from './json-text';

export interface ScanPayRequest {
  payWay: string;
  /** The document that is paid. */
  reqsn: string;
  payId: string;
  /** The code on the customer's phone. */
  authcode: string;
  trxamt: number;
  body: string;
  remark: string;
  shopId: string;
  shopNo: string;
  operateUserId: string;
  /** "true" or "false"; missing for what is saved only once it is paid. */
  repeatPay?: string;
  payGoodsInfo: unknown;
  remarks: string;
}

export interface PayQuery {
  payWay: string;
  reqsn: string;
  payId: string;
  trxamt?: number;
  /** Empty when the till never got the trade's number. */
  oldtrxid: string;
  salesDate: string;
}

export interface PayRefund extends PayQuery {
  trxamt: number;
  oldchnltrxid?: string;
  originalRequestSn?: string;
  originalSalesId?: string;
  isAllRefundGoods?: unknown;
  salesRefundOrderNo: string;
}

export interface ProviderAnswer {
  /** "0000" when the money was taken (or given back). */
  trxstatus?: string;
  reqsn?: string;
  trxid?: string;
  chnltrxid?: string;
  ordertrxid?: string;
  /** The provider's number of a refund. */
  payOrderCode?: string;
  /** JSON text of the provider's promotions. */
  promotionDetail?: JsonText<{ promotion_id: string; scope: string; amount: number }[]>;
  settlementAmount?: number;
  /** What a refund gave back. */
  actualAmount?: number;
  errmsg?: string;
  /** "0", "2" and "3" mark a payment that may still complete. */
  payStatus?: string;
}

export interface PayMent {
  scanpay(request: JsonText<ScanPayRequest>): ProviderAnswer;
  /** Asks whether a payment of a saved sale went through after all. */
  queryManyScanpay(request: JsonText<PayQuery>): ProviderAnswer;
  query(request: JsonText<PayQuery>): ProviderAnswer;
  refund(request: JsonText<PayRefund>): ProviderAnswer;
  /** Asks until it is known what became of a refund. */
  queryManyRefund(request: JsonText<PayQuery>): ProviderAnswer;
  queryRefund(request: JsonText<PayQuery>): ProviderAnswer;
}
