import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ClassName, MethodName } from '@/backend/contract';
import { toJson } from '@/backend/contract';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import type { PayQuery, ScanPayRequest } from '@/backend/contract/pay-ment';
import type { SalesInfo, SoldLine } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { ask, type BackendCall } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { encrypt } from '@/services/password-encryption';
import { openStore, type Store } from './index';
import { ean13 } from './records/many-goods';

const GLOBAL = 'com.qom.common.config.Global';
const GOODS = 'com.qom.pos.goods.GoodsBaseUtils';
const LOGIN = 'com.qom.pos.login.LoginControl';
const MEMBERS = 'com.qom.pos.msmember.MsMemberUtils';
const PAYMENT = 'com.qom.pos.onlinepay.PayMent';

let dataFolder: string;
let store: Store;

const open = () => {
  store = openStore({ dataFolder, programVersion: '1.0.0' });
};

beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'store-'));
  open();
  useBridge({
    callSync: (className, methodName, args) => store.call(className, methodName, [...args]),
    callAsync: () => {},
  });
});

afterEach(() => {
  store.close();
  rmSync(dataFolder, { recursive: true });
});

/** Why the store refuses a call; undefined when it doesn't. */
function refusal<C extends ClassName, M extends MethodName<C>>(call: BackendCall<C, M>): string | undefined {
  let reason: string | undefined;
  ask(call, {
    error: ({ info }) => {
      reason = info;
    },
  });
  return reason;
}

const goodsOf = (code: string) => ask([GOODS, 'queryGoodsByCondition', code, 'true', '', ''])!;

const APPLE = '1184';

const info = (changes: Partial<SalesInfo> = {}): SalesInfo => ({
  ...{ memberId: '', memberNo: '', msMobile: '', guideId: null },
  ...{ realPay: 79600, receivedMoney: 79600, returnChange: 0, gainsLoss: 0, duePay: 79600, discount: 0 },
  ...changes,
});

const twoApples = (): SoldLine[] => {
  const [apple] = goodsOf(APPLE);
  return [{ ...apple!, salesNumber: 2, dealPrice: 39800, totalPrice: 79600 }];
};

interface Sale {
  requestId?: string;
  info?: Partial<SalesInfo>;
  payWay?: string | Record<string, unknown>;
  heldSaleId?: string;
}

const saleOf = ({ requestId = 'r1', info: changes, payWay = 'cash', heldSaleId = '' }: Sale) =>
  [
    ...[GOODS, 'settlementSales', requestId, toJson(info(changes)), toJson(twoApples())],
    ...[toJson([]), toJson({})],
    ...(typeof payWay === 'string' ? [payWay, false] : [JSON.stringify(payWay), true]),
    ...[heldSaleId, 'false', ''],
  ] as unknown as BackendCall<typeof GOODS, 'settlementSales'>;

const sell = (sale: Sale = {}) => ask(saleOf(sale))!;

const payLines = (salesNo: string) =>
  ask([GOODS, 'queryGoodsSalesPay', salesNo])!.map(({ payWay, payMoney }) => [payWay, payMoney]);

const scan = (sale: { salesNo: string; paySeqWay: Record<string, string> }, authcode: string) => {
  const query = { reqsn: sale.salesNo, payId: Object.keys(sale.paySeqWay)[0]!, payWay: 'wxpay', trxamt: 796 };
  return {
    pay: () => ask([PAYMENT, 'scanpay', toJson({ ...query, authcode } as ScanPayRequest)])!,
    query: () => ask([PAYMENT, 'queryManyScanpay', toJson({ ...query, oldtrxid: '' } as PayQuery)])!,
  };
};

const book = (salesNo: string, tradeId = '') =>
  [
    ...[GOODS, 'updateSalesPayParam', toJson({}), salesNo, '', tradeId, 'wxpay', 'sales', '订单支付'],
    ...[toJson({}), ''],
  ] as unknown as BackendCall<typeof GOODS, 'updateSalesPayParam'>;

test('the operators’ stored passwords are those that the till makes of what is typed', () => {
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  for (const operator of ['1001', '9001']) {
    const typed = encrypt('123456', operator);
    expect(ask([LOGIN, 'login', operator, '123456', typed, 'login', true])?.password).toBe(typed);
  }
  expect(ask([LOGIN, 'login', '1234', '', '', 'login', true])).toBeNull();
});

test('the goods carry valid barcodes', () => {
  expect(ean13('400638133393')).toBe('4006381333931');
  const condition = toJson({ goodsName: '', barCode: '69', articleNo: '', brandIds: [], kindIds: [] });
  const { count, list } = ask([GOODS, 'queryGoodsPage', condition, 0, 100])!;
  expect(count).toBe(list.length);
  expect(list.filter(({ barCode }) => ean13(barCode.slice(0, 12)) !== barCode)).toEqual([]);
});

test('a code finds its goods, a shared code all of them, a case its units, a word the names that hold it', () => {
  const named = (condition: string) => goodsOf(condition).map(({ goodsName }) => goodsName);
  expect(named(APPLE)).toEqual(['红富士苹果（一级）']);
  expect(named('6999010100050')).toHaveLength(2);
  expect(goodsOf('16999010100019')).toMatchObject([{ barCodeType: 'casebarcode', salesNumber: 24 }]);
  expect(named('抽纸')).toEqual(['云朵抽纸3层100抽']);
  expect(goodsOf('%')).toBeUndefined();
});

describe('a sale', () => {
  const stock = () => goodsOf(APPLE)[0]!.quantity;

  test('sent twice is one sale and leaves the shelf once, also after a restart', () => {
    const before = stock();
    const first = sell();
    store.close();
    open();
    expect(sell()).toEqual(first);
    expect(sell({ requestId: 'r2' }).salesNo).not.toBe(first.salesNo);
    expect(stock()).toBe(before - 4);
  });

  test('that fails half way leaves nothing behind', () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    const before = stock();
    const db = new Database(join(dataFolder, 'store.db'));
    db.exec(`create trigger full before insert on payLine begin select raise(abort, 'disk full'); end`);
    expect(refusal(saleOf({}))).toContain('disk full');
    expect(stock()).toBe(before);
    expect(db.prepare('select count(*) as sales from sale').get()).toEqual({ sales: 0 });
    db.exec('drop trigger full');
    db.close();
    sell();
    expect(stock()).toBe(before - 2);
  });

  test.each<[string, Sale, [string, number][]]>([
    ['in cash with change', { info: { receivedMoney: 100000, returnChange: -20400 } }, [['cash', 79600]]],
    [
      'in two ways, the change out of the cash',
      { payWay: { unionpay: '50000', cash: '50000', alipay: '0' }, info: { returnChange: -20400 } },
      [
        ['unionpay', 50000],
        ['cash', 29600],
      ],
    ],
    ['with its freight', { info: { freightPrice: 60000, freightDiscount: 10000 } }, [['cash', 129600]]],
  ])('is kept as it was paid: %s', (_, sale, lines) => {
    expect(payLines(sell(sale).salesNo)).toEqual(lines);
  });

  test.each<[string, Sale]>([
    ['单据金额与商品明细不符', { info: { realPay: 80000 } }],
    ['收款金额不足', { info: { returnChange: 100 } }],
    ['各支付方式金额合计与应收金额不符', { payWay: { unionpay: '50000', cash: '20000' } }],
    [
      '找零金额不能大于现金收款',
      { payWay: { unionpay: '90000', cash: '100' }, info: { returnChange: -10500 } },
    ],
    ['会员卡余额不足', { payWay: 'memberpay', info: { memberId: 'm80000003' } }],
  ])('is refused: %s', (reason, sale) => {
    expect(refusal(saleOf(sale))).toBe(reason);
    expect(stock()).toBe(200);
  });

  test('paid by a member card takes the money once and gives points', () => {
    const member = () => ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000002'])!;
    const before = member();
    const sale = { payWay: 'memberpay', info: { memberId: 'm80000002' } };
    sell(sale);
    sell(sale);
    expect(member().balance).toBe(Number(before.balance) - 79600);
    expect(member().remainPointAmount).toBe(before.remainPointAmount! + 7);
  });
});

describe('scan-to-pay', () => {
  const paid = (salesNo: string) => refusal([GOODS, 'checkGoodsSalesPaySuccess', salesNo]) === undefined;

  test('a sale is paid when its payment is booked; paying and booking again change nothing', () => {
    const sale = sell({ payWay: 'wxpay' });
    expect(sale.couponFreeze).toBe(true);
    const customer = scan(sale, '130000000000000018');
    const answer = customer.pay();
    expect(customer.pay().trxid).toBe(answer.trxid);
    expect(paid(sale.salesNo)).toBe(false);
    expect(refusal(book(sale.salesNo, 'somebody else’s'))).toBe('支付平台没有该笔收款');
    expect(ask(book(sale.salesNo, answer.trxid))).toBe(true);
    expect(ask(book(sale.salesNo, answer.trxid))).toBe(true);
    expect(paid(sale.salesNo)).toBe(true);
  });

  test.each([
    ['130000000000000091', '3008', '3008'],
    ['130000000000000092', '2008', '0000'],
    ['130000000000000093', '2008', '3008'],
    ['no code', '3008', '3008'],
  ])('the code %s: %s, asked again %s', (code, atOnce, later) => {
    const customer = scan(sell({ payWay: 'wxpay' }), code);
    expect(customer.pay().trxstatus).toBe(atOnce);
    expect(customer.query().trxstatus).toBe(later);
  });

  test('an unpaid sale takes another way of paying, unless the customer has paid after all', () => {
    const refused = sell({ payWay: 'wxpay' });
    scan(refused, '130000000000000091').pay();
    expect(sell({ payWay: 'cash' }).salesNo).toBe(refused.salesNo);
    expect(payLines(refused.salesNo)).toEqual([['cash', 79600]]);
    expect(paid(refused.salesNo)).toBe(true);

    const slow = sell({ requestId: 'r2', payWay: 'wxpay' });
    scan(slow, '130000000000000092').pay();
    sell({ requestId: 'r2', payWay: 'cash' });
    expect(payLines(slow.salesNo)).toEqual([['wxpay', 79600]]);
  });
});

test('a held sale is replaced when it is held again, and gone once it is sold', () => {
  const hold = (id: string, realPay: number) => {
    const header: HeldSaleHeader = { ...{ id, salesNo: id, guideId: '', realPay }, memberId: 'm80000001' };
    const lines = toJson(twoApples().map((line) => ({ ...goodsOf(APPLE)[0]!, ...line })));
    return ask([GOODS, 'salesPauseSave', toJson(header), lines, toJson([]), toJson({}), null])!;
  };
  const held = (filter = {}) => ask([GOODS, 'queryTempGoodsSales', 'sales', toJson(filter), 0, 100])!;

  const id = hold('', 79600);
  expect(hold(id, 70000)).toBe(id);
  expect(held()).toMatchObject({
    total: 1,
    goodssales: [{ realPay: 70000, memberName: '陈静', totalNumber: 2 }],
  });
  expect(held({ member: '刘洋' }).total).toBe(0);
  expect(ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', id])?.goodssalesDetail).toMatchObject(twoApples());

  sell({ heldSaleId: id });
  expect(held().total).toBe(0);
  expect(refusal([GOODS, 'queryTempGoodsSalesDetailBySalesId', id])).toBe('该挂单已结算或已删除');
});

test('a till is known after its registration, and its last sale can be printed again', () => {
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  const stranger = [GLOBAL, 'putContextMap', toJson({ 'pos.code': 'x' })] as const;
  expect(refusal(stranger)).toBe('该POS机未注册！');

  const password = encrypt('123456', '9001');
  const registration = ask([LOGIN, 'posRegister', '9001', password])!;
  expect(ask([GLOBAL, 'putContextMap', toJson(registration)])).toBe(true);
  ask([LOGIN, 'login', '9001', '123456', password, 'login', true]);

  const { salesNo } = sell();
  const last = ask([GOODS, 'createLastPrintData', 'shop-1001', registration['pos.code']!]);
  expect(last?.goodssales).toMatchObject({ salesNo, cashierName: '王建国', realPay: 79600 });
});
