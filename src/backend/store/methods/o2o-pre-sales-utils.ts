/*
 * Answers calls about the mall's orders: finding, submitting, handing over, refunding and adding
 * notes. Submitting and the refund with lines run inside answerOnce under the caller's request id,
 * while the other changes go straight to the records. Orders are reached by sales number or by
 * external number, depending on the method.
 */
import { fromJson, type JsonText } from '@/backend/contract/json-text';
import type { O2OpreSalesUtils } from '@/backend/contract/o2o-pre-sales-utils';
import type { O2oOrderLine } from '@/backend/contract/outside-orders';
import { type Answering, Refusal } from '../answer';
import {
  cancelStockUp,
  collectOrder,
  mallOrder,
  mallOrders,
  noteOnOrder,
  refundOrder,
  submitOrder,
} from '../records/orders/mall-orders';
import { answerOnce, orderOf } from '../records/orders/outside-orders';
import type { Shop } from '../records/shop/shop';

/** The mall has told the customer that he doesn't get his money. */
const REFUSED = '2';

export const o2oPreSalesUtils = ({ db }: Shop): Answering<O2OpreSalesUtils> => ({
  initD: () => ({ getGoodsNeedCode: 'true' }),
  queryWebGoodsSalesInfo: (text, shopId, status, pickType, pickShopType, begin, end, _from, atMost) => ({
    goodssales: mallOrders(db, { text, shopId, status, pickType, pickShopType, begin, end, atMost }),
  }),
  queryGoodsSalesDetailByExSalesNO: (pickUpNo, shopId) => mallOrder(db, pickUpNo, shopId),
  checkSubmitPreSales: (id) => {
    // Passes only an order whose courier is 'chosen'. queryPreDeliverInfo tests the same field but
    // finds the order by its external number and answers '1' or '0' instead of refusing.
    if (orderOf(db, 'mall', 'salesNo', id).courier !== 'chosen') throw new Refusal('无需选择快递公司');
    return true;
  },
  queryPreDeliverInfo: (no) => (orderOf(db, 'mall', 'externalSaleNo', no).courier === 'chosen' ? '1' : '0'),
  submitPreSales: (waybill, courier, requestId, order, _lines, guideId) =>
    answerOnce(db, requestId, () => {
      const sent = fromJson(order);
      // Spread after the order, so these fields replace those of the same name that were sent.
      // Without a courier nothing is replaced, and the waybill is dropped.
      const brought = courier
        ? { logisticsType: courier, logisticsNo: waybill, deliveryType: 'logistics' }
        : {};
      return submitOrder(db, { ...sent, ...brought }, guideId);
    }),
  pickUpGoods: (_waybill, _courier, _shopId, externalSaleNo, guideId) => {
    collectOrder(db, externalSaleNo, guideId);
    return true;
  },
  refundO2oSales: (...refund) => {
    // The number of arguments decides. Two mean that stocking up is cancelled, with the order
    // first; otherwise the request id comes first, followed by the order and its lines.
    if (refund.length === 2) {
      cancelStockUp(db, fromJson(refund[0]).salesNo);
      return { salesFlag: 'READY' };
    }
    const [requestId, order, lines] = refund;
    return answerOnce(db, requestId, () =>
      refundOrder(db, fromJson(order).salesNo, fromJson(lines as JsonText<O2oOrderLine[]>)),
    );
  },
  refuseO2oRefund: (order) => {
    const { salesNo, remarks } = fromJson(order);
    // The refusal is noted together with the remarks; modifyRemarks passes the remarks alone and
    // no refund status.
    noteOnOrder(db, salesNo, { remarks, refundStatus: REFUSED });
    return true;
  },
  modifyRemarks: (order) => {
    const { salesNo, remarks } = fromJson(order);
    noteOnOrder(db, salesNo, { remarks });
    return true;
  },
});
