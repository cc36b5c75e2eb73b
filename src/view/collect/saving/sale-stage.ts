/**
 * A cart that was sent, as it stood then. Request, slips and records read only this, whatever the cashier changes on
 * the screen before the sale is finished.
 */
import { copyOf } from '@/core/calls/kept-records';
import type { SalesOrderRequest } from '@/services/payments/settlement-service';
import type { SentDocument } from '@/view/pay/sent-document';
import type { Sale } from '../sale-state';
import { type ClosingMarks, salesOrderRequest } from './sales-order-request';

export interface SaleStage {
  document: SentDocument;
  sale: Sale;
  request: SalesOrderRequest;
  /** How the cashier has closed the sale. That stays, whatever pays for it in the end. */
  marks: ClosingMarks;
}

export function saleStage(current: Sale, document: SentDocument, marks: ClosingMarks): SaleStage {
  const sale: Sale = copyOf({ ...current, stage: null, lastOrder: null });
  return { document, sale, request: salesOrderRequest(sale, document.payment, marks), marks: { ...marks } };
}

/** What the till knows of a payment that the store doesn't hold. */
export function paymentState({ document: { online } }: SaleStage): string {
  if (online.confirmed) return '已收款但尚未入账';
  return online.uncertain ? '付款结果还不清楚' : '尚未付款';
}
