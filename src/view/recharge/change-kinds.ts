/** What differs between the changes of an account, and the road that all of them take. */

import { toJson } from '@/backend/contract';
import type {
  MsCardRecharge,
  MsMemberOnlineRecharge,
  MsMemberRecharge,
  OpenedAccountChange,
  PostedRecharge,
  SalesPay,
} from '@/backend/contract/account-changes';
import { CARDS, GOODS, MEMBERS } from '@/backend/contract/classes';
import { type Answer, answerLater, answerTo, type Named, refusalIn } from '@/core/calls/backend';
import type { SlipType } from '@/printing/content/slip-kinds';
import { convertToDBData, type Money, moneyText } from '@/services/money';
import type { DocumentKind } from '@/services/payments/document-kinds';
import type { Seen, SentEnd, Trail } from '@/services/sent-once';
import { charge, owedWay, phonePart } from '@/view/pay/online/charge';
import { type Booking, book } from '@/view/pay/online/online-booking';
import { paymentKind } from '@/view/pay/online/online-payment';
import { inBox, inLine, type PayStep, type ReadyPayment, type Refusal } from '@/view/pay/pay-screen';
import { lookedFor, type Posted, post } from '@/view/pay/save-document';
import { keepAttempt, type SentDocument } from '@/view/pay/sent-document';
import { giveBack, keptRefund } from '@/view/refund/online-refund';
import { type BookChange, changeOf, type OpenedChange, openedChange } from './book-change';
import { bookChanged, cardToppedUp, orderRepaid } from './change-records';

interface ChangeKind {
  /** Over the boxes that tell of it. */
  title: string;
  /** The store gives it the number under which its money moves. */
  open(change: BookChange): Answer<OpenedAccountChange | string>;
  /** Cash needs a number too. */
  numbersCash?: true;
  move: PayStep;
  /** `isLater`: only a later press has found the money. */
  booking(opened: OpenedChange, isLater: boolean): Pick<Booking, 'type' | 'purpose' | 'documentNo'>;
  post(requestId: string, posted: BookChange['posted'], named: Named): Answer<unknown>;
  /** Whether the answer has the data with which the till goes on. */
  isWhole?(told: unknown): boolean;
  /** Whether the store has it, by its own records; `no` is the number that it had given it before. */
  look(change: BookChange, trail: Trail, no?: string): Seen<unknown> | null;
  /** Clearly refused, and no money has moved. */
  givenUp?(opened: OpenedChange): void;
  slip: SlipType;
}

/** Payments that a customer's phone has clearly refused, by their number. The store goes on listing them. */
export const refusedPayments = new Set<string>();

/** Numbers of payments that stand on their accounts by now. Where the store goes on listing them, they are over. */
export const postedPayments = new Set<string>();

/** Takes the money that a phone was to pay. */
const chargeFor = (purpose: string, kind: DocumentKind): PayStep =>
  charge({
    purpose,
    kind,
    payId: (sent) => openedChange(sent)?.payLine ?? '',
    money: (sent) => openedChange(sent)?.phoneMoney,
    asksTwice: true,
    tradeNo: (sent) => changeOf(sent).trade?.tradeNo,
    // Where the provider names no state, his own words still say why.
    failed: (answer) => answer?.errmsg || paymentKind.failed(answer),
    notPaid(sent) {
      if (!sent.online.uncertain) refusedPayments.add(openedChange(sent)!.salesNo);
    },
  });

/** What the store is told of a payment before the customer's phone is charged. */
const salesPay = ({ payType, rechargeAmount }: MsMemberRecharge | MsCardRecharge): SalesPay => ({
  payWay: payType,
  payMoney: rechargeAmount,
  info1: 'recharge',
  info3: null,
});

const memberPay = (posted: MsMemberRecharge) => ({ ...salesPay(posted), info3: posted.memberId });

/** What both records of a member's book say alike. */
function openedBook({ posted, book }: BookChange) {
  const {
    memberId,
    giftAmount = 0,
    payType,
    guideId,
    remarks,
    acctBookId,
    id,
    giftTicketId,
    ...more
  } = posted as MsMemberRecharge;
  const { combinationPay, ticketInfoList } = more;
  const own = { acctBookId, acctDefId: id, acctBookName: book, giftTicketId, combinationPay, ticketInfoList };
  return { memberId, giftBalance: giftAmount, payWay: payType, guideId, remarks, ...own };
}

const recharge = { type: 'recharge', purpose: 'recharge', documentNo: '' };

/** A phone is to pay for money on a member's book, or for what he owes. */
function openTopUp(change: BookChange, order: Partial<MsMemberOnlineRecharge> = {}) {
  const posted = change.posted as MsMemberRecharge;
  const { rechargeAmount, rfCardNo = null, rfCardSeq = null, receivePaymentDefList = [] } = posted;
  const own = { payType: '0', balance: rechargeAmount, rfCardNo, rfCardSeq, receivePaymentDefList };
  const opened = toJson({ ...openedBook(change), ...own, ...order });
  return answerTo([GOODS, 'saveCombinationRechargeAndOnline', toJson(memberPay(posted)), opened]);
}

const postTopUp: ChangeKind['post'] = (requestId, posted, named) =>
  answerTo([MEMBERS, 'rechargeForMember', requestId, toJson(posted as MsMemberRecharge)], named);

const lookInBook: ChangeKind['look'] = ({ posted, book }, trail, no) =>
  bookChanged(posted as MsMemberRecharge, book, trail, no);

export const changeKinds = {
  topUp: {
    title: '充值提示',
    open: (change) => openTopUp(change),
    move: chargeFor('储值卡充值订单', 'recharge'),
    booking: () => recharge,
    post: postTopUp,
    look: lookInBook,
    slip: 'voucher',
  },
  repayment: {
    title: '还款提示',
    open(change) {
      const posted = change.posted as MsMemberRecharge;
      const { id, rechargeAmount, realPayMoney, changeMoney } = posted;
      const { acctBookDefId, acctRepaymentBillId, acctRepaymentOrderId } = posted;
      const order = { acctBookDefId, acctRepaymentBillId, acctRepaymentOrderId, giftTicketId: '' };
      return openTopUp(change, { id, rechargeAmount, realPayMoney, changeMoney, ...order });
    },
    move: chargeFor('信用账本赊账还款订单', 'creditRepayment'),
    booking: ({ onlinePayId: documentNo }, isLater) => ({
      type: isLater ? 'creditRechargeRetry' : 'creditRecharge',
      purpose: 'recharge',
      documentNo,
    }),
    post: postTopUp,
    look: ({ posted }, trail, no) => orderRepaid(posted as MsMemberRecharge, trail, no),
    slip: 'credit',
  },
  bookRefund: {
    title: '退款提示',
    open(change) {
      const posted = change.posted as MsMemberRecharge;
      const { rechargeAmount, rechargeAmountMod = rechargeAmount, refundType, refundLogId = '' } = posted;
      const { salesId = '', payLineId = '', tradeNo = '' } = change.trade ?? {};
      const own = {
        payType: Number(refundType),
        // When a whole book is paid out, the store is told what the customer gets of it.
        balance: Number(refundType) === 2 ? rechargeAmountMod : rechargeAmount,
        oriLogId: refundLogId,
        oriSalesNo: salesId,
        oriPayId: payLineId,
        oriTrxid: tradeNo,
      };
      const payment = toJson({ ...memberPay(posted), payMoney: rechargeAmountMod });
      const opened = toJson({ ...openedBook(change), ...own });
      return answerTo([GOODS, 'saveCombinationRefundAndOnline', payment, opened]);
    },
    move: { run: payBack },
    booking: () => ({ type: 'refund', purpose: '退款订单', documentNo: '' }),
    post: (requestId, posted, named) =>
      answerTo([MEMBERS, 'refundForMember', requestId, toJson(posted as MsMemberRecharge)], named),
    look: lookInBook,
    slip: 'rechargeReturn',
  },
  cardTopUp: {
    title: '充值提示',
    open: ({ posted }) => answerTo([GOODS, 'saveSalesPay', toJson(salesPay(posted))]),
    numbersCash: true,
    move: chargeFor('礼金卡充值订单', 'cardRecharge'),
    booking: () => recharge,
    post: (requestId, posted, named) =>
      answerTo([CARDS, 'rechargeMsCard', requestId, toJson(posted as MsCardRecharge)], named),
    isWhole: (told) => typeof (told as { balance?: Money } | null)?.balance === 'number',
    look: ({ posted }, trail, no) => cardToppedUp(posted as MsCardRecharge, trail, no),
    givenUp: ({ salesNo }) => {
      answerLater([CARDS, 'returnPayStatusForCard', salesNo]);
    },
    slip: 'voucherCard',
  },
} satisfies Record<string, ChangeKind>;

export type ChangeName = keyof typeof changeKinds;

async function payBack(sent: SentDocument): Promise<Refusal | null> {
  const way = owedWay(sent);
  const opened = openedChange(sent);
  const { trade } = changeOf(sent);
  if (!way || !opened || !trade) return null;
  const refusal = await giveBack(sent.online, {
    way,
    refundNo: opened.salesNo,
    payId: opened.payLine,
    money: opened.phoneMoney ?? phonePart(sent.payment)?.money ?? 0,
    trade,
    isWhole: () => true,
    keep: () => keepAttempt(sent),
    finishedAt: '请到充值异常处理中查询',
    onlyOnce: true,
  });
  return refusal?.text === '' ? inLine('系统未查询到退款成功信息,请稍后再试') : refusal;
}

/** Number, money, booking, posting. `found`: only a later press has found the money, and this is seen to first. */
export function changeRoad(name: ChangeName, found?: PayStep[]): PayStep[] {
  const kind = changeKinds[name];
  const isLater = found !== undefined;
  return [opens(kind), kind.move, ...(found ?? []), books(kind, isLater), posts(kind)].map(remarked);
}

/** No money has moved yet: where the answer is lost, an entry stays behind that nobody pays. */
const opens = ({ open, numbersCash }: ChangeKind): PayStep => ({
  run(sent) {
    const phone = phonePart(sent.payment);
    if (sent.saved || !(phone || numbersCash)) return null;
    const answer = open(changeOf(sent));
    const saved = answer.end === 'done' && openedBy(answer.data, phone?.way ?? '', sent.payment.date);
    if (!saved) return inBox(refusalIn(answer) ?? '没有查找到数据', 'error');
    Object.assign(sent, { saved, isStored: true });
    return null;
  },
});

/** Some answers are a bare number: it is the payment's and its pay line's. */
function openedBy(
  opened: OpenedAccountChange | string | null,
  way: string,
  salesDate: string,
): OpenedChange | null {
  const told = typeof opened === 'object' ? opened : null;
  const salesNo = String((told ? told.payId : opened) || '');
  const phoneMoney = Math.abs(Number(convertToDBData(told?.onlineSalesPayMoney ?? 0)));
  return salesNo
    ? {
        salesNo,
        salesDate,
        paySeqWay: told?.paySeqWay ?? { [salesNo]: way },
        payLine: String(told?.onlineSalesPayId || salesNo),
        onlinePayId: String(told?.onlinePayId ?? ''),
        phoneMoney: phoneMoney || undefined,
      }
    : null;
}

const books = ({ booking }: ChangeKind, isLater: boolean): PayStep => ({
  run: (sent) =>
    book(
      (_, { settlementAmount, actualAmount }) => ({
        paySeqWay: openedChange(sent)!.paySeqWay,
        ways: changeOf(sent).posted.payType,
        parameters: { settlementAmount: sent.paysBack ? actualAmount : settlementAmount },
        ...booking(openedChange(sent)!, isLater),
      }),
      sent.paysBack && keptRefund('退款'),
    ).run(sent),
});

/** As the cashier calls it: 会员卡 充值 50.00 陈静. */
export function changeName(sent: Pick<SentDocument, 'payment'>): string {
  const { kind, book, member, voucher } = changeOf(sent);
  const money = moneyText(Math.abs(Number(voucher.receivedPrice)));
  return [book, changeKinds[kind].title.replace('提示', ''), money, member?.name].filter(Boolean).join(' ');
}

/** A repayment that is cancelled names the money that goes back; a top-up stays open, and somebody has to know. */
export const paidAndOpen = (sent: SentDocument): string =>
  sent.online.confirmed && !sent.paysBack && changeOf(sent).kind !== 'repayment'
    ? '\n顾客已付款，还没有入账。不能完成时，请联系管理员退款。'
    : '';

const posted = (kind: ChangeKind): Posted<ReadyPayment, unknown> => ({
  nameOf: changeName,
  send(sent, named) {
    // After silence another till may have posted it, and the store knows only whose request it was.
    const seen = sent.posting?.isRepeated ? recordOf(changeOf(sent), openedChange(sent)?.salesNo) : null;
    return seen
      ? { end: 'done', data: seen.told, info: '' }
      : kind.post(sent.requestId, numbered(sent), named);
  },
  isWhole: kind.isWhole ?? ((told) => told !== null),
  lacksData: '没有查找到数据',
  look: (sent, trail) => kind.look(changeOf(sent), trail, openedChange(sent)?.salesNo),
  recordIn: (told) => (told as Partial<PostedRecharge>).paySeq,
  refused: (sent, reason) => inBox(reason + paidAndOpen(sent), 'error', kind.title),
});

export function posts(kind: ChangeKind): PayStep {
  const step = post(posted(kind));
  return {
    async run(sent) {
      const refusal = await step.run(sent);
      const no = openedChange(sent)?.salesNo;
      if (!refusal && no) postedPayments.add(no);
      if (refusal && !refusal.unknown) {
        release(kind, sent);
        // Until this is written down, a till that dies takes the refusal for silence.
        if (sent.account) keepAttempt(sent);
      }
      return refusal;
    },
  };
}

/** Its number goes back to the store, unless a phone has paid for it. */
function release({ givenUp }: ChangeKind, sent: SentDocument): void {
  const opened = openedChange(sent);
  if (opened && !sent.online.confirmed) givenUp?.(opened);
}

/** What the store's own records have under the number of a payment. Null: nothing, or they can't be read. */
function recordOf(change: BookChange, no = ''): Seen<unknown> | null {
  const kind: ChangeKind = changeKinds[change.kind];
  const seen = no === '' ? null : kind.look(change, { since: '', others: [] }, no);
  return seen?.has ? seen : null;
}

/** The store may still list a payment that another till has posted, or this one before a restart. */
export const isPosted = (change: BookChange, no: string): boolean => recordOf(change, no) !== null;

/** Nothing goes out any more: what the store hasn't got is given up. */
export async function lookForChange(sent: SentDocument): Promise<SentEnd<SentDocument, unknown>> {
  const kind: ChangeKind = changeKinds[changeOf(sent).kind];
  const end = await lookedFor(posted(kind), sent);
  if (end.end === 'missing' || end.end === 'refused') release(kind, sent);
  return end;
}

/** What was found in a list of the store has its numbers from there. */
function numbered(sent: SentDocument): BookChange['posted'] {
  const { posted } = changeOf(sent);
  const opened = openedChange(sent);
  if (!opened || typeof (posted as MsMemberRecharge).onlinePayId === 'string') return posted;
  const { salesNo: paySeq, onlinePayId } = opened;
  return 'onlinePayId' in posted ? { ...posted, paySeq, onlinePayId } : { ...posted, paySeq };
}

/** The store's record of the payment says why it isn't finished. */
const remarked = ({ run }: PayStep): PayStep => ({
  async run(sent) {
    const refusal = await run(sent);
    const onlinePayId = openedChange(sent)?.onlinePayId;
    if (refusal?.text && onlinePayId)
      answerLater([MEMBERS, 'addMemberPayRefundRemarks', onlinePayId, refusal.text]);
    return refusal;
  },
});
