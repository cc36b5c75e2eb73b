/*
 * Checks the sharing rules of a delivery from first opening to confirmation. One table drives a
 * key press and a typed number through the same cell, because both must keep the same limits but
 * answer differently when these are passed. The rest covers the confirmation, the reading of typed
 * text, the opening split and the senders added at the end.
 */
import { describe, expect, test } from 'vitest';
import {
  completed,
  moreThanBought,
  moreThanDeliverable,
  newSplit,
  type SendColumn,
  type SplitRow,
  splitRefusal,
  stepUnits,
  typedNumber,
  typeUnits,
} from './delivery-split';

const line = { place: 0, goodsId: 'g', goodsName: '米', barCode: '1', dealPrice: 1, salesNumber: 5 };
/**
 * Stock 3 lies below the 5 bought, so a fourth unit from the warehouse is short without being too
 * many.
 */
const row = (changes: Partial<SplitRow> = {}): SplitRow => ({
  ...line,
  shopSendNum: 0,
  logisticsSendNum: 0,
  wmsSendNum: 0,
  wmsQuantity: 3,
  checkWmsQuantity: true,
  ...changes,
});

const shop = { value: 'shop', name: '门店' };
const courier = { value: 'logistics', name: '快递' };
const warehouse = { value: 'wms', name: '仓库' };

/**
 * Marks an ending in which the cashier may go on; the split itself gives no text for that.
 */
const asksFirst = '?';
const eitherOr = '门店配送和物流配送只能选择一种';
const notFromWarehouse = '仓库代发不能添加不管控库存的商品！';
const unitsIn = (rows: SplitRow[], column: SendColumn) => rows[0]![column];

/** What stands there afterwards, what is said, and what would stand there after a yes. */
type Ending = [units: number, said?: string, afterYes?: number];

// Only typing and confirming take these texts: a key that would go too far changes nothing and
// says nothing.
describe.each([
  ['that was bought', moreThanBought],
  ['that can be delivered', moreThanDeliverable],
])('a line’s units of all %s', (_, tooMany) => {
  // The number before the endings is what gets typed; the key adds one to what already stands
  // there. Shared: 3 + 2 already make 5, so the key leaves 3, and a typed 4 is cut to 5 - 5 + 3 =
  // 3.
  test.each<[string, SendColumn, Partial<SplitRow>[], number, Ending, Ending]>([
    ['fit', 'shopSendNum', [{ shopSendNum: 2 }], 3, [3], [3]],
    ['are too many', 'shopSendNum', [{ shopSendNum: 5 }], 6, [5], [5, tooMany.typed]],
    ['are shared', 'shopSendNum', [{ shopSendNum: 3, wmsSendNum: 2 }], 4, [3], [3, tooMany.typed]],
    ['are weighed', 'shopSendNum', [{ salesNumber: 3.2, shopSendNum: 3 }], 4, [3], [3.2, tooMany.typed]],
    ['go by shop and courier', 'logisticsSendNum', [{}, { shopSendNum: 1 }], 1, [0, eitherOr], [0, eitherOr]],
    ['exceed the stock', 'wmsSendNum', [{ wmsSendNum: 3 }], 4, [3, asksFirst, 4], [3, asksFirst, 4]],
    ['exceed an agreed stock', 'wmsSendNum', [{ wmsSendNum: 3, checkWmsQuantity: false }], 4, [4], [4]],
    ['exceed a stock that nobody knows', 'wmsSendNum', [{ wmsSendNum: 3, wmsQuantity: null }], 4, [4], [4]],
    [
      'aren’t counted in the warehouse',
      'wmsSendNum',
      [{ manageMode: '2' }],
      1,
      [0, notFromWarehouse],
      [1, notFromWarehouse],
    ],
  ])('%s', (_name, column, changes, units, byKey, byTyping) => {
    const rows = changes.map(row);
    const cell = { at: 0, column };
    // Parts that don't occur are left out, so an unexpected question or refusal fails the
    // comparison too.
    const ending = ({ rows: after, refusal, goesOn }: ReturnType<typeof stepUnits>) => [
      unitsIn(after, column),
      ...(goesOn ? [asksFirst, unitsIn(goesOn, column)] : []),
      ...(refusal ? [refusal] : []),
    ];
    // Both calls may start from the same rows, since a change copies the row instead of writing to
    // it.
    expect(ending(stepUnits(rows, cell, 1))).toEqual(byKey);
    expect(ending(typeUnits(rows, cell, units, tooMany))).toEqual(byTyping);
  });

  test.each<[string, Partial<SplitRow>[], string | null]>([
    ['nothing is delivered', [{}], '必须设置配送商品数量'],
    ['a part is', [{}, { wmsSendNum: 1 }], null],
    ['one line has too many', [{ shopSendNum: 3, wmsSendNum: 3 }], tooMany.confirmed],
    [
      'uncounted goods come from the warehouse',
      [{ wmsSendNum: 1, manageMode: 2 }],
      '仓库代发有不管控库存的商品，请重新配置！',
    ],
  ])('are confirmed: %s', (_name, changes, refusal) => {
    const split = { rows: changes.map(row), senders: [], defaultDeliveryModeWms: '3' };
    expect(splitRefusal(split, tooMany)).toBe(refusal);
  });
});

// An emptied field counts as zero, while too long a run of digits is no number at all.
test.each([
  ['units', '12', 12],
  ['what was weighed', '1.250', 1.25],
  ['nothing', '', 0],
  ['a mobile', '13900000003', null],
])('typed for a sender: %s', (_, text, units) => {
  expect(typedNumber(text)).toBe(units);
});

test('the warehouse sends all where the shop wants that and every line is there', () => {
  const open = (stock: number, manageMode?: string, subjects = [shop, warehouse]) => {
    const opening = { stock: new Map([['g', stock]]), subjects, rule: '2', isTaday: '0' } as const;
    const { rows, senders, defaultDeliveryModeWms } = newSplit([{ ...line, manageMode }], opening);
    return [rows[0]!.wmsSendNum, senders[0]!.deliveryMode, defaultDeliveryModeWms];
  };
  expect(open(5)).toEqual([5, 'wms', '2']);
  // Nothing is shared out, and the first subject stands as sender.
  const byHand = [0, 'shop', '3'];
  // Each case breaks one condition: a stock of 4 for 5 bought, uncounted goods, no warehouse among
  // the subjects.
  expect([open(4), open(5, '2'), open(5, '1', [shop])]).toEqual([byHand, byHand, byHand]);
});

test('whoever brings something is among the senders, also where nobody has looked at him', () => {
  const opening = { stock: null, subjects: [shop], rule: null, isTaday: '1' } as const;
  const split = newSplit([line], opening);
  const shared = { ...split, rows: [row({ wmsSendNum: 1 })] };
  const senders = completed(shared, [shop, courier, warehouse]).senders;
  // The shop stays though it brings nothing, the idle courier is not added, and the warehouse
  // joins with day "0", not the opening's "1".
  expect(senders.map(({ deliveryMode, isTaday }) => [deliveryMode, isTaday])).toEqual([
    ['shop', '1'],
    ['wms', '0'],
  ]);
});
