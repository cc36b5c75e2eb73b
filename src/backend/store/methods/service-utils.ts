/*
 * Finds services to sell, settles a sale of them, and lists, repays or cancels such sales. The
 * card answers are spread into the same object, so one contract covers both; they come last and
 * would replace a method of the same name above. Methods that only check or change something
 * answer true once the call inside has returned without throwing.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { ServiceLine } from '@/backend/contract/service-line';
import type { ServiceUtils } from '@/backend/contract/service-utils';
import { type Answering, Reply } from '../answer';
import { fetchServiceSales } from '../example-shop/service-sales';
import { cancelDocument, saveDocument } from '../records/sales/settlement';
import {
  checkShiftOf,
  payServiceSale,
  serviceRepayment,
  serviceSales,
  soldServices,
} from '../records/services/service-sales';
import { boxDetail, boxPages, findServices, purchaseRefusal } from '../records/services/services';
import type { Shop } from '../records/shop/shop';
import { serviceCardAnswers } from './service-card-answers';

export const serviceUtils = (shop: Shop): Answering<ServiceUtils> => ({
  queryServiceByCondition: (condition) => findServices(shop.db, condition),
  // Pages count from 0: page 1 of size 20 takes entries 20 to 39. count is the number of all
  // matches, and a page past the end gives an empty list.
  queryServiceByConditionPage: (condition, page, size) => {
    const found = findServices(shop.db, condition);
    return { count: found.length, list: found.slice(page * size, (page + 1) * size) };
  },
  getServiceBoxInfo: (id) => boxPages(shop.db, id),
  viewServiceBoxDetail: (id) => boxDetail(shop.db, id),
  // The value is true even when the purchase is refused; what purchaseRefusal returns travels in
  // info.
  checkServerLimitSaleCount: (memberId, services) =>
    new Reply(true, { info: purchaseRefusal(shop.db, memberId, fromJson(services) as ServiceLine[]) }),
  // Goes through the same saveDocument as other documents, told apart by kind. goodsOut is empty
  // because no goods are handed over, and promotions and coupons are passed on as sent.
  settlementService: (requestId, salesInfo, services, payWay, combinationPay, promotions, coupons) =>
    saveDocument(shop, {
      kind: 'service',
      requestId,
      payWay,
      combinationPay,
      info: fromJson(salesInfo),
      lines: fromJson(services) as object[],
      goodsOut: [],
      relations: { promotions, coupons },
    }),

  // The fetch comes first because serviceSales reads the same database.
  queryServiceList: (sale, member, begin, end, payStatus, _from, atMost) => {
    fetchServiceSales(shop.db);
    return { serviceList: serviceSales(shop.db, { sale, member, begin, end, payStatus, atMost }) };
  },
  queryServiceDetails: (salesNo) => soldServices(shop.db, salesNo),
  checkRepeatSettCycle: (salesNo) => {
    checkShiftOf(shop.db, salesNo);
    return true;
  },
  cancelSettlementServiceNoPay: (salesNo) => {
    cancelDocument(shop.db, salesNo);
    return true;
  },
  // serviceRepayment turns the positional arguments into the one object that payServiceSale takes,
  // so their order has to match the contract.
  repeatSettlementService: (...sent) => {
    payServiceSale(shop, serviceRepayment(...sent));
    return true;
  },
  ...serviceCardAnswers(shop),
});
