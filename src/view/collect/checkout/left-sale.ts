/** A saved sale that nobody has paid here: where it is found from now on, and what the cashier reads of it. */
import { documentKinds, hasRecords, recordsName } from '@/services/payments/document-kinds';
import { owedWay } from '@/view/pay/online/charge';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { openRecords } from '@/view/records/leads-to';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import type { Cashier } from '../cashier';
import { serveNextCustomer } from '../sale-endings';
import type { Sale } from '../sale-state';
import { kindOf, saleCharge } from '../saving/pay-sale-online';
import { paymentState, type SaleStage } from '../saving/sale-stage';

/** Some kinds have no records yet. */
export const isInRecords = (sale: Sale): boolean => hasRecords(kindOf(sale));

export const numberOf = ({ document }: SaleStage): string => document.saved?.salesNo ?? '';

/** The store has the sale, and a customer's phone was to pay for it. */
export const owesOnline = ({ document, sale }: SaleStage): boolean =>
  document.saved !== null && owedWay(document, saleCharge(sale)) !== undefined;

/** Of any document without records the cashier has to keep the number. */
export const leftWhere = (sale: Sale, inRecords: (name: string) => string): string =>
  isInRecords(sale) ? inRecords(recordsName(kindOf(sale))) : '请记下单号，以便核对';

export function leftText(stage: SaleStage): string {
  const { name } = documentKinds[kindOf(stage.sale)];
  const left = leftWhere(stage.sale, (records) => `已留在${records}中`);
  return `${name}${numberOf(stage)}${paymentState(stage)}，${left}`;
}

/** The saved sale is paid or cancelled among the records of its kind, and no longer here. */
export function redirectRepeatPay({ sale, screen }: Cashier): void {
  const { stage } = sale;
  const kind = kindOf(sale);
  const notice = stage ? leftText(stage) : '';
  closePayDialog();
  serveNextCustomer(sale, 'records');
  screen.notice = notice;
  if (hasRecords(kind)) openRecords(kind, stage ? numberOf(stage) : '');
  findUnbookedPayments();
}
