import { beforeEach, expect, test } from 'vitest';
import type { O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { app, newApplication } from '@/core/application';
import { mallActions, phoneActions } from './order-actions';

beforeEach(() => {
  Object.assign(app, newApplication());
});

const order = (changes: Partial<O2oSalesOrder>) =>
  ({ salesStatus: '0', salesType: '1', isShopDeliver: 'N', externalSaleNo: '', ...changes }) as O2oSalesOrder;
const line = (returnToltalNum: number) => ({ salesNumber: 2, returnToltalNum }) as O2oOrderLine;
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
  ['is stocked up', { salesStatus: '2' }, left, ['退货', '自配送', '快递', '取货']],
  ['was fetched in part', { salesStatus: '3' }, left, ['退货', '取货']],
  ['was fetched', { salesStatus: '1' }, left, ['退货']],
  ['has come back', { salesStatus: '1' }, gone, []],
  ['can’t come back', { salesStatus: '1', salesType: '2' }, left, []],
] as const)('an online order that %s', (_, changes, lines, more) => {
  expect(offered(mallActions(order(changes as Partial<O2oSalesOrder>), lines))).toEqual([...always, ...more]);
});

const paid = { externalSaleNo: 'S1' };

test.each([
  ['waits', {}, left, false, ['取消订单', '收款取货']],
  ['was paid before', paid, left, false, ['重打印', '取货']],
  ['was fetched', { ...paid, salesStatus: '1' }, left, false, ['重打印', '拒绝退款', '退货']],
  ['has come back', { ...paid, salesStatus: '1' }, gone, false, ['重打印']],
  ['is cancelled', { salesStatus: '3' }, left, false, []],
  ['is being paid here, whatever the store says', { ...paid, salesStatus: '1' }, left, true, ['继续收款']],
] as const)('an order by phone that %s', (_, changes, lines, isBeingPaid, actions) => {
  expect(offered(phoneActions(order(changes as Partial<O2oSalesOrder>), lines, isBeingPaid))).toEqual(
    actions,
  );
});
