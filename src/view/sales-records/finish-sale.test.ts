/*
 * Presses the records' operations on sales that the cashier screen left unpaid, with a till, store
 * and payment provider set up by `openCheckout`. A test usually leaves a sale with `leaveUnpaid`,
 * sets `till.faults` or `till.silent` to spoil coming answers, presses through `operations`,
 * answers the boxes and reads the outcome from the database with `endOf`. Faults for the records
 * must be set after the sale was left, or the first payment would meet them. `slips` and `reloads`
 * collect what was printed and reported. Emptying `sentDocuments` after closing the dialog plays a
 * restart, because the kept payment attempts stay.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS, MEMBERS, PRE_SALES } from '@/backend/contract/classes';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, ask } from '@/core/calls/backend';
import { answeredBoxes } from '@/core/screen/message-boxes-fixture';
import { passingNotice } from '@/core/screen/passing-notice';
import type { PrintData } from '@/printing/content/print-data';
import type { Money } from '@/services/money';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { cartTotals } from '@/view/collect/cart/cart-totals';
import { type Fault, openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { recalledSale } from '@/view/collect/held-sales/held-sale';
import { leaveSale, restoreSale } from '@/view/collect/kept-sale';
import {
  newSale,
  type PreSalesOrder,
  replaceSale,
  type Sale,
  type SalesGoodsLine,
} from '@/view/collect/sale-state';
import { knownPayment } from '@/view/pay/online/known-payment';
import { closePayDialog, currentPayDialog, leavePayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { endedInRecords, type SentDocument, sentDocuments } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { printCoupons, printReceipt } from '@/view/slips/print-again';
import { finishingOperations } from './finish-sale';

/**
 * Emptied in place between tests: the printer mock holds on to this one array, so a new array
 * would stay empty.
 */
const slips: PrintData[] = [];
// Vitest moves this call above the imports. That works because `slips` is touched only when
// something is printed, long after the array exists.
vi.mock('@/printing/print-entry', () => ({ printerPos: (slip: PrintData) => slips.push(slip) }));

type Till = ReturnType<typeof openCheckout>;
let till: Till;
let reloads = 0;

beforeEach(() => {
  // Only timeouts are faked. The clock stays real, which is why tests can age a silence by writing
  // an old date into `silentSince`.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  Object.assign(slips, { length: 0 });
  reloads = 0;
  till = openCheckout();
});
afterEach(() => {
  till.close();
  // These two live in the program's modules, not in the till, so they would carry sales over into
  // the next test.
  sentDocuments.clear();
  endedInRecords.clear();
  vi.useRealTimers();
});

/** A sale of the cashier screen that was to be paid with this code, and was left to the records. */
async function leaveUnpaid(
  code: string,
  leave = (sale: Sale) => replaceSale(sale, newSale()),
  cash = 0,
  scanned: Partial<SalesGoodsLine> = {},
): Promise<string> {
  // The cart and its changes come before the dialog, so that the saved document contains what
  // `scanned` lays over the first line.
  till.putInCart();
  Object.assign(till.sale.salesGoodsList[0]!, scanned);
  const pay = till.openDialog();
  if (cash > 0) payWithCashBeside(pay, cash, code);
  else payBy(pay, 'wxpay', code);
  // Lets the pending timeouts run, so that the payment has had its wait before the dialog closes.
  // The sale must have been saved by then, because its number is read next.
  await vi.advanceTimersByTimeAsync(3500);
  const { salesNo } = till.sale.stage!.document.saved!;
  closePayDialog();
  leave(till.sale);
  return salesNo;
}

/**
 * The phone gets the rest of the example cart, which costs 12.34: with 23400 in cash it is 123400
 * - 23400 = 100000, that is 10.00 beside 2.34. Another cart total would leave the parts not adding
 * up.
 */
function payWithCashBeside(pay: PayDialog, cash: Money, code: string): void {
  selectCombinationPay(pay, true);
  enterPayMoney(pay, 'cash', cash);
  enterPayMoney(pay, 'wxpay', 123400 - cash);
  pay.state.authcode = code;
  settlePayment(pay);
}

/**
 * Stands in for both callbacks, so the count says that the list was told of a change, not whether
 * the sale was ended or given up.
 */
const countChange = () => {
  reloads++;
};

/**
 * The sale is read once, here, and later presses work with that reading. Tests of a choice that
 * has gone stale call this before the sale changes.
 */
function operations(salesNo: string) {
  const chosen = answerTo([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', '']);
  if (chosen.end !== 'done') throw new Error(JSON.stringify(chosen));
  return finishingOperations(() => chosen.data, { ended: countChange, givenUp: countChange });
}

/** What the cashier reads, besides the question whether the customer has paid. */
const boxes = async (no?: string) =>
  (await answeredBoxes(no)).filter(({ title }) => title !== ASKED).map(({ text }) => text);

/**
 * Title of the question about the phone. Given to `boxes` or `answeredBoxes`, it names the box
 * that is answered with no; the others are confirmed.
 */
const ASKED = '请确认客户是否支付成功?';

/** The cashier says that no phone has paid, and the customer pays anew. */
async function beginAnew(salesNo: string): Promise<void> {
  // Leaves the pay dialog open for `confirm`, provided the first payment isn't found and its lines
  // can be read.
  operations(salesNo).repeatSettlementSales();
  await boxes(ASKED);
}

/**
 * First digit `completed`, second `cancelled`. A sale that is both has no entry, and its end would
 * show as undefined.
 */
const ends = { '10': 'paid', '01': 'cancelled', '00': 'unpaid' } as Record<string, string>;

/** What became of the sale; of one that is still unpaid, what the pay dialog knows of its money while it is open. */
function endOf(salesNo: string): string {
  // In SQLite `||` joins texts: completed 1 and cancelled 0 give `10`, which is paid.
  const query = 'select completed || cancelled from sale where salesNo = ?';
  const end = ends[till.read((db) => db.prepare(query).pluck().get(salesNo) as string)]!;
  const pay = currentPayDialog();
  return pay ? `${end}, dialog: ${knownPayment(pay.holder)}` : end;
}

/**
 * Neither payment has succeeded when the dialog is closed. Asked about later, the provider reports
 * the first as paid and the second as failed.
 */
const takenLater = '130000000000000096';
const refusedLater = '130000000000000097';

/** What the till learns of the first payment. */
const learns: Record<string, { code: string; faults?: Record<string, Fault> }> = {
  paid: { code: takenLater },
  'a clear no': { code: refusedLater },
  nothing: { code: refusedLater, faults: { query: 'unreachable' } },
  'no pay lines': { code: takenLater, faults: { queryGoodsSalesAllGoodsSalesPay: 'refused' } },
  'that no phone was to pay': { code: refusedLater },
};

const PAID = '支付成功,订单自动更新';
const SURE = '是否确定取消订单?';

// Columns: what the till learns, what the cashier does, how the sale ends, and part of the one box
// expected, where an empty text means no box. Two rows show the limit of `posOnlineCancelFlag`:
// with it a sale is cancelled though the provider is silent, but not when its payment lines
// couldn't be read.
test.each([
  ['paid', 'says: paid', 'paid', PAID],
  ['paid', 'says: not paid', 'unpaid, dialog: taken', ''],
  ['paid', 'cancels', 'paid', PAID],
  ['a clear no', 'says: paid', 'unpaid', '系统未查询到支付成功信息'],
  ['a clear no', 'says: not paid', 'unpaid, dialog: null', '(原支付)查询失败:支付失败'],
  ['a clear no', 'cancels', 'cancelled', SURE],
  ['nothing', 'says: paid', 'unpaid', '系统未查询到支付成功信息'],
  ['nothing', 'says: not paid', 'unpaid, dialog: null', '(原支付)查询失败:支付平台没有应答'],
  ['nothing', 'cancels', 'unpaid', '顾客可能已付款，订单没有取消'],
  ['nothing', 'cancels all the same', 'cancelled', '还不知道顾客是否已付款'],
  ['no pay lines', 'says: not paid', 'unpaid', '没有读到该单的支付记录'],
  ['no pay lines', 'cancels all the same', 'unpaid', '订单没有取消'],
  ['that no phone was to pay', 'says: paid', 'unpaid', ''],
  ['that no phone was to pay', 'says: not paid', 'unpaid, dialog: null', ''],
  ['that no phone was to pay', 'cancels', 'cancelled', SURE],
])('the till learns: %s; the cashier %s; the sale is %s', async (what, cashier, end, text) => {
  const { code, faults } = learns[what]!;
  const salesNo = await leaveUnpaid(code);
  setParameters({ posOnlineCancelFlag: String(cashier === 'cancels all the same') });
  Object.assign(till.faults, faults);
  // Without an online way among the shop's pay ways there is no phone payment to ask about, so the
  // provider is left alone.
  if (what.startsWith('that no'))
    app.shopPayWays = app.shopPayWays.map((way) => ({ ...way, onlineType: '' }));
  // Forgets the charge made while the sale was being left, so that the check for `scanpay` below
  // speaks of this press alone.
  till.calls.length = 0;
  operations(salesNo)[cashier.startsWith('says') ? 'repeatSettlementSales' : 'cancelSettlementSales']();
  // Only the cashier who denies the payment answers no. When cancelling, the boxes are confirmed.
  const said = await boxes(cashier === 'says: not paid' ? ASKED : undefined);
  expect([endOf(salesNo), said]).toEqual([end, text ? [expect.stringContaining(text)] : []]);
  expect(till.calls).not.toContain('scanpay');
  // The list hears of the sale once if it was paid or cancelled, and a slip comes only with a paid
  // one. `startsWith` is needed because an unpaid sale may have the dialog's state behind it.
  expect([reloads, slips.length]).toEqual([end.startsWith('unpaid') ? 0 : 1, end === 'paid' ? 1 : 0]);
});

/**
 * Pays in the open dialog, by phone with a code and in cash without one, and gives back the texts
 * that follow. It needs a dialog that is already open.
 */
const confirm = (code = '') => {
  payBy(currentPayDialog()!, code ? 'wxpay' : 'cash', code);
  return boxes();
};

test.each([
  ['a phone has paid', takenLater],
  ['was paid anew', refusedLater],
])(
  'whatever the shop has chosen, a receipt hides the middle of a mobile where the sale %s, and so do coupons',
  async (_, code) => {
    // The member must be known to the till before the sale is made, or the sale wouldn't carry
    // him.
    app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000002'])!;
    const salesNo = await leaveUnpaid(code);
    operations(salesNo).repeatSettlementSales();
    await boxes(code === refusedLater ? ASKED : undefined);
    if (code === refusedLater) await confirm();

    // Ties one existing coupon to the sale directly in the database, so that `printCoupons` has
    // something to print.
    const db = openSqlite(join(till.folder, 'store.db'));
    db.exec(`update memberTicket set salesNo = '${salesNo}' where no = (select min(no) from memberTicket)`);
    db.close();
    const sale = ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;
    // A sale that names its member without his id.
    const goodssales = { ...sale.goodssales, memberId: '' };
    printReceipt({ ...sale, goodssales });
    printCoupons(goodssales);
    // In order of printing: the slip of the settlement, the reprint of the sale without a member
    // id, and the coupon. Only the reprint shows the whole number, as there is no member to look
    // up.
    const [hidden, whole] = ['1390***0002(80000002)', '13900000002(80000002)'];
    expect(slips.map(({ memberNo }) => memberNo)).toEqual([hidden, whole, hidden]);
    expect(slips[1]).toMatchObject({ memberId: false, memberName: '刘洋', currentMemberPoint: '----' });
  },
);

test.each([
  ['a phone has paid', takenLater],
  ['was paid anew', refusedLater],
])('a scan-to-buy order is settled with its sale, also among the records: %s', async (_, code) => {
  vi.stubGlobal('localStorage', { removeItem() {} });
  // The order's id is the part before the underscore, so `SMG0002_1,` settles `SMG0002`.
  const scanned = { smgInfoStr: 'SMG0002_1,', smgInfoNumber: 1 };
  const salesNo = await leaveUnpaid(code, undefined, 0, scanned);
  const settled = () =>
    till.read((db) => db.prepare('select id from scanToBuyOrder where settled = 1').pluck().all());
  // Leaving the sale unpaid settles nothing. So the settling found below comes from the payment
  // among the records.
  expect(settled()).toEqual([]);
  operations(salesNo).repeatSettlementSales();
  await boxes(code === refusedLater ? ASKED : undefined);
  if (code === refusedLater) await confirm();
  expect([endOf(salesNo), settled()]).toEqual(['paid', ['SMG0002']]);
  vi.unstubAllGlobals();
});

test('while the first payment is open no other money is taken; once it is found, it alone is booked', async () => {
  const salesNo = await leaveUnpaid(takenLater);
  // Set before the first press, so that the provider can't yet say what became of the payment and
  // the dialog opens with it unsettled.
  till.faults.query = 'unreachable';
  await beginAnew(salesNo);
  for (const code of ['', '130000000000000000']) {
    // A fault is used up by the call that meets it, so each round needs it anew. The first round
    // offers cash, the second a phone.
    till.faults.query = 'unreachable';
    await confirm(code);
    expect(currentPayDialog()!.state.paymentMessage).toContain('现在没有收款');
    expect(endOf(salesNo)).toBe('unpaid, dialog: null');
  }
  // The store is silent when it should learn of the first payment.
  till.faults.updateSalesPayParam = 'unreachable';
  // Now the provider answers and the first payment is found, so the cash just offered isn't
  // needed. The store doesn't hear of it yet: the sale stays unpaid, with the money known to the
  // dialog.
  expect(await confirm()).toContain('刚收的款项没有入账，请退还顾客。');
  expect(endOf(salesNo)).toBe('unpaid, dialog: taken');
  expect(currentPayDialog()!.state.paytype).toBe('wxpay');
  await confirm();
  // The whole 12.34 is booked to the phone, with nothing from the attempts in between, and
  // `scanpay` was called just once, when the sale was left.
  expect([endOf(salesNo), till.stored()[0]!.paid]).toEqual(['paid', [['wxpay', 123400]]]);
  expect(till.calls.filter((call) => call === 'scanpay')).toHaveLength(1);
  expect(till.journal()).toEqual([]);
});

test.each(['repeatSettlementSales', 'cancelSettlementSales'] as const)(
  'the phone has paid its part after all: %s completes the sale only with the cash that belongs to it',
  async (press) => {
    const salesNo = await leaveUnpaid(takenLater, undefined, 23400);
    operations(salesNo)[press]();
    // The cashier says no to the question about the cash. The phone's 10.00 alone doesn't cover
    // 12.34, so nothing is booked and no slip comes out.
    const asked = await answeredBoxes('请核对现金');
    expect(asked.at(-1)!.options.facts).toEqual([
      ['wxpay', '10.00（已付款）'],
      ['现金', '2.34'],
    ]);
    expect([endOf(salesNo), slips]).toEqual(['unpaid', []]);
    // The same press again, with the cash confirmed this time.
    operations(salesNo)[press]();
    await boxes();
    expect([endOf(salesNo), slips.length]).toEqual(['paid', 1]);
  },
);

test('cash beside a phone that was silent in the records is asked about too, when the sale is cancelled', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  till.faults.scanpay = 'answerLost';
  // Unlike a fault, an entry in `silent` lasts until it is cleared. With the charge's answer lost
  // and the queries silent, the dialog can't tell whether the phone has paid.
  till.silent.add('queryManyScanpay');
  payWithCashBeside(currentPayDialog()!, 23400, '130000000000000000');
  await boxes();
  expect(endOf(salesNo)).toBe('unpaid, dialog: unknown');
  leavePayDialog();
  till.silent.clear();
  operations(salesNo).cancelSettlementSales();
  // The cash question is the only box: the no ends the press before anything is asked about
  // cancelling.
  expect((await answeredBoxes('请核对现金')).map(({ title }) => title)).toEqual(['请核对现金']);
  expect(endOf(salesNo)).toBe('unpaid');
});

test('the phone has paid and the store refuses the sale: each further press saves the same request', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  // The phone is charged and only then does the store refuse, so the money is taken while the sale
  // stays unsaved.
  till.faults.repeatSettlementSales = 'refused';
  payWithCashBeside(currentPayDialog()!, 23400, '130000000000000000');
  await boxes();
  expect(currentPayDialog()!.state.paymentMessage).toContain(`单据${salesNo}尚未保存：库存服务忙`);

  // The till starts anew, and the cashier wants to cancel the sale.
  closePayDialog();
  // What is left after this is the kept attempt, and from it the next press has to rebuild the
  // request.
  sentDocuments.clear();
  till.calls.length = 0;
  operations(salesNo).cancelSettlementSales();
  await boxes();
  // Both parts are booked as they were first entered, 2.34 + 10.00 = 12.34. The press was meant to
  // cancel, but money that was taken completes the sale instead.
  const ways = [
    ['cash', 23400],
    ['wxpay', 100000],
  ];
  expect([endOf(salesNo), till.stored()[0]!.paid]).toEqual(['paid', ways]);
  expect(till.calls).not.toContain('scanpay');
  expect([till.journal(), paymentAttempts.entries(), slips.length]).toEqual([[], [], 1]);
});

test('what a phone has paid goes back with the cash beside it when the store won’t have the sale', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  till.faults.repeatSettlementSales = 'refused';
  payWithCashBeside(currentPayDialog()!, 23400, '130000000000000000');
  await boxes();
  closePayDialog();
  // The refusal is repeated for the records' press, which then tells the cashier the way out:
  // cancel and give back the phone's money.
  till.faults.repeatSettlementSales = 'refused';
  operations(salesNo).repeatSettlementSales();
  expect((await boxes()).at(-1)).toContain('不能完成的请取消，并把手机付的款退还顾客');

  // The example shop refuses to cancel while the provider has the money.
  till.faults.repeatSettlementSales = 'refused';
  operations(salesNo).cancelSettlementSales();
  const refused = (await answeredBoxes()).at(-1)!;
  expect([refused.text, refused.options.facts]).toEqual([
    '单据已支付，不能取消\n请先退还顾客手机付的款，再取消。',
    [
      ['wxpay', '10.00'],
      ['cash', '2.34'],
    ],
  ]);

  // Makes the provider deny the payment, which lets the example shop cancel. The till still
  // remembers the phone's money and has to name it.
  const db = openSqlite(join(till.folder, 'store.db'));
  db.exec(`update trade set state = 'refused'`);
  db.close();
  till.faults.repeatSettlementSales = 'refused';
  operations(salesNo).cancelSettlementSales();
  const told = await answeredBoxes();
  // Last but one is the question with its warning, last the list of what to give back. The list
  // names phone and cash separately, because they go back in different ways.
  expect(told.at(-2)!.text).toContain('顾客的手机已付款。取消后请退还顾客。');
  expect([told.at(-1)!.text, told.at(-1)!.options.facts]).toEqual([
    toReturn,
    [
      ['wxpay', '10.00'],
      ['cash', '2.34'],
    ],
  ]);
  expect([endOf(salesNo), till.journal(), paymentAttempts.entries()]).toEqual(['cancelled', [], []]);
});

test.each([
  ['says so', undefined],
  ['refuses to say so, but lists it', 'refused'],
] as const)(
  'a sale is booked and its last answer lost: who closes the dialog is told so, and can print its slip, where the store %s',
  async (_, check) => {
    // The store books the sale and only its answer gets lost, so the dialog doesn't know what the
    // database already does.
    const salesNo = await leaveUnpaid(refusedLater);
    await beginAnew(salesNo);
    till.faults.repeatSettlementSales = 'answerLost';
    await confirm('130000000000000000');
    expect(currentPayDialog()!.state.paymentMessage).toContain('没有收到保存结果');
    // While the dialog is open the outcome counts as unknown, so the list isn't told yet. It hears
    // of the sale once, after the dialog is left.
    expect(reloads).toBe(0);
    // With this check refused, the till has to find the paid sale in the store's list instead.
    if (check) till.faults.checkGoodsSalesPaySuccess = check;
    leavePayDialog();
    // The question to the store is put after leaving, on a timeout that has to be run by hand.
    await vi.advanceTimersByTimeAsync(500);
    expect(passingNotice.value).toBe(`销售单${salesNo}已经入账，请打印小票`);
    expect([endOf(salesNo), reloads, endedInRecords.get(salesNo)]).toEqual(['paid', 1, 'paid']);
    expect([till.journal(), paymentAttempts.entries(), sentDocuments.size]).toEqual([[], [], 0]);
  },
);

/** A sale that its customer has paid anew in cash, of which the store hasn't heard. */
async function leaveUnanswered(): Promise<string> {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  // Unlike a lost answer, the request never reaches the store: the sale stays unpaid, though the
  // till can't tell the two apart.
  till.faults.repeatSettlementSales = 'unreachable';
  await confirm();
  leavePayDialog();
  await boxes();
  return salesNo;
}

test('a sale whose payment had no answer is cancelled once it can’t arrive any more, and its cash goes back', async () => {
  const salesNo = await leaveUnanswered();

  operations(salesNo).cancelSettlementSales();
  expect([await boxes(), endOf(salesNo)]).toEqual([[expect.stringContaining('可能还会入账')], 'unpaid']);

  // Makes the silence old enough that the request can't arrive any more. Age alone isn't enough:
  // the store must also say that the sale isn't paid, and the fault on the next line keeps it from
  // answering.
  sentDocuments.get(salesNo)!.posting!.silentSince = '2020-01-01 08:00:00';
  till.faults.checkGoodsSalesPaySuccess = 'unreachable';
  operations(salesNo).cancelSettlementSales();
  expect([await boxes(), endOf(salesNo)]).toEqual([[expect.stringContaining('可能还会入账')], 'unpaid']);

  // The fault is used up, so the store now answers and the sale can go. The whole 12.34 was cash
  // that never got booked.
  operations(salesNo).cancelSettlementSales();
  const told = (await answeredBoxes()).at(-1)!;
  expect([told.text, told.options.facts]).toEqual([toReturn, [['cash', '12.34']]]);
  expect(endOf(salesNo)).toBe('cancelled');
});

test('cash beside a phone that hasn’t paid is named before the sale is paid anew, and when it is cancelled', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  till.faults.scanpay = 'unreachable';
  till.silent.add('queryManyScanpay');
  payWithCashBeside(currentPayDialog()!, 23400, '130000000000000000');
  await boxes();
  leavePayDialog();
  await boxes();
  till.silent.clear();
  const { online } = sentDocuments.get(salesNo)!;
  // Ages the silence of the phone's charge, not that of the save: once no charge can arrive any
  // more, the sale may be paid in another way.
  online.silentSince = '2020-01-01 08:00:00';

  const cash = [['cash', '2.34']];
  operations(salesNo).repeatSettlementSales();
  const told = (await answeredBoxes(ASKED)).at(-1)!;
  expect([told.text, told.options.facts]).toEqual([expect.stringContaining(`\n${toReturn}`), cash]);
  // The dialog starts afresh with cash as the single way. The earlier split would otherwise bring
  // back 2.34 that the cashier was just told to return.
  expect(currentPayDialog()!.state).toMatchObject({ combinationPay: false, paytype: 'cash' });
  leavePayDialog();
  operations(salesNo).cancelSettlementSales();
  expect((await answeredBoxes()).at(-1)!.options.facts).toEqual(cash);
  expect(endOf(salesNo)).toBe('cancelled');
});

test('cash that a busy store refuses after silence is no phone’s money', async () => {
  const salesNo = await leaveUnanswered();
  sentDocuments.get(salesNo)!.posting!.silentSince = '2020-01-01 08:00:00';
  till.faults.repeatSettlementSales = 'refused';
  operations(salesNo).repeatSettlementSales();
  // A refusal after silence could be taken for a phone payment that awaits booking. There was only
  // cash, so the texts must not speak of a phone.
  expect((await boxes()).join()).not.toContain('手机');
  expect(currentPayDialog()!.state.paymentMessage).toContain('库存服务忙');
});

test('a sale whose cash arrived, and was refused when it was sent again, isn’t paid by card: slip and cashier hear so', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  // The store has booked the cash, but the till never hears of it.
  till.faults.repeatSettlementSales = 'answerLost';
  await confirm();
  sentDocuments.get(salesNo)!.posting!.silentSince = '2020-01-01 08:00:00';
  // The request sent again is refused though the first one was booked, so this refusal is no proof
  // that the sale is unpaid.
  till.faults.repeatSettlementSales = 'refused';
  await confirm();
  payBy(currentPayDialog()!, 'unionpay');
  expect((await boxes()).join()).toContain('此前已按“cash 12.34”付清，“unionpay 12.34”没有入账');
  // The slip names cash, as the store booked it, and not the card that was chosen last.
  expect([endOf(salesNo), slips.map(({ paytype }) => paytype)]).toEqual(['paid', ['cash']]);
});

test('cash that an earlier version had sent without an answer isn’t free after a refusal', async () => {
  const salesNo = await leaveUnanswered();
  const [left] = paymentAttempts.entries();
  const { posting, ...document } = left!.document as SentDocument;
  // Rebuilds the kept document in a flat shape, with `mayBeStored` and `silentSince` on the
  // document itself instead of inside `posting`. The doubt about the first sending must survive
  // that shape.
  const earlier = { ...document, mayBeStored: true, silentSince: posting!.silentSince };
  paymentAttempts.add({ ...left!, document: earlier });
  // Without this the document in memory would be used and the kept one never read.
  sentDocuments.clear();
  till.faults.repeatSettlementSales = 'refused';
  operations(salesNo).repeatSettlementSales();
  await boxes();
  expect(currentPayDialog()!.state.paymentMessage).toContain('没有收到保存结果');
});

test('cash beside a first payment that fails only when the customer pays anew is named then', async () => {
  const salesNo = await leaveUnpaid(refusedLater, undefined, 23400);
  // The failure stays unknown when the dialog opens, so it comes out at `confirm`. Only then is it
  // clear that the 2.34 beside the phone belongs to no payment.
  till.faults.query = 'unreachable';
  await beginAnew(salesNo);
  expect(await confirm()).toContain('收到的现金2.34元还没有退还的，请退还顾客。');
  expect(endOf(salesNo)).toBe('paid');
});

/**
 * Used by tests above as well: their bodies run after the whole module has loaded, so the constant
 * exists by then.
 */
const toReturn = '收到的款项没有入账，还没有退还的请退还顾客。';

test('whoever cancels a sale that no phone has paid reads which cash was to pay the rest', async () => {
  const salesNo = await leaveUnpaid(refusedLater, undefined, 23400);
  operations(salesNo).cancelSettlementSales();
  const told = (await answeredBoxes()).at(-1)!;
  expect([told.text, told.options.facts]).toEqual([toReturn, [['cash', '2.34']]]);
  expect(endOf(salesNo)).toBe('cancelled');
});

test.each(['repeatSettlementSales', 'cancelSettlementSales'] as const)(
  'what the provider has confirmed stays paid after a restart, though he and the store deny it for a while: %s',
  async (press) => {
    const salesNo = await leaveUnpaid(takenLater);
    // The provider confirms the payment, but the store doesn't accept the news. The journal keeps
    // it, and that entry is what survives the restart below.
    till.faults.updateSalesPayParam = 'refused';
    operations(salesNo)[press]();
    await boxes();
    expect(till.journal()).toHaveLength(1);
    closePayDialog();
    sentDocuments.clear();

    const db = openSqlite(join(till.folder, 'store.db'));
    // From here the provider denies what he confirmed before. The journal's word has to win, or
    // the customer would be charged twice.
    db.exec(`update trade set state = 'refused'`);
    operations(salesNo)[press]();
    await boxes();
    expect(endOf(salesNo)).toBe('unpaid, dialog: taken');
    db.exec(`update trade set state = 'paid'`);
    db.close();
    // Chooses cash in the dialog, yet the known phone payment is what completes the sale.
    await confirm();
    expect([endOf(salesNo), till.journal(), slips.length]).toEqual(['paid', [], 1]);
  },
);

test('a sale that was paid since the cashier chose it is not paid once more, and named as nobody else’s', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  // Both read the sale while it is unpaid. `before` pays it, which leaves `chosen` with a reading
  // that is out of date.
  const [chosen, before] = [operations(salesNo), operations(salesNo)];
  before.repeatSettlementSales();
  await boxes(ASKED);
  await confirm();
  chosen.repeatSettlementSales();
  // The two reloads are one from each press: the stale one finds the sale paid, asks nothing and
  // has the list told again.
  expect([await boxes(ASKED), endOf(salesNo), reloads]).toEqual([[], 'paid', 2]);
});

test('a payment whose answer was lost is found when its sale is to be cancelled', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  await beginAnew(salesNo);
  // Read before the payment, so the press below starts from a sale that still looks unpaid.
  const chosen = operations(salesNo);
  till.faults.repeatSettlementSales = 'answerLost';
  await confirm();
  // When the dialog is left, the store doesn't say that the sale is paid.
  till.faults.checkGoodsSalesPaySuccess = 'unreachable';
  leavePayDialog();
  await boxes();
  expect(reloads).toBe(0);

  chosen.cancelSettlementSales();
  // No question about cancelling comes up: the store's word that the sale is paid ends the matter
  // first.
  expect(await boxes()).toEqual([]);
  expect([endOf(salesNo), reloads]).toEqual(['paid', 1]);
});

// A cancelled sale gives its goods back to the cart without the old document, so they can be sold
// under a new number. A paid one leaves the cart empty. The number in each pair is how many lines
// return.
test('a cart whose sale was paid or cancelled among the records is not paid again', async () => {
  for (const [press, goods] of [
    ['cancelSettlementSales', 1],
    ['repeatSettlementSales', 0],
  ] as const) {
    const salesNo = await leaveUnpaid(
      press === 'cancelSettlementSales' ? refusedLater : takenLater,
      leaveSale,
    );
    operations(salesNo)[press]();
    await boxes();
    restoreSale(till.sale);
    expect([till.sale.stage, till.sale.salesGoodsList.length]).toEqual([null, goods]);
    replaceSale(till.sale, newSale());
  }
});

test('an order that was fetched once more waits at the cashier’s no longer when its sale is paid among the records, whose receipt says what was handed out', async () => {
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000002'])!;
  // Makes a new sale at each call, as if the order were fetched again. The copy that is left at
  // the cashier's is therefore not the one that was paid.
  const fetched = () => {
    const order = ask([PRE_SALES, 'queryGoodsPreSalesOrderInfo', 'YSD0001'])!;
    const preSalesOrder = { ...order.goodssales } as unknown as PreSalesOrder;
    const sale = { ...newSale(), ...recalledSale('', order, []), preSalesOrder };
    return { ...sale, totals: cartTotals(sale, { posGwdBarcode: '', moneyscale: 10000 }) };
  };
  replaceSale(till.sale, fetched());
  const picked = asItCame([
    { ...till.sale.salesGoodsList[0]!, barcode: '', pickingNumber: 1, depositingNumber: 0 },
  ]);
  // One piece is handed out before the sale is made, and that is what the receipt's remark has to
  // report.
  ask([PRE_SALES, 'submitPreSalesOrderPick', 'r1', 'YSD0001', '', picked]);
  payBy(till.openDialog(), 'wxpay', takenLater);
  await vi.advanceTimersByTimeAsync(3500);
  const { salesNo } = till.sale.stage!.document.saved!;
  closePayDialog();
  // The second copy of the same order is what waits at the cashier's while the first is settled
  // among the records.
  replaceSale(till.sale, fetched());
  leaveSale(till.sale);

  operations(salesNo).repeatSettlementSales();
  await boxes();
  expect([endOf(salesNo), slips.map(({ remark }) => remark)]).toEqual([
    'paid',
    ['预售单YSD0001，此前已提取：暖阳贝贝婴儿奶粉1段800g 1 件'],
  ]);
  restoreSale(till.sale);
  expect([till.sale.salesGoodsList, till.sale.preSalesOrder]).toEqual([[], null]);
});

test.each([
  ['with its number', undefined],
  ['without an answer to its save', 'answerLost'],
] as const)('a kept cart %s never pays for what a phone has paid among the records', async (_, save) => {
  till.putInCart();
  if (save) till.faults.settlementSales = save;
  payBy(till.openDialog(), 'wxpay', '130000000000000091');
  await boxes();
  closePayDialog();
  leaveSale(till.sale);
  replaceSale(till.sale, newSale());
  // Read from the database, because in the second case the cart never learned the number of its
  // own sale.
  const salesNo = till.read((db) => db.prepare('select salesNo from sale').pluck().get()) as string;

  await beginAnew(salesNo);
  // The phone pays the 12.34 and the store refuses to save it, so the money is taken while the
  // kept cart still looks unpaid.
  till.faults.repeatSettlementSales = 'refused';
  await confirm('130000000000000000');
  closePayDialog();

  restoreSale(till.sale);
  const told = await boxes();
  till.settle();
  // If restoring opens a dialog, a second phone is offered. Either way there must be exactly one
  // text, the warning not to charge again.
  if (currentPayDialog()) told.push(...(await confirm('130000000000000001')));
  expect(told).toEqual([expect.stringContaining('不要重复收款')]);
  closePayDialog();
  operations(salesNo).repeatSettlementSales();
  await boxes();
  // Counts successful charges for this sale: one, however often a payment was tried.
  const charged = till.read((db) =>
    db.prepare(`select count(*) from trade where state = 'paid' and documentNo = ?`).pluck().get(salesNo),
  );
  expect([endOf(salesNo), charged]).toEqual(['paid', 1]);
});

test('a kept cart whose save was answered too late charges no phone for what was paid in cash among the records', async () => {
  till.putInCart();
  // The save is answered after the till has stopped waiting, so the kept cart belongs to a sale it
  // doesn't know of.
  till.faults.settlementSales = 'late';
  payBy(till.openDialog(), 'wxpay', '130000000000000000');
  await boxes();
  closePayDialog();
  leaveSale(till.sale);
  const salesNo = till.read((db) => db.prepare('select salesNo from sale').pluck().get()) as string;
  await beginAnew(salesNo);
  await confirm();
  restoreSale(till.sale);
  payBy(till.openDialog(), 'wxpay', '130000000000000000');
  await boxes();
  const charges = till.read((db) => db.prepare('select count(*) from trade').pluck().get());
  // No charge of any kind reached the provider, and the restored cart is emptied because its sale
  // was paid in cash.
  expect([endOf(salesNo), charges, till.sale.salesGoodsList]).toEqual(['paid', 0, []]);
});

test('what a brand coupon was to pay in part is paid whole in another way, and prints with its remark', async () => {
  const salesNo = await leaveUnpaid(refusedLater);
  const sale = ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;
  const coupon = { payWay: 'brand_coupon', payName: '品牌券', payMoney: 10000 };
  const goodssales = { ...sale.goodssales, remarks: '老顾客' };
  // The stored sale is changed only in this copy: a coupon of 1.00 and a remark are put in, while
  // the database keeps the original payment lines.
  const chosen = { ...sale, goodssales, salesPayAmountList: [coupon] };
  const changed = { ended: countChange, givenUp: countChange };
  const { repeatPayModel } = finishingOperations(() => chosen, changed);

  // The store's check comes before the dialog: its refusal is told and no dialog opens. The second
  // press finds the fault used up.
  till.faults.checkSamePosSales = 'refused';
  repeatPayModel();
  expect([await boxes(), currentPayDialog()]).toEqual([['库存服务忙'], null]);
  repeatPayModel();
  expect(await boxes()).toEqual([]);
  await confirm();
  // The cash covers the full 12.34, with no 1.00 left to the coupon.
  expect([endOf(salesNo), till.stored()[0]!.paid]).toEqual(['paid', [['cash', 123400]]]);
  expect(slips).toMatchObject([{ printRemarks: '老顾客' }]);
});

test('what a phone has paid beside a brand coupon is known before the dialog takes the whole', async () => {
  const salesNo = await leaveUnpaid(takenLater);
  const sale = ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;
  const chosen = {
    ...sale,
    salesPayAmountList: [{ payWay: 'brand_coupon', payName: '品牌券', payMoney: 1 }],
  };
  finishingOperations(() => chosen, { ended: countChange, givenUp: countChange }).repeatPayModel();
  // The dialog opens with the phone's payment already known, so the cashier can't take the full
  // amount a second time.
  expect([await boxes(), endOf(salesNo)]).toEqual([[], 'unpaid, dialog: taken']);
});
