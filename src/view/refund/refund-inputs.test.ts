/*
 * Checks how the cashier's choices in the refund dialog move money between ways, and when the
 * amounts are refused. A test sets the shop's rounding, builds a refund with `open`, drives it
 * through functions such as `putAllOn` or `enterMoney`, and reads the result from its state.
 * Amounts are whole numbers, 10_000 to the yuan. Once a refund is open, entries are taken from
 * `refund.state.entries`: Vue's `reactive` hands out proxies and the code compares entries by
 * identity, so the plain objects would match nothing.
 */
import { beforeEach, expect, test } from 'vitest';
import { reactive } from 'vue';
import { app, newApplication } from '@/core/application';
import { type Money, yuan } from '@/services/money';
import type { RefundEntry, RefundState } from './refund';
import { newEntry, takeOff } from './refund-entries';
import {
  amountRefusal,
  autoPayInputValue,
  changeRefundPayType,
  dueBack,
  enterMoney,
  gainsLossOf,
  type OpenRefund,
  paidOut,
  putAllOn,
} from './refund-inputs';

// Settings live in the shared `app`: without a new one, a test's own `setShop` would change the
// rounding for the next.
beforeEach(() => {
  Object.assign(app, newApplication());
  setShop({ 'syn.posqom.precisiontype': '4' });
});

function setShop(values: Record<string, string>): void {
  const items = Object.entries(values).map(([itemKey, itemValue]) => [
    itemKey,
    { itemKey, itemName: '', itemValue },
  ]);
  // Replaces the whole group, so a second call keeps nothing of the first.
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
}

interface Given {
  total: Money;
  gainsLoss?: Money;
  paid: Money;
  rebate?: Money;
  isCapped?: boolean;
}

/**
 * Holds little more than the amounts. `screen` is absent, so `calMemberPayMoney`, which asks it
 * for the paid-in part, can't run on this refund.
 */
function open(
  entries: RefundEntry[],
  isSingle: boolean,
  { total, gainsLoss = 0, paid, rebate = 0, isCapped }: Given,
): OpenRefund {
  const state = reactive({
    entries,
    isSingle,
    total,
    paid,
    amount: { total, gainsLoss },
    notice: '',
    paymentMessage: '',
  });
  const facts = { rebate: { money: rebate, isCapped, question: '' } };
  return { state: state as unknown as RefundState, facts, refund: { sale: null } } as unknown as OpenRefund;
}

const trade = (most: Money) => ({ most }) as RefundEntry['trade'];

// In the second case the goods were worth 180_000 + 6300 = 186_300. Cash keeps the sale's 180_000
// because `gainsLoss` isn't 0; the card gets the smaller of 186_300 and the 180_000 paid.
test.each<[string, Given, Record<string, number>]>([
  ['cash is rounded, the card isn’t', { total: 186_300, paid: 186_300 }, { cash: 18.6, memberpay: 18.63 }],
  [
    'the sale’s own rounding comes back, and no more than was paid',
    { total: 180_000, gainsLoss: -6300, paid: 180_000 },
    { cash: 18, memberpay: 18 },
  ],
  [
    'a rebate is kept back over any way',
    { total: 150_000, paid: 150_000, rebate: 20_000 },
    { cash: 13, memberpay: 13, wxpay: 13 },
  ],
  [
    'in some shops never more of it than all',
    { total: 10_000, paid: 10_000, rebate: 20_000, isCapped: true },
    { cash: 0, memberpay: 0 },
  ],
])('one way: %s', (_, given, expected) => {
  const refund = open(
    ['wxpay', 'cash', 'memberpay'].map((way) => newEntry(way, way, 0)),
    true,
    given,
  );
  putAllOn(refund, refund.state.entries[0]!);
  // There and back again changes nothing.
  for (const way of [...Object.keys(expected), ...Object.keys(expected)]) {
    changeRefundPayType(refund, refund.state.entries.find((entry) => entry.way === way)!);
    expect([way, paidOut(refund.state) / yuan]).toEqual([way, expected[way]]);
    expect(amountRefusal(refund)).toBe(null);
  }
});

// Order matters: `totalOver` gives the card whatever `state.total` holds. That is 127_800 at
// first; cash then writes 120_000 there, and the card takes it over. The second number is the
// rounding, 120_000 − 127_800.
test('where every way is rounded, cash begins with it, and whatever is chosen then gives the same', () => {
  setShop({ 'syn.posqom.precisiontype': '6', isAllPayTypeGainLoss: 'true' });
  const entries = ['memberpay', 'cash'].map((way) => newEntry(way, way, 0));
  const refund = open(entries, true, { total: 127_800, paid: 127_800 });
  const [card, cash] = refund.state.entries as [RefundEntry, RefundEntry];
  const given = [card, cash, card].map((entry) => {
    putAllOn(refund, entry);
    return [paidOut(refund.state), gainsLossOf(refund.state)];
  });
  expect(given).toEqual([
    [127_800, 0],
    [120_000, -7800],
    [120_000, -7800],
  ]);
});

// Cash leaves 1_790_000 as the total. Back on the phone, `trade.most` cuts that to 1_785_500, and
// the gain of 4500 is gone.
test('where every way is rounded, no phone gets more than it has paid, whatever was chosen before', () => {
  setShop({ 'syn.posqom.precisiontype': '5', isAllPayTypeGainLoss: 'true' });
  const entries = [
    newEntry('wxpay', '微信支付', 0, { trade: trade(1_785_500) }),
    newEntry('cash', '现金', 0),
  ];
  const refund = open(entries, true, { total: 1_785_500, paid: 1_785_500 });
  const [phone, cash] = refund.state.entries as [RefundEntry, RefundEntry];
  const given = [phone, cash, phone].map((entry) => {
    putAllOn(refund, entry);
    return [paidOut(refund.state), gainsLossOf(refund.state)];
  });
  expect(given).toEqual([
    [1_785_500, 0],
    [1_790_000, 4500],
    [1_785_500, 0],
  ]);
});

test('a rebate that takes more than goes back stops the refund', () => {
  const refund = open([newEntry('cash', '现金', 0)], true, {
    total: 1_780_000,
    paid: 1_780_000,
    rebate: 2_000_000,
  });
  putAllOn(refund, refund.state.entries[0]!);
  expect(paidOut(refund.state)).toBe(0);
  expect(amountRefusal(refund)?.text).toContain('比应退金额多22.00元');
});

// The phone gets 80_000, less than its `atLeast`, and still passes: with a single way only
// choosing another one is refused.
test('a single way that must go back as it came can’t be changed, whatever a rebate has left of it', () => {
  const entries = [newEntry('wxpay', '微信支付', 0, { atLeast: 100_000 }), newEntry('cash', '现金', 0)];
  const refund = open(entries, true, { total: 100_000, paid: 100_000, rebate: 20_000 });
  const refusals = refund.state.entries.map((entry) => {
    putAllOn(refund, entry);
    return amountRefusal(refund)?.text ?? null;
  });
  expect(refusals).toEqual([null, ' 原支付方式【】强制原路退回，不可更改']);
});

// Both ways go to 0 and note their amounts in `leftOut`. Without that note cash would be offered
// the whole rest, 150_000.
test('several ways: a way that is taken in again has what it had', () => {
  const entries = [newEntry('cash', '现金', 100_000), newEntry('unionpay', '银行卡', 50_000)];
  const refund = open(entries, false, { total: 150_000, paid: 150_000 });
  const [cash, bank] = refund.state.entries as [RefundEntry, RefundEntry];
  for (const entry of [cash, bank, cash]) changeRefundPayType(refund, entry);
  expect([cash.money, bank.money]).toEqual([100_000, 0]);
});

test('several ways: an empty amount offers the rest, nothing goes back beyond what came, and what is forced stays', () => {
  const entries = [
    newEntry('wxpay', '微信支付', 100_000, { trade: trade(100_000) }),
    newEntry('memberpay', '会员卡', 50_000, { atLeast: 50_000 }),
    newEntry('memberpay', '储值卡', 30_000, { part: 'B1', locked: true }),
    newEntry('cash', '现金', 0),
  ];
  // The card's `atLeast` sinks with its money from 50_000 to 40_000, hence the 4.00 in the last
  // message.
  takeOff(entries, 10_000, 'cash');
  const refund = open(entries, false, { total: 180_000, paid: 180_000, rebate: 10_000 });
  const [online, card, book, cash] = refund.state.entries as [
    RefundEntry,
    RefundEntry,
    RefundEntry,
    RefundEntry,
  ];
  const money = () => refund.state.entries.map((entry) => entry.money / yuan);
  // No cash to keep the rebate off: the card gives it, before the customer's phone does.
  expect(money()).toEqual([10, 4, 3, 0]);
  expect(dueBack(refund)).toBe(170_000);

  changeRefundPayType(refund, online);
  changeRefundPayType(refund, book);
  expect(money()).toEqual([0, 4, 3, 0]);
  expect(amountRefusal(refund)?.text).toBe('各方式合计7.00元，应退17.00元，请修改');
  enterMoney(refund, cash, 20_000);
  // Called directly, since `changeRefundPayType` would bring back the 100_000 left out. The offer
  // is 180_000 − 10_000 of rebate − 90_000 on the other ways = 80_000.
  autoPayInputValue(refund, online);
  expect(money()).toEqual([8, 4, 3, 2]);
  expect(amountRefusal(refund)).toBe(null);
  enterMoney(refund, online, 500_000);
  expect(online.money).toBe(100_000);

  // These amounts add up to the 170_000 due, so the sum passes and only the card's own minimum
  // refuses.
  enterMoney(refund, cash, 10_000);
  enterMoney(refund, card, 30_000);
  expect(amountRefusal(refund)?.text).toContain('强制原路退回，退款金额必须大于等于4.00');
});
