/*
 * Runs unpaid service sales through the whole way of paying again, against a fixture store whose
 * answers can be replaced or made to fail. A test reads a stored sale, opens it, presses the
 * button for paying again, answers the boxes and settles in the pay dialog. Then it reads the sale
 * anew and compares the store's records with the charges and the printed slips. The tests share
 * the list of slips, the table of replaced answers and the open shop, which are reset around each
 * test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { rememberProof } from '@/global/member-proof/proofs';
import type { PrintData } from '@/printing/content/print-data';
import { choosePayWay, openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { dueNow } from '@/view/pay/received-money';
import { sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { openServiceSale } from './open-service-sale';
import { unpaidService } from './service-payment';
import { newServiceFilter, type ServiceSale, serviceRecords } from './service-records';
import { printStoredSlip } from './service-slip';

const slips: PrintData[] = [];
// vi.mock is hoisted above the imports, but `slips` is only touched when something prints, and by
// then it has been initialised.
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: PrintData) => slips.push(slip) }));

let shop: ReturnType<typeof openCheckout>;
/** What another store says. */
const told: Record<string, (argument: string) => unknown> = {};
beforeEach(() => {
  // Only these two timers are faked. The date stays real, and stored() needs it, since its filter
  // asks for today's sales.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  slips.length = 0;
  // Emptied in place, not replaced: openCheckout holds this very object, and tests add their
  // answers to it after the shop is open.
  for (const method in told) delete told[method];
  shop = openCheckout(told);
});
afterEach(() => {
  shop.close();
  sentDocuments.clear();
  vi.useRealTimers();
});

/** A trial of 9.90 yuan, which was to be paid with 9 yuan in cash. */
const NO = 'FWD0014';

/**
 * Asks the store afresh at each call, so a call after the payment shows what was booked. The sale
 * must date from today, as newServiceFilter begins and ends there.
 */
function stored(no = NO): ServiceSale {
  const [sale] = serviceRecords.query({ ...newServiceFilter(), text: no }) as ServiceSale['sale'][];
  return serviceRecords.detail(sale!) as ServiceSale;
}

/**
 * Money is counted in ten-thousandths of a yuan: 9.90 yuan is 99000.
 */
const oneYuan = 10000;
const yuan = (money: unknown) => Number(money) / oneYuan;
const everyWay = { isAllPayTypeGainLoss: 'true' };

// `shown` and `kept` are in yuan, `charged` in hundredths of one. `kept` holds the sum of the pay
// lines and the rounding: 9.90 paid with 9 gives 9 and -0.9. `charged` is empty for cash, which
// makes no online trade.
test.each<[string, { ways: string[]; rounds?: object; shown: number; charged: number[]; kept: number[] }]>([
  ['cash', { ways: ['cash'], shown: 9, charged: [], kept: [9, -0.9] }],
  ['a phone', { ways: ['wxpay'], shown: 9.9, charged: [990], kept: [9.9, 0] }],
  [
    'a phone, where all ways are rounded',
    { ways: ['wxpay'], rounds: everyWay, shown: 9, charged: [900], kept: [9, -0.9] },
  ],
  ['cash and a phone', { ways: ['cash', 'wxpay'], shown: 9.9, charged: [490], kept: [9.9, 0] }],
  [
    'cash and a phone, where all ways are rounded',
    { ways: ['cash', 'wxpay'], rounds: everyWay, shown: 9, charged: [400], kept: [9, -0.9] },
  ],
])('an unpaid service is paid by %s: what is shown is charged, stored and printed', async (_, sale) => {
  const { ways, rounds = {}, shown, charged, kept } = sale;
  setParameters({ ...rounds });
  const open = openServiceSale(stored(), { ended() {}, givenUp() {} });
  unpaidOperations(() => open, '').repeatSettlementSales();
  await answeredBoxes('请确认客户是否支付成功?');
  const pay = currentPayDialog()!;
  // 50000 is 5 yuan in cash; the phone pays the rest. That is 9.90 - 5 = 4.90, charged as 490, or
  // 9 - 5 = 4, charged as 400, where all ways are rounded.
  if (ways.length > 1) {
    selectCombinationPay(pay);
    enterPayMoney(pay, 'cash', 50000);
  }
  choosePayWay(pay, ways.at(-1)!);
  pay.state.authcode = '130000000000000000';
  // The whole sum is expected here, with the 5 yuan in cash still in it.
  expect(yuan(dueNow(pay).stillDue)).toBe(shown);
  settlePayment(pay);
  await answeredBoxes();

  const amounts = shop.read((db) =>
    db.prepare('select amount from trade where documentNo = ?').pluck().all(NO),
  );
  expect(amounts).toEqual(charged);
  const { sale: paid, pays } = stored();
  const total = pays.reduce((sum, { payMoney }) => sum + payMoney, 0);
  expect([paid.status, yuan(total), yuan(paid.gainsLoss ?? 0)]).toEqual(['10', ...kept]);
  // The payment has printed one slip already; this adds a reprint from the stored sale. Both must
  // show the same figures, and the check of the member numbers below also proves that there are
  // exactly two.
  printStoredSlip(stored(), true);
  for (const slip of slips) expect([yuan(slip.totalPrice), yuan(slip.gainsLoss)]).toEqual(kept);
  // At the payment the middle of the mobile is hidden, whatever the shop has chosen.
  expect(slips.map(({ memberNo }) => memberNo)).toEqual(['1390***0003(80000003)', '13900000003(80000003)']);
});

test('several cards on one stored line keep their number, and what the line has cost is counted once', () => {
  // The first line holds 3 cards that cost 300 together, not 3 times 300. The second has no number
  // and counts as 1. The coupons share a class but are two tickets.
  told.queryServiceDetails = () => [
    {
      cardName: '洗护',
      cardTypeNo: '1',
      cardNumber: 3,
      price: 120 * oneYuan,
      transactionPrice: 300 * oneYuan,
    },
    {
      cardName: '抚触',
      cardTypeNo: '2',
      cardNumber: null,
      price: 50 * oneYuan,
      transactionPrice: 50 * oneYuan,
    },
    { cardName: '体验券', classId: 'c1', ticketId: 't1', cardNumber: 1, transactionPrice: 0 },
    { cardName: '体验券', classId: 'c1', ticketId: 't2', cardNumber: 1, transactionPrice: 0 },
  ];
  const unpaid = unpaidService(stored(), null);
  // unpaidService first divides 300 by 3, and the sum by category has to arrive at 300 again. A
  // result of 900 would mean that the division was left out.
  expect(unpaid.booksPayFor?.services).toEqual({ '1': 300 * oneYuan, '2': 50 * oneYuan });
  expect(unpaid.header?.()).toMatchObject({ totalPay: 350 * oneYuan, useTicketFlag: true });

  const printed = (isCouponMerge: string) => {
    const itemKey = 'pos.print.isCouponMerge';
    app.settingGroups['qom-pos.print'] = { [itemKey]: { itemKey, itemName: '', itemValue: isCouponMerge } };
    printStoredSlip(stored(), true);
    return slips
      .at(-1)!
      .serviceList!.map(({ cardNumber, transactionPrice }) => [cardNumber, yuan(transactionPrice)]);
  };
  // Unmerged, a line shows its number and the price of one card: 300 / 3 = 100. Each coupon keeps
  // a row of its own.
  expect(printed('false')).toEqual([
    [3, 100],
    [1, 50],
    [1, 0],
    [1, 0],
  ]);
  // Merged, the three cards print as one piece at 300, and the two coupons become one row with
  // number 2.
  expect(printed('true')).toEqual([
    [1, 300],
    [1, 50],
    [2, 0],
  ]);
});

test('a service whose last answer was lost is not charged again while the store is too busy to say that it is paid', async () => {
  const ended: string[] = [];
  const open = openServiceSale(stored(), { ended: (no) => ended.push(no), givenUp() {} });
  const { repeatSettlementSales: press } = unpaidOperations(() => open, '');
  press();
  await answeredBoxes('请确认客户是否支付成功?');
  // The store books the payment but its answer doesn't arrive, so the till can't know that the
  // sale is paid.
  shop.faults.repeatSettlementService = 'answerLost';
  settlePayment(currentPayDialog()!);
  await answeredBoxes();
  closePayDialog();
  // Each press meets a refusal when it asks about the payment, so the outcome hangs on what the
  // list of sales says. The 500 ms let the question appear before it is answered.
  const payAnew = async () => {
    shop.faults.checkGoodsSalesPaySuccess = 'refused';
    press();
    await vi.advanceTimersByTimeAsync(500);
    answerBox(messageBoxes[0]!.id, 'other');
    return (await answeredBoxes()).map(({ text }) => text);
  };
  // This fault spoils the first try only: with no list the till refuses to take money. On the
  // second try the list shows the sale as paid, so it is ended and no dialog opens.
  shop.faults.queryServiceList = 'unreachable';
  expect(await payAnew()).toEqual([expect.stringContaining('现在不能重新收款')]);
  expect([await payAnew(), ended, currentPayDialog()]).toEqual([[], [NO], null]);
});

const proof = { businessType: 'repeatService', businessNo: 'FWD0012' };

// The last column is what must be filed as proof: one record after 支付失败, none after 支付成功.
test.each([
  ['支付失败', '支付成功, 点击更新订单,订单状态更新为已支付', [proof]],
  ['支付成功', '支付成功,订单自动更新', []],
])(
  'money that is found after %s is told, and booked with what its member has proved',
  async (answer, text, expected) => {
    setParameters({ memberPayCheckPwd: 'true' });
    const { sale, pays } = stored('FWD0012');
    const [phone] = pays;
    // A second pay line by member card is added to the phone's, so that the member's proof has
    // something to belong to.
    told.queryAllGoodsSalesPay = () => [phone, { ...phone, id: 'of the member', payWay: 'memberpay' }];
    const filed: unknown[] = [];
    // push returns the new length, so the comparison is true, and the store's answer is a yes.
    told.addMsMemberCertificationRecord = (record) => filed.push(JSON.parse(record)) > 0;
    const { memberId: id, msMobile: mobile, salesDate: businessDate } = sale;
    // The proof has to be remembered before the sale is paid, under the same id and mobile as the
    // sale's member.
    rememberProof('memberPay', { id, mobile }, { way: 'memberPayCheckPwd', text: '' });

    const open = openServiceSale(stored('FWD0012'), { ended() {}, givenUp() {} });
    unpaidOperations(() => open, '').repeatSettlementSales();
    const boxes = await answeredBoxes(answer === '支付失败' ? '请确认客户是否支付成功?' : '');
    expect(boxes.at(-1)?.text).toContain(text);
    const pay = currentPayDialog();
    if (pay) settlePayment(pay);
    await answeredBoxes();
    expect(stored('FWD0012').sale.status).toBe('10');
    // toMatchObject also compares the length of arrays, so an empty expectation proves that
    // nothing was filed.
    expect(filed).toMatchObject(expected.map((record) => ({ ...record, businessDate })));
  },
);
