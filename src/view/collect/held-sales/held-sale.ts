/** What of a sale is held, and the sale that comes back of it. */
import type { HeldSale, HeldSaleHeader, HeldSaleKind } from '@/backend/contract/held-sale';
import type { Member, PromotionChoice, Sale, SaleInfo, SaleModes, SalesGoodsLine } from '../sale-state';

/**
 * A cart that was sent to the store may be a saved sale, even a paid one. Held or replaced, it would lose this
 * mark, and its customer would pay again.
 */
export const paymentBegun = '当前单已提交收款，请再次收款，先完成该单';

/** Each way of selling goods has held sales of its own. */
export function heldSaleKind({ preGoodsModel, preActivityModel }: SaleModes): HeldSaleKind {
  if (preGoodsModel) return 'pre_goods';
  return preActivityModel ? 'pre_activity' : 'sales';
}

/** The member to whom the prices were given. */
export interface Buyer {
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
  guideId: sale.salesmanId,
  usedPointAmount: sale.saleInfo.usedPointAmount,
  showCurrentDeposit: sale.showCurrentDeposit,
  realPay: sale.totalPrice,
  receivedMoney: 0,
  returnChange: sale.totalPrice,
  superMemberId,
  superInstanceId,
  goodsSalesDetailSecurityList: sale.salesGoodsDetailExtendListData,
  promotionAcctBookList: sale.promotionAcctBook,
  exField6: msMember?.levelId ?? '',
});

/** A shopping bag costs nothing in the cart, but is held with its price. */
export const linesToHold = (lines: readonly SalesGoodsLine[]): SalesGoodsLine[] =>
  lines.map((line) => (line.printPrice ? { ...line, salesPrice: line.printPrice } : line));

/** What the backend is told about the member with every sale. */
export const memberInfo = ({ msMember, superMemberId, superInstanceId }: Buyer): Partial<SaleInfo> => ({
  memberId: msMember?.id ?? null,
  remainPointAmount: msMember?.remainPointAmount ?? null,
  superMemberId: superMemberId || null,
  superInstanceId: superInstanceId || null,
  authenticLevelId: msMember?.levelId ?? null,
  developGuiderId: msMember?.salesmanId ?? null,
  belongGuiderId: msMember?.exField10 ?? null,
});

const recalledLine = (line: SalesGoodsLine, place: number): SalesGoodsLine => ({
  ...line,
  goodsIndex: place,
  oriSalesPrice: line.salesPrice || 0,
  oriSMmberPrice: line.memberPrice || 0,
  totalPrice: line.dealPrice * line.salesNumber,
  checked: place === 0,
});

export const isPromoted = ({ goodssalesDetail }: HeldSale): boolean =>
  goodssalesDetail.some((line) => line.inPromotion || line.ispromotion);

/** The lines with their prices, and all that hangs on them. `promotions` is the choice as it was at the hold. */
export function recalledSale(
  id: string,
  held: HeldSale,
  promotions: PromotionChoice[] | null,
): Partial<Sale> {
  const { goodssales: header } = held;
  const salesGoodsList = held.goodssalesDetail.map(recalledLine);
  const acctBook = header.promotionAcctBookList;
  const shownBook = acctBook ? (held.showPromotionAcctBookList ?? []) : [];
  const isCustomer = header.adjust === 'customer';
  const isDeposit = Boolean(header.showCurrentDeposit);
  return {
    salesGoodsList,
    tmpSalesId: id,
    salesGoodsDetailExtendListData: held.salesGoodsDetailExtendListData ?? {},
    isDeposit,
    showCurrentDeposit: isDeposit,
    isCustomer,
    isCustomerDiscount: isCustomer,
    promotionshowList: promotions,
    promotionAcctBook: acctBook ?? [],
    showPromotionAcctBook: shownBook,
    promotionAcctBookAmount: shownBook.reduce((sum, { giftAmount }) => sum + giftAmount, 0),
    gpRelations: held.gpRelations ?? null,
    area_select_goods_list: held.mapPromotionGift ?? {},
    goodsTicketRelationList: held.gTicketRelations ?? {},
    combinationPackageRelations: held.combinationPackageRelations ?? [],
    combinationTicketPackageMap: held.combinationTicketPackageMap ?? {},
    tickClassMap: held.tickClassMap ?? null,
    sendtickList: couponsToSend(held, salesGoodsList),
  };
}

/** The coupons that the sale will give, one entry for each class; some are worth what the sale comes to. */
function couponsToSend({ tickClassMap }: HeldSale, lines: SalesGoodsLine[]): Sale['sendtickList'] {
  if (!tickClassMap) return null;
  const total = lines.reduce((sum, line) => sum + line.totalPrice, 0);
  return Object.entries(tickClassMap).map(([name, info]) => ({
    name,
    info: !info.money && info.moneyMode === '1' ? { ...info, money: total } : info,
  }));
}
