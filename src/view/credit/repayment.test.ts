/*
 * Exercises a credit repayment from the money typed to the figures posted, and then one that was
 * left unfinished. Each row of a table pays on the same form and ends either in a refusal text or
 * in three yuan figures, which are compared with the posted amounts and the slip's texts. The last
 * test opens a repayment from its stored row and checks the summed pay ways and what the provider
 * is asked. A fresh checkout around each test records those questions in `asked`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import { yuan } from '@/services/money';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { askAboutFirst } from '@/view/pay/later/unfinished-payment';
import { newPayment } from '@/view/pay/new-payment';
import { receivedRefusal } from '@/view/pay/received-money';
import { sentDocuments } from '@/view/pay/sent-document';
import { openRepayment } from './open-repayment';
import { type Repayment, repaymentChange, repaymentPayable, repaymentPayScreen } from './repayment';

// Replaces the printer entry that the slip module imports, so no test prints.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

/** What the provider was asked. */
let asked: unknown[] = [];
let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  asked = [];
  // `push` returns the new length, which is at least 1, so `&& null` makes the provider's answer
  // null each time.
  shop = openCheckout({ query: (question) => asked.push(JSON.parse(question)) && null });
  // The sent documents are shared by the whole module, so one test's leftovers would otherwise
  // reach the next.
  sentDocuments.clear();
  setParameters({ creditRepaymentPayType: 'cash,unionpay,wxpay' });
});
afterEach(() => shop.close());

/** Of 200 yuan on the book the order owes 100.004, which nobody can pay to the unit. */
const form: Repayment = {
  book: { id: 'b1', name: '信用卡', creditLimit: 500 * yuan, usedCredit: 200 * yuan, member: null },
  order: { id: 'o1', salesId: 's1', orderType: 'sales', remainderMoney: 1000040 },
  guide: null,
  change: null,
};

/**
 * A string names one way; a record splits the payment, with yuan for each way.
 */
type Paid = string | Record<string, number>;

/** In yuan: what is handed over, what of it is repaid, the change, and what the book owes then. */
test.each<[string, Paid, number | null, [number, number, number] | string]>([
  ['all in cash, as it stands', 'cash', null, [100, 0, 100]],
  ['a part in cash', 'cash', 30.5, [30.5, 0, 169.5]],
  ['a part by bank card', 'unionpay', 40, [40, 0, 160]],
  ['more cash than is owed', 'cash', 130, [100, 30, 100]],
  ['far too much cash', 'cash', 200, '找零金额不能大于等于100'],
  ['more than is owed by bank card', 'unionpay', 101, '仅允许现金支付找零'],
  ['nothing', 'cash', 0, '请输入还款金额'],
  ['several ways with change', { cash: 50, unionpay: 60 }, null, [100, 10, 100]],
  ['several ways for a part', { cash: 5, unionpay: 20 }, null, [25, 0, 175]],
  ['change that the cash doesn’t hold', { cash: 5, unionpay: 110 }, null, '找零金额不能大于现金支付金额'],
])('%s', (_, paid, received, wanted) => {
  // The row with 130 in cash owes 100, so 30 is change and the book still owes 200 - 100 = 100.
  const pay = newPayment(repaymentPayScreen(form), repaymentPayable(form), { paid() {} })!;
  if (typeof paid === 'string') pay.state.paytype = paid;
  else {
    pay.state.combinationPay = true;
    pay.state.payMoney = Object.fromEntries(Object.entries(paid).map(([key, money]) => [key, money * yuan]));
  }
  // Null leaves the amount as `newPayment` has set it.
  if (received !== null) pay.state.receivedMoney = received * yuan;
  if (typeof wanted === 'string') {
    expect(receivedRefusal(pay)).toBe(wanted);
    return;
  }
  const [repaid, change, owed] = wanted;
  expect(receivedRefusal(pay)).toBeNull();
  const { posted, voucher } = repaymentChange(form, pay);
  // The balance is the credit still free: with 100 repaid it rises from 500 - 200 = 300 to 400.
  expect(posted).toMatchObject({
    rechargeAmount: repaid * yuan,
    changeMoney: change * yuan,
    realPayMoney: (repaid + change) * yuan,
    afterBalance: (500 - owed) * yuan,
  });
  expect([voucher.repaymentMoney, voucher.remainingMoney]).toEqual([repaid.toFixed(2), owed.toFixed(2)]);
});

test('what was left open is asked about by its own row, and several lines of one way are added up', async () => {
  const line = (id: string, payWay: string, money: number) =>
    ({ id, payWay, payMoney: money * yuan, info2: '', createDate: '' }) as UnfinishedPayLine;
  // Two cash lines with another way between them: 30 + 20 must come out as 50.
  const lines = [line('1', 'cash', 30), line('2', 'wxpay', 50), line('3', 'cash', 20)];
  const fail = {
    repaymentId: 'r1',
    payId: 'p1',
    payWay: 'cash,wxpay',
    onlinePayId: 'e1',
    oriTrxid: 'T1',
    createDate: '2026-03-01 09:05:03',
    balance: 100 * yuan,
    creditOrderId: 'o1',
    creditOrderBillId: 's1',
  };
  const row = { id: 'r1', date: '', money: fail.balance, ways: [], salesId: 's1', fail, own: null, lines };
  const open = openRepayment(form.book, row, fail, { ended() {}, givenUp() {} });
  const ways = JSON.stringify({ cash: '500000', wxpay: '500000' });
  expect(open.header).toMatchObject({ posted: { payType: ways, rechargeAmount: 100 * yuan } });
  expect(open.booking({ trxid: 'T1', reqsn: 'p1' }).ways).toBe(ways);
  await askAboutFirst(open);
  // Cash isn't asked about, only the online way. The amount is in fen here: 50 yuan are 5000,
  // against 500000 in `Money`.
  expect(asked).toEqual([
    {
      payWay: 'wxpay',
      reqsn: 'p1',
      payId: 'p1',
      trxamt: 5000,
      oldtrxid: 'T1',
      salesDate: '2026-03-01 09:05:03',
    },
  ]);
});
