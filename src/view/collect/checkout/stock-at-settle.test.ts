/*
 * Checks the deposit and stock rules at settlement against small carts built from rows of units
 * sold, in stock and deposited. Each row becomes a cart line and, where it names a deposit, a
 * deposit entry that doesn't yet know what was sold. The deposit tests therefore bring the entries
 * in step with the cart before they judge them. Expected texts are compared in full, down to
 * colons and line ends. The tests share the application state, which is renewed before each of
 * them.
 */
import { beforeEach, expect, test } from 'vitest';
import { app, newApplication } from '@/core/application';
import { isPartDeposit, newHandOver, newSale } from '../sale-state';
import { depositFault, refreshDeposits, stockFault } from './stock-at-settle';

type Row = { goodsId?: string; sold: number; stock: number; price?: number; deposit?: number };

const saleOf = (rows: Row[]) => {
  const goods = rows.map(({ goodsId = 'a', sold, stock, price = 10000 }) => ({
    goodsId,
    barCode: goodsId,
    goodsName: goodsId.toUpperCase(),
    salesNumber: sold,
    quantity: stock,
    dealPrice: price,
  }));
  // A deposit of 0 still makes an entry, while a row without one makes none; the test of deposits
  // that drop out depends on this difference.
  const depositList = rows.flatMap(({ goodsId = 'a', deposit }) =>
    deposit === undefined
      ? []
      : [
          {
            goodsId,
            barCode: goodsId,
            goodsName: goodsId.toUpperCase(),
            salesNumber: 0,
            depositNumber: deposit,
          },
        ],
  );
  return { ...newSale(), salesGoodsList: goods as never, handOver: { ...newHandOver(), depositList } };
};

beforeEach(() => {
  const depositFuncOpenFlag = { itemKey: '', itemName: '', itemValue: '3' };
  Object.assign(app, newApplication(), {
    settingGroups: { 'qom-pos.properties': { depositFuncOpenFlag } },
    msMember: { id: 'm' },
  });
});

const short = (name: string, units: number, colon = ':') =>
  `商品条码${colon}${name.toLowerCase()}\r\n商品名称：${name}\r\n库存不足  应寄存数量为：${units}\r\n`;

// In the first two cases 2 + 3 = 5 units are sold against a stock of 3, so 2 are short: a deposit
// of 1 is too little, one of 2 is enough.
test.each<[string, Row[], string | null]>([
  [
    'two lines beyond stock, too little deposited',
    [
      { sold: 2, stock: 3, deposit: 1 },
      { sold: 3, stock: 3 },
    ],
    short('A', 2),
  ],
  [
    'enough deposited',
    [
      { sold: 2, stock: 3, deposit: 2 },
      { sold: 3, stock: 3 },
    ],
    null,
  ],
  ['no stock, all deposited', [{ sold: 4, stock: 0, deposit: 4 }], null],
  ['no stock, one missing', [{ sold: 4, stock: 0, deposit: 3 }], short('A', 4, '：')],
  [
    'more deposited than sold',
    [{ sold: 6, stock: 9, deposit: 7 }],
    '商品条码：a\r\n商品名称：A\r\n寄存数量不合理，当前寄存数量：7，最多寄存：6',
  ],
  [
    'goods beside the deposit',
    [
      { sold: 1, stock: 9, deposit: 1 },
      { goodsId: 'b', sold: 3, stock: 1 },
    ],
    short('B', 2),
  ],
  [
    'a coupon beside the deposit',
    [
      { sold: 1, stock: 0, deposit: 1 },
      { goodsId: 'c', sold: 1, stock: 0, price: -10000 },
    ],
    null,
  ],
])('deposits: %s', (_, rows, fault) => {
  const sale = saleOf(rows);
  // Until this has run, each entry counts 0 units sold, and a positive deposit would be reported
  // as more than may be left.
  refreshDeposits(sale);
  expect(depositFault(sale)).toBe(fault);
});

test('deposits of nothing drop out, and with the last one the sale is an ordinary one', () => {
  const sale = saleOf([{ sold: 2, stock: 9, deposit: 0 }]);
  refreshDeposits(sale);
  expect(isPartDeposit(sale)).toBe(false);
});

test('all goods beyond stock are listed; coupon lines and discounts need none', () => {
  // The two lines of goods a hold 2 + 2 = 4 units against a stock of 3, so 1 is short although
  // neither line exceeds the stock alone.
  const rows = [
    { sold: 2, stock: 3 },
    { sold: 2, stock: 3 },
    { goodsId: 'b', sold: 5, stock: 0 },
    { goodsId: 'c', sold: 5, stock: 0, price: -10000 },
  ];
  expect(stockFault(saleOf(rows))).toBe(short('A', 1) + short('B', 5));
  // Without a member the text no longer says how many units have to stay.
  app.msMember = null;
  expect(stockFault(saleOf([{ sold: 1, stock: 0 }]))).toBe('商品条码：a\r\n商品名称：A\r\n库存不足\r\n');
});
