// @vitest-environment happy-dom

import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import { SLIP_TEMPLATES } from '@/backend/store/example-shop/slip-templates';
import { app, type ShopPayWay } from '@/core/application';
import { messageBoxes } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import type { PrintData } from '@/printing/content/print-data';
import { tplOption } from '@/printing/content/print-variables';
import { varTpl } from '@/printing/content/receipt-template';
import type { SlipType } from '@/printing/content/slip-kinds';
import { readSlipSettings } from '@/printing/content/slip-settings';
import { noLookups, user } from '@/printing/testing/slip-shop';
import { settlePayment } from '@/view/pay/settle-payment';
import { printStoredSale } from '@/view/slips/print-stored-sale';
import { storedReceipt } from '@/view/slips/stored-receipt';
import { type Fault, openCheckout, setParameters } from '../checkout/checkout-fixture';
import type { SalesGoodsLine } from '../sale-state';
import { createSalesPrintData } from './last-sale';
import { printLastReceipt } from './reprint';

/**
 * What the mocked printer was handed, oldest first. The mock below is hoisted above the imports,
 * yet it may name this array, because the array is read when a slip is printed and not when the
 * mock is set up.
 */
const slips: { data: PrintData; tplType?: SlipType }[] = [];
vi.mock('@/printing/print-entry', () => ({
  printerPos: (data: PrintData, tplType?: SlipType) => slips.push({ data, tplType }),
}));

let till: ReturnType<typeof openCheckout>;
// The notice has to be wiped because printLastReceipt returns at once while it still reads
// "正在打印...", so one test's reprint would silence the next. The slips are emptied in place, as the
// mock keeps pushing into this same array.
beforeEach(() => {
  localStorage.clear();
  slips.length = 0;
  passingNotice.value = '';
  till = openCheckout();
});
afterEach(() => {
  // One test below freezes the date; real time has to be back even when that test fails.
  vi.useRealTimers();
  till.close();
});

const boxes = () => messageBoxes.map(({ title, text }) => title + text);

describe('the last receipt', () => {
  // Two units at 123400 come to 246800, and 300000 is received, so there is change to compare as
  // well. The emoji in the remark is there to be dropped: the slip is expected to read "送货".
  async function sellInCash() {
    till.putInCart(123400, 2);
    const pay = till.openDialog();
    Object.assign(pay.state, { receivedMoney: 300000, remarks: '送😀货' });
    await settlePayment(pay);
  }

  // The rows follow the two branches of printLastReceipt. With the store there, the sale is
  // fetched and then its pay lines. With the first call failing, createSalesPrintData gives an
  // empty record without networkFlag, so the kept receipt is printed, and till.calls is expected
  // to stay empty.
  test.each<[string, Record<string, Fault>, string[]]>([
    ['as the store has it', {}, ['createLastPrintData', 'queryGoodsSalesPay']],
    ['as the till has kept it, while the store doesn’t answer', { createLastPrintData: 'unreachable' }, []],
  ])('says once more what it said: %s', async (_, faults, asked) => {
    await sellInCash();
    // The sale itself has called the store too; from here on the list holds what the reprint asks
    // for.
    till.calls.length = 0;
    Object.assign(till.faults, faults);
    printLastReceipt();
    expect(till.calls).toEqual(asked);
    expect([passingNotice.value, boxes()]).toEqual(['正在打印...', []]);
    // The first slip is the sale's own receipt, the second is the reprint. The figures are
    // compared between the two, so the test needs no amounts of its own.
    const [receipt, again] = slips;
    const { salesNo, totalPrice, receivedPrice, dibsPrice, promotion, printRemarks } = receipt!.data;
    expect(printRemarks).toBe('送货');
    expect(again).toMatchObject({
      tplType: 'sales',
      data: { salesNo, totalPrice, receivedPrice, dibsPrice, promotion, printRemarks, isReprint: true },
    });
    expect(receipt!.data.isReprint).toBeUndefined();
  });

  test('the first receipt of a sale that is finished later reads as at the sale itself', async () => {
    // Just the date stands still, so that both slips carry the same time. Timers stay real, since
    // settling the payment is awaited.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
    await sellInCash();
    printStoredSale(createSalesPrintData() as LastPrintData, false);
    const template = JSON.stringify(SLIP_TEMPLATES.sales);
    const surroundings = { user, settings: readSlipSettings(), lookups: noLookups, now: '' };
    // The store writes hours with two digits.
    const hour = / 0(?=\d:)/g;
    // Template and surroundings are the same for both slips, with an empty print time, so a
    // difference can come from the slip data alone. In both texts " 09:30" becomes " 9:30" before
    // they are compared.
    const [atOnce, later] = slips.map(({ data, tplType = 'sales' }) =>
      JSON.stringify(varTpl(template, tplOption(data, tplType, surroundings), true)).replace(hour, ' '),
    );
    expect(later).toBe(atOnce);
  });

  test('stays out when the store doesn’t answer, and when nothing was sold; without pay lines it says so, and prints', async () => {
    printLastReceipt();
    expect(boxes()).toEqual(['暂无可打印小票数据！']);
    await sellInCash();
    // Drops the receipt that the sale itself printed, so that an empty list means that the reprint
    // brought out nothing.
    slips.length = 0;
    // The sale is still found, so printLastReceipt takes the store's branch and fails one step
    // later, at the pay lines. It doesn't fall back to the kept receipt then.
    till.faults.queryGoodsSalesPay = 'unreachable';
    printLastReceipt();
    expect(boxes()).toContain('操作提示门店系统没有回应');
    expect(slips).toEqual([]);

    // The failed try has already put up the printing notice, and with it standing the next call
    // would return before asking anything.
    passingNotice.value = '';
    till.faults.queryGoodsSalesPay = 'bare';
    printLastReceipt();
    expect(boxes()).toContain('操作提示没有查找到数据');
    expect(slips).toMatchObject([{ data: { totalPrice: 246800, paytype: {} } }]);
  });
});

const payWay = (type: string, ext2 = '') => ({ type, name: type, ext2 }) as ShopPayWay;

/** 100 yuan, paid exactly. */
function again(header: Partial<GoodsSales>, ...pays: Partial<GoodsSalesPay>[]) {
  // Two units at 500000 instead of 600000: the total is 1000000, and the 200000 taken off is what
  // the slip shows as promotion.
  const sold = { goodsId: 'g1', salesNumber: 2, salesPrice: 600000, dealPrice: 500000, totalPrice: 1000000 };
  const sale = { salesNo: 'S1', realPay: 1000000, receivedMoney: 1000000, returnChange: 0, gainsLoss: -300 };
  return storedReceipt({
    goodssales: { ...sale, cashierNo: '1001', cashierName: '李小梅', ...header } as GoodsSales,
    goodssalesDetail: [sold as SalesGoodsLine],
    msMember: { id: 'm1', no: '80', name: '陈静', mobile: '13900000001' },
    pays: pays.map((pay) => ({
      payMoney: 0,
      payName: '',
      info1: '',
      info4: '',
      exField1: '',
      payWay: '',
      ...pay,
    })),
    guide: { no: '2001', name: '周强' },
    reprint: { delivered: 'sendhome', depositNeedsNetwork: true },
  });
}

test('how a stored sale was paid', () => {
  // The two ways differ in ext2, and their lines come out differently below: memberpay as a list
  // with ids, membercredit as one sum.
  app.shopPayWays = [payWay('memberpay', 'combination'), payWay('membercredit')];
  const { data } = again(
    { returnChange: -70000, receivedMoney: 1070000 },
    { payWay: 'cash', payMoney: 200000 },
    { payWay: 'cash', payMoney: 100000 },
    { payWay: 'cash', payMoney: 50000, info1: 'recharge' },
    { payWay: 'card_pay', payMoney: 100000, info4: '701' },
    { payWay: 'card_pay', payMoney: 100000, info4: '702' },
    { payWay: 'memberpay', payMoney: 100000, info4: 'b1' },
    { payWay: 'membercredit', payMoney: 150000, info4: 'b2' },
    { payWay: 'membercredit', payMoney: 50000, info4: 'b3' },
    { payWay: 'wxpay', payMoney: 200000, exField1: 'p1|GLOBAL|150,p2|SINGLE|50,' },
  );
  // Cash comes to 370000: 200000 and 100000 for the goods, the 50000 marked "recharge", and 20000
  // that went back as change. The two cards stay apart by their info4, while the membercredit
  // lines add up to 150000 + 50000 = 200000 although their info4 differs too.
  expect(data.paytype).toEqual({
    cash: 370000,
    card_pay: [
      { key: '701', useMoney: 100000 },
      { key: '702', useMoney: 100000 },
    ],
    memberpay: [{ id: 'b1', name: '会员卡', useMoney: 100000 }],
    membercredit: 200000,
    wxpay: 200000,
  });
  // Of the 70000 change, 50000 went to the member's card, which leaves 20000 for dibsPrice. The
  // promotions in exField1 add up to 150 + 50 = 200, and the comma at the end adds no entry. The
  // guide appears by number alone, as isPrinterGuideName isn't set here.
  expect(data).toMatchObject({
    isReturnMemberCard: true,
    returnMemberMoney: 50000,
    dibsPrice: 20000,
    wxPromoAmount: 200,
    promotion: 200000,
    gainsLoss: -300,
    memberNo: '13900000001(80)',
    user: '2001',
    cashier: '1001',
  });
});

const delivered = { isSendHomeFlag: 'Y', sendTiemTotal: '14:00' };

// A row gives what differs in the stored sale, the shop's parameters, the template expected and
// the part of the slip data that matters. In the return, the voucher of 100000 turns negative and
// lowers the total from 1000000 to 900000, and the stored rounding of -300 becomes 0. Where goods
// sent home are returned, delivery decides the template and the return decides the title.
test.each<[string, Partial<GoodsSales>, Record<string, string>, string, PrintData]>([
  ['goods', {}, {}, 'sales', { title: '春风', reprintRemark: undefined }],
  [
    'goods, with a template for reprints',
    {},
    { 'pos.print.reSales': 'true', isPrinterGuideName: 'true' },
    'reSales',
    { reprintRemark: '******* 重打印小票 *******', user: '[2001]周强' },
  ],
  ['a deposit', { salesChannelId: 'DEPOSIT' }, {}, 'sales', { title: '春风(寄存)' }],
  [
    'a sale that its customer hasn’t paid yet',
    { exField18: 'selfPayGoodsSales', exField19: '0' },
    {},
    'sales',
    { title: '春风(待付款)' },
  ],
  ['a sale by phone', { salesChannelId: 'PHONE' }, {}, 'sales', { title: '春风(电销)' }],
  ['goods sent home', delivered, {}, 'sendhome', { title: '春风', sendHomeTime: '14:00' }],
  [
    'a return',
    { salesType: '2', remarks: '破损' },
    {},
    'returnsales',
    {
      title: '商品退货小票',
      gainsLoss: 0,
      remark: '破损',
      totalPrice: 900000,
      paytype: { in_ticket_pay: -100000 },
    },
  ],
  [
    'a return of goods sent home',
    { salesType: '2', ...delivered },
    {},
    'sendhome',
    { title: '商品退货小票' },
  ],
])('the heading and template of %s', (_, header, parameters, tplType, data) => {
  // The parameters have to stand before the receipt is built, since title and template depend on
  // them. The same voucher payment goes into each row, though just the plain return checks it.
  setParameters({ printSalesTitle: '春风', ...parameters });
  const slip = again(header, { payWay: 'in_ticket_pay', payMoney: 100000 });
  expect(slip.tplType).toBe(tplType);
  expect(slip.data).toMatchObject(data);
});
