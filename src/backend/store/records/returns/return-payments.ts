/** What goes back with goods: of each payment of their sale, and the points that they had earned. */
import type { PromotionAcctBooks, ReturnLine, SaleToReturn } from '@/backend/contract/returns';
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import { type Db, first } from '../../database';
import { FEN, sum, YUAN } from '../../money';
import { creditStatus } from '../members/credit-orders';
import { pointsWorth } from '../payments/funds';
import { isGoods } from '../payments/paid-lines';
import { usedGiftCards } from '../promotions/member-tickets';
import { givenValue } from '../promotions/promotion-effects';
import { type PayLineRow, payLinesOf } from '../sales/stored-documents';
import { inProportion, leftOfPayments, pointsWith, type Worth } from './return-values';
import {
  headerForReturn,
  left,
  paidRow,
  returnableSale,
  returnsOf,
  type SoldRow,
  settledReturnsOf,
  soldLinesLeft,
  soldRow,
} from './returned-sales';

export function saleToReturn(db: Db, salesNo: string, tillCode: string): SaleToReturn {
  const row = returnableSale(db, salesNo, tillCode);
  const goodssalesDetail = soldLinesLeft(db, row);
  return {
    goodssales: headerForReturn(db, row),
    goodssalesDetail,
    giftCouponsMap: giftCardsEarned(db, row, goodssalesDetail),
    goodssalesPay: payLinesLeft(db, row),
    gameLotteryFlag: JSON.parse(row.infoJson).hasWon ? '1' : '0',
    isDepoistOrderReturnFlag: goodssalesDetail.some(({ depositPojo }) => Boolean(depositPojo?.depositNumber)),
  };
}

/** Used gift cards count as earned by the first goods of the sale. Each is kept back once. */
function giftCardsEarned(db: Db, row: SoldRow, sold: ReturnLine[]): Record<string, Record<string, number>> {
  const keptBack = returnsOf(db, row.salesNo).flatMap(
    ({ infoJson }): string[] => JSON.parse(infoJson).useGiftCouponsIds ?? [],
  );
  const cards = usedGiftCards(db, row.salesNo).filter(({ no }) => !keptBack.includes(no));
  const [earning] = sold.filter(isGoods);
  if (!earning || cards.length === 0) return {};
  return { [earning.id]: Object.fromEntries(cards.map(({ no, money }) => [no, money])) };
}

/** What of the worth of returned goods stays with the shop for the gift cards that they had earned. */
export function giftCardsKept(db: Db, row: SoldRow, sold: ReturnLine[], returned: ReturnLine[]): number {
  const earned = giftCardsEarned(db, row, sold);
  return sum(returned.flatMap(({ id }) => Object.values(earned[id] ?? {})));
}

/** Money of one way and one book; change that went to the member card paid for nothing. */
const wayOf = ({ payWay, info4 }: PayLineRow) => `${payWay} ${info4}`;
const payments = (db: Db, salesNo: string) =>
  payLinesOf(db, salesNo).filter(({ info1 }) => info1 !== 'recharge');

/** What a sale has paid to have its goods brought goes back under the number of that delivery. */
const freightBack = (db: Db, salesNo: string) => returnsOf(db, `S${salesNo}`);

const paidBackOf = (db: Db, salesNo: string) =>
  [...returnsOf(db, salesNo), ...freightBack(db, salesNo)].map((row) => row.salesNo);

function payLinesLeft(db: Db, row: SoldRow): GoodsSalesPay[] {
  const paid = payments(db, row.salesNo);
  const back = paidBackOf(db, row.salesNo).flatMap((no) => payLinesOf(db, no));
  const amounts = leftOfPayments(
    paid.map((line) => ({ way: wayOf(line), money: line.payMoney })),
    back.map((line) => ({ way: wayOf(line), money: -line.payMoney })),
  );
  return paid.map((line, place) => described(db, line, row, amounts[place]!));
}

/**
 * Of money that goes back, the part that the member had paid in himself. The rest was given to him, and the last refund
 * takes all that is left of it.
 */
export function paidInPart(db: Db, salesNo: string, amount: number, book = ''): number {
  const documents = [salesNo, ...paidBackOf(db, salesNo)];
  const lines = documents
    .flatMap((no) => payLinesOf(db, no))
    .filter(({ payWay, info4 }) => payWay === 'memberpay' && info4 === book);
  const left = lines.reduce((sum, { payMoney }) => sum + payMoney, 0);
  const gift = lines.reduce((sum, { payMoney, ownMoney }) => sum + payMoney - ownMoney, 0);
  return left > 0 ? amount - Math.round((Math.min(amount, left) * gift) / left / FEN) * FEN : amount;
}

/** The pay line with the part of it that is asked for. */
function described(db: Db, line: PayLineRow, { memberId, salesDate }: SoldRow, money: number): GoodsSalesPay {
  const { payId, payWay, payName, info1, info4, exField1, tradeId, salesNo } = line;
  const own = payWay === 'memberpay' ? paidInPart(db, salesNo, money, info4) : 0;
  return {
    payWay,
    payName,
    payMoney: money,
    info1,
    info4,
    exField1,
    id: money > 0 ? payId : undefined,
    info2: tradeId,
    payNo: tradeId && `42${tradeId}`,
    info3: payWay === 'pointpay' ? String(pointsWorth(money)) : '',
    ...brandOf(db, line),
    memberId,
    salesId: salesNo,
    createDate: salesDate,
    creditRepaymentStatus: creditStatus(db, salesNo)?.status,
    exField3: String(own),
    exField4: String(payWay === 'memberpay' ? money - own : 0),
  };
}

/** A brand's coupon pays under the kind of its brand, and keeps its own number. */
function brandOf(db: Db, { payWay, info4 }: PayLineRow): Partial<GoodsSalesPay> {
  if (payWay !== 'brand_coupon') return {};
  const coupon = first<{ brandType: string }>(
    db,
    'select brandType from brandCoupon where couponCode = ?',
    info4,
  );
  return { info3: info4, info4: coupon?.brandType ?? '' };
}

/** What goods cost, as the sale has them. Whatever prices the till sends, these count. */
export function worthOf(sold: ReturnLine[], returned: ReturnLine[]): number {
  const units = new Map(returned.map(({ id, salesReturnNo }) => [id, salesReturnNo]));
  return sold.reduce((sum, { id, dealPrice }) => sum + dealPrice * (units.get(id) ?? 0), 0);
}

/** For goods that have suffered the customer gets less than he paid. */
const discountOn = (sold: ReturnLine[], returned: ReturnLine[]): number =>
  returned.reduce((sum, { id, dealPrice, salesReturnNo }) => {
    const paid = sold.find((line) => line.id === id)?.dealPrice ?? dealPrice;
    // What costs nothing comes back without a price.
    return sum + Math.max(0, paid - (dealPrice ?? paid)) * salesReturnNo;
  }, 0);

export const takesAll = (sold: ReturnLine[], returned: ReturnLine[]): boolean => {
  const units = new Map(returned.map(({ id, salesReturnNo }) => [id, salesReturnNo]));
  return sold.filter(isGoods).every((line) => left(line) === (units.get(line.id) ?? 0));
};

/** How the document was paid, each line with what this return takes from it; all of it without a return. */
export function payLinesForReturn(db: Db, documentNo: string, returned?: ReturnLine[]): GoodsSalesPay[] {
  if (!returned) return payLinesLeft(db, paidRow(db, documentNo));
  const row = soldRow(db, documentNo);
  const lines = payLinesLeft(db, row);
  const sold = soldLinesLeft(db, row);
  const open = lines.map(({ payMoney }) => payMoney);
  const given = discountOn(sold, returned);
  const isWhole = takesAll(sold, returned) && given === 0;
  // Goods that come back were delivered all the same: their freight stays paid, unless it went back before.
  const { freightPrice = 0, freightDiscount = 0 } = JSON.parse(row.infoJson);
  const hasFreight = freightBack(db, documentNo).length === 0;
  const whole = sum(open) - (hasFreight ? freightPrice - freightDiscount : 0);
  const shares = inProportion(isWhole ? whole : worthOf(sold, returned) - given, open);
  return payments(db, documentNo).map((line, place) => described(db, line, row, shares[place]!));
}

/** Shares an amount over what was paid with the document. */
export function payLinesFor(db: Db, row: SoldRow, amount: number): GoodsSalesPay[] {
  const paid = payments(db, row.salesNo);
  const shares = inProportion(
    amount,
    paid.map(({ payMoney }) => payMoney),
  );
  return paid.flatMap((line, place) => {
    const share = shares[place]!;
    // The provider knows it as a part of that payment.
    const payment = share < line.payMoney ? { salesPayId: line.payId } : {};
    return share > 0 ? { ...described(db, line, row, share), ...payment } : [];
  });
}

/** Stored value that promotions gave with the sale goes with the last of its goods. */
export function valueTakenBack(db: Db, salesNo: string, returned: ReturnLine[]): PromotionAcctBooks {
  const row = soldRow(db, salesNo);
  const sold = soldLinesLeft(db, row, settledReturnsOf(db, salesNo));
  const given = takesAll(sold, returned) ? givenValue(db, JSON.parse(row.infoJson)) : [];
  const books = given.map(({ left: _, ...book }) => book);
  const short = given.filter(({ left: held, giftAmount }) => held < giftAmount);
  const tips = short.map(
    ({ name, left: held, giftAmount }) => `${name}余额${held / YUAN}元，需扣回${giftAmount / YUAN}元`,
  );
  return {
    promotionAcctBookList: books,
    showPromotionAcctBookList: books,
    showTips: tips.join('；') || undefined,
  };
}

/** The points that a member loses with goods that come back. */
export function pointsTakenBack(db: Db, salesNo: string, returned: ReturnLine[]): number {
  if (!salesNo) {
    const worth = returned.reduce((sum, { dealPrice, salesReturnNo }) => sum + dealPrice * salesReturnNo, 0);
    return Math.max(0, Math.floor(worth / YUAN));
  }
  const row = soldRow(db, salesNo);
  const returns = settledReturnsOf(db, salesNo);
  const sold = soldLinesLeft(db, row, returns);
  return pointsWith(worthOfSale(row, sold, returns), worthOf(sold, returned), YUAN);
}

function worthOfSale(row: SoldRow, sold: ReturnLine[], returns: SoldRow[]): Worth {
  const total = (units: (line: ReturnLine) => number) =>
    sold.reduce((sum, line) => sum + line.dealPrice * units(line), 0);
  return {
    due: total(({ salesNumber }) => salesNumber),
    paid: JSON.parse(row.infoJson).realPay,
    points: row.points,
    back: total(({ returnToltalNum = 0 }) => returnToltalNum),
    pointsBack: -returns.reduce((sum, { points }) => sum + points, 0),
  };
}
