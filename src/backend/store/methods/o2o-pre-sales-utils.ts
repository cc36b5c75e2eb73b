import { fromJson } from '@/backend/contract/json-text';
import type { O2OpreSalesUtils } from '@/backend/contract/o2o-pre-sales-utils';
import { type Answering, Refusal } from '../answer';
import { unprepare } from '../records/deposits/deposit-orders';
import { onlineOrder } from '../records/goods/online-orders';
import type { Shop } from '../records/shop/shop';

export const o2oPreSalesUtils = ({ db }: Shop): Answering<O2OpreSalesUtils> => ({
  queryGoodsSalesDetailByExSalesNO: (pickUpNo, shopId) => {
    const order = onlineOrder(db, pickUpNo, shopId);
    if (!order) throw new Refusal('本门店没有该取货据号的订单');
    return order;
  },
  refundO2oSales: (order) => {
    unprepare(db, fromJson(order).salesNo);
    return true;
  },
});
