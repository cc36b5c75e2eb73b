import { fromJson } from '@/backend/contract/json-text';
import type { OutsideOrders } from '@/backend/contract/outside-orders';
import type { Answering } from '../answer';
import { collectOrder } from '../records/orders/mall-orders';
import { answerOnce } from '../records/orders/outside-orders';
import type { Shop } from '../records/shop/shop';

/** What the store answers about orders from outside that aren't paid at the till. */
export const outsideOrderAnswers = ({ db }: Shop): Answering<OutsideOrders> => ({
  sumbitOTO: (requestId, order) =>
    answerOnce(db, requestId, () => {
      const { externalSaleNo, guideId = null } = fromJson(order);
      collectOrder(db, externalSaleNo, guideId);
      return true;
    }),
});
