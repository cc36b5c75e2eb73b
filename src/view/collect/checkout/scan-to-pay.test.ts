/*
 * Plays whole sales paid by phone on a till that a fixture opens, and checks what is left behind
 * when the payment succeeds, is refused, stays uncertain or breaks off halfway. A test fills the
 * cart, opens the pay dialog, chooses a way to pay and runs the settlement on a fake clock while
 * questions are answered for the cashier. The scanned code decides how the payment ends, and
 * faults set on the till break single backend calls. What happened is read from the sale and trade
 * tables, the payment journal, the message boxes and the list of calls. The till is shared module
 * state, opened anew before each test and closed after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/contract/classes';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { ask } from '@/core/calls/backend';
import { type Bridge, bridge, useBridge } from '@/core/calls/bridge';
import { host, useHost } from '@/core/host';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { thirdPartyAuthorizationMap } from '@/global/grant-records';
import { askAboutPayment } from '@/view/pay/later/unfinished-payment';
import { knownPayment } from '@/view/pay/online/known-payment';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { settlePayment } from '@/view/pay/settle-payment';
import { enterPayMoney, selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { leftDocuments } from '@/view/unbooked/left-documents';
import { changeExchangeGoods, takeGoodsAlong, viewGoodsDeposit } from '../cart/cart-editing';
import { openDiscount } from '../discounts/open-discount';
import { selectStaff } from '../guides/guide-choice';
import { paymentBegun } from '../held-sales/held-sale';
import { choosePayWay, type Fault, faultKinds, openCheckout, setParameters } from './checkout-fixture';

// Vitest lifts this above the imports, so the checkout modules already load with a printer that
// does nothing.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

let till: ReturnType<typeof openCheckout>;

beforeEach(() => {
  // The fake clock must be in place before the till opens, or timers started while opening would
  // run on real time. Promises and other kinds of timers stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  till = openCheckout();
  setParameters({ posRepeatTimes: '1' });
});
afterEach(() => {
  till.close();
  // Comes after the till is closed: timers still waiting belong to the fake clock and are dropped
  // with it.
  vi.useRealTimers();
});

/**
 * The first two digits matter as well as the ending: in the first test a code of the same length
 * that begins with 28 is turned away for wxpay before any sale is stored.
 */
const pays = '130000000000000000';
const refuses = '130000000000000091';
const paysLate = '130000000000000092';
const neverPays = '130000000000000093';

/**
 * Looks up the dialog at the moment of the call, so one must be open by then.
 */
const choose = (type: string) => choosePayWay(currentPayDialog()!, type);

/** The cashier confirms, says yes to what he is asked, and waits for the end. */
async function confirm(code: string, told = (_text: string) => {}): Promise<string> {
  // Kept for the whole run, because a completed payment closes the dialog and the last message is
  // still to be read from it.
  const pay = currentPayDialog()!;
  pay.state.authcode = code;
  let over = false;
  // Not awaited here: the settlement waits for timers that only the loop below moves on, so
  // awaiting it would never end. The loop stops when the promise resolves.
  settlePayment(pay).then(() => {
    over = true;
  });
  while (!over) {
    // Half a second at a time, so a wait of 1200 ms is over in the third round. The async form
    // also lets promises run between the timers.
    await vi.advanceTimersByTimeAsync(500);
    // Goes through a copy, so that answering a box may change the list without another being
    // skipped.
    for (const box of [...messageBoxes]) {
      told(box.text);
      answerBox(box.id, 'confirm');
    }
  }
  return pay.state.paymentMessage;
}

/**
 * Rows come as bare arrays in the order they were inserted. Trades count hundredths of a yuan
 * while the cart counts ten-thousandths: 123400 in the cart is 12.34 yuan and stands here as 1234.
 */
const trades = () =>
  till.read((db) => db.prepare('select amount, state from trade order by rowid').raw().all()) as [
    number,
    string,
  ][];
/**
 * Stands for the pay line of a saved sale, with an id made of the sale's number and the suffix -1.
 */
const charged = (salesNo: string) => ({ id: `${salesNo}-1`, payWay: 'wxpay', info2: '', createDate: '' });
/**
 * A completed sale empties the cart. This tells something only after goods were put in, and not
 * where a test empties the cart itself.
 */
const isPaid = () => till.sale.salesGoodsList.length === 0;

test('the customer pays with his phone: one sale, one charge, nothing left in the journal', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  expect(await confirm('')).toBe('请扫描授权码');
  // An amount typed into the wrong field.
  expect(await confirm('13.00')).toBe('请扫描授权码');
  expect(await confirm('280000000000000000')).toBe('请使用微信进行支付');
  // The three rejected entries were stopped before anything was sent, so no sale is stored yet.
  expect(till.stored()).toEqual([]);
  await confirm(pays);
  expect(isPaid()).toBe(true);
  expect(till.stored()).toHaveLength(1);
  expect(trades()).toEqual([[1234, 'paid']]);
  expect(till.journal()).toEqual([]);
});

test('in a combination the phone pays its part', async () => {
  till.putInCart();
  const pay = till.openDialog();
  selectCombinationPay(pay);
  // Cash is entered first and the phone takes the rest: 123400 - 100000 = 23400, which the trade
  // table holds as 234.
  enterPayMoney(pay, 'cash', 100000);
  choose('wxpay');
  await confirm(pays);
  expect(till.stored()[0]?.paid).toEqual([
    ['cash', 100000],
    ['wxpay', 23400],
  ]);
  expect(trades()).toEqual([[234, 'paid']]);
});

test('a charge whose line broke may still go through, though the provider has never heard of it', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  // The till gets no answer to the charge, and the next question finds no trade yet. That must not
  // count as a refusal, since the charge can still arrive.
  till.faults.scanpay = 'cut';
  await confirm(pays);
  expect(await confirm(pays)).toMatch(/交易不存在，请约60秒后再次查询/);
  // A till that starts anew has nobody pay again either.
  const { salesNo } = till.sale.stage!.document.saved!;
  expect(await askAboutPayment({ no: salesNo }, [charged(salesNo)])).toMatchObject({ end: 'open' });
  expect([knownPayment(currentPayDialog()!.holder), trades()]).toEqual(['unknown', []]);
  await vi.advanceTimersByTimeAsync(8000);
  // Without a sent payment an empty code only brings the request to scan, as in the first test.
  // The trade found now therefore comes from the code sent before the line broke.
  await confirm('');
  expect([isPaid(), trades()]).toEqual([true, [[1234, 'paid']]]);
});

test('a sale that the phone has refused stays closed as it was, also when cash pays for it', async () => {
  setParameters({ posRepeatTimes: '1', posSalesDoneMode: 'true' });
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  // With posSalesDoneMode on, nothing goes out until the way of closing is marked.
  expect(await confirm(refuses)).toBe('成交方式必须选择');
  Object.assign(till.marks, { isShopMode: true, isSalesPointMode: true });
  await confirm(refuses);
  // A dialog opened again takes its marks from the stage of the sent sale. New marks would all be
  // false, and the stored sale would no longer match what was sent.
  closePayDialog();
  till.openDialog();
  choose('cash');
  await confirm('');
  const [info] = till.read((db) => db.prepare('select infoJson from sale').pluck().all()) as string[];
  expect([isPaid(), JSON.parse(info!)]).toMatchObject([true, { exField11: 'POS', exField4: '1' }]);
});

test('the phone refuses: another code pays the same sale', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  expect(await confirm(refuses)).toBe('支付失败，请顾客更换付款方式');
  await confirm(pays);
  expect([isPaid(), till.stored().length]).toEqual([true, 1]);
  // Both attempts stay on record as trades, though they belong to one stored sale.
  expect(trades().map(([, state]) => state)).toEqual(['refused', 'paid']);
});

test('the phone refuses, the customer pays in cash: still the same sale, also after the dialog was closed', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  closePayDialog();
  till.openDialog();
  choose('cash');
  await confirm('');
  expect(isPaid()).toBe(true);
  // The refused wxpay line is gone from the stored payment: cash covers the full 123400, in a
  // single sale.
  expect(till.stored()).toMatchObject([{ paid: [['cash', 123400]] }]);
});

test('a disk that takes no record of the payment: no phone is charged, and the same sale is paid in cash', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  const writeConfigFile = () => {
    throw new Error('ENOSPC');
  };
  // Only the write is replaced, the rest of the host works on. The record of a payment must be
  // written before the charge, so a failing write means that no trade may exist.
  useHost({ ...host(), writeConfigFile });
  expect(await confirm(pays)).toContain('没有向顾客扣款');
  expect(trades()).toEqual([]);
  // The failing host stays in place, so the cash payment has to finish without that write.
  choose('cash');
  await confirm('');
  expect(till.stored()).toMatchObject([{ paid: [['cash', 123400]] }]);
});

test('the customer types his password late: the till asks once and knows', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  await confirm(paysLate);
  expect([isPaid(), till.calls.filter((call) => call === 'queryManyScanpay').length]).toEqual([true, 1]);
});

test('the customer never types it: the till asks again before it takes anything', async () => {
  // Here posRepeatTimes isn't set to 1 as in the other tests, and the confirmation ends while the
  // password is still awaited.
  setParameters({});
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  expect(await confirm(neverPays)).toBe('等待顾客输入支付密码');
  // Empties the list in place, because the till goes on adding to this same array.
  till.calls.length = 0;
  await confirm(pays);
  // The order is the point: the open payment is asked about first, and the new code is charged
  // only after that.
  expect(till.calls.filter((call) => /scanpay/i.test(call))).toEqual(['queryManyScanpay', 'scanpay']);
  expect(isPaid()).toBe(true);
});

// Both rows end with money taken and the sale not completed: in the first the booking is refused,
// in the second the answer to the charge is lost. The last column is what the cashier reads.
test.each<[string, Fault, string]>([
  ['updateSalesPayParam', 'refused', '不会重复收款'],
  ['scanpay', 'answerLost', '支付接口异常!'],
])('a charged sale is completed first, whatever was scanned since (%s %s)', async (method, fault, text) => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  till.faults[method] = fault;
  expect(await confirm(pays)).toContain(text);
  closePayDialog();
  // The cart now differs from the sent sale, so settling asks about the earlier one before
  // anything else is sold.
  till.putInCart(123400, 3);
  till.settle();
  await vi.advanceTimersByTimeAsync(100);
  expect(messageBoxes.at(-1)?.text).toContain('已经收款');
  answerBox(messageBoxes.at(-1)!.id, 'confirm');
  await vi.advanceTimersByTimeAsync(2000);
  // Confirming finishes the charged sale with the trade it already has: one sale and one trade,
  // none for the new goods.
  expect([isPaid(), till.stored().length, trades().length]).toEqual([true, 1, 1]);
});

test('goods scanned while a charged sale can’t be completed never join it', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  till.faults.updateSalesPayParam = 'refused';
  await confirm(pays);
  closePayDialog();
  // A copy of the first line under another goodsId makes the cart differ from what was sent.
  const scan = () => till.sale.salesGoodsList.push({ ...till.sale.salesGoodsList[0]!, goodsId: 'other' });
  const finishEarlierSale = async () => {
    till.settle();
    await vi.advanceTimersByTimeAsync(100);
    // Searched by its text, because another box may have been added after it.
    answerBox(messageBoxes.findLast(({ text }) => text.includes('已经收款'))!.id, 'confirm');
    await vi.advanceTimersByTimeAsync(3000);
  };
  scan();
  // Set once more, so that the first attempt to finish the earlier sale fails too.
  till.faults.updateSalesPayParam = 'refused';
  await finishEarlierSale();
  closePayDialog();
  scan();
  // The failed attempt must leave the payment as it was, with no second line added to it.
  expect(till.sale.stage?.document.payment.lines).toHaveLength(1);
  await finishEarlierSale();
  expect([isPaid(), trades().length]).toEqual([true, 1]);
});

test('one thing is taken out after the phone refused: the cashier reads what is known, and may put it back', async () => {
  till.putInCart();
  const { salesGoodsList: cart } = till.sale;
  // A second line at price zero keeps the cart from being empty once the first is taken out. An
  // emptied cart would go another way, without this question.
  cart.push({ ...cart[0]!, dealPrice: 0, totalPrice: 0 });
  const pay = till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  closePayDialog();
  const [taken] = cart.splice(0, 1);
  till.settle();
  await vi.advanceTimersByTimeAsync(100);
  expect(messageBoxes.at(-1)?.text).toContain('已经保存，尚未付款');
  answerBox(messageBoxes.at(-1)!.id, 'cancel');
  await vi.advanceTimersByTimeAsync(100);
  // The line comes back at the end, so the order is now reversed. The same requestId below shows
  // that the cart still counts as the sent sale.
  cart.push(taken!);
  expect(till.openDialog().state.requestId).toBe(pay.state.requestId);
});

test('after the phone refused nothing else changes on the sale: slip and books would differ', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  closePayDialog();
  const { sale } = till;
  // Taken after the refusal, so that any trace of the five attempts below shows up in the
  // comparison.
  const before = JSON.stringify(sale);
  viewGoodsDeposit(sale, true);
  takeGoodsAlong(sale, true);
  changeExchangeGoods(sale, false);
  openDiscount(sale, 'billdiscGoodsType', () => {});
  selectStaff({ sale, screen: till.screen, focusCode() {} }, { text: '2001' });
  // None of the boxes is answered, so they pile up: five attempts, five times the same text.
  expect(messageBoxes.map(({ text }) => text)).toEqual(Array(5).fill(paymentBegun));
  expect(JSON.stringify(sale)).toBe(before);

  // With other goods it is another sale, and may be changed. Without them it is the sent one again.
  const [goods] = sale.salesGoodsList;
  sale.salesGoodsList.push({ ...goods!, goodsId: 'other' });
  viewGoodsDeposit(sale, true);
  expect(sale.handOver.isDeposit).toBe(true);
  sale.guide.salesmanId = 'op-2001';
  sale.salesGoodsList.pop();
  // The cart equals the sent goods again, so opening the dialog first puts back the state that was
  // sent. Guide and deposit, changed in between, are lost.
  till.openDialog();
  expect([sale.guide.salesmanId, sale.handOver.isDeposit]).toEqual(['', false]);
});

test('goods with codes: a sale that was sent is left only for one that can be paid, and is named then', async () => {
  setParameters({ posRepeatTimes: '1', isSecurityCodeFlag: 'true', checkSalesRepeatBottomCodeFlag: 'true' });
  till.putInCart();
  const [apple] = till.sale.salesGoodsList;
  const [milk] = ask([GOODS, 'queryGoodsByCondition', '6999030100047', 'true', '', ''])!;
  const { goodsId, goodsName, securityCodeFlag } = milk!;
  // Replaces the codes of the whole sale with a single row, so an earlier code doesn't linger.
  const enterCode = (securityCode: string) => {
    const row = { goodsId, goodsName, securityCodeFlag, securityCode };
    till.sale.codes = { salesGoodsDetailExtendListData: { [goodsId]: [row] }, verifyBottonCodeFlag: true };
  };
  const line = { ...milk!, salesNumber: 1, dealPrice: 123400, totalPrice: 123400 };
  till.sale.salesGoodsList = [line];
  // This code is sent with the sale that the phone refuses, and from then on it counts as sold.
  enterCode('880000000401');
  const pay = till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  closePayDialog();
  const { salesNo } = till.sale.stage!.document.saved!;
  const settleAnew = async () => {
    till.settle();
    await vi.advanceTimersByTimeAsync(100);
    // Confirming here means to sell the cart anew. The sent sale is left only after the cart has
    // passed its checks.
    answerBox(messageBoxes.findLast(({ text }) => text.includes('尚未付款，之后商品有改动'))!.id, 'confirm');
    await vi.advanceTimersByTimeAsync(3000);
  };

  till.sale.salesGoodsList.push(apple!);
  await settleAnew();
  // The dot doesn't match a line break, so two lines are required: the check that failed, then the
  // hint that the sent sale can still be continued.
  expect(messageBoxes.at(-1)?.text).toMatch(/^防伪码已销售：880000000401\n.*仍可继续/);
  answerBox(messageBoxes.at(-1)!.id, 'confirm');
  till.sale.salesGoodsList.pop();
  expect(till.openDialog().state.requestId).toBe(pay.state.requestId);
  closePayDialog();

  // The customer gets another piece.
  enterCode('880000000402');
  await settleAnew();
  // With an unused code the cart passes, and only now is the sent sale left and listed by its
  // number.
  expect(leftDocuments).toMatchObject([{ no: salesNo }]);
  choose('wxpay');
  await confirm(pays);
  const codes = till.read((db) => db.prepare('select code, salesNo from soldCode').raw().all()) as string[][];
  // Both codes stay recorded: the first still belongs to the sale that was left unpaid.
  expect(codes.filter(([code]) => code!.startsWith('8800000004')).map(([code]) => code)).toEqual([
    '880000000401',
    '880000000402',
  ]);
});

// Columns: the ending for the title, the call that fails, the text the cashier reads, and the
// entries left in the journal. An unsettled payment keeps its entry, a booked one has none.
test.each([
  ['booked', undefined, '顾客已付款，已经入账', 0],
  ['told, when the provider can’t be asked', 'queryManyScanpay', '付款结果还不清楚，请在销售记录中处理', 1],
  ['told, when the store can’t book it', 'updateSalesPayParam', '已收款但尚未入账，请在销售记录中处理', 1],
])('the cart is emptied after a payment of unknown end: it is %s', async (_, fails, text, entries) => {
  vi.stubGlobal('localStorage', { removeItem() {} });
  till.putInCart();
  Object.assign(till.sale.salesGoodsList[0]!, { smgInfoStr: 'SMG0002_1,', smgInfoNumber: 1 });
  till.openDialog();
  choose('wxpay');
  till.faults.scanpay = 'answerLost';
  await confirm(pays);
  closePayDialog();
  if (fails) till.faults[fails] = 'unreachable';
  // Nothing is pressed here: the watch on the cart reacts by itself and looks into the open
  // payment.
  till.sale.salesGoodsList = [];
  await vi.advanceTimersByTimeAsync(100);
  expect(messageBoxes.at(-1)?.text).toContain(text);
  expect([trades().length, till.journal().length, till.sale.stage]).toEqual([1, entries, null]);
  // The basket that the customer had scanned is paid with it.
  expect(till.calls.includes('updateSmgGoodStatusIn3')).toBe(!fails);
  vi.unstubAllGlobals();
  till.putInCart();
  // The next sale starts with cash again, so nothing of the wxpay payment is carried over.
  expect(till.openDialog().state.paytype).toBe('cash');
});

test('the cart is emptied after the phone refused: the cashier reads which sale still holds its goods', async () => {
  till.putInCart();
  till.sale.tmpSalesId = 'H1';
  till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  const { salesNo } = till.sale.stage!.document.saved!;
  closePayDialog();
  // No money is at stake after a refusal, so no box appears: the sale goes to the list of left
  // documents with its amount, and the held sale's id is cleared.
  till.sale.salesGoodsList = [];
  await vi.advanceTimersByTimeAsync(100);
  expect(leftDocuments).toMatchObject([{ no: salesNo, money: 123400, told: '请继续收款或取消' }]);
  // That sale has used up the held one.
  expect([till.sale.tmpSalesId, messageBoxes]).toEqual(['', []]);
});

test('a payment without its numbers is told, not recorded as failed, and asked about before the next charge', async () => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  const connection = bridge();
  // The charge goes through as usual, but its number is blanked in the answer. A null answer
  // becomes an empty string, so that replace can be called on it.
  const callSync: Bridge['callSync'] = (className, method, args) =>
    (connection.callSync(className, method, args) ?? '').replace(/"trxid":"\d+"/, '"trxid":""');
  useBridge({ ...connection, callSync });
  const shown: string[] = [];
  await confirm(pays, (text) => shown.push(text));
  expect(shown).toEqual(['交易失败,交易单号错误,请重新支付！']);
  useBridge(connection);
  // With the connection restored, the payment already made is found and booked, which is why there
  // is still one trade.
  await confirm(pays);
  expect([isPaid(), trades().length, till.journal()]).toEqual([true, 1, []]);
  expect(till.calls).not.toContain('updateSalesPayFailOperate');
});

test('a sale that isn’t paid here is left to the records by its number: nothing of it stays on the screen', async () => {
  const setItem = vi.fn();
  vi.stubGlobal('localStorage', { setItem });
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  await confirm(refuses);
  const { salesNo } = till.sale.stage!.document.saved!;
  // Puts a lent right on record, to see that it is sent to the store before the sale is left.
  thirdPartyAuthorizationMap.set('sales', [{ grantType: 'billdiscGoodsType' } as GrantPermissionRecord]);
  currentPayDialog()!.events.wayOut!.leave();
  expect(till.calls).toContain('addSalesGrantPermissionsRecord');
  expect([currentPayDialog(), till.sale.salesGoodsList, till.sale.stage]).toEqual([null, [], null]);
  expect(setItem).toHaveBeenCalledWith('orderSalesId', salesNo);
  vi.unstubAllGlobals();
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  await confirm(pays);
  // The sale that was left and the one paid now are two documents.
  expect(till.stored()).toHaveLength(2);
});

/** Whatever breaks once, the cashier only confirms, or closes the dialog and settles again. */
test.each(
  [
    'settlementSales',
    'scanpay',
    'queryManyScanpay',
    'updateSalesPayParam',
    'checkGoodsSalesPaySuccess',
  ].flatMap((method) => faultKinds.map((fault) => [method, fault] as const)),
)('%s fails (%s): one sale, one charge, all booked', async (method, fault) => {
  till.putInCart();
  till.openDialog();
  choose('wxpay');
  till.faults[method] = fault;
  // The limit of eight rounds turns a till that never recovers into a failed expectation instead
  // of an endless loop.
  for (let tries = 0; tries < 8 && !isPaid(); tries++) {
    // While the store may be at work, nobody else pays.
    if (tries > 0) await vi.advanceTimersByTimeAsync(15_000);
    // The first round uses the late payer, so that queryManyScanpay is called at all and its fault
    // can strike.
    if (currentPayDialog()?.state.isEnterAccount) await confirm(tries === 0 ? paysLate : pays);
    else {
      // A dialog that takes no confirmation must at least let the cashier out. No open dialog
      // counts as free to go on.
      expect(currentPayDialog()?.state.isUseEsc ?? true).toBe(true);
      closePayDialog();
      await vi.advanceTimersByTimeAsync(3000);
      till.settle();
      await vi.advanceTimersByTimeAsync(3000);
      if (currentPayDialog()?.state.paytype === 'cash') choose('wxpay');
    }
  }
  expect(isPaid()).toBe(true);
  expect(till.stored()).toHaveLength(1);
  expect(trades().filter(([, state]) => state === 'paid')).toHaveLength(1);
  expect(till.journal()).toEqual([]);
  // Money that was taken is never asked for again.
  expect(till.calls.lastIndexOf('scanpay')).toBeLessThan(till.calls.indexOf('updateSalesPayParam'));
});

/** Two steps for each call and each write of the journal: before it is done, and before its answer is heard. */
test.each(Array.from({ length: 20 }, (_, steps) => steps))(
  'the till dies %i steps after the confirmation: no charge without a trace, none twice',
  async (steps) => {
    till.putInCart();
    till.openDialog();
    choose('wxpay');
    // From here the till has this many steps left: 0 dies at once, 19 gets furthest.
    till.life.steps = steps;
    await confirm(pays);

    const sales = till.read((db) => db.prepare('select salesNo, completed from sale').all()) as {
      salesNo: string;
      completed: number;
    }[];
    const charged = trades().length;
    expect(sales.length).toBeLessThanOrEqual(1);
    // A charge needs a stored sale behind it, so there can't be more trades than sales.
    expect(charged).toBeLessThanOrEqual(sales.length);
    // A completed sale is paid. Money that was taken, and isn't booked, stands in the journal.
    const completed = sales.filter((sale) => sale.completed).length;
    expect(completed).toBeLessThanOrEqual(charged);
    // Where no sale was stored the expected number is undefined, so an entry that names a sale
    // fails here.
    for (const entry of till.journal()) expect(entry).toMatchObject({ salesNo: sales[0]?.salesNo });
    // One charge and no completed sale require at least one entry. Once the sale is completed the
    // bound is 0, and a leftover entry is allowed.
    expect(till.journal().length).toBeGreaterThanOrEqual(charged - completed);
  },
);
