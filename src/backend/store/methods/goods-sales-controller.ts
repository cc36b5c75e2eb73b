/*
 * Runs the promotion steps of a sale: listing offers, choosing one, adding gifts, points or paper
 * tickets, and checking limits before payment. The till holds the state between calls and sends
 * the cart, promotions and gifts as JSON text each time they matter. A choice goes through
 * withChoice, which gives a new promotion list, and promotedCart then prices the cart by that
 * list. Refused input ends a handler by a thrown Refusal, except for a used-up promotion, which is
 * reported in the answer.
 */
import type { GoodsSalesController } from '@/backend/contract/goods-sales-controller';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Refusal, unlessEmpty } from '../answer';
import { type Db, first } from '../database';
import { findGoods } from '../records/goods/catalogue';
import { memberById } from '../records/members/members';
import { promotionFilter } from '../records/pre-sales/activities';
import { giftsIn, promotedCart, submitted } from '../records/promotions/promoted-cart';
import { checkBooks, checkPaper, checkUses } from '../records/promotions/promotion-effects';
import { checkCount, checkGift, findGift, ruleGifts } from '../records/promotions/promotion-gifts';
import {
  goodsAmount,
  isUsedUp,
  offers,
  type Promotion,
  promotionById,
  promotionsOfGoods,
  shopPromotions,
  stepOf,
  usedUp,
  withChoice,
} from '../records/promotions/promotions';
import { promotionsOf } from '../records/sales/settlement';
import { saleOf } from '../records/sales/stored-documents';
import { fileRecord } from '../records/shop/filed-records';
import type { Shop } from '../records/shop/shop';

/** The buyer's own price; what holds for everybody goes before it. */
function priceFor(db: Db, memberId: string, prices: Record<string, number>): number | undefined {
  // Prices are keyed by the member's level id as text, or by nonMember, so the member is looked up
  // only when an id was given.
  const buyer = memberId ? String(memberById(db, memberId).levelId) : 'nonMember';
  // With { unlimited: 9, 3: 8 } a level 3 member pays 9. Since ?? passes over only null and
  // undefined, an unlimited price of 0 counts too; a level without a price gives undefined.
  return prices.unlimited ?? prices[buyer];
}

export const goodsSalesController = ({ db }: Shop): Answering<GoodsSalesController> => ({
  autoGetPromotionPrice: (line, memberId) => {
    const discount = first<{ id: string; pricesJson: string }>(
      db,
      'select id, pricesJson from autoDiscount where goodsId = ?',
      fromJson(line).goodsId ?? '',
    );
    // An empty object, not null, tells the caller that these goods have no automatic discount.
    if (!discount) return { autoDiscountGoods: {} };
    const memberLevelPriceMap: Record<string, number> = JSON.parse(discount.pricesJson);
    const dealPrice = priceFor(db, memberId, memberLevelPriceMap);
    return {
      autoDiscountGoods: {
        dealPrice,
        autoDiscount: true,
        autoDisPromId: discount.id,
        promotionShare: '0',
        memberLevelPriceMap,
      },
    };
  },

  selectPromotion: (sale, cart, shown, _first, activity) => {
    const lines = fromJson(cart);
    // The amount is worked out per promotion, because goodsAmount needs both the promotion and the
    // cart lines.
    const amount = (promotion: Promotion) => goodsAmount(promotion, lines);
    const list = offers(db, 'goods', fromJson(sale), fromJson(shown), amount);
    const allows = promotionFilter(db, activity && (fromJson(activity) as { id?: string } | null));
    return { promotionShowList: list.filter(({ id }) => allows(id)) };
  },
  selectedPromotionProcess: (promotions, cart, _sale, id) => {
    const sent = fromJson(promotions);
    const promotion = promotionById(db, id);
    // The promotion counts as wanted only if its own entry was sent checked; an entry sent
    // unchecked takes the choice back.
    const wanted = sent.some((entry) => entry.id === id && entry.realChecked);
    const refused = wanted && isUsedUp(promotion);
    // An empty object chooses the promotion and null clears it. A wanted but used-up promotion
    // gets null as well, and the answer then carries typeFlag 0 and the message, while the cart is
    // priced without this choice.
    const list = withChoice(db, sent, id, wanted && !refused ? {} : null);
    const lines = fromJson(cart);
    return {
      goodsSalesList: promotedCart(db, lines, list, giftsIn(lines)).lines,
      promotionSelectList: list,
      typeFlag: refused ? 0 : stepOf(promotion),
      limitErrorMsg: refused ? usedUp(promotion) : undefined,
      giftsNum: promotion.giftsNum,
      ruleGifts: unlessEmpty(ruleGifts(db, id)),
      pointRatio: promotion.pointRatio,
    };
  },
  submitPromotion: (cart, promotions, gifts, sale) =>
    submitted(db, fromJson(cart), fromJson(promotions), fromJson(gifts), fromJson(sale)),

  checkRuleGiftItemNum: (promotion, gift, gifts, sale, cart) =>
    checkGift(db, fromJson(gift), {
      promotionId: fromJson(promotion).id,
      gifts: fromJson(gifts),
      sale: fromJson(sale),
      cart: fromJson(cart),
    }),
  // The gifts come as a map from promotion id to chosen gifts, and only this promotion's list is
  // passed on; none chosen yet means an empty list.
  checkRuleGiftGoods: (code, promotion, gifts, sale, cart, count) => {
    const { id } = fromJson(promotion);
    return findGift(db, code, fromJson(count), {
      promotionId: id,
      gifts: fromJson(gifts)[id] ?? [],
      sale: fromJson(sale),
      cart: fromJson(cart),
    });
  },
  checkRuleGiftGoodsNum: (gifts, promotions, cart, id) => {
    const chosen = fromJson(gifts);
    // The count is checked before anything is chosen or priced, so if it throws, the till gets no
    // changed cart.
    checkCount(promotionById(db, id), chosen[id] ?? []);
    const promotionSelectList = withChoice(db, fromJson(promotions), id, {});
    return {
      goodsSalesList: promotedCart(db, fromJson(cart), promotionSelectList, chosen).lines,
      promotionSelectList,
    };
  },
  checkMemberPoints: (points, promotions, id) => {
    // Written as a negated comparison so that NaN fails too: 'abc', '0' and '-5' are refused,
    // while '12' goes on as the number 12.
    if (!(Number(points) > 0)) throw new Refusal('积分数量不正确');
    return { promotionSelectList: withChoice(db, fromJson(promotions), id, { points: Number(points) }) };
  },
  checkTicketNo: (ticketNo, promotions, _cart, id) => {
    // The paper ticket is checked first, so its number enters the choice only when checkPaper did
    // not throw.
    checkPaper(db, ticketNo, id);
    return { promotionSelectList: withChoice(db, fromJson(promotions), id, { ticketNo }) };
  },

  checkedPromUseLimit: (relations) => {
    checkUses(db, fromJson(relations));
    return true;
  },
  checkedPromMemberUseLimit: (saleId) => {
    // Works from the stored sale, unlike checkedPromUseLimit, which takes the relations from the
    // caller.
    checkUses(db, promotionsOf(saleOf(db, saleId)));
    return true;
  },
  checkedPromAcctBook: (gifts) => {
    checkBooks(db, fromJson(gifts));
    return true;
  },

  findAllPromotionList: () => ({ AllpromotionList: shopPromotions(db) }),
  checkPromotionsByGoods: (promotions, text) => {
    // The text may match several goods; promotions are looked up for all their ids together, and
    // the goods go back with them.
    const goods = findGoods(db, text, '');
    const found = goods.map(({ goodsId }) => goodsId);
    return { promotionListCheckByGoods: promotionsOfGoods(db, fromJson(promotions), found), goods };
  },
  // Both texts are parsed before they are stringified together, so the record holds nested objects
  // and not JSON inside JSON strings.
  dealSalesPromotion: (sale, cart) =>
    fileRecord(db, 'promotionNotice', JSON.stringify({ sale: fromJson(sale), cart: fromJson(cart) })),
});
