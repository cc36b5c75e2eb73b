/** The one way in for lines that the store has priced: by promotions, coupons or packages. */
import { withOwnIds } from '@/view/pay/payable';
import type { Sale, SalesGoodsLine } from '../sale-state';
import { chosenAfterRemoval } from './cart-lines';

/** The fields that promotions and coupons set on a line. What an answer leaves out of them no longer holds. */
const pricedByStore: Partial<SalesGoodsLine> = {
  inPromotion: undefined,
  inPromotionId: undefined,
  promotionShare: undefined,
  sharePromMoney: undefined,
  autoDiscount: undefined,
  autoDisPromId: undefined,
  autoPackageDis: undefined,
  memberLevelPriceMap: undefined,
  oriDealPrice: undefined,
  normalPrice: undefined,
  proNormalPriceFlag: undefined,
  ticketNormalPrice: undefined,
  ispromotion: undefined,
  recoveryFlag: undefined,
  manualDiscount: undefined,
  disFlag: undefined,
  disValue: undefined,
  inTicketFlag: undefined,
  inTicketDisFlag: undefined,
  ticketUseTimes: undefined,
  shareTicketMoney: undefined,
  ticketPojoList: undefined,
};

/**
 * The cart becomes these lines, as they were answered: nothing is priced or looked up in the stock again. They are told
 * apart by the ids that `withOwnIds` gives the cart before it is sent. A line that goes on is the same record as before,
 * and keeps what answers don't carry: its orders, prices for paid memberships, activities.
 */
export function takeStoreLines(sale: Sale, answered: readonly SalesGoodsLine[]): void {
  const former = sale.salesGoodsList;
  const ids = withOwnIds(former).map(({ id }) => id);
  const going = new Map(former.map((line, place) => [ids[place], line]));
  const lines = answered.map((line) => {
    const own = going.get(line.id);
    if (own?.goodsId !== line.goodsId) return newLine(line, former);
    going.delete(line.id);
    return Object.assign(own, pricedByStore, line, { checked: own.checked, showinput: false });
  });
  replaceLines(sale, lines);
}

function newLine(line: SalesGoodsLine, cart: readonly SalesGoodsLine[]): SalesGoodsLine {
  const { msSuperMemberGradeGoodsList, plainMemberPrice }: Partial<SalesGoodsLine> =
    cart.find(({ goodsId }) => goodsId === line.goodsId) ?? {};
  return { msSuperMemberGradeGoodsList, plainMemberPrice, ...line, checked: false, showinput: false };
}

/** Other lines stand in the cart, each in its place. When the chosen one has gone, its neighbour is chosen. */
export function replaceLines(sale: Sale, lines: SalesGoodsLine[]): void {
  const place = sale.salesGoodsList.findLastIndex((line) => line.checked);
  for (const [goodsIndex, line] of lines.entries()) line.goodsIndex = goodsIndex;
  const next = chosenAfterRemoval(lines, Math.min(place, lines.length));
  if (next && !lines.some((line) => line.checked)) next.checked = true;
  sale.salesGoodsList = lines;
}
