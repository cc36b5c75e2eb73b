/** What of a sale is held, and the sale that comes back of it. */
import type { GiftedCoupons } from '@/backend/contract/goods-package-controller';
import type { HeldLine, HeldSale, HeldSaleHeader, HeldSaleKind } from '@/backend/contract/held-sale';
import type { PromotionEntry } from '@/backend/contract/promotion';
import { localStorageH2 } from '@/core/calls/large-value-store';
import { delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import {
  type Member,
  newCodes,
  newCoupons,
  newHandOver,
  newPromotions,
  type Sale,
  type SalesGoodsLine,
} from '../sale-state';

/** In an exchange the next customer would buy with what this one has handed back. */
export const returnUnderWay = ({ exchange }: NonNullable<Sale['returned']>): string =>
  exchange ? '换货中不能挂单或取单，请完成换货，或退出换货' : '退货中不能挂单或取单';

/**
 * A cart that was sent to the store may be a saved sale, even a paid one. Held or replaced, it would lose this
 * mark, and its customer would pay again.
 */
export const paymentBegun = '当前单已提交收款，请再次收款，先完成该单';

/** Each way of selling goods has held sales of its own. */
export const heldSaleKind = ({ mode }: Sale): HeldSaleKind => preSaleModel(mode)?.activityType ?? 'sales';

/** The held sale is paid or deleted. Its promotions and the rights lent for it were kept under its number. */
export function forgetHeldSale(id: string): void {
  delSalesGrantPermissionsRecord(id);
  localStorageH2.removeItem(id);
}

/** The member to whom the prices were given. */
interface Buyer {
  msMember: Member | null;
  superMemberId: string;
  superInstanceId: string;
}

export const heldSaleHeader = (
  sale: Sale,
  { msMember, superMemberId, superInstanceId }: Buyer,
): HeldSaleHeader => ({
  id: sale.tmpSalesId,
  salesNo: sale.tmpSalesId,
  memberId: msMember?.id ?? '',
  guideId: sale.guide.salesmanId,
  usedPointAmount: sale.promotions.usedPointAmount,
  showCurrentDeposit: sale.handOver.isDeposit,
  realPay: sale.totals.totalPrice,
  receivedMoney: 0,
  returnChange: sale.totals.totalPrice,
  superMemberId,
  superInstanceId,
  goodsSalesDetailSecurityList: sale.codes.salesGoodsDetailExtendListData,
  promotionAcctBookList: sale.promotions.promotionAcctBook,
  exField6: msMember?.levelId ?? '',
});

/** A shopping bag costs nothing in the cart, but is held with its price. */
export const linesToHold = (lines: readonly SalesGoodsLine[]): SalesGoodsLine[] =>
  lines.map((line) => (line.printPrice ? { ...line, salesPrice: line.printPrice } : line));

const recalledLine = (line: HeldLine, place: number): SalesGoodsLine => ({
  ...line,
  // Until the store says more, what was held is there.
  quantity: line.quantity ?? line.salesNumber,
  goodsIndex: place,
  oriSalesPrice: line.salesPrice || 0,
  // Without a price for members they pay what everybody pays.
  oriSMmberPrice: line.memberPrice || line.salesPrice || 0,
  plainMemberPrice: line.plainMemberPrice ?? line.memberPrice,
  totalPrice: line.dealPrice * line.salesNumber,
  checked: place === 0,
  showinput: false,
  // Activities may have ended since.
  activityFlag: undefined,
  activityDto: undefined,
});

export const isPromoted = ({ goodssalesDetail }: HeldSale): boolean =>
  goodssalesDetail.some((line) => line.inPromotion || line.ispromotion);

/** The promotions without those of packages, which are worked out anew by themselves. */
const chosenRelations = ({ gpRelations, combinationPackageRelations = [] }: HeldSale) => {
  const ofPackages = new Set(combinationPackageRelations.map(({ promotionId }) => promotionId));
  return gpRelations?.filter(({ promotionId }) => !ofPackages.has(promotionId)) ?? null;
};

/** The coupons that the sale will give, without those of packages, which the store counts among them. */
function chosenCoupons({ tickClassMap, combinationTicketPackageMap = {} }: HeldSale): GiftedCoupons | null {
  const ofPackages = (name: string) => Number(combinationTicketPackageMap[name]?.sendedNum ?? 0);
  const chosen = Object.entries(tickClassMap ?? {})
    .map(
      ([name, coupon]) =>
        [name, { ...coupon, sendedNum: Number(coupon.sendedNum) - ofPackages(name) }] as const,
    )
    .filter(([, { sendedNum }]) => sendedNum > 0);
  return chosen.length > 0 ? Object.fromEntries(chosen) : null;
}

/** The lines with their prices, and all that hangs on them. `promotions` is the choice as it was at the hold. */
export function recalledSale(id: string, held: HeldSale, promotions: PromotionEntry[] | null): Partial<Sale> {
  const { goodssales: header } = held;
  return {
    salesGoodsList: held.goodssalesDetail.map(recalledLine),
    tmpSalesId: id,
    codes: { ...newCodes(), salesGoodsDetailExtendListData: held.salesGoodsDetailExtendListData ?? {} },
    handOver: { ...newHandOver(), isDeposit: Boolean(header.showCurrentDeposit) },
    promotions: {
      ...newPromotions(),
      promotionshowList: promotions,
      gpRelations: chosenRelations(held),
      area_select_goods_list: held.mapPromotionGift ?? {},
      tickClassMap: chosenCoupons(held),
      promotionAcctBook: header.promotionAcctBookList ?? [],
      showPromotionAcctBook: held.showPromotionAcctBookList ?? [],
      usedPointAmount: Number(header.usedPointAmount ?? 0),
    },
    packageGifts: {
      combinationPackageRelations: held.combinationPackageRelations ?? [],
      combinationTicketPackageMap: held.combinationTicketPackageMap ?? {},
    },
    coupons: { ...newCoupons(), goodsTicketRelationList: held.gTicketRelations ?? {} },
  };
}
