/** The list of what goes back, which is plan, dialog and request at once. */
import type { ShopPayWay } from '@/core/application';
import type { Money } from '@/services/money';
import type { PayWayKey } from '@/view/pay/payable';
import type { RefundEntry } from './refund';

export const newEntry = (
  way: PayWayKey,
  name: string,
  money: Money,
  more: Partial<RefundEntry> = {},
): RefundEntry => ({
  way,
  name,
  money,
  part: '',
  own: money,
  gift: 0,
  points: 0,
  couponCode: '',
  locked: false,
  atLeast: 0,
  paidBack: true,
  trade: null,
  ...more,
});

const cardName = '会员卡';

/** Cash and card have a name also where the shop's table of ways lacks them. */
export const wayName = (ways: ShopPayWay[], key: PayWayKey, otherwise = ''): string =>
  ways.find(({ type }) => type === key)?.name ||
  otherwise ||
  ({ cash: '现金', memberpay: cardName }[key] ?? '');

export const isPaidBack = ({ paidBack }: RefundEntry): boolean => paidBack;

export const sumOf = (entries: RefundEntry[]): Money => entries.reduce((sum, { money }) => sum + money, 0);

/** How many of `points`, which were worth `worth` in all, belong to this money. */
export const pointsFor = (money: Money, points: number, worth: Money): number =>
  worth > 0 ? Math.round((points * money) / worth) : points;

/** When less of a member's money goes back, the part that was given to him shrinks first. */
export function sharesOf(entry: RefundEntry): Pick<RefundEntry, 'own' | 'gift' | 'points'> {
  const { money, own, gift, points } = entry;
  const left = Math.min(money, Math.max(0, gift - Math.max(0, own + gift - money)));
  return { own: money - left, gift: left, points: pointsFor(money, points, own + gift) };
}

export function setMoney(entry: RefundEntry, money: Money): void {
  entry.money = money;
  Object.assign(entry, sharesOf(entry));
}

/** Points, credit and the parts of a way are worth what they were: they change only when nothing else is left. */
const isFixed = ({ way, part }: RefundEntry): boolean =>
  part !== '' || ['pointpay', 'membercredit', 'in_ticket_pay'].includes(way);

const lastOf = (entries: RefundEntry[], first?: PayWayKey): RefundEntry[] => {
  const rank = (entry: RefundEntry) => {
    if (entry.way === 'pointpay') return 4;
    if (isFixed(entry)) return 3;
    if (entry.trade) return 2;
    return entry.way === first ? 0 : 1;
  };
  return entries
    .filter(isPaidBack)
    .reverse()
    .sort((one, other) => rank(one) - rank(other));
};

/**
 * Less goes back: off the `first` way, then off the last, and off an online one only when there is no other. What the
 * shop forces back a way sinks with it.
 */
export function takeOff(entries: RefundEntry[], money: Money, first?: PayWayKey): void {
  let left = money;
  for (const entry of lastOf(entries, first)) {
    const taken = Math.min(entry.money, left);
    setMoney(entry, entry.money - taken);
    entry.atLeast = Math.max(0, entry.atLeast - taken);
    left -= taken;
  }
}

/**
 * More goes back: on the last way that can carry it. Where only points, credit or books have paid, it joins the largest of
 * them, and nobody gets cash for it.
 */
function addOn(entries: RefundEntry[], money: Money): void {
  const carries = ({ money: planned, trade }: RefundEntry) =>
    planned > 0 && (trade === null || planned + money <= trade.most);
  const carriers = lastOf(entries).filter(carries);
  const [largest] = carriers.toSorted((one, other) => other.money - one.money);
  const taker =
    carriers.find((entry) => !isFixed(entry)) ?? largest ?? entries.find(({ way }) => way === 'cash');
  if (taker) setMoney(taker, taker.money + money);
  else entries.push(newEntry('cash', wayName([], 'cash'), money));
}

/** Makes the sum what it has to be. What is too much comes off the `first` way. */
export function bringTo(entries: RefundEntry[], total: Money, first?: PayWayKey): void {
  const difference = total - sumOf(entries);
  if (difference > 0) addOn(entries, difference);
  else if (difference < 0) takeOff(entries, -difference, first);
}
