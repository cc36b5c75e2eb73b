/*
 * Serves three kinds of outside orders: those collected under a request id, sales the customer
 * pays for himself, and orders paid at the door. Both lists first add sales or orders to the
 * database and then read it, so the order of these calls matters.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { OutsideOrders } from '@/backend/contract/outside-orders';
import type { Answering } from '../answer';
import { fetchPastSales } from '../example-shop/past-sales';
import { addDoorOrders, addSelfPaidSales } from '../example-shop/self-paid-sales';
import { doorOrders, paidAtTheDoor, waysAtTheDoor } from '../records/orders/door-orders';
import { collectOrder } from '../records/orders/mall-orders';
import { answerOnce } from '../records/orders/outside-orders';
import { selfPayCodes, settleSelfPayments, withSelfPayment } from '../records/payments/self-payments';
import { rowsOf } from '../records/sales/sales-list';
import { headerOf, REPRINTABLE } from '../records/sales/sales-records';
import type { Shop } from '../records/shop/shop';

/** What the store answers about orders from outside that aren't paid at the till. */
export const outsideOrderAnswers = (shop: Shop): Answering<OutsideOrders> => {
  const { db, tillCode } = shop;
  return {
    sumbitOTO: (requestId, order) =>
      answerOnce(db, requestId, () => {
        // A missing guide is passed on as null, not as undefined.
        const { externalSaleNo, guideId = null } = fromJson(order);
        collectOrder(db, externalSaleNo, guideId);
        return true;
      }),
    querySelfPayOrderList: (
      state,
      thisTill,
      _shopId,
      text,
      member,
      goods,
      begin,
      end,
      _from,
      atMost,
      guideNo,
    ) => {
      fetchPastSales(db);
      // Added only when the question goes beyond this till.
      if (!thisTill) addSelfPaidSales(db);
      // Has to come before the rows are read, so that the status filter works on payments that are
      // already settled.
      settleSelfPayments(db);
      const asked = { text: text ?? '', member, goods, begin, end, finished: true, kinds: REPRINTABLE };
      // Read without a real limit, because the filters below still throw rows out. If atMost were
      // 20 and the first 20 rows had no self payment, a limit here would give an empty list
      // although later rows match.
      const rows = rowsOf(db, {
        ...asked,
        tillCode: thisTill ? tillCode : '',
        atMost: Number.MAX_SAFE_INTEGER,
      });
      // The row's own fields are tested first, so withSelfPayment runs only for rows that are
      // left. The payment status is known after that step, which is why its filter comes last. An
      // empty guide or state lets everything through.
      const goodssales = rows
        .filter(({ selfPaidAt }) => typeof selfPaidAt === 'string')
        .filter((row) => !guideNo || row.guideNo === guideNo)
        .map((row) => withSelfPayment(db, headerOf(row)))
        .filter(({ selfPayStatus }) => !state || selfPayStatus === state);
      return { goodssales: goodssales.slice(0, atMost) };
    },
    getSelfPayQrcode: (id) => selfPayCodes(db, id),
    queryDeliveryOrder: (begin, end, _from, atMost) => {
      addDoorOrders(db);
      return { goodsSalesDeliveryList: doorOrders(db, begin, end, atMost) };
    },
    deliveryOrderPay: (homeId) => waysAtTheDoor(db, homeId),
    updateDeliveryOrder: (homeId, combinationPay, payWay) =>
      paidAtTheDoor(shop, homeId, combinationPay, payWay),
  };
};
