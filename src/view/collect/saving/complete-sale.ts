/**
 * A paid sale ends here. The store has it, so nothing may report it as failed any more: records, slips and
 * messages each fail for themselves, and the screen is always made ready for the next customer.
 */
import { app } from '@/core/application';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { runIfOffered } from '@/core/screen/operations';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { printerPos } from '@/printing/print-entry';
import { fileProofs } from '@/view/pay/account-proofs';
import { keepReceipt } from '../reprint/kept-receipt';
import { serveNextCustomer } from '../sale-endings';
import type { Sale } from '../sale-state';
import { lastOrder } from './last-order';
import { saleSlips } from './sale-slips';
import type { SaleStage } from './sale-stage';
import { businessType } from './settlement-kind';

export function completeSale(sale: Sale, stage: SaleStage): void {
  const { salesNo } = stage.document.saved!;
  const { tmpSalesId } = stage.sale;
  console.log(`支付成功: salesId=${salesNo}`);
  const slips = attempt('小票', () => saleSlips(stage));
  attempt('授权记录', () => addSalesGrantPermissionsRecord(businessType(stage.sale), salesNo));
  attempt('认证记录', () => fileProofs(stage.document, businessType(stage.sale)));
  announceCoupons(stage);

  serveNextCustomer(sale, 'paid', lastOrder(stage));
  app.canSales = true;

  for (const { data, tplType } of slips?.toPrint ?? []) attempt('打印', () => printerPos(data, tplType));
  if (slips) attempt('小票', () => keepReceipt(slips.receipt));
  attempt('顾客屏', () => runIfOffered('saveCurrentData', true));
  // The promotions of a held sale are kept under its id.
  if (tmpSalesId) attempt('挂单', () => localStorageH2.removeItem(tmpSalesId));
  attempt('挂单', () => runIfOffered('selectHideOrderNum'));
}

/** A sale of gift cards neither uses coupons nor gives any. */
function announceCoupons({ document: { payment, saved }, sale, request: { type } }: SaleStage): void {
  if (type === 'card') return;
  const [kind, sold] = type === 'service' ? ['service', sale.salesServiceList] : ['sales', payment.lines];
  dealMemberTicketSms(payment.member?.id ?? '', kind, saved!.isSendTicket, saved!.salesNo, sold);
}

function attempt<T>(what: string, step: () => T): T | undefined {
  try {
    return step();
  } catch (failure) {
    console.error(`销售单完成后的步骤失败：${what}`, failure);
    return undefined;
  }
}
