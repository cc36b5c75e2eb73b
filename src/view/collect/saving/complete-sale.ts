/**
 * A paid sale ends here. The store has it, so nothing may report it as failed any more: records, slips and
 * messages each fail for themselves, and the screen is always made ready for the next customer.
 */
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { warn } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { printerPos } from '@/printing/print-entry';
import { fileProofs } from '@/view/pay/account-proofs';
import { afterReceipt } from '@/view/slips/further-slips';
import { keepReceipt } from '@/view/slips/kept-receipt';
import type { Slip } from '@/view/slips/slip';
import { settleOrders } from '@/view/stored-sales/scan-to-buy-orders';
import { findLeftDocuments, leftDocuments } from '@/view/unbooked/left-documents';
import { forgetHeldSale } from '../held-sales/held-sale';
import { serveNextCustomer } from '../sale-endings';
import type { Sale } from '../sale-state';
import { soldOrders } from '../scan-to-buy/orders-in-cart';
import { lastOrder, stillOwed } from './last-order';
import { furtherSlips, saleSlips } from './sale-slips';
import type { SaleStage } from './sale-stage';
import { businessType } from './settlement-kind';

export function completeSale(sale: Sale, stage: SaleStage): void {
  const { salesNo } = stage.document.saved!;
  const { tmpSalesId, unansweredHold } = stage.sale;
  console.log(`支付成功: salesId=${salesNo}`);
  const slips = attempt('小票', () => saleSlips(stage));
  attempt('授权记录', () => addSalesGrantPermissionsRecord(businessType(stage.sale), salesNo, sale.grants));
  attempt('认证记录', () => fileProofs(stage.document, businessType(stage.sale)));
  attempt('扫码购', () => settleOrders(salesNo, soldOrders(stage.sale)));
  announceCoupons(stage);

  serveNextCustomer(sale, 'paid', lastOrder(stage));
  app.canSales = true;

  print(slips?.toPrint);
  afterReceipt(() => print(furtherSlips(stage)));
  if (slips) attempt('小票', () => keepReceipt(slips.receipt));
  attempt('顾客屏', () => runIfOffered('saveCurrentData', !stillOwed(stage)));
  if (tmpSalesId) attempt('挂单', () => forgetHeldSale(tmpSalesId));
  else if (unansweredHold) warn('这单曾经挂单，没有收到结果，现在已经收款。如果取单列表中还有这单，请删除。');
  attempt('挂单', () => runIfOffered('selectHideOrderNum'));
  // The same goods may stand in a sale that was left open, where nobody may collect for them any more.
  if (leftDocuments.length > 0) findLeftDocuments();
}

function print(slips: Slip[] = []): void {
  for (const { data, tplType } of slips) attempt('打印', () => printerPos(data, tplType));
}

/** A sale of gift cards neither uses coupons nor gives any. */
function announceCoupons({ document: { payment, saved }, sale, request: { type } }: SaleStage): void {
  if (type === 'card') return;
  const [kind, sold] = type === 'service' ? ['service', sale.salesServiceList] : ['sales', payment.lines];
  dealMemberTicketSms(payment.member?.id ?? '', kind, saved!.isSendTicket, saved!.salesNo, sold);
}
