/** A saved sale that nobody has paid here: where it is found from now on, and what the cashier reads of it. */
import { owedWay } from '@/view/pay/online/charge';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { openRecords } from '@/view/records/leads-to';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import type { Cashier } from '../cashier';
import { serveNextCustomer } from '../sale-endings';
import { isPreSale, type Sale, sellsGoods } from '../sale-state';
import { saleCharge } from '../saving/pay-sale-online';
import { paymentState, type SaleStage } from '../saving/sale-stage';

/** The sales records have it; the other kinds have lists of their own. */
export const isInRecords = (sale: Sale): boolean => sellsGoods(sale) && !isPreSale(sale);

export const numberOf = ({ document }: SaleStage): string => document.saved?.salesNo ?? '';

/** The store has the sale, and a customer's phone was to pay for it. */
export const owesOnline = ({ document, sale }: SaleStage): boolean =>
  document.saved !== null && owedWay(document, saleCharge(sale)) !== undefined;

/** Of any document that the sales records don't have the cashier has to keep the number. */
export const leftWhere = (sale: Sale, inRecords: string): string =>
  isInRecords(sale) ? inRecords : '请记下单号，以便核对';

export function leftText(stage: SaleStage): string {
  const kind = isInRecords(stage.sale) ? '销售单' : saleCharge(stage.sale).purpose;
  const left = leftWhere(stage.sale, '已留在销售记录中');
  return `${kind}${numberOf(stage)}${paymentState(stage)}，${left}`;
}

/** The saved sale is paid or cancelled among the records of its kind, and no longer here. */
export function redirectRepeatPay({ sale, screen }: Cashier): void {
  const { stage } = sale;
  const leadsThere = isInRecords(sale);
  const notice = stage ? leftText(stage) : '';
  closePayDialog();
  serveNextCustomer(sale, 'records');
  screen.notice = notice;
  if (leadsThere) openRecords('/pay/sale-data', 'orderSalesId', stage ? numberOf(stage) : '');
  findUnbookedPayments();
}
