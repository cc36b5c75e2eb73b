/*
 * Checks how a refund's money is shared out among ways of paying, for whole sales, parts of sales,
 * orders, freights and goods without a sale. The cases start from one shop fixture and two
 * builders, payLine for how something was paid and back for the refund, and override the fields
 * they are about. The planner turns these and a set of route rules into entries, a message and
 * flags, which are held against expected values. One test runs two thousand seeded mixes and looks
 * at sums and limits; the others are tables or single cases with worked amounts. Money is counted
 * in units of which 10,000 make a yuan.
 */
import { expect, test } from 'vitest';
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import { fen } from '@/services/money';
import { payWay } from '@/view/pay/ways/pay-way-fixture';
import type { MoneyBack, ShopRefunds } from './money-back';
import { planWithoutSale } from './plan-one-way';
import { planRefund } from './plan-refund';
import { sumOf } from './refund-entries';
import { getGainsLossCash } from './refund-rounding';
import { type RouteRules, routeRules } from './route-rules';

const online = { onlineType: 'online' };
const closed = { able: 'false' };
/**
 * The list sets traits against each other: open and closed, online and not, parents whose child
 * pays stand for themselves, and ways barred by a flag or by the shop's forbidden list. A way
 * added here also enters the keys, which changes what the random mixes draw for a given seed.
 */
const ways = [
  payWay('cash'),
  payWay('wxpay', online),
  payWay('alipay', { ...online, ext8: '1' }),
  payWay('forbidden', online),
  payWay('oldpay', { ...online, ...closed }),
  payWay('unionpay', { onlineType: 'offOnline' }),
  payWay('transfer', { onlineType: 'offOnline', ext11: 'false' }),
  payWay('cheque', { onlineType: 'offOnline', ...closed }),
  payWay('voucher', { ext2: 'parents', ext3: 'voucher_type' }),
  payWay('oldvoucher', { ext2: 'parents', ext3: 'voucher_type', ...closed }),
  payWay('coupon', { ext2: 'parents', ext3: 'TICKETCHILDPAY' }),
  payWay('oldcoupon', { ext2: 'parents', ext3: 'TICKETCHILDPAY', ...closed }),
  payWay('memberpay', { ext2: 'combination' }),
  payWay('membercredit', { ext2: 'combination' }),
  payWay('pointpay', closed),
  ...['card_pay', 'static_code_pay', 'pre_pay', 'self_pay', 'in_ticket_pay', 'dou_grp_pay'].map((type) =>
    payWay(type, { onlineType: 'offOnline' }),
  ),
];
/** With two ways that the shop has deleted; over the second one phones had paid. */
const keys = [...ways.map(({ type }) => type), 'deleted', 'deletedpay'];

/**
 * The plainest shop: it has no rule of its own, offers no further ways, and cash takes the money
 * of closed ways. Tests spread it and override single settings, so a changed default here reaches
 * nearly every case.
 */
const shop: ShopRefunds = {
  ways,
  rule: null,
  forbidden: ['forbidden'],
  offline: [],
  standIn: 'cash',
  toCard: false,
  cardFirst: false,
  changesLater: false,
  // A child pay is named by its part, so names in the entries can be told from the line's info4.
  childName: (key) => key,
};

/**
 * The id follows the first argument, not a payWay given in the overrides, so lines built from the
 * same first argument share an id unless the caller sets one. Only the way called deleted gets an
 * empty payNo; deletedpay keeps one, and the two are expected to go back differently.
 */
const payLine = (payWay: string, payMoney: number, more: Partial<GoodsSalesPay> = {}): GoodsSalesPay => ({
  id: `P-${payWay}`,
  payWay,
  payMoney,
  payName: payWay,
  info1: '',
  info4: '',
  exField1: '',
  memberId: 'M1',
  createDate: '2026-03-01 10:00:00',
  payNo: payWay === 'deleted' ? '' : `C-${payWay}`,
  ...more,
});

/**
 * By default the refund is whole and falls on the very day of payLine's createDate. A test about a
 * later day has to move one of the two dates. The total is the sum of the lines unless it is
 * overridden.
 */
const back = (lines: GoodsSalesPay[], more: Partial<MoneyBack> = {}): MoneyBack => ({
  lines,
  total: lines.reduce((sum, { payMoney }) => sum + payMoney, 0),
  roundedUp: 0,
  isWhole: true,
  isFull: true,
  selfPaid: false,
  today: '2026-03-01',
  ...more,
});

/** The same mixes at each run. */
function dice(seed: number) {
  // Every draw advances this one state, so a mix depends on the order of the draws. One more draw
  // in the middle gives each seed another sale from there on.
  let state = seed;
  const below = (limit: number) => {
    // The seed must not be zero, because zero would stay zero for ever. The product stays below 2
    // to the power of 53, so the arithmetic is exact and runs alike everywhere.
    state = (state * 48271) % 2147483647;
    return state % limit;
  };
  // The list must not be empty: a remainder by zero is NaN, and the element would be undefined in
  // spite of the assertion.
  const oneOf = <T>(list: readonly T[]): T => list[below(list.length)]!;
  return { below, oneOf, maybe: () => below(2) === 1 };
}

const sumOfLines = (lines: GoodsSalesPay[]) => lines.reduce((sum, { payMoney }) => sum + payMoney, 0);

/** A sale paid with anything, in a shop with any settings. */
function mix(seed: number) {
  const { below, oneOf, maybe } = dice(seed);
  const rules = oneOf(Object.keys(routeRules) as (keyof typeof routeRules)[]);
  // The name of the rule set decides whether the refund is of a part. A new set for parts must
  // therefore begin with the same word, or it would be tried with whole refunds only.
  const isWhole = !rules.startsWith('part');
  const memberId = maybe() ? 'M1' : '';
  const creditRepaymentStatus = oneOf(['', '3']);
  // One to five lines. A single one in a whole refund may take the planner's path for one way,
  // more of them take the path for several.
  const lines = Array.from({ length: 1 + below(5) }, (_, place) => {
    // Half of the amounts are whole fen, from 0.01 to 500 yuan. The others run from 1 to 50,000
    // units, up to 5 yuan, and mostly end within a fen, which brings rounding into play.
    const payMoney = (1 + below(50_000)) * (maybe() ? fen : 1);
    // Member and repayment status are drawn once for the sale, but the date anew for each line: it
    // is either the day of the refund or two days before it.
    const marks = { memberId, creditRepaymentStatus, createDate: oneOf(['2026-03-01', '2026-02-27']) };
    const parts = { info4: oneOf(['', 'B1', 'B2']), info3: '12', exField4: maybe() ? '300' : '' };
    // Ids by place stay unique even when two lines have the same way. The test needs that to find
    // the line an online trade belongs to.
    return payLine(oneOf(keys), payMoney, { id: `P${place}`, ...marks, ...parts });
  });
  // About half of the ways get a rule, with a random list of permitted substitutes and a default
  // that need not be on that list. Deleted ways can turn up in all three places.
  const goodsSalesPayConfigDetailList = keys.filter(maybe).map((payWay) => ({
    payWay,
    useReturnPayWay: keys.filter(maybe).join(','),
    defaultReturnPayWay: oneOf(keys),
  }));
  const settings: ShopRefunds = {
    ...shop,
    offline: keys.filter(maybe),
    standIn: oneOf(['cash', 'memberpay']),
    toCard: maybe(),
    cardFirst: maybe(),
    changesLater: maybe(),
    rule: { goodsSalesPayConfig: { backtrackMode: oneOf(['', '1']) }, goodsSalesPayConfigDetailList },
  };
  const money = back(lines, { isWhole, selfPaid: maybe(), isFull: maybe() });
  // Matches coupon and oldcoupon, the two parents whose child pays are never paid back. Their sum
  // has to show up again in the entries marked so.
  const coupons = sumOfLines(lines.filter(({ payWay }) => payWay.endsWith('coupon')));
  if (!isWhole) {
    // Rounding, or gift cards that the goods had earned.
    money.roundedUp = below(500);
    // The reduction goes no further than the coupons, since their entries stay in the plan in
    // full. With a total of 900 and coupons of 300 it is 0 to 600, so the total never drops below
    // 300.
    const off = below(money.total - coupons + 1);
    money.total += maybe() ? money.roundedUp : -off;
  }
  return { rules, money, settings, coupons };
}

test('whatever a sale was paid with, all of it goes back, and over no online payment more than it brought', () => {
  // Reads the fixture and not the planner's own helper, so the check stays independent. Deleted
  // ways aren't in the list and count as not online, which means that they may not carry a trade.
  const isOnline = (type: string) => ways.some((each) => each.type === type && each.onlineType === 'online');
  // Failures are collected instead of asserted in the loop, so one bad seed doesn't hide behind an
  // exception in the middle of the run.
  const wrong: object[] = [];
  for (let seed = 1; seed <= 2000; seed++) {
    const { rules, money, settings, coupons } = mix(seed);
    const { entries } = planRefund(money, routeRules[rules], settings);
    const isSound = entries.every((entry) => {
      const { way, own, gift, atLeast, trade } = entry;
      const paid = money.lines.find(({ id }) => id === trade?.payLineId);
      // An online payment may give back what it brought, rounded up to a whole fen, plus what the
      // sale had been rounded up by. For 50,030 paid and 200 rounded up that is 50,100 + 200 =
      // 50,300. Entries without a trade have no limit.
      const most = paid ? Math.ceil(paid.payMoney / fen) * fen + money.roundedUp : Number.POSITIVE_INFINITY;
      const shares = own + gift === entry.money && own >= 0 && gift >= 0;
      // The equality works both ways: an online entry must point to a line of the sale, and an
      // entry of another way must not.
      return shares && isOnline(way) === Boolean(paid) && entry.money >= atLeast && entry.money <= most;
    });
    const kept = sumOf(entries.filter(({ paidBack }) => !paidBack));
    const online = entries.filter(({ trade }) => trade).length;
    // The entries sum to the refund's total with coupons included, those not paid back sum to
    // exactly the coupons, and no more than one entry goes through a provider.
    if (!isSound || sumOf(entries) !== money.total || kept !== coupons || online > 1)
      wrong.push({ seed, rules, money, entries });
  }
  // Only the first failure is printed; its seed is enough to build the same mix again.
  expect(wrong.slice(0, 1)).toEqual([]);
});

/** Where 10 yuan go, by each set of rules; "card" is the member's, which stands in where the shop says so. */
test.each<[string, string, string, string, string]>([
  // Whole by the shop's rule, whole without, part by the rule, part without.
  ['cash', 'cash', 'cash', 'cash', 'cash'],
  ['wxpay', 'wxpay', 'wxpay', 'wxpay', 'wxpay'],
  ['card_pay', 'cash', 'cash', 'cash', 'cash'],
  ['pre_pay', 'memberpay', 'memberpay', 'cash', 'cash'],
  ['membercredit', 'membercredit', 'memberpay', 'membercredit', 'membercredit'],
  ['in_ticket_pay', 'in_ticket_pay', 'in_ticket_pay', 'in_ticket_pay', 'in_ticket_pay'],
  ['pointpay', 'pointpay', 'pointpay', 'pointpay', 'pointpay'],
  // Barred, closed, barred for parts alone, and deleted.
  ['forbidden', 'memberpay', 'memberpay', 'cash', 'cash'],
  ['alipay', 'memberpay', 'memberpay', 'cash', 'cash'],
  ['cheque', 'memberpay', 'memberpay', 'memberpay', 'memberpay'],
  ['transfer', 'transfer', 'transfer', 'cash', 'cash'],
  ['deleted', 'deleted', 'deleted', 'deleted', 'deleted'],
  ['deletedpay', 'memberpay', 'memberpay', 'cash', 'cash'],
  ['oldvoucher', 'memberpay', 'memberpay', 'memberpay', 'memberpay'],
])('what was paid with %s', (payWay, ...expected) => {
  // The date lies before the day of the refund, and the status is the one for credit that the
  // member has already repaid. Without it membercredit would go back as credit under the plain
  // rules for parts too, so the row would say less.
  const paid = { createDate: '2026-02-27 10:00:00', creditRepaymentStatus: '3' };
  // The second line forces the path for several ways. Its amount differs, so the entry that took
  // the first line can be recognised by its 100,000.
  const lines = [payLine(payWay, 100_000, { ...paid, info4: 'A' }), payLine('unionpay', 50_000)];
  // A rule without any substitutes: the sets that follow the shop's rule apply, but no way is
  // redirected by it.
  const rule = { goodsSalesPayConfig: { backtrackMode: '' }, goodsSalesPayConfigDetailList: [] };
  // The order of these names is the order of the columns in the table.
  const taken = (['wholeByShopRule', 'whole', 'partByShopRule', 'part'] as const).map((name) => {
    const money = back(lines, { isWhole: name.startsWith('whole') });
    const { entries } = planRefund(money, routeRules[name], { ...shop, rule, standIn: 'memberpay' });
    return entries.filter((entry) => entry.money === 100_000).map(({ way: taker }) => taker);
  });
  // Flattening also exposes a way that took nothing or was split: the list would then be shorter
  // or longer than four.
  expect(taken.flat()).toEqual(expected);
});

const { order, orderByShopRule, freight } = routeRules;
/**
 * Differs from freight in one flag. In the table the money then opens on cash, and a way that
 * could take it back is offered beside it without an amount.
 */
const freightInCash = { ...freight, opensOnCash: true };
const told = (words: string) => `请提醒客户:${words}`;

/**
 * Ten yuan of a member, in a shop whose other refunds don't go to his card: the way that takes them, the ways that may,
 * and what the cashier reads.
 */
test.each<[string, RouteRules, string, string[], string]>([
  ['wxpay', order, 'wxpay', ['cash'], told('本单在线支付金额:10.00会直接退回到客户支付账户')],
  ['wxpay', freightInCash, 'cash', ['wxpay'], ''],
  ['forbidden', order, 'memberpay', ['cash'], '原支付方式【forbidden】不支持原路退款，只能退到会员卡或现金'],
  [
    'oldpay',
    order,
    'memberpay',
    ['cash'],
    told('原在线支付方式已关闭，本单在线支付金额:10.00已累加到会员卡里退回给客户'),
  ],
  ['cheque', order, 'memberpay', ['cash'], told('原支付方式已关闭，本单金额:10.00使用【会员卡】退回给客户')],
  ['cheque', orderByShopRule, 'cash', [], told('原支付方式已关闭，本单金额:10.00使用【现金】退回给客户')],
  ['cheque', freightInCash, 'cash', [], told('原支付方式已关闭，本单金额:10.00使用【现金】退回给客户')],
  ['card_pay', order, 'cash', [], '原支付方式【card_pay】不支持原路退款，只能退到现金'],
  ['self_pay', freight, 'cash', [], told('【自助付款】订单客户已付款，本单金额:10.00使用【现金】退回给客户')],
  ['membercredit', freight, 'membercredit', [], ''],
  ['pointpay', freight, 'pointpay', [], ''],
  ['membercredit', freightInCash, 'cash', ['membercredit'], ''],
])('a document paid with %s alone', (payWay, rules, taker, others, message) => {
  const money = back([payLine(payWay, 100_000)], { selfPaid: true });
  // unionpay is on the shop's list of further ways, yet no row expects it: a document paid in one
  // way is offered at most cash or the original way beside the taker.
  const plan = planRefund(money, rules, { ...shop, offline: ['unionpay'], standIn: 'memberpay' });
  // The comparison with zero binds first, so this splits the plan into entries that have money and
  // entries that are merely offered.
  const [takes, offered] = [true, false].map((has) =>
    plan.entries.filter((entry) => entry.money > 0 === has),
  );
  expect([takes, offered].map((entries) => entries!.map(({ way }) => way))).toEqual([[taker], others]);
  expect(plan.message).toBe(message);
});

test('without numbers the money goes back as it came, and only a line without money takes nothing', () => {
  const lines = [payLine('memberpay', 100_000), payLine('unionpay', 50_000), payLine('cheque', 0)];
  // The ids are taken away from all three lines, and the plan must still find its ways by the
  // payWay alone.
  const { entries } = planRefund(back(lines.map((line) => ({ ...line, id: undefined }))), freight, shop);
  expect(entries.filter(({ money }) => money > 0).map(({ way, money }) => [way, money])).toEqual([
    ['memberpay', 100_000],
    ['unionpay', 50_000],
  ]);
});

// Three of the four lines, 10 yuan each, end up in one cash entry of 300,000, because neither a
// card for the member nor a standing-in card is set here. The way transfer is on the shop's list
// but must not appear, so the whole list of entries is compared.
test('a freight that was paid several ways gives back in cash what nothing else takes, and credit goes elsewhere', () => {
  const lines = ['card_pay', 'membercredit', 'forbidden', 'unionpay'].map((way) => payLine(way, 100_000));
  const { entries, message } = planRefund(back(lines), freight, { ...shop, offline: ['transfer'] });
  expect(entries.map(({ way, money }) => [way, money])).toEqual([
    ['cash', 300_000],
    ['unionpay', 100_000],
  ]);
  // The notice for cash alone comes before the one for card or cash, whatever the order of the
  // lines. membercredit moved as well but isn't named, since under these rules credit always
  // moves.
  expect(message).toBe(
    '原支付方式:【card_pay】不支持原路退款，只能退现金;原支付方式:【forbidden】不支持原路退款，只能退到会员卡或现金',
  );
});

/**
 * By the shop's rule money of a closed way for vouchers goes to a bank card; transfers are offered for any money that
 * may go another way.
 */
test.each<[string[], boolean, Record<string, boolean>]>([
  [['cheque', 'cash'], false, { unionpay: true, cash: true }],
  [['cheque', 'cash'], true, { unionpay: true, cash: false, transfer: false }],
  [['card_pay', 'memberpay'], false, { cash: true, memberpay: true }],
  [['wxpay', 'memberpay'], false, { wxpay: false, memberpay: true, transfer: false }],
])('by the shop’s rule %s, changed later: %s', (payWays, changesLater, locked) => {
  const substitute = { payWay: 'cheque', useReturnPayWay: 'unionpay', defaultReturnPayWay: 'unionpay' };
  const rule = {
    goodsSalesPayConfig: { backtrackMode: '' },
    goodsSalesPayConfigDetailList: [substitute],
  };
  // The lines are older than the day of the refund, so changesLater alone decides in the first two
  // rows whether cash is locked.
  const lines = payWays.map((way) => payLine(way, 100_000, { createDate: '2026-02-27 10:00:00' }));
  const settings = { ...shop, rule, changesLater, offline: ['transfer', 'cash'] };
  const { entries } = planRefund(back(lines), routeRules.wholeByShopRule, settings);
  // Ways missing from the object matter as much as the flags. In the first row cash stays locked
  // and nothing further is offered, so transfer is absent. In the last row wxpay may move, which
  // is enough for transfer to be offered although memberpay is locked out of nothing but changes.
  expect(Object.fromEntries(entries.map((entry) => [entry.way, entry.locked]))).toEqual(locked);
});

/** The shop has closed self-payment, and nobody has paid. */
const withoutSelfPay = ways.map((way) => (way.type === 'self_pay' ? { ...way, ...closed } : way));

/** Twenty yuan of a way that takes nothing back, or isn't there any more, and 12.35 in cash. */
test.each<[string, string, RouteRules, Record<string, number>, boolean]>([
  ['of a sale', 'self_pay', routeRules.whole, { self_pay: 20, cash: 12.35 }, false],
  ['of a sale by the rule', 'self_pay', routeRules.wholeByShopRule, { self_pay: 20, cash: 12.35 }, false],
  ['of a sale in parts', 'self_pay', routeRules.part, { self_pay: 20, cash: 12.35 }, false],
  ['of a sale', 'card_pay', routeRules.whole, { cash: 32.35 }, true],
  ['of an order', 'card_pay', order, { cash: 32.35 }, false],
  ['of an order', 'deletedpay', order, { cash: 32.35 }, true],
  ['of a freight', 'deleted', freight, { deleted: 20, cash: 12.35 }, false],
])('beside cash %s: %s', (_, payWay, rules, expected, isRounded) => {
  const lines = [payLine(payWay, 200_000), payLine('cash', 123_500)];
  const { entries, roundsCash } = planRefund(back(lines), rules, { ...shop, ways: withoutSelfPay });
  // Turns units into yuan, so 200,000 + 123,500 reads as 32.35, and drops ways that are only
  // offered.
  const taken = entries.filter(({ money }) => money > 0).map(({ way, money }) => [way, money / 10_000]);
  // roundsCash tells whether other money became cash that has to be rounded. Cash given back as
  // cash doesn't set it, a card under the rules for whole sales does, and the same card under the
  // order's rules keeps its fen.
  expect([Object.fromEntries(taken), roundsCash]).toEqual([expected, isRounded]);
});

test('what nobody has paid himself goes back alone as well, and so does money of a way that is deleted', () => {
  // A single line takes the path for one way, where the first entry is the taker. The outcomes
  // must agree with those of the table above, which took the path for several.
  const taker = (payWay: string, rules: RouteRules) =>
    planRefund(back([payLine(payWay, 100_000)]), rules, { ...shop, ways: withoutSelfPay }).entries[0]!.way;
  expect([taker('self_pay', order), taker('self_pay', routeRules.whole)]).toEqual(['self_pay', 'self_pay']);
  expect([taker('deleted', freight), taker('deletedpay', order)]).toEqual(['deleted', 'cash']);
});

test.each([
  [false, ['cash', 'unionpay']],
  [true, ['cash', 'membercredit', 'unionpay']],
])('goods without a sale, of a member: %s', (hasMember, offered) => {
  // Cash is offered although it isn't on the shop's list, and membercredit drops out when there is
  // no member to hold it.
  const { entries } = planWithoutSale(100, hasMember, { ...shop, offline: ['membercredit', 'unionpay'] });
  expect(entries.map(({ way }) => way)).toEqual(offered);
});

/** By the shop's rule money of a deleted way goes to a bank card, and that of a closed one to the member's. */
test('a substitute holds without the way itself, and money on the card is locked only where refunds go there', () => {
  const substitute = { payWay: 'deletedpay', useReturnPayWay: 'unionpay', defaultReturnPayWay: 'unionpay' };
  const goodsSalesPayConfigDetailList = [substitute];
  const rule = { goodsSalesPayConfig: { backtrackMode: '' }, goodsSalesPayConfigDetailList };
  const lines = ['deletedpay', 'cheque'].map((way) => payLine(way, 100_000));
  for (const toCard of [true, false]) {
    const settings: ShopRefunds = { ...shop, rule, toCard, standIn: 'memberpay' };
    const plan = planRefund(back(lines), routeRules.wholeByShopRule, settings);
    const isLocked = Object.fromEntries(plan.entries.map(({ way, locked }) => [way, locked]));
    // The substitute is locked in both runs. The card is locked only with toCard set; otherwise
    // moveLine leaves it open, because the cheque's money wasn't paid in advance.
    expect(isLocked).toEqual({ unionpay: true, memberpay: toCard });
    // Only cheque is named: a line that found its substitute never joins the moved ones that the
    // notice is made from.
    expect(plan.message).toBe('原支付方式:【cheque】已关闭，不支持原路退款，只能退到会员卡或现金');
  }
});

/** Ten yuan of a member: which of these ways the cashier may choose, and what stays as it is. */
test.each<[string, Partial<GoodsSalesPay>[], Partial<MoneyBack>, string[], string[]]>([
  ['points alone', [{ payWay: 'pointpay' }], {}, [], ['pointpay']],
  ['credit alone', [{ payWay: 'membercredit' }], {}, [], ['membercredit']],
  [
    'credit beside a card',
    [{ payWay: 'membercredit' }, {}],
    {},
    ['unionpay', 'cash', 'memberpay'],
    ['membercredit'],
  ],
  [
    'part of what a book has paid',
    [{ payWay: 'memberpay', info4: 'B1' }],
    { isWhole: false },
    ['memberpay B1', 'cash', 'memberpay'],
    [],
  ],
  [
    'a book beside a card',
    [{ payWay: 'memberpay', info4: 'B1' }, {}],
    {},
    ['memberpay B1', 'unionpay', 'cash', 'memberpay'],
    [],
  ],
])('%s: money goes elsewhere only where the shop has got some', (_, paid, more, free, locked) => {
  // Each override is laid over a unionpay line of 10 yuan, so an empty one stands for the plain
  // card.
  const lines = paid.map((line) => payLine('unionpay', 100_000, line));
  const rules = more.isWhole === false ? routeRules.part : routeRules.whole;
  const { entries } = planRefund(back(lines, more), rules, { ...shop, toCard: true });
  // The part keeps a member's book apart from his card: both have the way memberpay, but the
  // card's part is empty and trimmed away.
  const named = (isLocked: boolean) =>
    entries.filter((entry) => entry.locked === isLocked).map(({ way, part }) => `${way} ${part}`.trim());
  expect([named(false), named(true)]).toEqual([free, locked]);
});

test('shares of a part come to whole fen, and none of them is left over as cash', () => {
  const lines = [payLine('wxpay', 500_060), payLine('memberpay', 389_940, { info4: 'B1' })];
  // 500,060 becomes 500,100 and 389,940 becomes 389,900. The 40 gained and the 40 lost cancel out,
  // so both still sum to 890,000 and cash stays at zero.
  const { entries } = planRefund(back(lines, { isWhole: false }), routeRules.part, shop);
  getGainsLossCash(entries, { precisionType: 2, isAllPayTypeGainLoss: false, shopType: '1' });
  expect(entries.map(({ way, money }) => [way, money])).toEqual([
    ['wxpay', 500_100],
    ['memberpay', 389_900],
    ['cash', 0],
  ]);
});

/** Ten yuan of each way, in a shop that lets nothing go back as it came when a part is returned. */
test.each([
  ['membercredit', '', 'membercredit'],
  ['membercredit', '3', 'cash'],
  ['pointpay', '', 'pointpay'],
  ['in_ticket_pay', '', 'in_ticket_pay'],
  ['memberpay', '', 'cash'],
])('%s (repaid: %s) goes back as %s', (payWay, creditRepaymentStatus, taker) => {
  // The flag that bars transfer for parts is set on every way here. What still goes back as itself
  // does so in spite of the flag.
  const barred = ways.map((way) => ({ ...way, ext11: 'false' }));
  // A refund of a part never takes the path for one way, even with a single line, so this runs
  // through planWays.
  const money = back([payLine(payWay, 100_000, { creditRepaymentStatus })], { isWhole: false });
  const { entries } = planRefund(money, routeRules.part, { ...shop, ways: barred });
  expect(entries.filter((entry) => entry.money > 0).map(({ way }) => way)).toEqual([taker]);
});

/** 12.60 yuan, as the shop rounds every way. Nobody gets cash for what was no money, nor points that nobody has paid. */
test.each([
  [13, { payWay: 'membercredit' }, 0],
  [13, { payWay: 'pointpay', info3: '-1260' }, 1300],
  [12, { payWay: 'pointpay', info3: '1260' }, 1200],
])('rounded to %d yuan it goes back as it came: %o', (total, paid, points) => {
  // Whole and part take different paths through the planner, and both must stretch the entry
  // itself instead of adding cash for the difference.
  for (const isWhole of [true, false]) {
    // The lines hold 126,000 while the total is 130,000 or 120,000. Points follow the money: 1260
    // for 12.60 become 1300 for 13 yuan or 1200 for 12, whatever the sign in info3.
    const money = back([payLine('', 126_000, paid)], { isWhole, total: total * 10_000 });
    const { entries } = planRefund(money, isWhole ? routeRules.whole : routeRules.part, shop);
    const taken = entries.filter((entry) => entry.money > 0);
    expect(taken).toMatchObject([{ way: paid.payWay, money: total * 10_000, points }]);
  }
});

test('the provider knows a sale by the one that was paid in its place, and an order by itself', () => {
  // Two pairs of numbers on one line: its own id and salesId, and those of the payment made in its
  // place. The rules decide which pair reaches the trade.
  const line = payLine('wxpay', 100_000, { salesId: 'S1', exField8: 'P0', exField9: 'S0' });
  const numbers = [routeRules.whole, order].map((rules) => {
    const { requestNo, salesId } = planRefund(back([line]), rules, shop).entries[0]!.trade!;
    return [requestNo, salesId];
  });
  expect(numbers).toEqual([
    ['P0', 'S0'],
    ['P-wxpay', 'S1'],
  ]);
});
