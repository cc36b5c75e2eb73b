/** A saved sale that nobody has paid here: where it is found from now on, and what the cashier reads of it. */
import { addSalesGrantPermissionsRecord, delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { recordsName } from '@/services/payments/document-kinds';
import { owedWay } from '@/view/pay/online/charge';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { openRecords } from '@/view/records/leads-to';
import { findLeftDocuments, keepInMind } from '@/view/unbooked/left-documents';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import { serveNextCustomer } from '../sale-endings';
import { type Sale, sellsGoods } from '../sale-state';
import { kindOf, saleCharge } from '../saving/pay-sale-online';
import { paymentState, type SaleStage } from '../saving/sale-stage';
import { businessType } from '../saving/settlement-kind';

export const numberOf = ({ document }: SaleStage): string => document.saved?.salesNo ?? '';

/** The store has the sale, and a customer's phone was to pay for it. */
export const owesOnline = ({ document, sale }: SaleStage): boolean =>
  document.saved !== null && owedWay(document, saleCharge(sale)) !== undefined;

/** The records in which the sale is paid or cancelled, as the cashier reads their name. */
export const recordsOf = (sale: Sale): string => recordsName(kindOf(sale));

/**
 * Nobody goes on with the sale here: the rights that were lent for it are filed with it. Where the store may not have
 * it, rights for services and gift cards are dropped, so that the next customer's sale doesn't get them.
 */
export function fileGrants({ document: { saved }, sale }: SaleStage, grants = sale.grants): void {
  if (saved) addSalesGrantPermissionsRecord(businessType(sale), saved.salesNo, grants);
  else if (!sellsGoods(sale)) delSalesGrantPermissionsRecord(businessType(sale));
}

/** The cashier reads of the sale until somebody has seen to it. */
export function nameLeftSale(stage: SaleStage): void {
  const { document, sale } = stage;
  const kind = kindOf(sale);
  if (kind === 'sale') findLeftDocuments();
  else if (document.saved) {
    const told = `${paymentState(stage)}，请继续收款或取消`;
    const { total: money, date } = document.payment;
    keepInMind({ kind, no: numberOf(stage), date, money, told });
  }
}

/** The goods at hand are sold anew, in a sale of their own. */
export function leaveForAnother(sale: Sale, stage: SaleStage): void {
  // What was sent has used up the held sale that it came from.
  Object.assign(sale, { stage: null, ...(stage.document.saved && { tmpSalesId: '' }) });
  // Rights that were lent for services wait for the services that are sold in the end.
  if (sellsGoods(sale)) fileGrants(stage);
  nameLeftSale(stage);
  findUnbookedPayments();
}

export const wayBackTo = (stage: SaleStage): string =>
  `上一单${numberOf(stage)}仍可继续：把商品恢复原样后再收款。`;

/** The saved sale is paid or cancelled among the records of its kind, and no longer here. */
function redirectRepeatPay(sale: Sale): void {
  const { stage } = sale;
  const kind = kindOf(sale);
  closePayDialog();
  if (stage) fileGrants(stage, sale.grants);
  serveNextCustomer(sale, 'records');
  if (stage) nameLeftSale(stage);
  openRecords(kind, stage ? numberOf(stage) : '');
  findUnbookedPayments();
}

export function wayOutOf(sale: Sale): { name: string; leave(): void } {
  return { name: `转${recordsOf(sale)}处理`, leave: () => redirectRepeatPay(sale) };
}
