import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { openStore, type Store } from '@/backend/store';
import { app, newApplication, type ShopPayWay } from '@/core/application';
import { ask } from '@/core/backend';
import { useBridge } from '@/core/bridge';
import { messageBoxes } from '@/core/message-boxes';
import type { PrintData } from '@/printing/print-data';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/pay-way-choice';
import { settlementSales } from '@/view/pay/settle-payment';
import type { Cashier } from '../cashier';
import { newSale, type Sale } from '../sale-state';
import { useSettleAction } from './settle-action';

const slips: { data: PrintData; tplType?: string }[] = [];
vi.mock('@/printing/print-entry', () => ({
  printerPos: (data: PrintData, tplType?: string) => slips.push({ data, tplType }),
}));

let folder: string;
let store: Store;
let sale: Sale;
let settle: (goesOn?: boolean) => void;

/** What happens on the road to the store, by method: once each. */
type Fault = 'unreachable' | 'answerLost' | 'nothing' | 'refused';
let faults: Record<string, Fault>;

function overTheRoad(className: string, methodName: string, args: readonly unknown[]): string | null {
  const fault = faults[methodName];
  delete faults[methodName];
  if (fault === 'unreachable') throw new Error('the store is gone');
  if (fault === 'nothing') return '';
  if (fault === 'refused') return JSON.stringify({ result: 'error', info: '库存服务忙' });
  const answer = store.call(className, methodName, [...args]);
  if (fault === 'answerLost') throw new Error('the answer is lost');
  return answer;
}

const payWay = (type: string): ShopPayWay => ({
  ...{ type, name: type, able: 'true', shortcut: '', trigger: true, checked: false, child: [] },
  otherInfoType: null,
});

const setParameters = (values: Record<string, string>) => {
  const items = Object.entries(values).map(([key, itemValue]) => [
    key,
    { itemKey: key, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
};

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'checkout-'));
  store = openStore({ dataFolder: folder, programVersion: '1.0.0' });
  faults = {};
  slips.length = 0;
  messageBoxes.length = 0;
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  useBridge({ callSync: overTheRoad, callAsync: () => {} });
  const currentUser = { id: '1', officeId: 's1', shopType: '1' } as never;
  const shopPayWays = ['cash', 'unionpay'].map(payWay);
  Object.assign(app, newApplication(), { currentUser, shopPayWays, userToken: { settlementSales: true } });
  setParameters({});

  sale = newSale();
  const cashier = { sale } as Cashier;
  settle = effectScope().run(() => useSettleAction(cashier, () => {}))!.settlementModal;
});

afterEach(() => {
  vi.restoreAllMocks();
  closePayDialog();
  store.close();
  rmSync(folder, { recursive: true });
});

/** One piece of goods at a price that no shop rounds to by itself. */
function putInCart(dealPrice = 123400, salesNumber = 1): void {
  const [goods] = ask(['com.qom.pos.goods.GoodsBaseUtils', 'queryGoodsByCondition', '1184', 'true', '', ''])!;
  const totalPrice = dealPrice * salesNumber;
  sale.salesGoodsList = [{ ...goods!, salesNumber, dealPrice, totalPrice }];
  Object.assign(sale, { totalPrice, totalCount: salesNumber });
}

const open = (): PayDialog => {
  settle();
  return currentPayDialog()!;
};

/** What the store holds: each sale with its header's figures and its pay lines. */
function stored() {
  const db = new Database(join(folder, 'store.db'), { readonly: true });
  const sales = db.prepare('select * from sale order by salesNo').all() as {
    salesNo: string;
    infoJson: string;
  }[];
  const paid = db.prepare('select payWay, payMoney from payLine where salesNo = ? order by rowid').raw();
  const found = sales.map(({ salesNo, infoJson }) => {
    const { realPay, receivedMoney, returnChange, gainsLoss } = JSON.parse(infoJson);
    return { figures: [realPay, receivedMoney, returnChange, gainsLoss], paid: paid.all(salesNo) };
  });
  db.close();
  return found;
}

describe('in cash, under each rounding rule', () => {
  test.each([
    ['1', 12.34],
    ['2', 12.3],
    ['3', 12],
    ['4', 12.3],
    ['5', 12],
    ['6', 12],
  ])('rule %s collects %d yuan', async (rule, yuan) => {
    setParameters({ 'syn.posqom.precisiontype': rule });
    putInCart();
    const pay = open();
    pay.state.receivedMoney = 200000;
    await settlementSales(pay);

    const due = Math.round(yuan * 10000);
    expect(stored()).toEqual([{ figures: [due, 200000, due - 200000, due - 123400], paid: [['cash', due]] }]);
    expect(currentPayDialog()).toBeNull();
    expect(sale.salesGoodsList).toEqual([]);
    expect(sale.lastOrder).toMatchObject({ totalPrice: due, receivedMoney: 200000 });
    expect(slips.map(({ data, tplType }) => [tplType, data.dibsPrice])).toEqual([['sales', 200000 - due]]);
  });
});

test('two ways share the amount, and cash gives the change', async () => {
  setParameters({ 'syn.posqom.precisiontype': '6' });
  putInCart();
  const pay = open();
  selectCombinationPay(pay);
  enterPayMoney(pay, 'unionpay', 100000);
  enterPayMoney(pay, 'cash', 50000);
  await settlementSales(pay);
  expect(stored()).toEqual([
    {
      figures: [123400, 150000, -26600, 0],
      paid: [
        ['unionpay', 100000],
        ['cash', 23400],
      ],
    },
  ]);
});

test.each<[string, (pay: PayDialog) => void, string]>([
  ['too little', ({ state }) => Object.assign(state, { receivedMoney: 120000 }), '不合理的实收金额！'],
  ['nothing typed', ({ state }) => Object.assign(state, { receivedMoney: '' }), '不合理的实收金额！'],
  [
    'change of 100 yuan',
    ({ state }) => Object.assign(state, { receivedMoney: 1123400 }),
    '找零金额不能大于等于100！',
  ],
  [
    'a combination of one way',
    (pay) => {
      selectCombinationPay(pay);
      enterPayMoney(pay, 'cash', 123400);
    },
    '请选择至少两种支付方式!',
  ],
])('%s is refused in the message line, and mended in the same dialog', async (_, enter, text) => {
  putInCart();
  const pay = open();
  enter(pay);
  await settlementSales(pay);
  expect(pay.state.paymentMessage).toBe(text);
  expect(stored()).toEqual([]);

  if (pay.state.combinationPay) selectCombinationPay(pay);
  pay.state.receivedMoney = 123400;
  await settlementSales(pay);
  expect(stored()).toHaveLength(1);
});

test.each<[string, () => void, string]>([
  ['an empty cart', () => {}, '当前没有订单，请先选择商品!'],
  [
    'a shift that is not handed over',
    () => Object.assign(app, { initCycle: 'NoApplyCylce', initCycleInfo: '请先交班' }),
    '请先交班',
  ],
  ['more than the shop has', () => putInCart(10000, 99999), '库存不足'],
  ['a member sale without member', () => setParameters({ isMustMemberSales: 'true' }), '请先输入会员'],
])('%s opens no pay dialog, and the next press counts at once', (title, prepare, text) => {
  if (title !== 'an empty cart') putInCart();
  prepare();
  settle();
  expect(messageBoxes.at(-1)?.text).toContain(text);
  expect(currentPayDialog()).toBeNull();
  expect(app.canSales).toBe(true);
});

test('an impatient cashier saves once', async () => {
  putInCart();
  const pay = open();
  settle();
  expect(currentPayDialog()).toBe(pay);
  await Promise.all([settlementSales(pay), settlementSales(pay), settlementSales(pay)]);
  expect(stored()).toHaveLength(1);
});

describe('a store that fails never makes two sales, nor a dialog that stays', () => {
  test('it refuses: the same dialog confirms again', async () => {
    putInCart();
    const pay = open();
    faults.settlementSales = 'refused';
    await settlementSales(pay);
    expect(pay.state).toMatchObject({ paymentMessage: '库存服务忙', isEnterAccount: true, isUseEsc: true });
    await settlementSales(pay);
    expect(stored()).toHaveLength(1);
  });

  test.each<Fault>(['unreachable', 'answerLost', 'nothing'])(
    'no answer to the save (%s): only Escape is left, and the next payment is the same sale',
    async (fault) => {
      putInCart();
      const pay = open();
      faults.settlementSales = fault;
      await settlementSales(pay);
      expect(pay.state).toMatchObject({ isEnterAccount: false, isUseEsc: true });
      await settlementSales(pay);
      closePayDialog();

      const again = open();
      expect(again.state.requestId).toBe(pay.state.requestId);
      await settlementSales(again);
      expect(stored()).toHaveLength(1);
      expect(sale.salesGoodsList).toEqual([]);
    },
  );

  test.each<Fault>(['unreachable', 'answerLost', 'nothing', 'refused'])(
    'the saved sale is not confirmed (%s): the next press completes it without a new save',
    async (fault) => {
      putInCart();
      const pay = open();
      faults.checkGoodsSalesPaySuccess = fault;
      await settlementSales(pay);
      expect(pay.state).toMatchObject({ isEnterAccount: false, isUseEsc: true });
      closePayDialog();
      settle();
      expect(currentPayDialog()).toBeNull();
      expect(sale.salesGoodsList).toEqual([]);
      expect(stored()).toHaveLength(1);
      expect(slips).toHaveLength(1);
    },
  );

  test('the cart has changed since: the cashier decides whether it is another sale', async () => {
    putInCart();
    faults.settlementSales = 'answerLost';
    await settlementSales(open());
    closePayDialog();
    putInCart(123400, 2);
    settle();
    expect(currentPayDialog()).toBeNull();
    expect(messageBoxes.at(-1)?.text).toContain('请先核对');
  });

  test('printing breaks: the sale is complete all the same', async () => {
    vi.spyOn(slips, 'push').mockImplementationOnce(() => {
      throw new Error('no paper');
    });
    putInCart();
    await settlementSales(open());
    expect([stored().length, sale.salesGoodsList.length, currentPayDialog()]).toEqual([1, 0, null]);
  });
});

test('the till asks whether the sale is stored: only a count of 0 lets it be done again', async () => {
  setParameters({ posCheckSalesInfo: 'true' });
  putInCart();
  const pay = open();
  faults.selectGoodsSalesCount = 'refused';
  await settlementSales(pay);
  expect(messageBoxes.at(-1)?.text).toContain('请先在销售记录中查询');
  closePayDialog();
  settle();
  expect([stored().length, sale.salesGoodsList.length]).toEqual([1, 0]);
});
