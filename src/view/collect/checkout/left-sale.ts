/** A saved sale that nobody has paid here: where it is found from now on, and what the cashier reads of it. */
import { hasRecords, recordsName } from '@/services/payments/document-kinds';
import { owedWay } from '@/view/pay/online/charge';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { openRecords } from '@/view/records/leads-to';
import { findLeftDocuments, keepInMind } from '@/view/unbooked/left-documents';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import { serveNextCustomer } from '../sale-endings';
import type { Sale } from '../sale-state';
import { kindOf, saleCharge } from '../saving/pay-sale-online';
import { paymentState, type SaleStage } from '../saving/sale-stage';

export const numberOf = ({ document }: SaleStage): string => document.saved?.salesNo ?? '';

/** The store has the sale, and a customer's phone was to pay for it. */
export const owesOnline = ({ document, sale }: SaleStage): boolean =>
  document.saved !== null && owedWay(document, saleCharge(sale)) !== undefined;

/** Of any document without records the cashier has to keep the number. */
export function leftWhere(sale: Sale, inRecords: (name: string) => string): string {
  const kind = kindOf(sale);
  return hasRecords(kind) ? inRecords(recordsName(kind)) : '请记下单号，以便核对';
}

/** It stays named until somebody has seen to it. */
export function nameLeftSale(stage: SaleStage): void {
  const { document, sale } = stage;
  const kind = kindOf(sale);
  if (kind === 'sale') findLeftDocuments();
  else if (document.saved) {
    const told = `${paymentState(stage)}，${leftWhere(sale, () => '请继续收款或取消')}`;
    const { total: money, date } = document.payment;
    keepInMind({ kind, no: numberOf(stage), date, money, told });
  }
}

/** The saved sale is paid or cancelled among the records of its kind, and no longer here. */
function redirectRepeatPay(sale: Sale): void {
  const { stage } = sale;
  const kind = kindOf(sale);
  closePayDialog();
  serveNextCustomer(sale, 'records');
  if (stage) nameLeftSale(stage);
  if (hasRecords(kind)) openRecords(kind, stage ? numberOf(stage) : '');
  findUnbookedPayments();
}

export function wayOutOf(sale: Sale): { name: string; leave(): void } {
  const kind = kindOf(sale);
  const name = hasRecords(kind) ? `转${recordsName(kind)}处理` : '留待处理';
  return { name, leave: () => redirectRepeatPay(sale) };
}
