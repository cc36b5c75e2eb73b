/** Over which ways the money of a book goes back, and why not as it came. Records in, records out. */

import type { BookRefundQuote, OriginalRechargePay } from '@/backend/contract/account-changes';
import type { ShopPayWay } from '@/core/application';
import { dayOf } from '@/core/dates';
import { fen, type Money, moneyText } from '@/services/money';
import type { PayWayKey } from '@/view/pay/payable';
import { sumOf } from '@/view/pay/ways/pay-parts';
import { isOnline } from '@/view/pay/ways/pay-way-choice';
import type { OriginalTrade, RefundEntry } from '@/view/refund/refund';

/** What the shop has set for such refunds. */
export interface ShopPayOuts {
  ways: ShopPayWay[];
  /** Offline ways that take any refund, and the one that is chosen first. */
  offline: PayWayKey[];
  first: PayWayKey;
  /** Scan-to-pay ways over which nothing goes back. */
  forbidden: PayWayKey[];
  /** As "yyyy-MM-dd". */
  today: string;
  childName(key: string, dictionary: string): string;
}

export interface PlannedWays {
  /** One way takes everything. */
  isSingle: boolean;
  entries: RefundEntry[];
  /** Why some of it can't go back as it came. */
  notice: string;
  /** What coupons have brought of the money that leaves the book. It stays in the shop. */
  coupons: OriginalRechargePay[];
  couponNotes: string[];
}

const isOpen = (way: ShopPayWay | undefined): way is ShopPayWay => way?.able === 'true';

/** Cash goes back in every shop, also where nobody has marked it. */
const openOffline = ({ ways, offline }: ShopPayOuts): ShopPayWay[] =>
  offline
    .map((key) => ways.find(({ type }) => type === key))
    .filter(isOpen)
    .filter(({ type, onlineType }) => type === 'cash' || onlineType === 'offOnline');

/** Undefined: the shop hasn't set any. */
export function standInWay(shop: ShopPayOuts): ShopPayWay | undefined {
  const open = openOffline(shop);
  return open.find(({ type }) => type === shop.first) ?? open[0];
}

const wayOf = ({ ways }: ShopPayOuts, key: PayWayKey): ShopPayWay | undefined =>
  ways.find(({ type }) => type === key);

const COUPONS = 'in_ticket_pay';
const isCoupon = ({ payWay }: Pick<OriginalRechargePay, 'payWay'>): boolean => payWay === COUPONS;

/** They only bring money. */
const oneWay = ['static_code_pay', 'appwxpay'];

function goesBack(shop: ShopPayOuts, key: PayWayKey, day: string): boolean {
  const { forbidden, today } = shop;
  const way = wayOf(shop, key);
  if (oneWay.includes(key) || (way && !isOpen(way))) return false;
  return !(isOnline(way) && (forbidden.includes(key) || (way?.ext8 === '1' && day !== today)));
}

/** `money` leaves the book. Of a whole book that can be more than its last top-up had brought, or less. */
export function planWays(quote: BookRefundQuote, money: Money, shop: ShopPayOuts): PlannedWays | null {
  const standIn = standInWay(shop);
  if (!standIn) return null;
  const day = dayOf(quote.createDate);
  const keys = (quote.refundMoneyType ?? '').split(',').filter(Boolean);
  const [only = '', ...more] = keys;
  const nameOf = (key: PayWayKey) => wayOf(shop, key)?.name ?? '';
  const entry = (way: PayWayKey, amount: Money, own: Partial<RefundEntry> = {}): RefundEntry => ({
    way,
    part: '',
    name: nameOf(way),
    money: amount,
    own: 0,
    gift: 0,
    points: 0,
    couponCode: '',
    locked: false,
    atLeast: 0,
    paidBack: true,
    trade: null,
    ...own,
  });
  const moved = (key: PayWayKey): string => {
    const open = openOffline(shop).length > 1;
    const where = open ? '，已默认退回为' : '，只能退回为';
    const choice = open ? '，可以修改退回为其它可选支付方式' : '';
    return `原支付方式【${nameOf(key)}】不能原路退款${where}${standIn.name}${choice}`;
  };
  const furtherWays = (used: PayWayKey[]) =>
    openOffline(shop)
      .filter(({ type }) => !used.includes(type))
      .map(({ type }) => entry(type, 0));
  const inShopOrder = (entries: RefundEntry[]) =>
    entries.toSorted((one, other) => placeOf(shop, one.way) - placeOf(shop, other.way));

  const paid = quote.rechargeRefundList ?? [];
  const byCoupons = paid.filter(isCoupon);
  const couponNotes = byCoupons.map((part) => couponNote(part, shop));
  const paidBy = (key: PayWayKey): Money => sumOf(paid.filter(({ payWay }) => payWay === key));

  const stays = !quote.payseq || goesBack(shop, only, day);
  // A phone gets back no more than it has paid.
  const isTooMuch = stays && isOnline(wayOf(shop, only)) && paidBy(only) > 0 && money - paidBy(only) >= fen;
  if (quote.payseq && (more.length > 0 || only === COUPONS || isTooMuch)) {
    const amounts = new Map<PayWayKey, Money>();
    const add = (way: PayWayKey, amount: Money) => amounts.set(way, (amounts.get(way) ?? 0) + amount);
    const notes: string[] = [];
    // What coupons have brought goes to nobody, also where the shop doesn't take them any more.
    const others = inOrder(paid, shop).filter((part) => !isCoupon(part));
    const shares = sharesOf([...byCoupons, ...others], money);
    const coupons = shares.filter(isCoupon);
    for (const { payWay, useMoney } of shares) {
      const goesAsItCame = isCoupon({ payWay }) || goesBack(shop, payWay, day);
      add(goesAsItCame ? payWay : standIn.type, useMoney);
      if (!goesAsItCame) notes.push(moved(payWay));
    }
    const rest = money - sumOf(shares);
    // Without its payments nobody knows what coupons have brought: the cashier enters what goes back.
    if (rest >= fen && paid.length > 0) add(standIn.type, rest);
    const entries = [...amounts].map(([way, amount]) =>
      way === COUPONS
        ? entry(way, amount, { locked: true, paidBack: false })
        : entry(way, amount, { trade: tradeOf(quote, shop, way, paidBy(way)) }),
    );
    const free = money - sumOf(coupons) < fen ? [] : furtherWays([...amounts.keys()]);
    return {
      isSingle: false,
      entries: inShopOrder([...entries, ...free]),
      notice: notes.join(';'),
      coupons,
      couponNotes,
    };
  }
  // Where the store names no way, nobody knows how the top-up was paid.
  if (!only) return { isSingle: true, entries: [], notice: '', coupons: [], couponNotes };
  const chosen = stays ? only : standIn.type;
  const first = entry(chosen, money, {
    trade: stays ? tradeOf(quote, shop, chosen, paidBy(chosen) || money) : null,
  });
  return {
    isSingle: true,
    entries: inShopOrder([first, ...furtherWays([chosen])]),
    notice: stays ? '' : moved(only),
    coupons: [],
    couponNotes,
  };
}

const placeOf = ({ ways }: ShopPayOuts, key: PayWayKey): number => ways.findIndex(({ type }) => type === key);

/** Without payments whose way the shop has deleted: their money goes back over the stand-in. */
const inOrder = (paid: OriginalRechargePay[], shop: ShopPayOuts): OriginalRechargePay[] =>
  paid
    .filter(({ payWay }) => placeOf(shop, payWay) >= 0)
    .toSorted((one, other) => placeOf(shop, one.payWay) - placeOf(shop, other.payWay));

/** What of this money each payment had brought, as long as there is some left. */
function sharesOf(paid: OriginalRechargePay[], money: Money): OriginalRechargePay[] {
  let left = money;
  return paid.map((part) => {
    const useMoney = Math.min(part.useMoney, left);
    left -= useMoney;
    return { ...part, useMoney };
  });
}

function couponNote({ payWay, key = '', useMoney }: OriginalRechargePay, { ways, childName }: ShopPayOuts) {
  const dictionary = ways.find(({ type }) => type === payWay)?.ext3 ?? '';
  return `${childName(key, dictionary)}支付金额:${moneyText(Math.round(useMoney / fen) * fen)},不可退！`;
}

/** Null: it goes back without the provider. */
function tradeOf(
  { payseq, oldPayid, oldtrxid, oldchnltrxid, createDate }: BookRefundQuote,
  { ways }: ShopPayOuts,
  way: PayWayKey,
  most: Money,
): OriginalTrade | null {
  if (!isOnline(ways.find(({ type }) => type === way))) return null;
  return {
    payLineId: oldPayid ?? '',
    requestNo: '',
    salesId: payseq ?? '',
    tradeNo: oldtrxid ?? '',
    channelNo: oldchnltrxid ?? '',
    date: createDate ?? '',
    isPartOfPayment: false,
    most,
  };
}
