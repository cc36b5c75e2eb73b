/*
 * Checks how a slip's rows are put together from the shop's settings, the stored slip and the
 * store's figures, and how they are added up. Small builders give a shop and a set of facts with
 * sensible defaults, and each case overrides just what it is about. Row lists are compared as
 * text, so their order counts as well as their amounts. Two further tests look at bank cards split
 * by terminal, one of them through a new draft, and the last table covers the totals.
 */
import { expect, test } from 'vitest';
import type { TakingsDetail, TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { hasChanges, newDraft } from './slip-draft';
import { type SlipFacts, type SlipRow, slipRows } from './slip-rows';
import { reckonedTotal, slipTotal } from './slip-totals';
import { takingsScreens } from './takings-screens';
import type { TakingsShop } from './takings-shop';

/**
 * The flag is text, "true" or "false", because the code under test compares it as text. An ext5 of
 * "auto" marks a way whose amount the store reckons.
 */
const way = (type: string, able: boolean, ext5 = '') => ({ type, name: type, able: String(able), ext5 });
/**
 * An itemValue of "true" puts the type in force; dataPattern "1" adds it to the total, "-1"
 * subtracts it and an empty one leaves it out.
 */
const other = (itemValue: string, dataPattern: string, ext1 = '') => ({
  itemKey: '',
  itemName: '备用金',
  itemValue,
  dataPattern,
  ext1,
});

/**
 * The ways differ on purpose: citypay is out of use but automatic, so the list shows it only when
 * the store counted something for it, while cheque appears on the running shift alone. Changes
 * replace whole fields, not parts of them.
 */
const shop = (changes: Partial<TakingsShop> = {}): TakingsShop => ({
  payWays: [
    way('cash', true),
    way('wxpay', true, 'auto'),
    way('pointpay', false),
    way('citypay', false, 'auto'),
    way('cheque', false),
    way('unionpay', true),
  ],
  otherTypes: {
    rent: other('true', '1'),
    expenses: other('true', '-1'),
    oldRent: other('false', '1'),
    odd: other('true', ''),
    reserve: other('true', '1', 'default'),
  },
  counts: true,
  showsMoney: true,
  allowsMinus: false,
  hasMemberCards: true,
  ...changes,
});

const took = (payWay: string, payAmount: number) => ({ payWay, payAmount });
const row = (payType: string, payMoney: number, more: Partial<TakingsDetail> = {}): TakingsDetail => ({
  payType,
  payName: payType,
  payMoney,
  ...more,
});

/**
 * Takings hold traps: "gone" is no way of the shop and must appear nowhere, and 12345 units must
 * come out as 12300, since a fen is 100 units. Cash isn't automatic, so its 70000 shows on the
 * running shift only.
 */
const facts = (changes: Partial<SlipFacts> = {}): SlipFacts => ({
  status: '0',
  stored: null,
  pocketMoney: 20000,
  takings: [took('cash', 70000), took('wxpay', 12345), took('citypay', 50000), took('gone', 10000)],
  terminals: [],
  ...changes,
});

/**
 * Amounts differ from those in facts, so a result tells its source: wxpay 30000 was stored, 12300
 * was counted anew. Several cases share these rows.
 */
const stored = [row('pocketMoney', 90000), row('cash', 12345), row('wxpay', 30000), row('reserve', 10000)];

/** Amounts in units; in brackets what neither screen nor paper shows. */
const written = (rows: SlipRow[]) =>
  rows
    .map(({ payType, payMoney, demandMoneyShowFlag }) =>
      demandMoneyShowFlag ? `${payType} ${payMoney}` : `(${payType} ${payMoney})`,
    )
    .join(', ');

// After the facts and the shop come the expected rows on the list, the account list and, if given,
// the running shift.
test.each<[string, SlipFacts, TakingsShop, list: string, account: string, running?: string]>([
  [
    'a slip without rows has the ways in use, with what the store counted, to the fen',
    facts(),
    shop(),
    'pocketMoney 20000, cash 0, wxpay 12300, pointpay 0, citypay 50000, unionpay 0',
    'pocketMoney 20000, cash 0, wxpay 12300, pointpay 0, unionpay 0',
    'cash 70000, wxpay 12300, pointpay 0, citypay 50000, cheque 0, unionpay 0',
  ],
  [
    'what the store can’t tell is left to be typed',
    facts({ takings: null, pocketMoney: null }),
    shop(),
    'cash 0, wxpay 0, pointpay 0, unionpay 0',
    'cash 0, wxpay 0, pointpay 0, unionpay 0',
    'cash 0, wxpay 0, pointpay 0, citypay 0, cheque 0, unionpay 0',
  ],
  [
    'who counts without knowing doesn’t see what the store counted',
    facts(),
    shop({ showsMoney: false }),
    'cash 0, (wxpay 12300), pointpay 0, (citypay 50000), unionpay 0',
    '(pocketMoney 20000), cash 0, (wxpay 12300), pointpay 0, unionpay 0',
  ],
  [
    'a slip that failed keeps what was typed, to the unit, and has the store’s figures anew',
    facts({ status: '3', stored }),
    shop(),
    'pocketMoney 20000, cash 12345, wxpay 12300, reserve 10000, citypay 50000',
    'pocketMoney 20000, cash 12345, wxpay 12300, reserve 10000',
  ],
  [
    'a slip that waits for its check stays as it was sent',
    facts({ status: '1', stored, takings: null }),
    shop(),
    'pocketMoney 90000, cash 12345, wxpay 30000, reserve 10000',
    'pocketMoney 20000, cash 12345, wxpay 30000, reserve 10000',
  ],
  [
    'more went back than came in: nothing, where the shop allows no amount below 0',
    facts({ takings: [took('wxpay', -50000)] }),
    shop(),
    'pocketMoney 20000, cash 0, wxpay 0, pointpay 0, unionpay 0',
    'pocketMoney 20000, cash 0, wxpay 0, pointpay 0, unionpay 0',
  ],
  [
    'and the amount as it is, where it allows them',
    facts({ takings: [took('wxpay', -50000)] }),
    shop({ allowsMinus: true }),
    'pocketMoney 20000, cash 0, wxpay -50000, pointpay 0, unionpay 0',
    'pocketMoney 20000, cash 0, wxpay -50000, pointpay 0, unionpay 0',
  ],
])('%s', (_, facts, shop, list, account, running) => {
  const { list: listed, accountList, runningShift } = takingsScreens;
  expect(written(slipRows(facts, shop, listed))).toBe(list);
  expect(written(slipRows(facts, shop, accountList))).toBe(account);
  if (running) expect(written(slipRows(facts, shop, runningShift))).toBe(running);
});

test('on the account screen: bank cards by terminal, usual types by their names, the system’s own figures', () => {
  // The store's own figure is in yuan: 49.5 becomes 495000 units, at 10000 a yuan.
  const cards = row('unionpay', 500000, {
    autoPayMoney: 49.5,
    childPayDetailList: [{ payobjectCode: 'P1', payMoney: 300000 }],
  });
  // P1 finds its stored amount through payobjectCode; P2 has none and stays empty, not 0.
  const terminals = [{ mposCode: 'P1' }, { mposCode: 'P2' }];
  const rows = slipRows(
    facts({ status: '5', stored: [cards, row('reserve', 1)], terminals }),
    shop(),
    takingsScreens.accountList,
  );
  // Extra fields in a row are allowed here, but the number of rows and of terminals must match.
  expect(rows).toMatchObject([
    {
      payMoney: 500000,
      reckoned: 495000,
      posm: true,
      childPayList: [
        { mposCode: 'P1', payMoney: 300000 },
        { mposCode: 'P2', payMoney: '' },
      ],
    },
    { payName: '备用金', other: true, isDefault: true },
  ]);
});

// On the open slip the terminals sum to 300000, which replaces the 500000, and toSplit keeps the
// old figure.
test.each([
  ['0', { payMoney: 300000, toSplit: 500000 }],
  ['1', { payMoney: 500000 }],
])(
  'a slip of state %s: bank cards go out as the sum of their terminals; a closed one stays',
  (status, expected) => {
    const cards = row('unionpay', 500000, {
      childPayDetailList: [{ payobjectCode: 'P1', payMoney: 300000 }],
    });
    const known = facts({ status, stored: [cards], terminals: [{ mposCode: 'P1' }, { mposCode: 'P2' }] });
    const rows = slipRows(known, shop(), takingsScreens.accountList);
    const draft = newDraft({ status } as TakingsSlip, { rows, salesTotal: 0, knowsSales: true, untold: [] });
    expect(draft.rows[0]).toMatchObject(expected);
    // The draft takes its snapshot after the terminals are summed, so that replacement doesn't
    // count as a change by the cashier.
    expect(hasChanges(draft)).toBe(false);
  },
);

const amount = (payType: string, payMoney: number | '', reckoned = 0) => ({
  payType,
  payName: '',
  payMoney,
  reckoned,
});

// With 100 cash, 30 rent and 20 expenses the paper says 100 + 30 - 20 = 110, the account 100, as
// it leaves the other types out. Where amounts below 0 are allowed, expenses of -20 make 100 - 20
// = 80, not 120.
test.each<[string, ReturnType<typeof amount>[], paper: number, account: number, belowZero?: number]>([
  ['every way adds', [amount('cash', 100), amount('pocketMoney', 20), amount('wxpay', '')], 120, 120],
  [
    'a type that adds, and one that subtracts',
    [amount('cash', 100), amount('rent', 30), amount('expenses', 20)],
    110,
    100,
  ],
  [
    'types that are not in force, or say nothing',
    [amount('cash', 100), amount('oldRent', 30), amount('odd', 20)],
    100,
    100,
  ],
  ['an amount below 0', [amount('cash', 100), amount('wxpay', -30)], 100, 100, 70],
  ['below 0 it is added as it stands', [amount('cash', 100), amount('expenses', -20)], 100, 100, 80],
])('the total: %s', (_, rows, paper, account, belowZero = paper) => {
  expect(slipTotal(rows, shop())).toBe(paper);
  expect(slipTotal(rows, shop(), false)).toBe(account);
  expect(slipTotal(rows, shop({ allowsMinus: true }))).toBe(belowZero);
  // Only reckoned figures of pay ways count: the added cash gives 7, the 9 of rent is left out,
  // and typed amounts have no influence.
  expect(reckonedTotal([...rows, amount('cash', 0, 7), amount('rent', 0, 9)], shop())).toBe(7);
});
