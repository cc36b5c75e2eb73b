/*
 * Checks what prints after a paid sale: the template, figures and copies of the receipt, then the
 * delivery, pick-up and coupon slips. A fresh checkout is opened before each test, and slipsOf
 * lays a test's changes over its sale, wraps it in a stage and returns the receipt copies followed
 * by the further slips. The sale is shared state: what one call of slipsOf changes is still there
 * for the next call in the same test. The last two tests need no stage and call the helpers that
 * fill and merge lines directly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { PRE_SALES } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import type { PrintData } from '@/printing/content/print-data';
import { newDelivery } from '@/view/delivery/delivery';
import { newPayDialogState, type PayDialogState } from '@/view/pay/pay-dialog-state';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { fillPickAndDepositNumber } from '@/view/slips/picked-and-deposited';
import { openCheckout, setParameters } from '../checkout/checkout-fixture';
import { newHandOver, newReturn, type Sale, type SalesGoodsLine } from '../sale-state';
import { furtherSlips, saleSlips } from './sale-slips';
import type { SaleStage } from './sale-stage';
import { settlementType } from './settlement-kind';

let till: ReturnType<typeof openCheckout>;
// 3 units at 100000 make the 300000 that slipsOf repeats as total, so a change here has to be made
// there too.
beforeEach(() => {
  till = openCheckout();
  till.putInCart(100000, 3);
  setParameters({ printSalesTitle: '春风' });
});
afterEach(() => till.close());

interface Case {
  sale?: Partial<Sale>;
  document?: Partial<SettlementResult>;
  payment?: Partial<ReadyPayment>;
  entered?: Partial<PayDialogState>;
}

/** A cart of 30 yuan, paid with 50. */
function slipsOf({ sale: changes, document, payment, entered }: Case) {
  // Writes into the till's own sale and not into a copy, so a later call with no changes still
  // sees the earlier ones.
  const sale = Object.assign(till.sale, changes);
  // Follows the credit of the case: 300000 - 100000 leaves 200000, and a credit of 400000 gives
  // -100000. A case may still override it, since its payment is spread last.
  const stillDue = 300000 - (payment?.credit ?? 0);
  const sent = {
    saved: { salesNo: 'S1', salesDate: '2024-01-05 09:05:07', paySeqWay: {}, ...document },
    payment: {
      member: null,
      lines: sale.salesGoodsList,
      entered: { ...newPayDialogState(1), ...entered },
      paytype: 'cash',
      total: 300000,
      gainsLoss: 0,
      freight: 0,
      freightDiscount: 0,
      credit: 0,
      stillDue,
      receivedMoney: 500000,
      returnMemberMoney: 0,
      ...payment,
    },
    online: { confirmed: null },
  };
  // The cast is needed because only the fields that the slips read are filled in here.
  const stage = { document: sent, sale, request: { type: settlementType(sale) } } as unknown as SaleStage;
  // The receipt comes first as long as a copy of it is asked for; with printNum 0 the list holds
  // the further slips alone.
  return [...saleSlips(stage).toPrint, ...furtherSlips(stage)];
}

const line = (changes: Partial<SalesGoodsLine>) =>
  ({ goodsId: 'g1', salesNumber: 1, dealPrice: 10000, totalPrice: 10000, ...changes }) as SalesGoodsLine;

/**
 * An advance of 100000. The cases repeat it as the payment's credit, because slipsOf does not
 * derive one from the other.
 */
const released = { preSalesOrder: { id: 'Y1', payMoney: 100000 } };
const delivery = newDelivery(null);
Object.assign(delivery.receiver, { linkPerson: '刘洋', wholeAdress: '文三路1号' });
/**
 * 2 of 5 units come back. The exchange case adds a twin with 0 returned, which must not show up
 * among the printed goods.
 */
const comesBack = { ...line({ salesNumber: 5 }), salesReturnNo: 2 };

// Worked figures: plain goods give 500000 - 300000 = 200000 change; with an advance of 100000 it
// is 300000. A pre-sale paid with 100000 leaves 200000 open. An advance of 400000 exceeds the
// 300000 due, yet the change stays 0 and does not turn negative. Goods sold on 2024-01-05 are to
// be fetched by 2024-02-04, 30 days later.
test.each<[string, Case, string, PrintData]>([
  ['of goods', {}, 'sales', { title: '春风', totalPrice: 300000, receivedPrice: 500000, dibsPrice: 200000 }],
  [
    'of goods that stay in the shop',
    { sale: { handOver: { ...newHandOver(), isDeposit: true } } },
    'sales',
    { title: '春风(寄存)', depositInfo: '寄存商品请在2024-02-04前提走' },
  ],
  [
    'of goods that their customer pays himself',
    { payment: { paytype: 'self_pay' } },
    'sales',
    { title: '春风(待付款)' },
  ],
  [
    'of a pre-sale paid in part',
    { sale: { mode: 'pre_goods' }, payment: { receivedMoney: 100000 } },
    'presales',
    { printName: '商品预售下单', preSalesActivityType: 'pre_goods', payMoney: 100000, preBalance: 200000 },
  ],
  [
    'of a released order, whose advance counts',
    { sale: released, payment: { credit: 100000 } },
    'orderpresales',
    { preSalesId: 'Y1', payMoney: 100000, payBalance: 500000, dibsPrice: 300000 },
  ],
  [
    'of a released order of which a part stays in the shop',
    {
      sale: {
        ...released,
        handOver: { ...newHandOver(), depositList: [{ goodsId: 'g1', goodsName: '大米', depositNumber: 2 }] },
      } as Partial<Sale>,
      payment: { credit: 100000 },
    },
    'orderpresales',
    {
      printName: '商品预售出单(寄存)',
      depositInfo: expect.stringMatching(/^寄存商品：大米×2.+请在2024-02-04前提走$/),
    },
  ],
  [
    'of a released order that stays in the shop whole',
    {
      sale: {
        ...released,
        salesGoodsList: [line({ salesNumber: 3 })],
        handOver: { ...newHandOver(), isDeposit: true },
      },
      payment: { credit: 100000 },
    },
    'orderpresales',
    {
      depositInfo: '寄存商品请在2024-02-04前提走',
      goodsList: [expect.objectContaining({ salesNumber: 3, depositingNumber: 3 })],
    },
  ],
  [
    'of a released order that is sent home',
    {
      sale: { ...released, handOver: { ...newHandOver(), delivery } },
      payment: { credit: 100000 },
      entered: { remarks: '门口' },
    },
    'orderpresales',
    { preSalesId: 'Y1', receivePersonName: '刘洋', wholeAdress: '文三路1号', salesRemarks: '门口' },
  ],
  [
    'of a released order that cost less than its advance',
    { sale: released, payment: { credit: 400000, receivedMoney: 0 } },
    'orderpresales',
    { dibsPrice: 0 },
  ],
  [
    'of an exchange, what comes back first',
    {
      sale: {
        returned: newReturn({
          exchange: {
            page: 'sales',
            handedBack: {
              credit: 20000,
              takenBack: { rebate: 0, points: 0, books: [], promotionAcctBookList: [] },
              refund: {
                sale: { salesNo: 'S0' } as GoodsSales,
                scale: 'PART',
                lines: [comesBack, { ...comesBack, salesReturnNo: 0 }],
                codes: {},
                member: null,
                guide: { id: 'g', no: '2001', name: '孙丽' } as GuideRecord,
              },
            },
          },
        }),
      },
      payment: { credit: 20000, receivedMoney: 280000 },
    },
    'goodsExchange',
    {
      oriSalesNo: 'S0',
      refundUser: '2001',
      refundAmount: 20000,
      salesAmount: 300000,
      exchangeDifference: 280000,
      dibsPrice: 0,
      goodsList: [expect.objectContaining({ salesNumber: -2 }), expect.objectContaining({ salesNumber: 3 })],
    },
  ],
])('the receipt %s', (_, sale, tplType, data) => {
  // Looks at the first slip alone. The template must match exactly, while data may hold more
  // fields than the case names.
  expect(slipsOf(sale)[0]).toEqual({ tplType, data: expect.objectContaining(data) });
});

test('slips name the member of their sale, whoever stands at the till by now', () => {
  // Someone other than the buyer is put at the till, so a slip that read app.msMember would show
  // 'm2' and fail.
  app.msMember = { id: 'm2', name: '沈悦' };
  const [receipt] = slipsOf({ payment: { member: { id: 'm1', name: '陈静' } } });
  expect(receipt?.data).toMatchObject({ memberId: 'm1', memberName: '陈静' });
});

test('copies after the first are marked; a customer who wants none gets none', () => {
  // The first copy may lack the mark altogether, hence the fallback to false.
  const marks = (entered: Case['entered']) => slipsOf({ entered }).map(({ data }) => data.isReprint ?? false);
  expect(marks({ printNum: 3 })).toEqual([false, true, true]);
  expect(marks({ printNum: 0 })).toEqual([]);
  expect(marks({ isEnterPrinter: false })).toEqual([]);
});

test('coupons to be printed follow the receipt, those of promotions where the shop wants them', () => {
  const ticket = {
    print: '1',
    name: '满50减5',
    no: 'Q1',
    money: 50000,
    info: '',
    endTime: '2024-02-05 23:59:59',
  };
  // Q1 has a twin with print '0' that must stay out. Q2 has an empty print and is still expected
  // later: coupons of promotions go by the shop's parameter, not by this field.
  const document = {
    sendTicketList: [ticket, { ...ticket, print: '0' }],
    promotionSendTicketList: [{ ...ticket, print: '', no: 'Q2', startTime: '2024-01-06 00:00:00' }],
  };
  // Builds the slips anew on each call, so the parameter changed between the two checks takes
  // effect. The receipt is filtered out by its template.
  const coupons = () =>
    slipsOf({ document }).flatMap(({ tplType, data }) =>
      tplType === 'ticket' ? [[data.ticketId, data.ticketTime]] : [],
    );
  // Without a start time the validity is the end day alone; with one, both days are joined by '~'.
  expect(coupons()).toEqual([['Q1', '2024-02-05']]);
  setParameters({ posPrintPromotionTicket: 'true' });
  expect(coupons()).toEqual([
    ['Q1', '2024-02-05'],
    ['Q2', '2024-01-06~2024-02-05'],
  ]);
});

test('goods sent home or fetched at once have slips of their own, which the store fills', () => {
  // Saves a real order in the test's store first, because the slips later ask that store for their
  // content by the order's numbers.
  const store = (salesPickType?: string) => {
    const info = {
      realPay: 300000,
      sendHomeFlag: true,
      saveSendParams: { linkPerson: '刘洋', district: '330102' },
      salesPickType,
    };
    // These arguments go by position, the lists and records as JSON text, so their order must not
    // change.
    const sale = [
      JSON.stringify(info),
      JSON.stringify(till.sale.salesGoodsList),
      '[]',
      '{}',
      'cash',
      false,
      '',
      'false',
    ];
    return ask([
      PRE_SALES,
      'settlementPreSales',
      `r${salesPickType}`,
      ...sale,
      '',
    ] as never) as SettlementResult;
  };
  // printNum 0 keeps the receipt out, and what is left are the further slips. A test can still
  // override it, as entered is spread last.
  const further = (sale: Partial<Sale>, document: Partial<SettlementResult>, entered: Case['entered'] = {}) =>
    slipsOf({ sale, document, entered: { printNum: 0, ...entered } });

  const sent = store();
  const sendGoodsList = [expect.objectContaining({ salesNumber: 3 })];
  expect(further({ handOver: { ...newHandOver(), delivery: newDelivery(null) } }, sent)).toEqual([
    { tplType: 'sendhome', data: expect.objectContaining({ receivePersonName: '刘洋', sendGoodsList }) },
  ]);
  // No changes are passed here: the delivery set by the call above is still in the till's sale.
  // The number of copies follows printSendNum, down to none at 0.
  expect([0, 2].map((printSendNum) => further({}, sent, { printSendNum }).length)).toEqual([0, 2]);
  // From here on the store refuses the delivery query. The slip is then left out and not printed
  // empty.
  till.faults.querySendGoodsOrderInfo = 'refused';
  expect(further({}, sent)).toEqual([]);

  const pickGoodsList = [expect.objectContaining({ pickingNumber: 3 })];
  const picked = store('2');
  // The new handOver replaces the one with the delivery, so this call checks the pick-up slip
  // alone.
  expect(further({ handOver: { ...newHandOver(), isSalesPick: true } }, picked)).toEqual([
    { tplType: 'prepick', data: expect.objectContaining({ preSalesId: picked.salesNo, pickGoodsList }) },
  ]);
  expect(further({}, picked, { printPickNum: 3 })).toHaveLength(3);
  // The switch wins over the number of copies, whatever that is.
  expect(further({}, picked, { isEnterPickPrinter: false })).toEqual([]);
});

// The columns are the units of the lines, units fetched, units left in the shop, then the expected
// fetched and deposited units per line. With 5 fetched of lines of 3 and 4, the first takes 3 and
// the second the remaining 2. In the last row 4 should stay, but 3 of the 6 units are fetched, so
// only 3 can.
test.each<[string, number[], number, number, number[], number[]]>([
  ['5 fetched of goods on lines of 3 and 4', [3, 4], 5, 0, [3, 2], [0, 0]],
  ['none left for the last line', [3, 2, 4], 5, 0, [3, 2, 0], [0, 0, 0]],
  ['4 left in the shop of a line of 6 with 3 fetched', [6], 3, 4, [3], [3]],
])(
  'what is fetched and what stays fills the lines in their order: %s',
  (_, units, fetched, left, ...expected) => {
    // Every line starts with the whole fetched number, 5 on both lines of the first row, so the
    // helper has to replace it and not add to it.
    const lines = units.map((salesNumber) => line({ salesNumber, pickNumber: fetched }));
    const order = { goodsPickedList: [{ goodsId: 'g1', pickNumber: fetched }] };
    const filled = fillPickAndDepositNumber(order, lines, [{ goodsId: 'g1', depositNumber: left }] as never);
    expect([filled.map((each) => each.pickNumber), filled.map((each) => each.depositingNumber)]).toEqual(
      expected,
    );
  },
);

test('a shopping bag shows its price, and coupons of one class share a line', () => {
  // Barcodes of bags are a comma-separated list, and the bag below matches its second entry.
  app.settingGroups = {
    'qom-pos.properties': { 'pos.gwd.barcode': { itemKey: '', itemName: '', itemValue: '69,70' } },
    'qom-pos.print': { 'pos.print.isCouponMerge': { itemKey: '', itemName: '', itemValue: 'true' } },
  };
  const coupon = line({ classId: 'c1', dealPrice: -500, totalPrice: -500 });
  const bag = line({ barCode: '70', salesNumber: 2, salesPrice: 0, dealPrice: 0, printPrice: 3000 });
  const smaller = line({ classId: 'c1', dealPrice: -300, totalPrice: -300 });
  // The coupons are kept apart by other lines on purpose: merging must not depend on their being
  // neighbours.
  const { goodsList, gwdTotalPrice } = goodsToPrint([line({}), coupon, line({}), bag, smaller]);
  expect(gwdTotalPrice).toBe(6000);
  // The merged coupon stands where the first one stood, counts 2, keeps the first price of -500
  // and carries the sum, -500 - 300 = -800. The two equal goods lines stay separate. The bag, sold
  // at 0, shows its 3000.
  expect(goodsList.map(({ salesNumber, dealPrice, amount }) => [salesNumber, dealPrice, amount])).toEqual([
    [1, 10000, undefined],
    [2, -500, -800],
    [1, 10000, undefined],
    [2, 3000, undefined],
  ]);
});
