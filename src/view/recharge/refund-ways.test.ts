/*
 * Gives planWays a made-up shop and a quote of how a top-up was paid, and reads off where the
 * refund goes. `quote` turns yuan into money units, and shownWays folds the planned entries into
 * one line of text to compare. The first table refunds 100 yuan and also checks the notice for the
 * cashier; the second pays out a book that holds more or less than was last paid and adds up the
 * coupons' share. Cases share one shop and spread their changes into a copy.
 */
import { expect, test } from 'vitest';
import type { BookRefundQuote } from '@/backend/contract/account-changes';
import type { ShopPayWay } from '@/core/application';
import { type PlannedWays, planWays, type ShopPayOuts } from './refund-ways';

const way = (type: string, more: Partial<ShopPayWay> = {}) =>
  ({ type, name: type, able: 'true', child: [], ...more }) as ShopPayWay;
const online = { onlineType: 'online' };

/**
 * `today` is fixed to the day that `quote` uses, so the cases don't hang on the clock. The ext8 of
 * alipay goes with the cases where it takes money back on that day but not on the next.
 */
const shop: ShopPayOuts = {
  ways: [
    way('cash'),
    way('wxpay', online),
    way('alipay', { ...online, ext8: '1' }),
    way('unionpay', { onlineType: 'offOnline' }),
    way('oldpay', { able: 'false' }),
    way('static_code_pay'),
    way('in_ticket_pay', { ext3: 'kinds' }),
  ],
  offline: ['cash', 'unionpay'],
  first: 'cash',
  forbidden: [],
  today: '2027-01-02',
  childName: (key) => key,
};
/**
 * With a single offline way there is nothing else to choose, which changes the notice from a
 * default to the only way.
 */
const cashOnly = { ...shop, offline: ['cash'] };

/** Paid in yuan by each way, on that day. */
function quote(paid: Record<string, number>, more: BookRefundQuote = {}): BookRefundQuote {
  // One yuan is 10000 units, so 100 becomes 1000000, the amount that the first table refunds.
  const parts = Object.entries(paid).map(([payWay, yuan]) => ({ payWay, useMoney: yuan * 10000, key: 'A' }));
  return {
    payseq: 'CZ1',
    createDate: '2027-01-02 09:00:00',
    refundMoneyType: Object.keys(paid).join(),
    rechargeRefundList: parts,
    ...more,
  };
}
/**
 * One second before the shop's today begins: the calendar day decides, not the hours gone by.
 */
const yesterday = { createDate: '2027-01-01 23:59:59' };

const moved = (name: string) =>
  `原支付方式【${name}】不能原路退款，已默认退回为cash，可以修改退回为其它可选支付方式`;

/** In the shop's order; those over the provider are marked. */
const shownWays = ({ entries }: PlannedWays): string =>
  entries
    .map(({ way: key, money, trade, paidBack }) =>
      paidBack ? `${key}${trade ? '*' : ''} ${money / 10000}` : `${key}(${money / 10000})`,
    )
    .join(', ');

/** Where it goes, and what the cashier is told. */
test.each<[string, BookRefundQuote, ShopPayOuts, string, string]>([
  ['as it came', quote({ cash: 100 }), shop, 'cash 100, unionpay 0', ''],
  ['to the phone', quote({ wxpay: 100 }), shop, 'cash 0, wxpay* 100, unionpay 0', ''],
  [
    'over a way that takes back the same day',
    quote({ alipay: 100 }),
    shop,
    'cash 0, alipay* 100, unionpay 0',
    '',
  ],
  ['and none later', quote({ alipay: 100 }, yesterday), shop, 'cash 100, unionpay 0', moved('alipay')],
  [
    'a way that the shop bars',
    quote({ wxpay: 100 }),
    { ...shop, forbidden: ['wxpay'] },
    'cash 100, unionpay 0',
    moved('wxpay'),
  ],
  ['a way that is switched off', quote({ oldpay: 100 }), shop, 'cash 100, unionpay 0', moved('oldpay')],
  [
    'a way that only brings money',
    quote({ static_code_pay: 100 }),
    cashOnly,
    'cash 100',
    '原支付方式【static_code_pay】不能原路退款，只能退回为cash',
  ],
  ['several, each as it came', quote({ wxpay: 60, cash: 40 }), shop, 'cash 40, wxpay* 60, unionpay 0', ''],
  [
    'several, of which one stays',
    quote({ alipay: 60, cash: 40 }, yesterday),
    shop,
    'cash 100, unionpay 0',
    moved('alipay'),
  ],
  [
    'coupons stay in the shop',
    quote({ in_ticket_pay: 20, cash: 80 }),
    shop,
    'cash 80, unionpay 0, in_ticket_pay(20)',
    '',
  ],
  ['also where they have paid all', quote({ in_ticket_pay: 100 }), shop, 'in_ticket_pay(100)', ''],
  ['nobody knows how it was paid', quote({}, { payseq: null }), shop, '', ''],
])('%s', (_, paid, rules, expected, notice) => {
  // An unknown way of payment still gives a plan, without entries or notice. A null plan would
  // make shownWays throw and fail the case.
  const plan = planWays(paid, 1000000, rules)!;
  expect([shownWays(plan), plan.notice]).toEqual([expected, notice]);
});

/** What goes back of a book that holds so many yuan, and what the coupons of its last top-up have brought of that. */
test.each<[string, Record<string, number>, number, string, number]>([
  [
    'more than coupons had paid last',
    { in_ticket_pay: 50 },
    150,
    'cash 100, unionpay 0, in_ticket_pay(50)',
    50,
  ],
  ['more than a phone had paid last', { wxpay: 50 }, 150, 'cash 100, wxpay* 50, unionpay 0', 0],
  ['less than was paid', { in_ticket_pay: 20, cash: 30 }, 40, 'cash 20, unionpay 0, in_ticket_pay(20)', 20],
  ['less than coupons had paid', { in_ticket_pay: 20, cash: 30 }, 15, 'cash 0, in_ticket_pay(15)', 15],
])('a whole book holds %s', (_, paid, held, expected, byCoupons) => {
  // Coupons are counted first. If they paid 50 and the book holds 150, cash gets 100; if they paid
  // 20 and it holds 15, they take all 15 and cash gets 0.
  const plan = planWays(quote(paid), held * 10000, shop)!;
  const sum = plan.coupons.reduce((all, { useMoney }) => all + useMoney, 0);
  expect([shownWays(plan), sum]).toEqual([expected, byCoupons * 10000]);
});

// Here `first` still names cash, yet an empty offline list gives null and not a plan without
// entries.
test('a shop that has set no way for it pays nothing back', () => {
  expect(planWays(quote({ cash: 1 }), 1, { ...shop, offline: [] })).toBeNull();
});
