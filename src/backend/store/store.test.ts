import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ClassName, MethodName } from '@/backend/contract';
import { toJson } from '@/backend/contract';
import type { GoodsPackageLine } from '@/backend/contract/goods-base-utils';
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { GoodsSalesPayDetail, SalesGoodsLine, SecurityCodeRow } from '@/backend/contract/goods-record';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import type { TicketRelations } from '@/backend/contract/member-ticket';
import type { MemberForm, SentBaby } from '@/backend/contract/ms-member-utils';
import type { PayQuery, ScanPayRequest } from '@/backend/contract/pay-ment';
import type { MemberPayEntry, PayCardEntry, SettlementPayMap } from '@/backend/contract/pay-parts';
import type { SaleInfo } from '@/backend/contract/promotion';
import type { SalesInfo, SoldLine } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { answerTo, ask, type BackendCall } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { encrypt } from '@/services/password-encryption';
import { openStore, type Store } from './index';
import { ean13 } from './records/many-goods';

const GLOBAL = 'com.qom.common.config.Global';
const GOODS = 'com.qom.pos.goods.GoodsBaseUtils';
const JOINT = 'com.qom.pos.memberjoint.MsMemberJointUtils';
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
  lines?: SoldLine[];
  promotions?: PromotionRelation[];
  coupons?: TicketRelations;
}

const saleOf = ({
  requestId = 'r1',
  info: changes,
  payWay = 'cash',
  heldSaleId = '',
  lines = twoApples(),
  promotions = [],
  coupons = {},
}: Sale) =>
  [
    ...[GOODS, 'settlementSales', requestId, toJson(info(changes)), toJson(lines)],
    ...[toJson(promotions), toJson(coupons)],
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

describe('a member with books, points and receipts', () => {
  const BOOKS = 'com.qom.pos.msmember.MsAcctBookUtils';
  const MEMBER = 'm80000013';
  const CARD = '70000001';

  const line = (id: string, code: string, salesNumber: number): SalesGoodsLine => {
    const [goods] = goodsOf(code);
    const { memberPrice: dealPrice } = goods!;
    return { ...goods!, id, salesNumber, dealPrice, totalPrice: dealPrice * salesNumber };
  };
  /** Toothpaste of the brand whose book he has, rice, and formula that points can't pay for. */
  const cart = () => [
    line('a', '6999020200016', 3),
    line('b', '6999010300016', 1),
    line('c', '6999030100023', 2),
  ];
  const costOf = (lines: SoldLine[]) => lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);

  const entries = (): MemberPayEntry[] =>
    ask([MEMBERS, 'queryMemberCardPay', MEMBER, true])!.map((book) => ({
      ...{ id: book.id, name: book.name, index: book.id, openCardOfficeName: '', balance: book.balance },
      key: book.acctType === 'credit' ? 'membercredit' : 'memberpay',
      ...{ entityType: book.entityType, goodsList: book.goodsList, useMoney: 0 },
      maxMoney: book.balance + book.giftBalance,
    }));
  const entry = (name: string, useMoney: number) => ({
    ...entries().find((each) => each.name === name)!,
    useMoney,
  });
  const receipts = () => ask([GOODS, 'getStaticCodeData', '', '2000', '3000', '', '', '', '', ''])!;
  const receipt = (id: string, useMoney: number) => ({
    ...receipts().find((each) => each.id === id)!,
    useMoney,
  });
  const giftCard = () => ask(['com.qom.pos.card.MsCardUtils', 'queryCardByCardNo', CARD, 'pay'])!;

  /** All that he could pay with, by name. */
  function funds(): Record<string, number> {
    const { balance = 0, remainPointAmount = 0 } = ask([MEMBERS, 'queryMsMemberByMemberId', MEMBER])!;
    return {
      ...{ card: balance, points: remainPointAmount, gift: giftCard().balance },
      ...Object.fromEntries(entries().map(({ name, maxMoney }) => [name, maxMoney])),
      ...Object.fromEntries(receipts().map(({ id, surplusSettlementMoney }) => [id, surplusSettlementMoney])),
    };
  }
  const taken = (before: Record<string, number>) => {
    const now = funds();
    const changes = Object.entries(before).map(([name, held]) => [name, held - now[name]!] as const);
    return Object.fromEntries(changes.filter(([, money]) => money !== 0));
  };

  /** Cash pays what the other ways leave. */
  function pay(ways: SettlementPayMap, changes: Partial<SalesInfo> = {}): Sale {
    const lines = cart();
    const realPay = costOf(lines);
    const moneyOf = (part: string | { useMoney: number }) =>
      Number(typeof part === 'string' ? part : part.useMoney);
    const paid = Object.values(ways).reduce(
      (sum, way) => sum + [way].flat().reduce((money, part) => money + moneyOf(part), 0),
      0,
    );
    const payWay = { ...ways, cash: String(realPay - paid) };
    return { payWay, lines, info: { memberId: MEMBER, realPay, exField4: '1', ...changes } };
  }
  const gift = (useMoney: number) => [{ cardNo: CARD, useMoney } as PayCardEntry];

  test('pays one sale from all of them; each gives its money once', () => {
    const before = funds();
    const sale = pay(
      {
        memberpay: [entry('通用储值卡', 3100000), { ...entry('通用储值卡', 50000), id: '', name: '会员卡' }],
        membercredit: [entry('通用信用卡', 20000)],
        ...{ card_pay: gift(15000), pointpay: '10000', static_code_pay: '20000' },
        voucher: [{ key: 'mall', name: '商场代金券', useMoney: 5000 }],
      },
      { salesMemberPoint: 100, receivePaymentDefList: [receipt('SK0001', 15000), receipt('SK0004', 5000)] },
    );
    const { salesNo } = sell(sale);
    sell(sale);
    expect(taken(before)).toEqual({
      ...{ 通用储值卡: 3100000, card: 50000, 通用信用卡: 20000, gift: 15000, points: 100 },
      ...{ SK0001: 15000, SK0004: 5000 },
    });
    // What was paid in goes before what was given.
    expect(entries().find(({ name }) => name === '通用储值卡')).toMatchObject({
      balance: 0,
      maxMoney: 100000,
    });
    expect(payLines(salesNo).reduce((sum, [, money]) => sum + Number(money), 0)).toBe(costOf(cart()));
  });

  test.each<[string, () => Sale]>([
    [
      '通用储值卡余额不足',
      () => pay({ memberpay: [entry('通用储值卡', 2e6), entry('通用储值卡', 1232000)] }),
    ],
    ['通用信用卡可用额度不足', () => pay({ membercredit: [entry('通用信用卡', 5000100)] })],
    ['通用信用卡不能用于本单支付', () => pay({ memberpay: [entry('通用信用卡', 100)] })],
    ['礼金卡余额不足', () => pay({ card_pay: [...gift(600000), ...gift(600000)] })],
    ['会员积分不足', () => pay({ pointpay: '510000' }, { salesMemberPoint: 5100 })],
    ['积分抵扣金额与积分不符', () => pay({ pointpay: '10000' }, { salesMemberPoint: 10 })],
    [
      '收款单可用金额不足',
      () => pay({ static_code_pay: '500000' }, { receivePaymentDefList: [receipt('SK0004', 500000)] }),
    ],
    ['收款单金额与静态码支付金额不符', () => pay({ static_code_pay: '500000' })],
  ])('is refused what isn’t there, and nothing moves: %s', (reason, given) => {
    const before = funds();
    expect(refusal(saleOf(given()))).toBe(reason);
    expect(taken(before)).toEqual({});
  });

  test('gives nothing for a sale that waits for its online payment, and is asked again when that is booked', () => {
    const before = funds();
    const waiting = sell(pay({ wxpay: '1000000', card_pay: gift(900000) }));
    expect(taken(before)).toEqual({});
    const { trxid } = scan(waiting, '130000000000000018').pay();
    sell({ ...pay({ card_pay: gift(200000) }), requestId: 'r2' });
    expect(refusal(book(waiting.salesNo, trxid))).toBe('礼金卡余额不足');
    expect(taken(before)).toEqual({ gift: 200000 });
  });

  test('has stored value and points shared over lines and freight to the unit', () => {
    const lines = cart();
    const [toothpaste, rice, formula] = lines.map(({ totalPrice }) => totalPrice) as [number, number, number];
    const books = entries().filter(({ name }) => ['通用储值卡', '青柠家品牌卡'].includes(name));
    const freight = toJson(60000);
    const split = (wanted: number, goodsOpen = costOf(lines)) => {
      const cartAndBooks = [toJson(books), toJson(lines)] as const;
      const amounts = [toJson(wanted), toJson(goodsOpen), freight, toJson(0)] as const;
      return ask([BOOKS, 'calMemberCardList', ...cartAndBooks, ...amounts])!;
    };
    const moneyOf = (shares: GoodsSalesPayDetail[]) =>
      shares.map(({ payWay, payMoney }) => [payWay, payMoney]);

    const part = split(1000001);
    expect(part.selectedMemberPayList.map(({ name, useMoney }) => [name, useMoney])).toEqual([
      ['通用储值卡', 1000001 - toothpaste],
      ['青柠家品牌卡', toothpaste],
    ]);
    const shares = part.salesGoodsList.map(({ goodsSalesPayDetailList: list }) => list[0]!.payMoney);
    expect(shares[0]).toBe(toothpaste);
    expect(shares[1]! + shares[2]!).toBe(1000001 - toothpaste);
    expect(Math.abs(shares[1]! / rice - shares[2]! / formula)).toBeLessThan(0.00001);
    expect(part.remainOrderExchangeAmount).toBe(rice - shares[1]!);

    // Little is left of the goods after what was paid before: the freight comes next.
    const all = split(1000000, 300000);
    expect([all.totalGoodsMoney, moneyOf(all.freightPayDetailList)]).toEqual([
      360000,
      [['memberpay', 60000]],
    ]);
    expect(all.remainOrderExchangeAmount).toBe(0);

    const paid = lines.map((each, place) => ({ ...each, ...part.salesGoodsList[place] }));
    const share = (money: number) => {
      const rest = [toJson(costOf(lines)), freight, toJson([])] as const;
      return [GOODS, 'calPointExchangeList', toJson(paid), toJson(money), money / 100, ...rest] as const;
    };
    const open = rice - shares[1]!;
    const shared = ask(share(open + 60000))!.salesGoodsList;
    expect(shared.map(({ id, goodsSalesPayDetailList: list }) => [id, ...moneyOf(list)])).toEqual([
      ['a', ['memberpay', toothpaste]],
      ['b', ['memberpay', shares[1]], ['pointpay', open]],
      ['c', ['memberpay', shares[2]]],
      ['logistics_goods', ['pointpay', 60000]],
    ]);
    expect(refusal(share(open + 60001))).toBe('抵扣金额超过积分可抵扣的金额');
  });

  test('has a book that pays for formula at its retail price', () => {
    const before = funds();
    const lines = cart();
    const offered = ask([BOOKS, 'queryMsAcctBookInfos', MEMBER, 'G', toJson(lines)])!;
    const formula = offered.msAcctBookList.find(({ name }) => name === '奶粉储值卡')!;
    expect(formula).toMatchObject({ usePriceMode: 'origin', goodsMoney: lines[2]!.salesPrice * 2 });
    const changed = (cartNow: SalesGoodsLine[]) =>
      ask([BOOKS, 'validateMsAcctGoodsChange', 'G', toJson(offered.msAcctBookList), toJson(cartNow)])!
        .changeFlag;
    expect([changed(lines), changed([...lines, line('d', '6999030100016', 1)])]).toEqual([false, true]);

    // The cashier takes the toothpaste off the other book.
    const brand = offered.msAcctBookList.find(({ name }) => name === '青柠家品牌卡')!;
    const without = {
      ...brand,
      msAcctBookGoodsList: brand.msAcctBookGoodsList.map((goods) => ({ ...goods, acctBookUse: false })),
    };
    const { msAcctBookList, totalGoodsMoney } = ask([
      ...[BOOKS, 'calGoodsAcctBook', false, 'G'],
      ...[toJson(without), toJson(offered.msAcctBookList)],
    ] as unknown as BackendCall<typeof BOOKS, 'calGoodsAcctBook'>)!;
    expect(totalGoodsMoney).toBe(formula.goodsMoney);

    const dealPrice = lines[2]!.salesPrice;
    const sold = lines.with(2, { ...lines[2]!, dealPrice, totalPrice: dealPrice * 2 });
    const paidBefore = { msAcctBookList, msAcctBookGoodsMoney: totalGoodsMoney };
    sell({ lines: sold, info: { memberId: MEMBER, realPay: costOf(sold), exField4: '1', ...paidBefore } });
    expect(taken(before)).toEqual({ 奶粉储值卡: totalGoodsMoney });
    const gone = ask([BOOKS, 'cancelGoodsAcctBook', toJson(msAcctBookList)])!;
    expect([gone.totalGoodsMoney, gone.msAcctBookList.map(({ goodsMoney }) => goodsMoney)]).toEqual([
      0,
      [0, 0],
    ]);
  });

  test('is shown his own receipts and those of unknown customers that have money left', () => {
    const found = (text: string, mobile: string | null) =>
      (ask([GOODS, 'selectStaticCodePayList', '', '2000', '3000', text, null, mobile]) ?? []).map(
        ({ id }) => id,
      );
    expect(found('', '13900000013').sort()).toEqual(['SK0001', 'SK0002', 'SK0004', 'SK0006', 'SK0007']);
    expect([found('30', null), found('30', '13900000013'), found('000004', null)]).toEqual([
      ['SK0003'],
      [],
      ['SK0004'],
    ]);
  });
});

describe('codes of single pieces', () => {
  const CODES = 'com.qom.pos.goods.GoodsSalesDetailExtendUtils';
  const MILK = '6999030100047';
  const KETTLE = '6999030300041';
  const OIL = '6999020200054';
  const A = '880000000001';
  const B = '88000000000b';

  const idOf = (barCode: string) => goodsOf(barCode)[0]!.goodsId;
  const withCodes = (barCode: string, ...codes: string[]) => {
    const goodsId = idOf(barCode);
    return { [goodsId]: codes.map((securityCode) => ({ goodsId, securityCode })) };
  };
  const checkCart = (rows: Record<string, SecurityCodeRow[]>) =>
    [
      CODES,
      'checkSalesRepeatBottomCode',
      toJson({ goodsSalesDetailSecurityList: rows }),
      toJson([]),
      '',
    ] as const;

  test('a label finds its goods and gives them its code; to other goods it means nothing', () => {
    const label = `https://fw.example/${MILK}/${A}`;
    expect(goodsOf(label)).toMatchObject([{ barCode: MILK, securityCode: A }]);
    const split = (barCode: string) =>
      ask([
        'com.qom.pos.goods.GoodsLogisticsCodeUtils',
        'splitSecurityCode',
        '',
        idOf(barCode),
        label,
        '',
        '',
        '',
      ]);
    expect([split(MILK), split(KETTLE)]).toEqual([A, label]);
  });

  test.each([
    ['good', MILK, A, { end: 'done', data: {} }],
    ['the goods’ own barcode', MILK, MILK, { end: 'refused', info: `不是该商品的防伪码：${MILK}` }],
    ['forged', MILK, '880000000091', { end: 'refused', info: '防伪码不存在，请核对商品真伪：880000000091' }],
    ['doubtful', MILK, '880000000092', { end: 'done', data: { verifyMode: 'WEAK' } }],
    [
      'known to the supplier',
      KETTLE,
      A,
      { end: 'done', data: { newSeriesNumber: 'SN0000000001', newSecurityCode: A } },
    ],
  ])('a code is checked when it is scanned: %s', (_, barCode, code, answer) => {
    expect(answerTo([CODES, 'checkValidBottomCode', idOf(barCode), code, '1'])).toMatchObject(answer);
  });

  test('a saved sale uses its codes up, in either case of letters, but for the one that all pieces may carry', () => {
    const special = goodsOf(OIL)[0]!.specialBottomCode!;
    const sold = { ...withCodes(MILK, A, B, ''), ...withCodes(OIL, special, special) };
    const sale = { info: { goodsSalesDetailSecurityList: sold } };
    expect(answerTo(checkCart(sold))).toMatchObject({ end: 'done', data: true });
    expect(sell(sale)).toEqual(sell(sale));

    const again = withCodes(MILK, B.toUpperCase());
    expect(refusal(checkCart(again))).toBe('防伪码已销售：88000000000B');
    const stock = () => goodsOf(APPLE)[0]!.quantity;
    const before = stock();
    const second = saleOf({ requestId: 'r2', info: { goodsSalesDetailSecurityList: again } });
    expect(refusal(second)).toBe('防伪码已销售：88000000000B');
    expect(stock()).toBe(before);
    expect(answerTo(checkCart(withCodes(OIL, special, '880000000092')))).toMatchObject({ data: 'WEAK' });
  });
});

test('a scan-to-buy order holds what its customer was promised, until it is reported as paid', () => {
  const order = (id: string) => ask([GOODS, 'querySmgGoodInfo', id]);
  const open = (memberId: string, kind: string) =>
    (ask([GOODS, 'querySmgGoodInfoByShopAndMember', memberId, kind]) ?? []).map(({ id }) => id);
  const [washing, tissues] = order('SMG0001')!;
  expect(washing).toMatchObject({
    memberId: 'm80000001',
    disPrice: true,
    dealPrice: 350000,
    guideNo: '2001',
  });
  expect(tissues).toMatchObject({ salesNumber: 3 });
  expect(tissues).not.toHaveProperty('disPrice');
  expect([open('m80000001', '0'), open('m80000001', '1'), open('m80000002', '1')]).toEqual([
    ['SMG0001', 'SMG0005', 'SMG0006'],
    [],
    ['SMG0003', 'SMG0004'],
  ]);

  ask([GOODS, 'updateSmgGoodInfo', 'SMG0001']);
  expect(order('SMG0001')).toHaveLength(3);
  ask([GOODS, 'updateSmgGoodStatusIn3', 'SMG0001,SMG0005,']);
  expect([order('SMG0001'), open('m80000001', '0')]).toEqual([undefined, ['SMG0006']]);
  expect(refusal([GOODS, 'querySmgGoodInfo', 'SMG9999'])).toBe('没有该扫码购订单');
});

test('a whole package earns coupons, which come once, with the paid sale', () => {
  const PACKAGE = 'PAK0001';
  const line = ({ goodsId, barCode = '', goodsCount }: GoodsPackageLine, times: number): SalesGoodsLine => {
    const goods = goodsOf(barCode)[0]!;
    const { salesPrice: dealPrice } = goods;
    const salesNumber = goodsCount * times;
    const totalPrice = dealPrice * salesNumber;
    return { ...goods, goodsId, salesNumber, dealPrice, totalPrice, goodsPackageId: PACKAGE };
  };
  const goods = ask([GOODS, 'queryGoodPackageInfo', PACKAGE])!;
  const cart = (times: number) => goods.map((each) => line(each, times));
  const gifts = (lines: SalesGoodsLine[], before: PromotionRelation[] = []) => {
    const given = [toJson(lines), PACKAGE, toJson(before), toJson({})] as const;
    return ask(['com.qom.pos.promotion.GoodsPackageController', 'goodsPackageSendTicket', ...given])!;
  };
  const [one, two] = [gifts(cart(1)), gifts(cart(2), gifts(cart(1)).goodsPromotionRelation)];
  const coupon = '母婴满100减10元券';
  expect([one, two].map(({ tickClassMap }) => tickClassMap[coupon]?.sendedNum)).toEqual([2, 4]);
  expect(gifts(cart(1).slice(1), one.goodsPromotionRelation).tickClassMap).toEqual({});

  const realPay = cart(1).reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const header = { ...{ id: '', salesNo: '', guideId: '', realPay }, memberId: 'm80000001' };
  const relations = toJson(one.goodsPromotionRelation);
  const held = ask([GOODS, 'salesPauseSave', toJson(header), toJson(cart(1)), relations, toJson({}), null])!;
  expect(ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', held])).toMatchObject({
    combinationPackageRelations: one.goodsPromotionRelation,
    tickClassMap: one.tickClassMap,
  });

  const sale = {
    ...{ lines: cart(1), promotions: one.goodsPromotionRelation, payWay: 'wxpay' },
    info: { memberId: 'm80000001', realPay },
  };
  const tickets = () => ask([MEMBERS, 'queryMemberTicketCount', 'm80000001'])!.memberTicketCount;
  expect([sell(sale).sendTicketList, tickets()]).toEqual([[], 0]);
  const paid = { ...sale, payWay: 'cash' };
  expect(sell(paid).sendTicketList).toMatchObject([{ name: coupon, money: 100000 }, { name: coupon }]);
  expect([sell(paid).sendTicketList?.length, tickets()]).toEqual([2, 2]);
});

test('a sale holds its coupons, its payment uses them up, its cancelling frees them and the goods', () => {
  const TICKETS = 'com.qom.pos.promotion.GoodsTicketService';
  const no = '20260101000000000006';
  const saleInfo = toJson({ memberId: 'm80000002' } as SaleInfo);
  const cart = toJson([
    { ...goodsOf('6999010300016')[0]!, salesNumber: 1, dealPrice: 599000, totalPrice: 599000 },
  ]);
  const use = [TICKETS, 'useTicketsByGoods', 599000, no, saleInfo, cart, toJson([]), null] as const;
  const { goodsSalesList, goodsTicketList, goodsTicketRelation } = ask(use)!;
  const lines = [...goodsSalesList, ...goodsTicketList];
  const coupons = { [goodsTicketList[0]!.ticketId!]: goodsTicketRelation };
  const sale = { lines, coupons, payWay: 'wxpay', info: { memberId: 'm80000002', realPay: 399000 } };
  const left = () => ask([MEMBERS, 'queryMemberTicketCount', 'm80000002'])!.memberTicketCount;
  const holders = () => ask([TICKETS, 'goodsTicketGetSalesNo', `${no},`, 'goods'])!.salesNoList;
  const [before, stock] = [left(), goodsOf('6999010300016')[0]!.quantity];

  const lineless = { ...sale, lines: goodsSalesList, info: { memberId: 'm80000002', realPay: 599000 } };
  expect(refusal(saleOf(lineless))).toBe('优惠券关系与单据明细不符');
  const { salesNo } = sell(sale);
  expect([holders(), left()]).toEqual([[{ id: salesNo }], before]);
  expect(ask([GOODS, 'cancelSettlementSalesNoPay', salesNo])).toBe(true);
  expect([holders(), goodsOf('6999010300016')[0]!.quantity]).toEqual([[], stock]);
  expect(refusal(saleOf(sale))).toBe('单据已取消');

  const header = toJson({ ...{ id: '', salesNo: '', guideId: '', realPay: 399000 }, memberId: 'm80000002' });
  const held = ask([GOODS, 'salesPauseSave', header, toJson(lines), toJson(null), toJson(coupons), null])!;
  const recalled = () => ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', held])!;
  expect(recalled()).toMatchObject({
    goodssalesDetail: lines,
    gTicketRelations: coupons,
    ticketCheckedNot: false,
  });
  sell({ ...sale, requestId: 'r2', payWay: 'cash' });
  expect([left(), refusal(use), recalled().ticketCheckedNot]).toEqual([before - 1, '该优惠券已使用', true]);
});

test('an order or exchange that has become an unpaid sale is known, until that is paid', () => {
  const orderStatus = () =>
    ask(['com.qom.pos.goods.PreSalesOrderUtils', 'checkPreSalesOrderStatus', 'order-1'])!;
  const released = { info: { preSalesOrder: { id: 'order-1' } } };
  expect(orderStatus().orderFlag).toBe('success');
  const { salesNo } = sell({ ...released, payWay: 'wxpay' });
  expect(orderStatus()).toEqual({ orderFlag: 'fail', orderSalesId: salesNo });
  sell(released);
  expect(orderStatus().orderFlag).toBe('success');
});

test('a paid membership says when a cart goes beyond it', () => {
  const cart = (salesNumber: number) =>
    toJson([{ ...goodsOf('6999020200030')[0]!, salesNumber } as SalesGoodsLine]);
  const balance = (salesNumber: number) =>
    ask([
      'com.qom.pos.supermember.MsSuperMemberUtil',
      'validateSuperMemberBalance',
      ...(['m80000014', '', cart(salesNumber)] as const),
    ]);
  expect([balance(1), balance(2)]).toEqual([
    { superPriceTotal: 29.9 },
    { superPriceTotal: 59.8, outLimit: 50 },
  ]);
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

describe('members', () => {
  const MOBILE = '15800000001';
  const form = (changes: Partial<MemberForm> = {}): MemberForm => ({
    ...{ name: '苏晴', alias: '', mobile: MOBILE, birthday: '1992-02-29', exField15: 'gregorian' },
    ...{ birthdayCalendar: '', sex: '2', address: '', remarks: '', webchat: '', qq: '', email: '' },
    ...{ provinceNo: '330000', cityNo: '330100', district: '330102', professional: '1' },
    ...{ hearfrom: '朋友介绍', introducer: 'm80000001', salesmanId: 'op-2001', exField11: '0' },
    password: encrypt('2468', MOBILE),
    ...{ moreRelation: [contact], imgInfoList: ['data:image/png;base64,AA=='] },
    ...changes,
  });
  const contact = { checked: true, relation: '1', name: '方俊', mobile: '15800000002', birthday: '' };
  const baby = (seq: string, more: Partial<SentBaby> = {}): SentBaby => ({
    ...{ checked: true, seq, babyName: `宝宝${seq}`, babyBirth: '2024-01-01', feedingMethod: null },
    babyBirthCalendar: '十一月二十',
    ...more,
  });
  const register = (member = form(), babies = [baby('1')]) => {
    const { reward } = ask([MEMBERS, 'initAddMemberInfo', 'L1'])!;
    return [MEMBERS, 'addNewMsMember', toJson(member), toJson(babies), toJson(reward)] as const;
  };
  const found = (condition: string) =>
    [ask([MEMBERS, 'queryMsMemberByCondition', condition, false]) ?? []].flat();
  const details = (id: string) => ask([MEMBERS, 'showMsMember', '', id, ''])!;

  beforeEach(() => {
    app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  });

  test('a registration is one member, however often it is sent, with his gifts, contacts and babies', () => {
    const bags = () => goodsOf('6999090100018')[0]!.quantity;
    const before = bags();
    const { id } = ask(register())!;
    expect(refusal(register())).toBe('该手机号码已是会员，请勿重复注册');
    expect(found(MOBILE)).toMatchObject([
      { id, name: '苏晴', password: encrypt('2468', MOBILE), remainPointAmount: 100, ticketCount: 1 },
    ]);
    expect(bags()).toBe(before - 1);
    const { msMember, introducer, msMbmberBaby } = details(id);
    expect(msMember).toMatchObject({ ...form(), salesmanName: '孙丽' });
    expect(introducer?.name).toBe('陈静');
    expect(msMbmberBaby).toMatchObject([{ seq: '1', babyName: '宝宝1' }]);
  });

  test('a registration that fails half way leaves nobody behind', () => {
    expect(refusal(register(form(), [baby('1'), baby('1')]))).toBe('宝宝胎次重复');
    expect(found(MOBILE)).toEqual([]);
  });

  test('an edit keeps the old password for a new mobile, or takes a new one as it was typed', () => {
    const { id, no = '' } = ask(register())!;
    const edit = (changes: Partial<MemberForm>, babies: SentBaby[] = []) => {
      const member = form({ password: '', needEncryptPwd: true, ...changes });
      expect(ask([MEMBERS, 'updateMsMember', id, no, toJson(member), toJson(babies)])).toEqual({ id });
    };
    const [known] = details(id).msMbmberBaby;
    const [stored] = ask([MEMBERS, 'getMsMemberRelation', id])!;
    const mobile = '15800000009';
    edit({ mobile, moreRelation: [{ ...stored!, mobile: '15800000003' }] }, [
      baby('1', { ...known, checked: false }),
      baby('2'),
    ]);
    expect(found(MOBILE)).toEqual([]);
    expect(found(mobile)[0]!.password).toBe(encrypt('2468', mobile));
    expect(ask([MEMBERS, 'getMsMemberLinkman', mobile])).toEqual([
      { id: '15800000003', name: '(配偶)方俊-15800000003' },
    ]);

    edit({ mobile, password: '1357' }, [baby('2')]);
    expect(details(id).msMbmberBaby.map(({ seq }) => seq)).toEqual(['2']);
    expect(found(mobile)[0]!.password).toBe(encrypt('1357', mobile));
    const moved = ask([MEMBERS, 'updateMsMobile', id, no, MOBILE])!;
    expect(moved.password).toBe(encrypt('1357', MOBILE));
  });

  test.each<[string, string[]]>([
    ['80000002', ['80000002']],
    ['张伟', ['80000003', '80000004']],
    ['345678', ['80000012']],
    ['%', []],
  ])('the text %o finds %o', (condition, numbers) => {
    expect(found(condition).map(({ no }) => no)).toEqual(numbers);
  });

  test('only a dynamic code proves who has it', () => {
    expect(found('345678')[0]!.dtmMember).toBe(true);
    expect(found('13912345678')[0]!.dtmMember).toBeUndefined();
  });

  test('a card pays from the book to which its member binds it', () => {
    const read = (memberId: string) => [MEMBERS, 'readMemberRfCard', memberId, '0012345678'] as const;
    const { needBindCard, cardSeq } = ask(read('m80000010'))!;
    expect(needBindCard).toBe('1');
    const bind = (typedNo: string) => [MEMBERS, 'bindMemberRfCard', 'm80000010', typedNo, cardSeq] as const;
    expect(refusal(bind('1'))).toBe('卡号与实体卡不符');
    const bound = ask(bind('60000001'))!;
    expect(ask(read('m80000010'))).toMatchObject({ needBindCard: '0', ...bound });
    expect(refusal(read('m80000001'))).toBe('该实体卡已绑定其他会员');
  });

  test('an activity for new customers ends with their first purchase', () => {
    const [goods] = goodsOf('6999030100030');
    const lines = [{ ...goods!, salesNumber: 1, dealPrice: 348000, totalPrice: 348000 }];
    const activity = () => ask([JOINT, 'checkGoodsMemberJoint', 'm80000001', toJson(lines[0]!)]);
    expect(Object.keys(ask([JOINT, 'pullStoreMemberJointData'])!)).toEqual([goods!.barCode]);
    expect(activity()?.goodsName).toBe(goods!.goodsName);
    sell({ info: { memberId: 'm80000001', realPay: 348000 }, lines });
    expect(activity()).toBeNull();
  });
});
