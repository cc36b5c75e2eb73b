/*
 * Runs whole till operations against the store through `ask`, the way the till calls the backend,
 * and checks both the answers and what is left in the data. Helpers from `testing/own-store` build
 * the default sale of two apples, and `refusal` gives the reason a call was turned down, or
 * undefined if it went through. The tests count on starting from the seeded data without the sales
 * of earlier tests. Many of them send the same request twice, because a request id must stand for
 * one sale however often it arrives. Amounts are whole numbers with four implied decimals, so
 * 79600 is 7.96.
 */
import { describe, expect, test, vi } from 'vitest';
import { toJson } from '@/backend/contract';
import {
  COUPONS,
  EXCEL,
  GLOBAL,
  GOODS,
  LOGIN,
  MEMBERS,
  MEMBERSHIPS,
  PACKAGES,
  SERVICE_CARDS,
} from '@/backend/contract/classes';
import type { GoodsPackageLine } from '@/backend/contract/goods-base-utils';
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { HeldSaleHeader } from '@/backend/contract/held-sale';
import type { SaleInfo } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';
import { openSqlite } from './sqlite.mjs';
import { ean13 } from './testing/many-goods';
import {
  APPLE,
  book,
  goodsOf,
  payLines,
  refusal,
  type Sale,
  saleOf,
  scan,
  sell,
  twoApples,
  useStore,
} from './testing/own-store';

const store = useStore();

// `encrypt` takes the operator number along with the password, and the login must hand back
// exactly that value for each of these operators.
test('the operators’ stored passwords are those that the till makes of what is typed', () => {
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  for (const operator of ['1001', '9001']) {
    const typed = encrypt('123456', operator);
    expect(ask([LOGIN, 'login', operator, '123456', typed, 'login', true])?.password).toBe(typed);
  }
  expect(ask([LOGIN, 'login', '1234', '', '', 'login', true])).toBeUndefined();
});

// 1001 is an operator's login number, so neither a service nor a coupon package may be found under
// it.
test('ids in the wrong places are refused', () => {
  expect(refusal([SERVICE_CARDS, 'isAllowCurrentShop', '1001', 'FW001', 'use'])).toBe('服务不存在');
  expect(refusal([MEMBERS, 'queryTicketPackage', '1001'])).toBe('券包不存在');
});

test('the goods carry valid barcodes', () => {
  // `ean13` appends the check digit to twelve digits. Here the digits weighted 1 and 3 in turn add
  // up to 89, so 1 is missing to the next ten.
  expect(ean13('400638133393')).toBe('4006381333931');
  const condition = toJson({ goodsName: '', barCode: '69', articleNo: '', brandIds: [], kindIds: [] });
  const { count, list } = ask([GOODS, 'queryGoodsPage', condition, 0, 100])!;
  // The count equals the length of the page, so all matching goods fitted into the 100 asked for
  // and the check below passes over none.
  expect(count).toBe(list.length);
  // Computes each last digit anew from the first twelve; comparing with an empty list makes a
  // failure show the goods that are wrong.
  expect(list.filter(({ barCode }) => ean13(barCode.slice(0, 12)) !== barCode)).toEqual([]);
});

test('a code finds its goods, a shared code all of them, a case its units, a word the names that hold it', () => {
  const named = (condition: string) => goodsOf(condition).map(({ goodsName }) => goodsName);
  expect(named(APPLE)).toEqual(['红富士苹果（一级）']);
  expect(named('6999010100050')).toHaveLength(2);
  // The code on a case leads to the goods inside, with the number of units in it already filled
  // in.
  expect(goodsOf('16999010100019')).toMatchObject([{ barCodeType: 'casebarcode', salesNumber: 24 }]);
  expect(named('抽纸')).toEqual(['云朵抽纸3层100抽']);
  // In an SQL `like` pattern a percent sign matches everything. Typed by an operator it must count
  // as plain text, which no goods have.
  expect(goodsOf('%')).toBeUndefined();
});

// The list starts with a byte order mark, which must not stick to the first code. The code stands
// in the first column of one line and, in quotes, in the second column of the next; both are
// found, and the names are dropped.
test('a list from a spreadsheet is read from its first line on', () => {
  const list = Buffer.from('\uFEFF6999010300016,大米\r\n茶,"6999010100050"\r\n').toString('base64');
  const codes = ask([EXCEL, 'readExcelData', 'list.csv', list]);
  expect(codes).toEqual(['6999010300016', '6999010100050']);
});

describe('a sale', () => {
  const stock = () => goodsOf(APPLE)[0]!.quantity;

  test('sent twice is one sale and leaves the shelf once, also after a restart', () => {
    const before = stock();
    const first = sell();
    // After a restart nothing is left in memory, so the repeated request can be recognised only by
    // what was stored.
    store.restart();
    expect(sell()).toEqual(first);
    expect(sell({ requestId: 'r2' }).salesNo).not.toBe(first.salesNo);
    // Three calls made two sales of two apples each, hence 4 and not 6.
    expect(stock()).toBe(before - 4);
  });

  test('that fails half way leaves nothing behind', () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    const before = stock();
    // A second connection to the same file. The trigger becomes part of the database, so it also
    // stops the store's own insert of a payment line.
    const db = openSqlite(store.databaseFile());
    db.exec(`create trigger full before insert on payLine begin select raise(abort, 'disk full'); end`);
    expect(refusal(saleOf({}))).toContain('disk full');
    expect(stock()).toBe(before);
    // The sale's own row must be gone as well, not just the payment line that failed.
    expect(db.prepare('select count(*) as sales from sale').get()).toEqual({ sales: 0 });
    db.exec('drop trigger full');
    db.close();
    // Carries the same request id as the failed try, which must not have used it up.
    sell();
    expect(stock()).toBe(before - 2);
  });

  // The change is taken off the cash line: 50000 + 50000 - 20400 leaves 29600 in cash and 79600 in
  // all. A way of paying with an amount of 0 gets no line. Freight counts after its discount:
  // 79600 + 60000 - 10000 = 129600.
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

  // Each case breaks one rule and gives the reason expected. In the fourth the sum is right, 90000
  // + 100 - 10500 = 79600, but the change is more than the 100 paid in cash, the only money it can
  // come from.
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
    // A refusal must come without any goods having left the shelf; 200 is the stock the apples
    // start with.
    expect(stock()).toBe(200);
  });

  // Both calls are the same request, so the balance falls by 79600 once. The 7.96 paid give 7
  // points; the fraction earns nothing.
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
  // The check answers by refusing, so a sale counts as paid when there is no refusal.
  const paid = (salesNo: string) => refusal([GOODS, 'checkGoodsSalesPaySuccess', salesNo]) === undefined;

  test('a sale is paid when its payment is booked; paying and booking again change nothing', () => {
    const sale = sell({ payWay: 'wxpay' });
    expect(sale.couponFreeze).toBe(true);
    const customer = scan(sale, '130000000000000018');
    const answer = customer.pay();
    // Paying again must give the first transaction's id and not start a second charge.
    expect(customer.pay().trxid).toBe(answer.trxid);
    // Money at the provider does not finish the sale by itself; booking does, and only with a
    // transaction id that the provider knows.
    expect(paid(sale.salesNo)).toBe(false);
    expect(refusal(book(sale.salesNo, 'somebody else’s'))).toBe('支付平台没有该笔收款');
    expect(ask(book(sale.salesNo, answer.trxid))).toBe(true);
    expect(ask(book(sale.salesNo, answer.trxid))).toBe(true);
    expect(paid(sale.salesNo)).toBe(true);
  });

  // The code scanned decides how the payment goes. Ending in 91 it fails at once; ending in 92 or
  // 93 it stays open at first and is settled, for good or ill, when asked again.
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
    // The same request id with another way of paying goes on with the unpaid sale instead of
    // making a new one, and its payment line is replaced.
    expect(sell({ payWay: 'cash' }).salesNo).toBe(refused.salesNo);
    expect(payLines(refused.salesNo)).toEqual([['cash', 79600]]);
    expect(paid(refused.salesNo)).toBe(true);

    const slow = sell({ requestId: 'r2', payWay: 'wxpay' });
    scan(slow, '130000000000000092').pay();
    // Nobody has asked the provider since the payment was left open, so the store itself must find
    // out here that the money came in. Otherwise the customer would pay twice.
    sell({ requestId: 'r2', payWay: 'cash' });
    expect(payLines(slow.salesNo)).toEqual([['wxpay', 79600]]);
  });
});

test('a scan-to-buy order holds what its customer was promised, until it is reported as paid', () => {
  const order = (id: string) => ask([GOODS, 'querySmgGoodInfo', id]);
  const open = (memberId: string, kind: string) =>
    (ask([GOODS, 'querySmgGoodInfoByShopAndMember', memberId, kind]) ?? []).map(({ id }) => id);
  // Takes two of the order's three lines. One carries an agreed price and the guide's number; the
  // other must lack `disPrice` altogether, not merely have it false.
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
  // This update leaves the order open with its lines. Only the status call below closes it.
  expect(order('SMG0001')).toHaveLength(3);
  // The list of ids ends in a comma, and the empty entry behind it must do no harm. SMG0006 is not
  // named and stays open.
  ask([GOODS, 'updateSmgGoodStatusIn3', 'SMG0001,SMG0005,']);
  expect([order('SMG0001'), open('m80000001', '0')]).toEqual([undefined, ['SMG0006']]);
  expect(refusal([GOODS, 'querySmgGoodInfo', 'SMG9999'])).toBe('没有该扫码购订单');
});

test('a whole package earns coupons, which come once, with the paid sale', () => {
  const PACKAGE = 'PAK0001';
  // Builds the cart line for a number of whole packages. The package's `goodsId` replaces the one
  // found by barcode, and `goodsPackageId` ties the line to its package.
  const line = ({ goodsId, barCode = '', goodsCount }: GoodsPackageLine, times: number): SalesGoodsLine => {
    const goods = goodsOf(barCode)[0]!;
    const { salesPrice: dealPrice } = goods;
    const salesNumber = goodsCount * times;
    const totalPrice = dealPrice * salesNumber;
    return { ...goods, goodsId, salesNumber, dealPrice, totalPrice, goodsPackageId: PACKAGE };
  };
  const goods = ask([GOODS, 'queryGoodPackageInfo', PACKAGE])!;
  const cart = (times: number) => goods.map((each) => line(each, times));
  // `before` is what an earlier call granted for the same cart, handed back when the cart has
  // changed.
  const gifts = (lines: SalesGoodsLine[], before: PromotionRelation[] = []) => {
    const given = [toJson(lines), PACKAGE, toJson(before), toJson({})] as const;
    return ask([PACKAGES, 'goodsPackageSendTicket', ...given])!;
  };
  const [one, two] = [gifts(cart(1)), gifts(cart(2), gifts(cart(1)).goodsPromotionRelation)];
  const coupon = '母婴满100减10元券';
  // One package earns 2 coupons and two earn 4. The second answer is the total for the cart, not 2
  // + 4, although the first grant was handed in.
  expect([one, two].map(({ tickClassMap }) => tickClassMap[coupon]?.sendedNum)).toEqual([2, 4]);
  // With one of its goods missing the package is no longer whole, and what was granted before
  // lapses.
  expect(gifts(cart(1).slice(1), one.goodsPromotionRelation).tickClassMap).toEqual({});

  const realPay = cart(1).reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const header = { id: '', salesNo: '', guideId: '', realPay, memberId: 'm80000001' };
  const relations = toJson(one.goodsPromotionRelation);
  const held = ask([GOODS, 'salesPauseSave', toJson(header), toJson(cart(1)), relations, toJson({}), null])!;
  // Holding the sale must keep the grant, so that recalling it shows the same coupons without
  // working them out again.
  expect(ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', held])).toMatchObject({
    combinationPackageRelations: one.goodsPromotionRelation,
    tickClassMap: one.tickClassMap,
  });

  const sale = {
    lines: cart(1),
    promotions: one.goodsPromotionRelation,
    payWay: 'wxpay',
    info: { memberId: 'm80000001', realPay },
  };
  const tickets = () => ask([MEMBERS, 'queryMemberTicketCount', 'm80000001'])!.memberTicketCount;
  // Waiting for the phone payment, the sale gives no coupons yet. The same request paid in cash
  // gives both, and a further repeat lists them without adding to the member's count.
  expect([sell(sale).sendTicketList, tickets()]).toEqual([undefined, 0]);
  const paid = { ...sale, payWay: 'cash' };
  expect(sell(paid).sendTicketList).toMatchObject([{ name: coupon, money: 100000 }, { name: coupon }]);
  expect([sell(paid).sendTicketList?.length, tickets()]).toEqual([2, 2]);
});

test('a sale holds its coupons, its payment uses them up, its cancelling frees them and the goods', () => {
  const no = '20260101000000000006';
  const saleInfo = toJson({ memberId: 'm80000002' } as SaleInfo);
  const cart = toJson([
    { ...goodsOf('6999010300016')[0]!, salesNumber: 1, dealPrice: 599000, totalPrice: 599000 },
  ]);
  const use = [COUPONS, 'useTicketsByGoods', 599000, no, saleInfo, cart, toJson([]), null] as const;
  // The answer brings the goods lines, the coupon's own line and the relation between them. A sale
  // has to send all three, the relation under the coupon's id.
  const { goodsSalesList, goodsTicketList, goodsTicketRelation } = ask(use)!;
  const lines = [...goodsSalesList, ...goodsTicketList];
  const coupons = { [goodsTicketList[0]!.ticketId!]: goodsTicketRelation };
  const sale = { lines, coupons, payWay: 'wxpay', info: { memberId: 'm80000002', realPay: 399000 } };
  const left = () => ask([MEMBERS, 'queryMemberTicketCount', 'm80000002'])!.memberTicketCount;
  const holders = () => ask([COUPONS, 'goodsTicketGetSalesNo', `${no},`, 'goods'])!.salesNoList;
  const [before, stock] = [left(), goodsOf('6999010300016')[0]!.quantity];

  // Without the coupon's line the amount is raised to the full 599000, so that the sums agree and
  // the relation without a line is the only thing left to refuse.
  const lineless = { ...sale, lines: goodsSalesList, info: { memberId: 'm80000002', realPay: 599000 } };
  expect(refusal(saleOf(lineless))).toBe('优惠券关系与单据明细不符');
  const { salesNo } = sell(sale);
  // An unpaid sale holds the coupon, yet the member's count stays as it was until the payment.
  expect([holders(), left()]).toEqual([[{ id: salesNo }], before]);
  expect(ask([GOODS, 'cancelSettlementSalesNoPay', salesNo])).toBe(true);
  expect([holders(), goodsOf('6999010300016')[0]!.quantity]).toEqual([[], stock]);
  // The request id belongs to the cancelled sale from now on, which is why the later sale needs
  // `r2`.
  expect(refusal(saleOf(sale))).toBe('单据已取消');

  const header = toJson({ id: '', salesNo: '', guideId: '', realPay: 399000, memberId: 'm80000002' });
  const held = ask([GOODS, 'salesPauseSave', header, toJson(lines), toJson(null), toJson(coupons), null])!;
  const recalled = () => ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', held])!;
  expect(recalled()).toMatchObject({
    goodssalesDetail: lines,
    gTicketRelations: coupons,
    ticketCheckedNot: false,
  });
  sell({ ...sale, requestId: 'r2', payWay: 'cash' });
  // The coupon was used up by another sale while this one was held, so the recalled sale is
  // flagged instead of being lost.
  expect([left(), refusal(use), recalled().ticketCheckedNot]).toEqual([before - 1, '该优惠券已使用', true]);
});

// The answer is in whole currency units while the cart's prices have four decimals: 299000 is
// 29.9. Two pieces make 59.8, which is beyond 50, and then `outLimit` comes along.
test('a paid membership says when a cart goes beyond it', () => {
  const cart = (salesNumber: number) =>
    toJson([{ ...goodsOf('6999020200030')[0]!, superSalesPrice: 299000, salesNumber } as SalesGoodsLine]);
  const balance = (salesNumber: number) =>
    ask([MEMBERSHIPS, 'validateSuperMemberBalance', 'm80000014', '', cart(salesNumber)]);
  expect([balance(1), balance(2)]).toMatchObject([
    { superPriceTotal: 29.9 },
    { superPriceTotal: 59.8, outLimit: 50 },
  ]);
});

test('a held sale is replaced when it is held again, and gone once it is sold', () => {
  // An empty id makes a new held sale; a known one overwrites it and is answered again.
  const hold = (id: string, realPay: number) => {
    const header: HeldSaleHeader = { id, salesNo: id, guideId: '', realPay, memberId: 'm80000001' };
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
  // The filter goes by the member's name, which was looked up from the id in the header. Another
  // member's name finds nothing.
  expect(held({ member: '刘洋' }).total).toBe(0);
  expect(ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', id])?.goodssalesDetail).toMatchObject(twoApples());

  // Naming the held sale in the settlement is what removes it; later recalls are refused.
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
  // The registration answers with the very entries that the context takes, so this code passes
  // where the made-up one was refused.
  expect(ask([GLOBAL, 'putContextMap', toJson(registration)])).toBe(true);
  ask([LOGIN, 'login', '9001', '123456', password, 'login', true]);

  const { salesNo } = sell();
  // The last sale is looked up by shop and till code, so the sale above has to come after the
  // registration.
  const last = ask([GOODS, 'createLastPrintData', 'shop-1001', registration['pos.code']!]);
  expect(last?.goodssales).toMatchObject({ salesNo, cashierName: '王建国', realPay: 79600 });
});
