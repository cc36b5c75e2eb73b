/*
 * Checks how open units and needed codes follow from the chosen substitutes. Each row of the table
 * stages the same three lines of milk, puts its substitutes on them and compares the figures. The
 * codes entered beforehand include some for goods that take no part, to see that neither the
 * shared codes nor the sent lines carry them along. Settings are read while the figures are worked
 * out, so they must be in place before.
 */
import { afterEach, expect, test } from 'vitest';
import type { LineToExchange, Substitute } from '@/backend/contract/goods-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { setParameters } from '@/view/collect/checkout/checkout-fixture';
import { codesBack, goodsBack, goodsOut, openUnits, sentLine, stageExchange } from './staged-exchange';

// The app object outlives a test, so the settings of one row must not reach the next.
afterEach(() => {
  app.settingGroups = {};
});

/** Two lines of coded milk, of which the customer may bring back 1 and 3, and two more tins that he has left here. */
const milk = (tempCode: string, allowExchangeNum: number, type = 'sales'): LineToExchange => ({
  tempCode,
  allowExchangeNum,
  type,
  goodsId: 'milk',
  goodsName: '奶粉',
  securityCodeFlag: '2',
});
/**
 * A substitute with an empty flag needs no codes but still uses up units of its line.
 */
const given = (newGoodsId: string, exNum: number, securityCodeFlag = '2'): Substitute => ({
  newGoodsId,
  name: newGoodsId,
  exNum,
  securityCodeFlag,
});

interface Expected {
  open: number[];
  /** Codes needed for what comes back, and for what goes out by line. */
  back: number;
  out: Record<string, number>[];
}

// In the second row the line of 3 gives a tin and a box: 3 - 2 leaves 1 open, and only the tin
// needs a code. Its 2 units and the 1 of the first line make 3 that come back. Too many units
// aren't cut off: 1 - 2 stays -1.
test.each<[string, Substitute[][], Expected, Record<string, string>?]>([
  ['nothing is chosen', [[], [], []], { open: [1, 3, 2], back: 0, out: [{}, {}, {}] }],
  [
    'lines of the same goods share the codes that come back',
    [[given('tin', 1)], [given('tin', 1), given('box', 1, '')], []],
    { open: [0, 1, 2], back: 3, out: [{ tin: 1 }, { tin: 1 }, {}] },
  ],
  [
    'the same substitute on two entries of a line',
    [[], [given('tin', 1), given('tin', 2)], []],
    { open: [1, 0, 2], back: 3, out: [{}, { tin: 3 }, {}] },
  ],
  [
    'what is still in the shop has none, nor has what is given for it',
    [[], [], [given('tin', 2)]],
    { open: [1, 3, 0], back: 0, out: [{}, {}, {}] },
  ],
  ['too many', [[given('tin', 2)], [], []], { open: [-1, 3, 2], back: 2, out: [{ tin: 2 }, {}, {}] }],
  [
    'the shop doesn’t look at what comes back',
    [[given('tin', 1)], [], []],
    { open: [0, 3, 2], back: 0, out: [{ tin: 1 }, {}, {}] },
    { refundNeedBottomCode: 'nocheck' },
  ],
  [
    'the shop uses no codes',
    [[given('tin', 1)], [], []],
    { open: [0, 3, 2], back: 0, out: [{}, {}, {}] },
    { isSecurityCodeFlag: 'false' },
  ],
])('open units and needed codes: %s', (_, chosen, expected, settings) => {
  // The row's settings are spread last, so they win over the default.
  setParameters({ isSecurityCodeFlag: 'true', ...settings });
  const staged = stageExchange({ salesNo: 'X' } as GoodsSales, [
    milk('a', 1),
    milk('b', 3),
    milk('c', 2, 'deposit'),
  ]);
  const rows = [{ goodsId: 'milk', securityCode: '1' }];
  // No line sells bread, so its codes have to drop out of what is sent.
  staged.codes = { milk: rows, bread: rows };
  for (const [place, line] of staged.lines.entries()) {
    line.substitutes = chosen[place]!;
    // Codes of goods that were taken out again.
    line.codes = { gone: rows };
  }
  // Goods without an entry in the map count as 0 here; that they are really absent shows in the
  // keys of `codesBack` below.
  expect({
    open: staged.lines.map(openUnits),
    back: goodsBack(staged).get('milk')?.units ?? 0,
    out: staged.lines.map((line) =>
      Object.fromEntries([...goodsOut(line)].map(([id, { units }]) => [id, units])),
    ),
  }).toEqual(expected);
  // Codes of goods that don't take part stay here.
  expect(Object.keys(codesBack(staged))).toEqual(expected.back > 0 ? ['milk'] : []);
  // Substitutes that need codes keep their key even though none were entered for them, while
  // 'gone' must disappear.
  for (const [place, line] of staged.lines.entries())
    expect(Object.keys(sentLine(line).goodsBaseSecurityList)).toEqual(Object.keys(expected.out[place]!));
});
