/**
 * A paid sale ends here. The store has it, so nothing may report it as failed any more: records, slips and
 * messages each fail for themselves, and the screen is always made ready for the next customer.
 */
import { app } from '@/core/application';
import { localStorageH2 } from '@/core/large-value-store';
import { runIfOffered } from '@/core/operations';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { printerPos } from '@/printing/print-entry';
import { resetSale, type Sale } from '../sale-state';
import { lastOrder } from './last-order';
import { saleSlips } from './sale-slips';
import type { SavedSale } from './sale-stage';
import { businessType } from './settlement-kind';

export function completeSale(sale: Sale, saved: SavedSale): void {
  const { salesNo } = saved.document;
  const { tmpSalesId } = sale;
  const slips = attempt('小票', () => saleSlips(sale, saved)) ?? [];
  attempt('授权记录', () => addSalesGrantPermissionsRecord(businessType(sale), salesNo));

  resetSale(sale, lastOrder(sale, saved));
  app.canSales = true;

  for (const { data, tplType } of slips) attempt('打印', () => printerPos(data, tplType));
  attempt('顾客屏', () => runIfOffered('saveCurrentData', true));
  // The promotions of a held sale are kept under its id.
  if (tmpSalesId) attempt('挂单', () => localStorageH2.removeItem(tmpSalesId));
  attempt('挂单', () => runIfOffered('selectHideOrderNum'));
}

function attempt<T>(what: string, step: () => T): T | undefined {
  try {
    return step();
  } catch (failure) {
    console.error(`销售单完成后的步骤失败：${what}`, failure);
    return undefined;
  }
}
