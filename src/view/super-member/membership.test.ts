/*
 * Runs purchases, renewals and refunds of memberships against a test till and checks the calls
 * that go out, the slips and the rows in the store. Each test gets a new till whose bridge is
 * wrapped: calls are noted in heard, and otherAnswers can change what comes back. till.faults and
 * till.silent disturb single methods. A test opens the dialog with pressF8 and pays with payBy; a
 * second press plays the cashier who tries again, and meets whatever the first one left in
 * sentDocuments. Refunds go straight through sendOnce, without a dialog.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { COUPONS, MEMBERS, MEMBERSHIPS } from '@/backend/contract/classes';
import type { SuperMemberSaleRecord, SuperMemberSaleType } from '@/backend/contract/ms-super-member-util';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { told } from '@/backend/store/testing/own-store';
import { app } from '@/core/application';
import { answerTo, ask } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { checkAddSalesGrantPermissionsRecord, thirdPartyAuthorizationMap } from '@/global/grant-records';
import { tracesOf } from '@/services/payments/payment-traces';
import { setMsMember } from '@/services/people/current-member';
import { clearUp, sendOnce, unansweredOf } from '@/services/sent-once';
import {
  type Fault,
  openCheckout,
  payBy,
  setParameters,
  waitForStore,
} from '@/view/collect/checkout/checkout-fixture';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { sentDocuments } from '@/view/pay/sent-document';
import { finishPurchase } from './finish-purchase';
import { payPurchase } from './membership-pay-screen';
import { openPurchase, readPurchase } from './open-purchase';
import { gradesOnSale, leaveToRecords, type Purchase, unfinishedPurchases } from './purchase';
import { finishRefund, leaveRefund, openRefund, refundOnce } from './refund-membership';

const slips: Record<string, unknown>[] = [];
// vi.mock is hoisted above the imports. That is fine here because slips is touched only when
// something is printed, long after it has been set up.
vi.mock('@/printing/print-entry', () => ({
  printerPos: (slip: Record<string, unknown>) => slips.push(slip),
}));

let till: ReturnType<typeof openCheckout>;
/** What store and provider were told, each call with its arguments. */
let heard: [method: string, ...args: unknown[]][];
/** What another store puts into its answer, or leaves out. */
let otherAnswers: Record<string, (data: never) => unknown>;

beforeEach(() => {
  // The fake clock jumps to the next timer by itself, so waiting code goes on without real delays
  // and without a test moving the time.
  vi.useFakeTimers().setTimerTickMode('nextTimerAsync');
  slips.length = 0;
  // This state belongs to the module and outlives a test. A locked purchase left here would be
  // taken up by the next press for the same member.
  sentDocuments.clear();
  till = openCheckout();
  setParameters({ enableNotification: 'true', posRepeatTimes: '1' });
  heard = [];
  otherAnswers = {};
  // The functions are taken out before useBridge replaces them. Looked up inside the wrapper, they
  // would be the wrapper itself and call themselves without end.
  const { callSync, callAsync } = bridge();
  useBridge({
    callSync(className, method, args) {
      // Noted before the call is passed on, so calls that fail are in heard too.
      heard.push([method, ...args]);
      const answer = callSync(className, method, args);
      const other = otherAnswers[method];
      // An empty answer is passed on as it is, since there is nothing to parse. Otherwise only
      // data is exchanged and the rest of the reply stays.
      if (!other || !answer) return answer;
      const reply = JSON.parse(answer);
      return JSON.stringify({ ...reply, data: other(reply.data as never) });
    },
    // Asynchronous calls are noted only; otherAnswers has no effect on them.
    callAsync(className, method, args, answered) {
      heard.push([method, ...args]);
      callAsync(className, method, args, answered);
    },
  });
});
afterEach(() => {
  till.close();
  vi.useRealTimers();
});

const guide = { id: 'op-2001', no: '2001', name: '孙丽', officeId: 's1', loginName: '2001' };
const memberOf = (id: string) => ask([MEMBERS, 'queryMsMemberByMemberId', id])!;

/** A coupon takes twenty yuan off the price. */
function purchase(kind: SuperMemberSaleType): Purchase {
  // The first grade costs 2980000, that is 298.00. Less the 200000 of the coupon, 2780000 is to be
  // paid, which is the 278.00 in the tests below.
  const [grade] = told(gradesOnSale()).grades;
  const coupon = '20260101000000000011';
  const call = [COUPONS, 'useTicketsBySuper', grade!.gradePrice, coupon, 'm80000002', grade!.id] as const;
  return { kind, grade: grade!, coupon: told(answerTo(call)).goodsTicket, guide };
}

/** F8, whatever is chosen by then. */
function pressF8(chosen = purchase('sale')) {
  // Every press is for the same member and so shares one holder. The chosen purchase is handed
  // over as a function, which payPurchase leaves uncalled while an earlier purchase is still open.
  payPurchase(
    memberOf('m80000002'),
    () => chosen,
    (holder) => ({
      paid: () => finishPurchase(holder.sent!),
    }),
  );
  return currentPayDialog()!;
}

/**
 * The arguments of the latest call without the method name, or an empty list if it was never
 * heard.
 */
const last = (method: string) => heard.findLast(([name]) => name === method)?.slice(1) ?? [];
const json = (text: unknown) => JSON.parse(String(text));

test.each([
  ['sale', 'false', '超级会员销售订单', '超级会员购买凭证', 'm80000002'],
  ['manualRenew', '', '超级会员续费订单', '超级会员续费凭证', undefined],
] as const)('%s: what store, provider and paper get', async (kind, toCard, purpose, title, memberId) => {
  // Sale and renewal take the same road. The table holds what differs: the field for change to the
  // card, the purpose, the title of the slip and whether it names the member's id.
  const pay = pressF8(purchase(kind));
  pay.state.remarks = '母亲节';
  await payBy(pay, 'wxpay', '130000000000000000');

  const [requestId, grade, info, ...ways] = last('settlementSupperMember');
  expect([requestId, grade, ...ways]).toEqual([pay.state.requestId, 'grade-1', 'wxpay', false, toCard]);
  // toEqual fails on any further field that has a value, so this also proves that
  // receivePaymentDefList isn't sent.
  expect(json(info)).toEqual({
    superMemberSalesType: kind,
    memberId: 'm80000002',
    memberNo: '80000002',
    msMobile: '13900000002',
    guideId: 'op-2001',
    realPay: 2780000,
    oriPay: 2980000,
    receivedMoney: 2780000,
    returnChange: 0,
    gainsLoss: 0,
    salesMemberPoint: 0,
    usedPointAmount: '',
    duePay: 0,
    discount: 0,
    returnMemberCard: false,
    returnMemberMoney: 0,
    remarks: '母亲节',
    offOnlinePayOtherInfoList: [],
    goodsTicket: expect.objectContaining({ no: '20260101000000000011', money: 200000 }),
  });
  // The provider counts in fen, the store in ten-thousandths of a yuan: 2780000 / 100 = 27800.
  expect(json(last('scanpay')[0])).toMatchObject({ remarks: purpose, trxamt: 27800 });
  // The sale number in the booking is compared with the one on the slip further down, so paper and
  // booking must name the same sale.
  const [, salesNo, , , payWay, type, what, parameters] = last('updateSalesPayParam');
  expect([payWay, type, what, json(parameters)]).toEqual([
    'wxpay',
    'supermember',
    '订单支付',
    { settlementAmount: 27800 },
  ]);

  const validtime = expect.stringMatching(/^\d{4}-\d\d-\d\d~\d{4}-\d\d-\d\d$/);
  const printed = { gradePrice: '298.00', realpay: '278.00', disvalue: '-20.00', printRemarks: '母亲节' };
  expect(slips).toEqual([expect.objectContaining({ title, salesNo, validtime, ...printed })]);
  expect(slips[0]).toMatchObject({ memberNo: '1390***0002(80000002)', user: '2001', activeMode: '立即生效' });
  // For a renewal the key must be missing altogether, which reads as undefined here.
  expect(slips[0]!.memberId).toBe(memberId);
  const [mobile, code, notice] = last('posNotice');
  expect([mobile, code]).toEqual(['13900000002', 'msSuperMemberBuy']);
  expect(json(notice)).toMatchObject({ validtime, limitAmount: '10000.00', superMemberCardName: '悦享年卡' });
});

/**
 * The code that is scanned decides how the provider of the test till behaves: it pays, refuses, or
 * leaves the end open.
 */
const pays = '130000000000000000';
const refuses = '130000000000000091';
const hangs = '130000000000000096';

/**
 * The full course of a phone purchase: saved, charged, booked. Where a case below expects less,
 * something was done before and must not be done twice.
 */
const bought = ['settlementSupperMember', 'scanpay', 'updateSalesPayParam'];

/** What moves money or books it. */
const steps = () => heard.flatMap(([method]) => ([...bought, 'query'].includes(method) ? method : []));
/**
 * Counted in the database itself, past the services. A purchase that is saved but not yet paid has
 * no row here, so the count tells whether the member really got something.
 */
const memberships = () =>
  till.read((db) => db.prepare(`select count(*) from membership where memberId = 'm80000002'`).pluck().get());

// Each case gives what disturbs the first press, the steps expected of the second, and whether the
// second goes on with the same purchase. Where the end of the charge is unknown, a query takes the
// place of a second scanpay, so that the customer isn't charged twice.
test.each<[string, { method?: string; fault?: Fault; code?: string }, string[], boolean]>([
  [
    'the store refuses it: a new purchase',
    { method: 'settlementSupperMember', fault: 'refused' },
    bought,
    false,
  ],
  [
    'the store isn’t reached: the same is sent again',
    { method: 'settlementSupperMember', fault: 'unreachable' },
    bought,
    true,
  ],
  [
    'the store’s answer is lost, and its records can’t be read: the same is sent again',
    { method: 'settlementSupperMember', fault: 'answerLost' },
    bought,
    true,
  ],
  ['the phone refuses: a new purchase', { code: refuses }, bought, false],
  [
    'nobody knows whether the phone has paid: he is asked',
    { code: hangs },
    ['query', 'updateSalesPayParam'],
    true,
  ],
  [
    'it is paid and not booked: it is booked',
    { method: 'updateSalesPayParam', fault: 'unreachable' },
    ['updateSalesPayParam'],
    true,
  ],
])('the next F8 after %s', async (_, { method, fault, code = pays }, next, isSame) => {
  const first = pressF8();
  if (method && fault) till.faults[method] = fault;
  // While the records are silent, the till can't find out by itself what became of a lost answer.
  // They speak again before the second press.
  till.silent.add('querySuperMemberByOfficeId');
  await payBy(first, 'wxpay', code);
  till.silent.clear();
  expect(memberships()).toBe(0);
  closePayDialog();

  heard.length = 0;
  // Even after a restart, and with another grade chosen.
  const again = pressF8({ ...purchase('manualRenew'), coupon: null });
  // The second press chooses a renewal without a coupon. If the request id is the old one, that
  // choice was ignored in favour of what was begun.
  expect(again.state.requestId === first.state.requestId).toBe(isSame);
  await payBy(again, 'wxpay', pays);
  expect(steps()).toEqual(next);
  // Whatever went wrong before, there is one membership and one slip in the end.
  expect([memberships(), slips.length]).toEqual([1, 1]);
  // The price shows which purchase was paid: 278.00 is the first one with its coupon, 298.00 the
  // new one without.
  expect(slips[0]).toMatchObject({ realpay: isSame ? '278.00' : '298.00' });
});

test.each<[string, number]>([
  ['for what was paid: it is done', 2780000],
  ['for another amount: the cashier reads the list', 2980000],
])(
  'after a lost answer the store has a purchase %s, and its slip has its number and days',
  async (_, price) => {
    const pay = pressF8();
    // The function runs when the store is asked. Only then is holder.sent filled, and its date
    // puts the row within the time that is searched. The row that comes back is just a pattern:
    // member, number, price and days are replaced.
    otherAnswers.querySuperMemberByOfficeId = ([row]: SuperMemberSaleRecord[]) => [
      {
        ...row,
        memberId: 'm80000002',
        paySalesNo: 'CY1',
        payDate: pay.holder.sent!.payment.date,
        price,
        effectiveDate: '2027-01-02 00:00:00',
        invalidateDate: '2028-01-02 00:00:00',
      },
    ];
    till.faults.settlementSupperMember = 'answerLost';
    await payBy(pay, 'cash');
    // With 2780000 on file the amount fits, and the slip is out after the first press. With
    // 2980000 it is off by 200000, so nothing is printed until the cashier has read the list.
    if (slips.length === 0) {
      // Sent again, it is refused: he has it already.
      waitForStore();
      till.faults.settlementSupperMember = 'refused';
      const again = payBy(pay, 'cash');
      await vi.waitFor(() => expect(messageBoxes).toHaveLength(1));
      expect(messageBoxes[0]!.options.facts).toEqual([[expect.stringContaining('悦享年卡'), '298.00']]);
      answerBox(messageBoxes[0]!.id, 'other');
      await again;
    }
    // The slip shows the 278.00 that was sent, also where the store has filed 298.00. Number and
    // days come from the store's row, which is usable because it is the only one alike.
    const filed = { realpay: '278.00', salesNo: 'CY1', validtime: '2027-01-02~2028-01-02' };
    expect(slips).toEqual([expect.objectContaining(filed)]);
  },
);

test('the pay line that an answer leaves out is read from the records, and booked', async () => {
  // JSON.stringify drops a field that is undefined, so the till gets an answer without paySeqWay.
  otherAnswers.settlementSupperMember = (saved: object) => ({ ...saved, paySeqWay: undefined });
  await payBy(pressF8(), 'wxpay', pays);
  const { payId } = json(last('scanpay')[0]);
  expect(payId).not.toBe('');
  // The id under which the phone was charged must be the one that is booked; otherwise the money
  // would stand against another pay line.
  expect(json(last('updateSalesPayParam')[0])).toEqual({ [payId]: 'wxpay' });
});

test('a purchase whose answer was lost waits for the phone’s code, and stays the same', async () => {
  till.faults.settlementSupperMember = 'answerLost';
  await payBy(pressF8(), 'wxpay', pays);
  closePayDialog();
  const again = pressF8();
  // Pressed without a code first: the purchase has to wait and keep its request id until the code
  // is there.
  await payBy(again, 'wxpay');
  await payBy(again, 'wxpay', pays);
  const sent = heard.flatMap(([method, requestId]) => (method === 'settlementSupperMember' ? requestId : []));
  // The save may go out more than once. What counts is that each time it bears the same request id
  // and that one membership comes of it.
  expect([new Set(sent).size, memberships()]).toEqual([1, 1]);
});

test('a purchase that its records show as paid is over, though the till never heard so', async () => {
  const pay = pressF8();
  // The store has done the booking, but its answer doesn't arrive: for the till the purchase is
  // still open.
  till.faults.updateSalesPayParam = 'answerLost';
  await payBy(pay, 'wxpay', pays);
  closePayDialog();
  const { salesNo } = pay.holder.sent!.saved!;
  const call = [MEMBERSHIPS, 'querySuperMemberByOfficeId'] as const;
  const [row] = ask([...call, '', '2000-01-01', '2999-01-01'])!;
  const left = (payStatus: string) => {
    readPurchase({ ...row!, paySalesNo: salesNo, payStatus });
    return [tracesOf(salesNo).length, unfinishedPurchases().length, pay.holder.sent !== null];
  };
  // The order matters, since both calls work on the same state. Unpaid leaves traces and document
  // as they are; paid removes them, and after that there would be nothing left to check for
  // unpaid.
  expect([left('0'), left('1')]).toEqual([
    [2, 1, true],
    [0, 0, false],
  ]);
});

test('a phone payment without an end is left to the records, and its member buys anew', async () => {
  const first = pressF8();
  await payBy(first, 'wxpay', hangs);
  // From here on the purchase is known by its sale number. It no longer counts as unfinished, but
  // its trace stays, so that the records can take it up.
  const no = leaveToRecords(first.holder)!;
  closePayDialog();
  expect([unfinishedPurchases().length, tracesOf(no).some(({ salesNo }) => salesNo === no)]).toEqual([
    0,
    true,
  ]);

  // Also after a restart the records go on with what the phone was asked for.
  sentDocuments.clear();
  const [row] = ask([MEMBERSHIPS, 'querySuperMemberByOfficeId', '', '2000-01-01', '2999-01-01'])!;
  // sentDocuments is empty by now, so the document has to be rebuilt. It must still be marked
  // uncertain, as the phone may have paid meanwhile.
  const { holder } = openPurchase({ ...row!, paySalesNo: no }, { ended() {}, givenUp() {} });
  expect(holder.sent).toMatchObject({ saved: { salesNo: no }, online: { uncertain: true } });

  heard.length = 0;
  const next = pressF8({ ...purchase('sale'), coupon: null });
  expect(next.state.requestId).not.toBe(first.state.requestId);
  await payBy(next, 'cash');
  // Cash needs neither a charge nor a booking: saving alone brings the membership.
  expect([steps(), memberships()]).toEqual([['settlementSupperMember'], 1]);
  // The new purchase has a document of its own; the one that was left to the records is untouched
  // by it.
  expect(holder.sent).not.toBeNull();
});

test('after the phone’s clear no the same dialog charges the same purchase, by the same way', async () => {
  const pay = pressF8();
  await payBy(pay, 'wxpay', refuses);
  const { reqsn } = json(last('scanpay')[0]);
  const again = payBy(pay, 'unionpay', pays);
  // A repeated charge first asks the cashier, so the payment stands still until the box is
  // answered.
  await vi.waitFor(() => expect(messageBoxes).toHaveLength(1));
  answerBox(messageBoxes[0]!.id, 'confirm');
  await again;
  // The same number at the provider means that the same order is charged again. That the store was
  // told only once is seen in the steps below, and before the repeat it was asked whether the
  // member may still be charged.
  expect(json(last('scanpay')[0]).reqsn).toBe(reqsn);
  expect(steps()).toEqual(['settlementSupperMember', 'scanpay', 'scanpay', 'updateSalesPayParam']);
  expect(last('ValidMsSuperMemberInstance')).toEqual(['m80000002']);
});

// Each case gives the faults, the end of the first press, and the ends of the presses after it.
// "missing" comes before "done" because a press that learns that the store has no record stops
// there; only the next one sends anew.
test.each<[string, Record<string, Fault>, string, string[]]>([
  ['an answer', {}, 'done', []],
  ['a refusal', { refundSuperMember: 'refused' }, 'refused', ['done']],
  ['a lost answer', { refundSuperMember: 'answerLost' }, 'unknown', ['earlier']],
  ['a call that never arrived', { refundSuperMember: 'unreachable' }, 'unknown', ['missing', 'done']],
  [
    'silence',
    { refundSuperMember: 'answerLost', querySuperMemberInfo: 'unreachable' },
    'unknown',
    ['earlier'],
  ],
])('a membership is given back once: after %s', async (_, faults, end, next) => {
  const call = [MEMBERSHIPS, 'querySuperMemberInfo'] as const;
  const { msMember: member, msMemberSuperInfo } = ask([...call, '13900000006', ''])!;
  const opened = (await openRefund({ ...msMemberSuperInfo[0]!, member }))!;
  // The first press gives back 1000000, the later ones 900000, so the amount in the store tells
  // which of them was carried out.
  const refund = { ...opened, guide, money: 1000000 };
  Object.assign(till.faults, faults);
  expect((await sendOnce(refundOnce, refund)).end).toBe(end);
  // Only an unknown end stays on the list. A refusal is a clear answer and leaves nothing to look
  // after.
  expect(unansweredOf(refundOnce)).toHaveLength(end === 'unknown' ? 1 : 0);
  waitForStore();
  for (const told of next) {
    const press = sendOnce(refundOnce, { ...refund, money: 900000 });
    if (told === 'earlier') {
      // It may have been given back at another till: only the cashier can say.
      await vi.waitFor(() => expect(messageBoxes).toMatchObject([{ options: { other: '已经登记' } }]));
      answerBox(messageBoxes[0]!.id, 'other');
    }
    expect(await press).toMatchObject({ end: told });
  }
  const isFirst = !next.includes('done');
  const back = till.read((db) =>
    db
      .prepare(`select payMoney from payLine join sale using (salesNo) where kind = 'supermemberRefund'`)
      .pluck()
      .all(),
  );
  // One single row proves that nothing was given back twice. If a later press ended with "done",
  // its amount is there, otherwise that of the first.
  expect(back).toEqual([isFirst ? -1000000 : -900000]);
  // The refund that was sent before has its own slip, for which the store names no number.
  expect(slips.map(({ realpay, salesNo }) => [realpay, salesNo])).toEqual(
    next.includes('earlier') ? [['-100.00', '--']] : [],
  );
});

test('a right that was lent for a refund is filed with it, also where the refund is confirmed after its dialog', async () => {
  const call = [MEMBERSHIPS, 'querySuperMemberInfo'] as const;
  const { msMember: member, msMemberSuperInfo } = ask([...call, '13900000006', ''])!;
  const membership = { ...msMemberSuperInfo[0]!, member };
  const grant = { grantType: 'refundSuperMember' } as GrantPermissionRecord;
  const filed = () =>
    heard.flatMap(([method, group]) => (method === 'addSalesGrantPermissionsRecord' ? json(group) : []));

  // Given up before it was sent: nobody's right is left for the next one.
  checkAddSalesGrantPermissionsRecord(grant);
  // Leaving without having sent anything empties the map. If the grant stayed, it would be filed
  // with whatever refund comes next.
  leaveRefund(membership);
  expect(thirdPartyAuthorizationMap.size).toBe(0);

  checkAddSalesGrantPermissionsRecord(grant);
  const refund = { ...(await openRefund(membership))!, guide };
  till.faults.refundSuperMember = 'answerLost';
  await sendOnce(refundOnce, refund);
  // This time the refund has gone out and only its answer is lost. Leaving the dialog must not
  // lose the grant that belongs to it.
  leaveRefund(membership);
  waitForStore();
  // Not awaited yet, because it waits for the cashier's answer to the box. Until he has said that
  // the refund is there, nothing may be filed.
  const checked = clearUp(refundOnce, unansweredOf(refundOnce)[0]!);
  await vi.waitFor(() => expect(messageBoxes).toHaveLength(1));
  expect(filed()).toEqual([]);
  answerBox(messageBoxes[0]!.id, 'other');
  await checked;
  const { buyId } = membership;
  expect(filed()).toEqual([{ businessType: 'refundSuperMember', businessNo: buyId, recordList: [grant] }]);
});

test('who gives his membership back is no longer served with it, though his account can’t be read', () => {
  const call = [MEMBERSHIPS, 'querySuperMemberInfo'] as const;
  const { msMember: member, msMemberSuperInfo } = ask([...call, '13900000006', ''])!;
  setMsMember(memberOf(member.id), { proved: true });
  // Makes sure that the member is served with a membership at first; without this the empty values
  // at the end would prove nothing.
  expect(app.superMemberId).not.toBe('');
  // Reading the account anew fails from here on, so the membership has to be taken off by the
  // answer to the refund alone.
  till.faults.queryMemberTicketCount = 'refused';
  const membership = { ...msMemberSuperInfo[0]!, member };
  const refund = {
    membership,
    refundable: 0,
    paid: 0,
    coupon: null,
    money: 0,
    guide,
    remarks: '',
    copies: 1,
  };
  const nothing = { superMemberId: null, superInstanceId: null, superMemberStatus: null };
  finishRefund(refund, { salesNo: 'R1', memberId: member.id, ...nothing } as never);
  // All three places must be cleared, since the till keeps the membership in its own fields as
  // well as on the member.
  expect([app.superMemberId, app.superInstanceId, app.msMember?.superMemberId ?? null]).toEqual([
    '',
    '',
    null,
  ]);
});
