/** What services lose when a change makes their promotions or coupons wrong. Lines in, copies out. */
import type { ServiceLine } from '../sale-state';
import { settledService } from './service-figures';

/** Promotions never go alone: what coupons take off was worked out beside them. */
export type ServiceRelease = 'promotions' | 'coupons';

const couponMarks: Partial<ServiceLine> = {
  inTicketFlag: undefined,
  ticketUseTimes: undefined,
  inTicketDisFlag: undefined,
  shareTicketMoney: undefined,
  ticketPojoList: undefined,
};
const promotionMarks: Partial<ServiceLine> = {
  inPromotion: undefined,
  inPromotionId: undefined,
  ispromotion: undefined,
  normalPrice: undefined,
  promotionShare: undefined,
  sharePromMoney: undefined,
};

export const usesCoupon = ({ inTicketFlag, ticketFlag, ticketId }: ServiceLine): boolean =>
  Boolean(inTicketFlag || ticketFlag || ticketId);

/** The cashier stands on a service: the first, when the one that he had chosen has gone. */
export const withOneChosen = (services: ServiceLine[]): ServiceLine[] =>
  services.some(({ checked }) => checked)
    ? services
    : services.map((line, place) => ({ ...line, checked: place === 0 }));

export const isGift = ({ ispromotion }: ServiceLine): boolean => ispromotion === '1';

/** Gifts go, unless they may stay as sold services. The others cost their own price again. */
export function freedServices(services: readonly ServiceLine[], goes: ServiceRelease): ServiceLine[] {
  const left = services.filter(({ ticketFlag, ticketId }) => !ticketFlag && !ticketId);
  if (goes === 'coupons') return left.map((line) => ({ ...line, ...couponMarks }));
  return left
    .filter((line) => !isGift(line) || line.recoveryFlag)
    .map((line) =>
      settledService({
        ...line,
        ...couponMarks,
        ...promotionMarks,
        ...(isGift(line) && { discountPrice: 0, recoveryFlag: undefined }),
      }),
    );
}
