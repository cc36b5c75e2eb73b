/*
 * Makes a goods document of the kind preSales from the call's arguments, passed on unchanged, and
 * saves it through the shared settlement code.
 */
import type { PreSalesOrderUtils } from '@/backend/contract/pre-sales-order-utils';
import type { Answering } from './answer';
import { goodsDocument } from './goods-settlement';
import { saveDocument } from './settlement';
import type { Shop } from './shop';

export const preSalesOrderUtils = (shop: Shop): Answering<PreSalesOrderUtils> => ({
  settlementPreSales: (...order) => saveDocument(shop, goodsDocument('preSales', order)),
});
