import type { PhonePreSalesUtils } from '@/backend/contract/phone-pre-sales-utils';
import type { Answering } from '../answer';
import { allUnits, goodsDocument } from '../records/goods/goods-settlement';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

export const phonePreSalesUtils = (shop: Shop): Answering<PhonePreSalesUtils> => ({
  submitPhonePreSales: (...order) => saveDocument(shop, goodsDocument('phone', order)),
  phoneSalesPickUp: (...pickUp) => {
    const document = goodsDocument('pick', pickUp);
    return saveDocument(shop, { ...document, goodsOut: allUnits(document.lines) });
  },
});
