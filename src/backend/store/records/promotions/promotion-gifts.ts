/** Gifts of goods: which may be chosen, how many, and what the shop is short of. */
import type { GoodsBaseRecord, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { AutoDepositGift, GiftGoodsEntry, SaleInfo } from '@/backend/contract/promotion';
import { Refusal, unlessEmpty } from '../../answer';
import type { Db } from '../../database';
import { findGoods, goodsById } from '../goods/catalogue';
import { giftsOfRule, type Promotion, promotionById } from './promotions';

/**
 * `dealPrice` is what the promotion asks, not the price of the goods. Nothing is chosen yet, hence
 * 0 units.
 */
const entryOf = (goods: GoodsBaseRecord, dealPrice: number): GiftGoodsEntry => {
  const { goodsId, barCode, goodsName, quantity } = goods;
  return { goodsId, barCode, goodsName, quantity, dealPrice, salesNumber: 0 };
};

/**
 * Gifts named by the rule itself, in the order of `giftsOfRule`. The flag is set only here, not on
 * gifts found by code.
 */
export const ruleGifts = (db: Db, promotionId: string): GiftGoodsEntry[] =>
  giftsOfRule(db, promotionId).map(({ goodsId, dealPrice }) => ({
    ...entryOf(goodsById(db, goodsId), dealPrice),
    ruleGiftFlag: true,
  }));

/** What the promotion asks for this gift; refused for any other goods. */
function giftPrice(db: Db, { id, giftScope }: Promotion, goods: GoodsBaseRecord): number {
  // A gift named by the rule has its own price, which wins over the scope. Goods that merely fall
  // into `giftScope` cost 0. The scope is tested for being empty first, since every code starts
  // with an empty text.
  const ruled = giftsOfRule(db, id).find(({ goodsId }) => goodsId === goods.goodsId);
  if (ruled) return ruled.dealPrice;
  if (giftScope && goods.kindCode?.startsWith(giftScope)) return 0;
  throw new Refusal(`${goods.goodsName}不是本促销的赠品`);
}

const units = (gifts: { salesNumber: number }[]): number =>
  gifts.reduce((sum, { salesNumber }) => sum + salesNumber, 0);

/**
 * The limit holds for all gifts of the promotion together: with `giftsNum` at 3, two goods of 2
 * units each are refused, while exactly 3 units pass.
 */
export function checkCount({ giftsNum }: Promotion, gifts: GiftGoodsEntry[]): void {
  if (units(gifts) > giftsNum) throw new Refusal(`赠品数量不能大于${giftsNum}`);
}

/** Gifts of which the shop has too few beside what the cart sells; none while the whole order stays in the shop. */
export function shortGifts(
  db: Db,
  gifts: GiftGoodsEntry[],
  cart: SalesGoodsLine[],
  staysInShop: boolean,
): AutoDepositGift[] {
  if (staysInShop) return [];
  return gifts.flatMap(({ goodsId, salesNumber: giftNumber }) => {
    const { goodsName, barCode, quantity, kindCode, manageMode } = goodsById(db, goodsId);
    // Bought lines draw on the same stock as the gifts, so they are counted first; promotion lines
    // are left out.
    const sold = units(cart.filter((line) => line.goodsId === goodsId && line.ispromotion !== '1'));
    // With 5 in stock, 4 sold and 3 given, 2 gifts are short. With 2 in stock the sum is 5, but no
    // more than the 3 gifts can be short; the rest is the shortage of the sold units. Stock below
    // zero counts as 0.
    const giftDepositNumber = Math.min(giftNumber, sold + giftNumber - Math.max(quantity, 0));
    // Goods with `manageMode` 2 are never reported as short. `Number` lets the mode be text or a
    // number.
    if (giftDepositNumber <= 0 || Number(manageMode) === 2) return [];
    return {
      goodsId,
      goodsName,
      barCode,
      quantity,
      kindCode,
      manageMode,
      giftNumber,
      giftDepositNumber,
      salesNumber: sold + giftNumber,
      depositNumber: giftDepositNumber,
    };
  });
}

interface GiftQuestion {
  promotionId: string;
  /**
   * `checkGift` counts these as they stand, so they must include the gift in question. `findGift`
   * puts its own entry in place of any for the same goods.
   */
  gifts: GiftGoodsEntry[];
  sale: SaleInfo;
  cart: SalesGoodsLine[];
}

const answer = (db: Db, gift: GiftGoodsEntry, { sale, cart }: GiftQuestion) => {
  const mapAuto = shortGifts(db, [gift], cart, sale.showCurrentDeposit);
  return { giftGoodsItem: gift, mapAuto: unlessEmpty(mapAuto) };
};

export function checkGift(db: Db, gift: GiftGoodsEntry, question: GiftQuestion) {
  const promotion = promotionById(db, question.promotionId);
  checkCount(promotion, question.gifts);
  const goods = goodsById(db, gift.goodsId);
  // Price and stock are taken afresh from the records and replace whatever the sent gift carried.
  return answer(
    db,
    { ...gift, dealPrice: giftPrice(db, promotion, goods), quantity: goods.quantity },
    question,
  );
}

/** `wanted` are the units asked for now; units of the gift that were chosen before count too. */
export function findGift(db: Db, code: string, wanted: number, question: GiftQuestion) {
  const promotion = promotionById(db, question.promotionId);
  // Only an exact `barCode` or `no` counts, whatever else the search brings; the first match wins.
  const [goods] = findGoods(db, code, '').filter(({ barCode, no }) => [barCode, no].includes(code));
  if (!goods) throw new Refusal('未找到该赠品');
  // The limit and the shortage are worked out for the full number, the answer for the new units.
  // With 1 chosen before and 2 wanted, 3 are tested and 2 come back. The old entry is left out of
  // the count, or its unit would count twice.
  const before = units(question.gifts.filter(({ goodsId }) => goodsId === goods.goodsId));
  const gift = { ...entryOf(goods, giftPrice(db, promotion, goods)), salesNumber: before + wanted };
  checkCount(promotion, [...question.gifts.filter(({ goodsId }) => goodsId !== goods.goodsId), gift]);
  const found = answer(db, gift, question);
  return { ...found, giftGoodsItem: { ...gift, salesNumber: wanted } };
}
