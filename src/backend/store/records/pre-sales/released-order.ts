/** An order as the cashier screen takes it into its cart, at today's prices. */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { ReleasedOrder, ReleasedOrderHeader } from '@/backend/contract/pre-sales-order-utils';
import type { Db } from '../../database';
import { goodsById } from '../goods/catalogue';
import { memberById } from '../members/members';
import { goodsAmount, offers, promotionsIn } from '../promotions/promotions';
import { withGifts } from '../sales/held-sales';
import { type DocumentInfo, promotionsOf } from '../sales/settlement';
import { openOrder, pickedUnits } from './orders';

/** Goods that have become cheaper cost what they cost now. What a promotion has priced stays. */
function pricedNow(db: Db, line: SalesGoodsLine, level: string): SalesGoodsLine {
  // Such a line is returned as the order stored it, with its old name and bar code as well as its
  // price. Lines with a coupon flag are kept in the same way.
  if (line.inPromotion || line.ispromotion || line.ticketFlag) return line;
  // The catalogue's own id is dropped, as the spread below would otherwise put it on the line.
  const { id: _, ...goods } = goodsById(db, line.goodsId);
  // Level "2" reads memberPrice2; if the goods have no such price, the sales price stands in. The
  // lower price wins: a line at 1000 drops to 900 when that is today's price, but stays at 1000
  // when it is 1200 now.
  const dealPrice = Math.min(line.dealPrice, goods[`memberPrice${Number(level)}`] ?? goods.salesPrice);
  // The member price of a line is that of its buyer's level.
  return { ...line, ...goods, memberPrice: dealPrice, dealPrice, totalPrice: dealPrice * line.salesNumber };
}

const pickedGoods = (db: Db, id: string): ReleasedOrderHeader['goodsPickedList'] =>
  [...pickedUnits(db, id, 'goodsId')].map(([goodsId, pickNumber]) => {
    // Names and bar codes come from the catalogue as it is now, not from the stored lines.
    const { barCode, goodsName } = goodsById(db, goodsId);
    return { goodsId, barCode, goodsName, pickNumber };
  });

export function releasedOrder(db: Db, id: string): ReleasedOrder {
  const row = openOrder(db, id);
  const { memberId, payMoney, levelId } = row;
  const info: DocumentInfo = JSON.parse(row.infoJson);
  const ordered: SalesGoodsLine[] = JSON.parse(row.linesJson);
  // The level is the one on the order row, not one read from the member record further down.
  const goodssalesDetail = ordered.map(({ goodsSalesPayDetailList: _, ...line }) =>
    pricedNow(db, line, levelId),
  );
  const goodsPickedList = pickedGoods(db, id);
  // Added up after repricing, so realPay can be lower than the sum first agreed: 2 pieces that
  // fell from 1000 to 900 count 1800. payMoney is still taken from the order row.
  const total = goodssalesDetail.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  // An order without a member skips the look-up, and name and mobile become empty texts.
  const member = memberId ? memberById(db, memberId) : null;
  const goodssales: ReleasedOrderHeader = {
    id,
    salesNo: id,
    memberId,
    exField6: levelId,
    payMoney,
    realPay: total,
    guideId: info.guideId ?? '',
    superMemberId: info.superMemberId,
    remarks: info.remarks ?? '',
    usedPointAmount: info.usedPointAmount,
    promotionAcctBookList: info.promotionAcctBookList,
    exField11: info.exField11 ?? '',
    goodsPickedList,
    pickNumberSum: goodsPickedList.reduce((sum, { pickNumber }) => sum + pickNumber, 0),
    cashierId: '',
    createDate: '',
    memberName: member?.name ?? '',
    memberMobile: member?.mobile ?? '',
    totalNumber: goodssalesDetail.reduce((sum, { salesNumber }) => sum + salesNumber, 0),
  };
  const gpRelations: PromotionRelation[] = promotionsOf(row);
  const order = withGifts(db, {
    goodssales,
    goodssalesDetail,
    gpRelations,
    salesGoodsDetailExtendListData: info.goodsSalesDetailSecurityList ?? {},
  });
  // The promotions of the order come back as already ticked. The coupon number isn't part of the
  // promotion itself, so it is found through the relation with the same promotion id, and stays
  // undefined if there is none.
  const chosen = promotionsIn(db, gpRelations).map(({ id: promotionId, name }) => {
    const relation = gpRelations.find((each) => each.promotionId === promotionId);
    return { id: promotionId, name, realChecked: true, ticketNo: relation?.ticketNo };
  });
  // What a promotion applies to is measured on the repriced lines, so the offers match the prices
  // that the cart shows.
  const promotionshowList = offers(db, 'goods', { memberId }, chosen, (promotion) =>
    goodsAmount(promotion, goodssalesDetail),
  );
  // The header stands after the spread, so the one built above replaces any that comes with the
  // order.
  return { ...order, goodssales, promotionshowList };
}
