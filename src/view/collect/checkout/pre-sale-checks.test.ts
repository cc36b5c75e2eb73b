/*
 * Runs the checks that a pre-sale or an exchange passes before payment against a single canned
 * reply of the store. The bridge turns the shared answer into JSON at each call, so a test can
 * replace it between two checks. A check gives null when the sale may go on, and otherwise a stop
 * whose box carries text and buttons. Some checks also write what they learned into the sale,
 * where a later one reads it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { useNavigation } from '@/core/screen/navigation';
import { newGuide, newSale, type PreSalesOrder, type Sale, type SalesGoodsLine } from '../sale-state';
import {
  memberForPreSale,
  orderAsItStands,
  orderNotSoldYet,
  pickedGoodsAreSold,
  saleNotExchangedYet,
  wholeOrderMayStay,
} from './pre-sale-checks';

let answer: object;

beforeEach(() => {
  Object.assign(app, newApplication());
  answer = { result: 'success', data: { orderFlag: 'success' } };
  useBridge({ callSync: () => JSON.stringify(answer), callAsync: () => {} });
});

/**
 * Each call makes a new sale, so an order changed by one check doesn't reach another test.
 */
const released = (order: Partial<PreSalesOrder> = {}): Sale => ({
  ...newSale(),
  preSalesOrder: { id: '7', payMoney: 0, ...order },
});

test.each<[Partial<Sale>, string | undefined]>([
  [{ mode: 'pre_activity' }, '活动提前享只有会员才能参与，请输入会员信息'],
  [{ mode: 'pre_goods' }, '商品预售活动只有会员才能参与，请输入会员信息'],
  [released(), '商品预售出单必须有会员，请重新操作出单'],
  [{ mode: 'goods' }, undefined],
])('a pre-sale needs its member (%#)', (sale, text) => {
  expect(memberForPreSale({ ...newSale(), ...sale })?.box?.text).toBe(text);
  Object.assign(app, { msMember: { id: 'm' } });
  expect(memberForPreSale({ ...newSale(), ...sale })).toBeNull();
});

const exchange = {
  ...newSale(),
  returned: {
    sale: { salesNo: 'S1' },
    scale: 'FULL',
    exchange: { exchangePayMoney: 0, lines: [], guide: newGuide() },
  },
} as unknown as Sale;

test('an order or exchange that was saved and not paid is finished where it stands, by whoever may', () => {
  const setItem = vi.fn();
  vi.stubGlobal('localStorage', { setItem });
  const opened: string[] = [];
  useNavigation(async (address) => opened.push(address));
  expect([orderNotSoldYet(released()), saleNotExchangedYet(exchange)]).toEqual([null, null]);

  // One reply serves both checks, so it carries the number of the sale and that of the exchange.
  // Without the right to the exchange records, that box can just be closed; once it is granted, a
  // new check leads there.
  answer = { result: 'success', data: { orderFlag: 'fail', orderSalesId: 'S9', exchangeNo: 'E9' } };
  const order = orderNotSoldYet(released());
  expect(order).toMatchObject({ keepsGuard: true, box: { confirm: '去取消或重新支付' } });
  expect(saleNotExchangedYet(exchange)?.box?.confirm).toBe('关闭');
  Object.assign(app, { usableTokenList: ['salesExchangeRecord'], userToken: { salesExchangeRecord: true } });
  for (const stop of [order, saleNotExchangedYet(exchange)]) stop!.box!.onConfirm!();
  expect(setItem.mock.calls).toEqual([
    ['orderSalesId', 'S9'],
    ['exchangeNo', 'E9'],
  ]);
  expect(opened).toEqual(['/pay/sale-data', '/sales/sales-exchange-record']);

  answer = { result: 'error', info: '预售单已作废' };
  expect(orderNotSoldYet(released())?.box?.text).toBe('预售单已作废');
  vi.unstubAllGlobals();
});

// Units of the same goods are added up over the lines: 2 + 1 covers the 3 fetched. With 2 the
// number is to be corrected, with none the goods are to be chosen first.
test.each([
  [[2, 1], undefined],
  [[2], '请正确输入该商品的销售数量。'],
  [[], '请选择该商品并输入正确的商品销售数量。'],
])('3 units were fetched, and lines of %j are sold', (units, advice) => {
  const goodsPickedList = [{ goodsId: 'g', barCode: '69', goodsName: '奶粉', pickNumber: 3 }];
  const salesGoodsList = units.map((salesNumber) => ({ goodsId: 'g', salesNumber }) as SalesGoodsLine);
  const text = pickedGoodsAreSold({ ...released({ goodsPickedList }), salesGoodsList })?.box?.text;
  expect(text?.split('，').at(-1)).toBe(advice);
});

test('an order that another till has handed out in part can’t stay as a whole any more', () => {
  const sale = released();
  sale.handOver.isDeposit = true;
  expect(wholeOrderMayStay(sale)).toBeNull();
  answer = { result: 'success', data: { goodssales: { pickNumberSum: 2 } } };
  // This puts the store's 2 fetched units into the order itself. The next check asks nothing and
  // reads them there, which is why the order of the two matters.
  expect(orderAsItStands(sale)).toBeNull();
  expect(wholeOrderMayStay(sale)?.box?.text).toContain('请选择单品寄存');
  sale.handOver.isDeposit = false;
  expect(wholeOrderMayStay(sale)).toBeNull();
});
