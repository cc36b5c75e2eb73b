/** What services cost the member at hand, without any choice of his. */

import { toJson } from '@/backend/contract';
import { SERVICE_PROMOTIONS } from '@/backend/contract/classes';
import type { ServiceLine, ServiceRecord } from '@/backend/contract/service-line';
import { app, ownShopId } from '@/core/application';
import { answersTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import type { Sale } from '../sale-state';
import { isGift, usesCoupon } from './released-services';
import { settledService } from './service-figures';

/** Discounts by hand were given to whoever was there before. */
const ordinary = {
  discountPrice: 0,
  autoDiscount: false,
  disFlag: undefined,
  discountUserId: undefined,
  memberLimitNum: undefined,
  officeLimitBalanceNum: undefined,
};

/** The services at the member's prices. Without an answer they keep their ordinary one, and the cashier is told. */
export function autoManageService(services: readonly (ServiceRecord | ServiceLine)[]): ServiceLine[] {
  const lines = services.map((service) => settledService({ ...service, ...ordinary }));
  const { msMember: member, superMemberId } = app;
  if (!member) return lines;
  const answers = answersTo(
    lines.map(
      (line) =>
        [
          SERVICE_PROMOTIONS,
          'autoGetPromotionPrice',
          toJson(line),
          member.id,
          superMemberId,
          ownShopId(),
        ] as const,
    ),
  );
  const failures = new Set(answers.flatMap((answer) => refusalIn(answer) ?? []));
  const text = `${[...failures].join('\n')}：未能核对会员价，服务暂按原价计价。重新输入会员，可再次计价。`;
  if (failures.size > 0) warn(text, { kind: 'error' });
  return lines.map((line, place) => {
    const answer = answers[place];
    return answer?.end === 'done' ? settledService({ ...line, ...answer.data?.autoDiscountService }) : line;
  });
}

/** The list gets the prices of whoever is served now. */
export function priceServices(sale: Sale): void {
  sale.servicesFor = app.msMember?.id ?? '';
  const isSold = (line: ServiceLine) => !usesCoupon(line) && !isGift(line) && !line.inPromotion;
  const priced = autoManageService(sale.salesServiceList.filter(isSold));
  sale.salesServiceList = sale.salesServiceList.map((line) => (isSold(line) ? priced.shift()! : line));
}
