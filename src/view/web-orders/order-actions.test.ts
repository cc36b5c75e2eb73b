/*
 * Checks which buttons an order offers in its state, and the sums behind ticking and paying back.
 * The two tables call `mallActions` and `phoneActions` with small partial orders and compare the
 * button texts through `offered`, which moves a main button to the end, so that a change of main
 * button can show up as a change of order.
 */
import { beforeEach, expect, test } from 'vitest';
import type { O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { app, newApplication } from '@/core/application';
import { tickScan } from './check-off';
import { mallActions, moneyBack, phoneActions } from './order-actions';

beforeEach(() => {
  // Fills the shared `app` in place: an import can't be reassigned, and whoever imported it sees
  // the fresh fields.
  Object.assign(app, newApplication());
});

const order = (changes: Partial<O2oSalesOrder>) =>
  ({ salesStatus: '0', salesType: '1', isShopDeliver: 'N', externalSaleNo: '', ...changes }) as O2oSalesOrder;
const line = (returnToltalNum: number) => ({ salesNumber: 2, returnToltalNum }) as O2oOrderLine;
/**
 * `left` has 2 - 1 = 1 unit open on its second line; `gone` has none, which `mallActions` treats
 * like status '1'.
 */
const [left, gone] = [
  [line(2), line(1)],
  [line(2), line(2)],
];

/** The main button last. */
const offered = (actions: ReturnType<typeof mallActions>) =>
  [...actions.filter(({ isMain }) => !isMain), ...actions.filter(({ isMain }) => isMain)].map(
    ({ text }) => text,
  );

const always = ['重打印', '备注', '拒绝退款'];

test.each([
  ['waits', {}, left, ['退货', '自配送', '快递', '备货并取货', '备货']],
  ['waits for a courier', { isShopDeliver: 'Y' }, left, ['退货', '自配送', '备货并取货', '备货', '快递']],
  [
    'waits, of a source that is fetched elsewhere',
    { salesSource: 'mobileO2O' },
    left,
    ['退货', '自配送', '快递', '备货'],
  ],
  ['waits, and has come back', {}, gone, []],
  ['is stocked up', { salesStatus: '2' }, left, ['取消备货', '自配送', '快递', '取货']],
  ['was fetched in part', { salesStatus: '3' }, left, ['退货', '寄存取货']],
  ['was fetched in part, and the rest has come back', { salesStatus: '3' }, gone, []],
  ['was fetched', { salesStatus: '1' }, left, ['退货']],
  ['has come back', { salesStatus: '1' }, gone, []],
  ['can’t come back', { salesStatus: '1', salesType: '2' }, left, []],
] as const)('an online order that %s', (_, changes, lines, more) => {
  expect(offered(mallActions(order(changes as Partial<O2oSalesOrder>), lines))).toEqual([...always, ...more]);
});

const paid = { externalSaleNo: 'S1' };

// `unpaidAt` 'here' and 'records' are looked at before the order's status, so a payment begun here
// goes on even at status '1'.
test.each([
  ['waits', {}, left, null, ['取消订单', '收款取货']],
  ['was paid before', paid, left, null, ['重打印', '取货']],
  ['may have been paid', paid, left, 'unknown', ['取货']],
  ['was fetched', { ...paid, salesStatus: '1' }, left, null, ['重打印', '拒绝退款', '退货']],
  ['has come back', { ...paid, salesStatus: '1' }, gone, null, ['重打印']],
  ['is cancelled', { salesStatus: '3' }, left, null, []],
  ['is being paid here, whatever the store says', { ...paid, salesStatus: '1' }, left, 'here', ['继续收款']],
  ['was left unpaid', paid, left, 'records', ['转销售记录处理']],
] as const)('an order by phone that %s', (_, changes, lines, unpaidAt, actions) => {
  expect(offered(phoneActions(order(changes as Partial<O2oSalesOrder>), lines, unpaidAt))).toEqual(actions);
});

test('of goods that came back in part only the rest is ticked', () => {
  const goods = { barCode: '69', salesNumber: 3, returnToltalNum: 1, otoSalesNumber: 0 } as O2oOrderLine;
  // The scans work on one line object, so their order counts: 3 - 1 = 2 units are open, a third
  // single scan leaves 2, "3*69" clears to 0 and "2*69" sets 2.
  const told = ['69', '69', '69', '3*69', '2*69'].map((text) => [
    tickScan([goods], text),
    goods.otoSalesNumber,
  ]);
  const tooMany = '提货数量不能大于待取/退货数';
  expect(told).toEqual([
    [null, 1],
    [null, 2],
    [tooMany, 2],
    [tooMany, 0],
    [null, 2],
  ]);
});

test('of an order that cost less than its goods no more goes back than was paid', () => {
  const back = (returnToltalNum: number, salesReturnNo: number) =>
    moneyBack({
      goodssales: order({ realPay: 250_000 }),
      goodssalesDetail: [
        { dealPrice: 100_000, salesNumber: 3, returnToltalNum, salesReturnNo } as O2oOrderLine,
      ],
    });
  // The goods are worth 300000 and 250000 was paid. Three units give min(250000, 300000) = 250000;
  // with two back already, 250000 - 200000 = 50000 is left, less than the 100000 of one more unit.
  expect([back(0, 0), back(0, 1), back(0, 3), back(2, 1)]).toEqual([0, 100_000, 250_000, 50_000]);
});
