/** How stored value and points are shared over the lines of a cart and its freight, to the unit. */
import { FREIGHT_LINE, type GoodsSalesPayDetail, type SalesGoodsLine } from '@/backend/contract/goods-record';
import type { MemberPaySplit } from '@/backend/contract/ms-acct-book-utils';
import type { MemberPayEntry } from '@/backend/contract/pay-parts';
import { Refusal } from '../../answer';
import { FEN, sum } from '../../money';

type Shares = GoodsSalesPayDetail[];

const toWholeFen = (money: number) => Math.floor(money / FEN) * FEN;

const moneyOf = (shares: Shares) => sum(shares.map(({ payMoney }) => payMoney));

/** Shares an amount in proportion. What rounding takes from one place or adds to it, the next ones settle. */
export function spread(amount: number, places: number[]): number[] {
  let left = amount;
  let size = sum(places);
  return places.map((place) => {
    const share = size > 0 ? Math.round(left * (place / size)) : 0;
    left -= share;
    size -= place;
    return share;
  });
}

/** What a line costs without its coupons and promotions, which stand in the cart as lines of their own. */
export function costOf(line: SalesGoodsLine): number {
  const coupons = line.inTicketFlag ? (line.shareTicketMoney ?? 0) : 0;
  const promotions = line.inPromotion ? (line.sharePromMoney ?? 0) : 0;
  return Math.max(0, Math.round(line.dealPrice * line.salesNumber) - coupons - promotions);
}

/** Which books pay for which goods: the brand, the kind or the single goods. */
const SCOPES: Record<string, 'brandId' | 'kindId' | 'goodsId'> = {
  BDL: 'brandId',
  KDL: 'kindId',
  DDL: 'goodsId',
};

export const isForCertainGoods = ({ entityType = '' }: { entityType?: string }): boolean =>
  entityType in SCOPES;

export function covers(
  { entityType = '', goodsList = '' }: { entityType?: string; goodsList?: string },
  line: SalesGoodsLine,
): boolean {
  const scope = SCOPES[entityType];
  return !scope || goodsList.split(',').includes(line[scope] ?? '');
}

/** What is still to be paid on a cart, whose lines keep the shares of other pay ways. */
interface OpenCart {
  lines: number[];
  /** All goods together: less than the lines where something was paid before. */
  goods: number;
}

function openCart(lines: SalesGoodsLine[], keep: (shares: Shares) => Shares, goodsMoney: number): OpenCart {
  const kept = lines.map(({ goodsSalesPayDetailList }) => moneyOf(keep(goodsSalesPayDetailList ?? [])));
  const open = lines.map((line, place) => Math.max(0, costOf(line) - kept[place]!));
  const goods = Math.max(0, goodsMoney - sum(kept));
  // Rounded up, the goods cost more than their lines.
  return { lines: goods > sum(open) ? spread(goods, open) : open, goods };
}

const without =
  (...payWays: string[]) =>
  (shares: Shares): Shares =>
    shares.filter(({ payWay }) => !payWays.includes(payWay));
const withoutPoints = without('pointpay');

const share = (payWay: string, id: string, goodsId: string, payMoney: number): Shares =>
  payMoney > 0 ? [{ payWay, goodsId, info2: id, payMoney, info3: payWay, info4: '' }] : [];

const pointsMayPay = ({ pointDeductionCfg }: SalesGoodsLine) => Boolean(pointDeductionCfg);

/** What points may pay for the goods beside the shares that the lines have. */
export function openForPoints(lines: SalesGoodsLine[], goodsMoney: number): number {
  const open = openCart(lines, withoutPoints, goodsMoney);
  return Math.min(open.goods, sum(open.lines.filter((_, place) => pointsMayPay(lines[place]!))));
}

interface WantedSplit {
  books: MemberPayEntry[];
  lines: SalesGoodsLine[];
  wanted: number;
  goodsOpen: number;
  freightOpen: number;
}

/** Books for certain goods pay first, so that the others are left for the rest and the freight. */
export function splitOverBooks({
  books,
  lines,
  wanted,
  goodsOpen,
  freightOpen,
}: WantedSplit): MemberPaySplit {
  const open = openCart(lines, without('memberpay', 'pointpay'), goodsOpen);
  const paid = lines.map(() => 0);
  const used = new Map<MemberPayEntry, number>();
  let freight = 0;
  const general = books.filter((book) => !isForCertainGoods(book));
  for (const book of [...books.filter(isForCertainGoods), ...general]) {
    const most = Math.min(book.maxMoney, wanted - sum([...used.values()]));
    const places = lines.map((line, place) => (covers(book, line) ? open.lines[place]! - paid[place]! : 0));
    // Discounts leave lines with parts of a fen, which no book can give back.
    const covered = isForCertainGoods(book) ? toWholeFen(sum(places)) : sum(places);
    const forGoods = Math.min(most, covered, open.goods - sum(paid));
    spread(forGoods, places).forEach((money, place) => {
      paid[place]! += money;
    });
    const forFreight = isForCertainGoods(book) ? 0 : Math.min(most - forGoods, freightOpen - freight);
    freight += forFreight;
    used.set(book, forGoods + forFreight);
  }
  const forPoints = open.lines.map((money, place) =>
    pointsMayPay(lines[place]!) ? money - paid[place]! : 0,
  );
  return {
    totalGoodsMoney: sum(paid) + freight,
    selectedMemberPayList: books.map((book) => ({ ...book, useMoney: used.get(book)! })),
    salesGoodsList: lines.map(({ id, goodsId }, place) => ({
      id,
      goodsSalesPayDetailList: share('memberpay', id, goodsId, paid[place]!),
    })),
    freightPayDetailList: share('memberpay', FREIGHT_LINE, FREIGHT_LINE, freight),
    remainOrderExchangeAmount: Math.min(open.goods - sum(paid), sum(forPoints)),
  };
}

interface PointsToShare {
  lines: SalesGoodsLine[];
  money: number;
  goodsMoney: number;
  freight: number;
  freightShares: Shares;
}

/** Points pay for the goods first, then for the freight. Every line comes back with all its shares. */
export function sharePoints({ lines, money, goodsMoney, freight, freightShares }: PointsToShare) {
  const open = openCart(lines, withoutPoints, goodsMoney);
  const places = open.lines.map((each, place) => (pointsMayPay(lines[place]!) ? each : 0));
  const forGoods = Math.min(money, open.goods, sum(places));
  const keptOnFreight = withoutPoints(freightShares);
  if (money - forGoods > Math.max(0, freight - moneyOf(keptOnFreight)))
    throw new Refusal('抵扣金额超过积分可抵扣的金额');
  const shares = spread(forGoods, places);
  return [
    ...lines.map(({ id, goodsId, goodsSalesPayDetailList }, place) => ({
      id,
      goodsSalesPayDetailList: [
        ...withoutPoints(goodsSalesPayDetailList ?? []),
        ...share('pointpay', id, goodsId, shares[place]!),
      ],
    })),
    {
      id: FREIGHT_LINE,
      goodsSalesPayDetailList: [
        ...keptOnFreight,
        ...share('pointpay', FREIGHT_LINE, FREIGHT_LINE, money - forGoods),
      ],
    },
  ];
}
