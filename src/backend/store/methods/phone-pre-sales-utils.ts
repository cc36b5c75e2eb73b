/*
 * Carries phone orders from being taken to being fetched, handed over, cancelled or refunded.
 * Taking and fetching both turn their argument list into a 'phone' goods document, while the other
 * changes start from the number of an order or sale.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { PhonePreSalesUtils } from '@/backend/contract/phone-pre-sales-utils';
import { type Answering, Reply } from '../answer';
import { goodsDocument } from '../records/goods/goods-settlement';
import { answerOnce, orderOf, saveOrder } from '../records/orders/outside-orders';
import {
  cancelOrder,
  fetchOrder,
  handOverPaid,
  phoneOrder,
  phoneOrders,
  refundPhoneOrder,
  takeOrder,
} from '../records/orders/phone-orders';
import type { Shop } from '../records/shop/shop';

export const phonePreSalesUtils = (shop: Shop): Answering<PhonePreSalesUtils> => {
  const { db } = shop;
  return {
    submitPhonePreSales: (...order) => takeOrder(shop, goodsDocument('phone', order)),
    phoneSalesPickUp: (...pickUp) => fetchOrder(shop, goodsDocument('phone', pickUp)),
    queryPhoneGoodsSalesInfo: (text, shopId, status, begin, end, _from, atMost) => ({
      goodssales: phoneOrders(db, shopId, { text, status, begin, end, atMost }),
    }),
    queryGoodsSalesDetailByPhoneSalesNO: (orderNo) => phoneOrder(db, orderNo),
    cancelPhoneSales: (orderNo) => {
      cancelOrder(db, orderNo);
      return new Reply(true, { success: true });
    },
    pickUpGoods: (_shopId, saleNo) => {
      // Needs just the sale's number and builds no document, unlike phoneSalesPickUp.
      handOverPaid(db, saleNo);
      return true;
    },
    // The request id is used twice, as the key for answerOnce and for the refund itself.
    refundO2oSales: (requestId, order, lines) =>
      answerOnce(db, requestId, () =>
        refundPhoneOrder(shop, requestId, fromJson(order).salesNo, fromJson(lines)),
      ),
    refuseO2oRefund: (order) => {
      const { salesNo } = fromJson(order);
      const known = orderOf(db, 'phone', 'salesNo', salesNo);
      // The stored order is copied with one field of its info changed. Both spreads are needed:
      // without the inner one, the rest of info would be lost on saving.
      saveOrder(db, { ...known, info: { ...known.info, refundStatus: '2' } });
      return true;
    },
  };
};
