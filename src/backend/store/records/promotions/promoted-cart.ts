/** What the chosen promotions make of a cart: its lines, what each promotion covers, and what the sale will give. */
import type { GiftedCoupons, PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { HeldSale } from '@/backend/contract/held-sale';
import type {
  ChosenGifts,
  GiftGoodsEntry,
  PromotionAcctBookGift,
  PromotionEntry,
  PromotionResult,
  SaleInfo,
} from '@/backend/contract/promotion';
import { all, type Db } from '../../database';
import { units as money, sum } from '../../money';
import { goodsById } from '../goods/catalogue';
import { spread } from '../payments/pay-shares';
import { shortGifts } from './promotion-gifts';
import { isCovered, isRunning, isUsedUp, type Promotion, promotionById, promotionsIn } from './promotions';

type Gifts = ChosenGifts<GiftGoodsEntry>;

const isGivenByHand = ({ manualDiscount, disFlag }: SalesGoodsLine) =>
  manualDiscount === 'SEND' || disFlag === 'SEND';
const isOurs = (line: SalesGoodsLine) => line.ispromotion === '1' && !isGivenByHand(line);

/** The gifts that stand in the cart already. */
export function giftsIn(cart: SalesGoodsLine[]): Gifts {
  const gifts: Gifts = {};
  for (const line of cart.filter((each) => isOurs(each) && each.dealPrice >= 0)) {
    const { goodsId, barCode, goodsName, quantity, dealPrice, salesNumber } = line;
    const id = line.inPromotionId ?? '';
    const gift = { goodsId, barCode, goodsName, quantity, dealPrice, salesNumber };
    gifts[id] = [...(gifts[id] ?? []), gift];
  }
  return gifts;
}

/** The cart as it was bought. Each line gets the key by which the relations name it. */
const bought = (cart: SalesGoodsLine[]): SalesGoodsLine[] =>
  cart
    .filter((line) => !isOurs(line))
    .map((line) => {
      const plain = { ...line, indexId: line.id };
      if (!line.inPromotionId) return plain;
      return { ...plain, inPromotion: undefined, inPromotionId: undefined, sharePromMoney: undefined };
    });

const ownLine = ({ id, name }: Promotion, cut: number): SalesGoodsLine => ({
  id,
  indexId: id,
  goodsId: id,
  no: id,
  barCode: id,
  goodsName: name,
  manageMode: 2,
  quantity: 0,
  salesPrice: 0,
  memberPrice: 0,
  dealPrice: -cut,
  totalPrice: -cut,
  salesNumber: 1,
  ispromotion: '1',
  inPromotionId: id,
});

const giftLine = (db: Db, { id }: Promotion, gift: GiftGoodsEntry): SalesGoodsLine => {
  const { goodsId, dealPrice, salesNumber } = gift;
  const lineId = `${id}-${goodsId}`;
  return {
    ...goodsById(db, goodsId),
    id: lineId,
    indexId: lineId,
    dealPrice,
    salesNumber,
    totalPrice: dealPrice * salesNumber,
    ispromotion: '1',
    inPromotionId: id,
  };
};

/** A paper coupon and points take nothing off before the cashier has entered them. */
function cutOf({ cut, needsPaper, pointRatio }: Promotion, { ticketNo, points }: PromotionEntry): number {
  if (pointRatio) return money(Number(points ?? 0) * pointRatio);
  return needsPaper && !ticketNo ? 0 : cut;
}

interface PromotedCart {
  lines: SalesGoodsLine[];
  relations: PromotionRelation[];
}

/** Cuts and gifts stand in the cart as lines of their own; the goods say what they bear of a cut. */
export function promotedCart(
  db: Db,
  cart: SalesGoodsLine[],
  list: PromotionEntry[],
  gifts: Gifts,
): PromotedCart {
  const lines = bought(cart);
  const added: SalesGoodsLine[] = [];
  const relations: PromotionRelation[] = [];
  for (const entry of list.filter(({ realChecked }) => realChecked)) {
    const promotion = promotionById(db, entry.id);
    const covered = lines.filter((line) => isCovered(promotion, line));
    const bears = covered.map((line) => line.dealPrice * line.salesNumber - (line.sharePromMoney ?? 0));
    const cut = Math.min(cutOf(promotion, entry), sum(bears));
    const shares = spread(cut, bears);
    for (const [place, line] of covered.entries())
      Object.assign(line, {
        inPromotion: true,
        inPromotionId: entry.id,
        sharePromMoney: (line.sharePromMoney ?? 0) + shares[place]!,
      });
    const own = [
      ...(cut > 0 ? [ownLine(promotion, cut)] : []),
      ...(gifts[entry.id] ?? [])
        .filter(({ salesNumber }) => salesNumber > 0)
        .map((gift) => giftLine(db, promotion, gift)),
    ];
    added.push(...own);
    const { ticketNo } = entry;
    const relation = {
      promotionId: entry.id,
      gpRelMap: { [entry.id]: covered.map(({ indexId, goodsId }) => ({ indexId, goodsId })) },
      ...(ticketNo !== undefined && { ticketNo }),
    };
    relations.push(...(own.length > 0 ? own.map(({ goodsId }) => ({ ...relation, goodsId })) : [relation]));
  }
  return { lines: [...lines, ...added], relations };
}

/** Coupons by class. A coupon that is worth what the sale comes to gets its amount with the payment. */
function couponsOf(promotions: Promotion[]): GiftedCoupons {
  const coupons: GiftedCoupons = {};
  for (const { ticketName: name, ticketMoney, tickets } of promotions.filter((each) => each.tickets > 0)) {
    const sendedNum = (coupons[name]?.sendedNum ?? 0) + tickets;
    const worth = ticketMoney === null ? { moneyMode: '1' } : { money: ticketMoney, oriMoney: ticketMoney };
    coupons[name] = { name, sendedNum, ...worth };
  }
  return coupons;
}

/** Whoever gets coupons wants to use them at once. */
function tipsFor(coupons: GiftedCoupons): string | undefined {
  const names = Object.keys(coupons).join('、');
  return names && `${names}付款后到账，下次购物可用`;
}

interface BookRow {
  name: string;
  amount: number;
  opensHere: number;
}

export const booksOf = (db: Db, promotions: Promotion[]): BookRow[] =>
  promotions.flatMap(({ id }) =>
    all<BookRow>(db, 'select name, amount, opensHere from promotionBook where promotionId = ?', id),
  );

export function submitted(
  db: Db,
  cart: SalesGoodsLine[],
  list: PromotionEntry[],
  gifts: Gifts,
  { memberId, showCurrentDeposit }: SaleInfo,
): PromotionResult<SalesGoodsLine> {
  const chosen = list.filter(({ realChecked }) => realChecked);
  const promotions = chosen.map(({ id }) => promotionById(db, id));
  const { lines, relations } = promotedCart(db, cart, list, gifts);
  const given = chosen.flatMap(({ id }) => (gifts[id] ?? []).filter(({ salesNumber }) => salesNumber > 0));
  const tickClassMap = couponsOf(promotions);
  const books = booksOf(db, promotions);
  const showPromotionAcctBookList = books
    .filter(({ opensHere }) => opensHere)
    .map(({ name, amount }) => ({ name, entityType: 'ALL', giftAmount: amount, memberId }));
  return {
    goodsSalesList: lines,
    goodsPromotionRelation: relations,
    tickClassMap,
    mapAuto: shortGifts(db, given, cart, showCurrentDeposit),
    tipsMap: { openList: books.filter(({ opensHere }) => !opensHere).map(({ name }) => ({ name })) },
    ticketTips: tipsFor(tickClassMap),
    promotionAcctBookList: showPromotionAcctBookList,
    showPromotionAcctBookList,
  };
}

/** Other stores may not know the stock of a held line; this one does. */
export type StoredCart = HeldSale & { goodssalesDetail: SalesGoodsLine[] };

/** A held sale comes back with all that its promotions give, and says when one of them has lapsed meanwhile. */
export function heldPromotions(
  db: Db,
  { goodssales, goodssalesDetail, gpRelations }: StoredCart,
): Partial<StoredCart> {
  const promotions = promotionsIn(db, gpRelations ?? []);
  return {
    mapPromotionGift: giftsIn(goodssalesDetail),
    showPromotionAcctBookList: (goodssales.promotionAcctBookList ?? []) as PromotionAcctBookGift[],
    tickClassMap: couponsOf(promotions),
    promotionExpired: promotions.some((promotion) => !isRunning(promotion)),
    checkUsePromLimit: promotions.some(isUsedUp),
  };
}
