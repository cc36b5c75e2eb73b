import { fromJson } from '@/backend/contract/json-text';
import type { ServiceUtils } from '@/backend/contract/service-utils';
import type { Answering } from '../answer';
import { saveDocument } from '../records/settlement';
import type { Shop } from '../records/shop';

export const serviceUtils = (shop: Shop): Answering<ServiceUtils> => ({
  checkServerLimitSaleCount: () => true,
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
});
