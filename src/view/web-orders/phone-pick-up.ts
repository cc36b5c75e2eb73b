/** The customer fetches what he has ordered by phone, and pays for it. The pick-up is a sale of its own. */

import { toJson } from '@/backend/contract';
import type { MsMemberRecharge, PostedRecharge } from '@/backend/contract/account-changes';
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { O2oOrderDetail, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox, warn } from '@/core/screen/message-boxes';
import { warnInPassing } from '@/core/screen/passing-notice';
import { authMember } from '@/global/member-proof/auth-member';
import { discountOf } from '@/services/goods/goods-discount';
import { type Money, moneyText } from '@/services/money';
import { recordsName } from '@/services/payments/document-kinds';
import { settlementSales } from '@/services/payments/settlement-service';
import { lacksSellingShop } from '@/services/places/selling-shop';
import { isTelesales } from '@/services/places/shop-type';
import { knownLater, type SentEnd, type SentOnce, sendOnce } from '@/services/sent-once';
import { askAboutLast } from '@/view/pay/earlier-payment';
import { saveNamed } from '@/view/pay/later/second-payment';
import { charge, phonePart, savedPayId } from '@/view/pay/online/charge';
import { chargeAgainRefusal, waysFit } from '@/view/pay/online/charge-again';
import { book } from '@/view/pay/online/online-booking';
import { closePayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import { inLine, type PayScreen, type Refusal, type SettleCheck } from '@/view/pay/pay-screen';
import { type Payable, withOwnIds } from '@/view/pay/payable';
import { keptOfPayment, payWayText } from '@/view/pay/payment-figures';
import {
  endedInRecords,
  fateInRecords,
  holderOf,
  isLocked,
  type SentDocument,
} from '@/view/pay/sent-document';
import {
  eachWay,
  memberKnown,
  memberProved,
  partsComplete,
  paymentCodeFits,
  receivedMoneyFits,
  remarksGiven,
  remarksWithin,
  severalWays,
} from '@/view/pay/settle-checks';
import { settlePayment } from '@/view/pay/settle-payment';
import { noMoreThanTheChange } from '@/view/pay/ways/change-to-member-card';
import { confirmWay } from '@/view/pay/ways/confirm-way';
import { plainly, waysInUse } from '@/view/pay/ways/pay-way-choice';
import { openRecords } from '@/view/records/leads-to';
import { wholeLines } from './hand-out';
import { PHONE_SCREEN } from './order-records';

/** Ways that belong to the cashier's cart, or leave the customer to pay another day. */
const notHere = ['membercredit', 'static_code_pay', 'self_pay', 'pre_pay', 'exchange_pay'];

/** Cash first; the member's card is one plain amount, also where he has several books. */
const ways = () =>
  waysInUse()
    .filter(({ type }) => !notHere.includes(type))
    .map((way) => (way.type === 'memberpay' ? plainly(way) : way))
    .toSorted((one, other) => Number(other.type === 'cash') - Number(one.type === 'cash'));

const sellingShopChosen: SettleCheck = () => (lacksSellingShop() ? inLine('请选择销售门店') : null);

const screen: PayScreen = {
  ways: { allowed: ways, noneAllowed: null, atOpening: 'cash' },
  keepsRounding: true,
  changeToCard: true,
  proofs: ['memberPay'],
  settle: {
    confirm: confirmWay,
    checks: [
      remarksWithin(255),
      memberProved,
      receivedMoneyFits,
      eachWay(memberKnown, partsComplete, remarksGiven, paymentCodeFits),
      severalWays,
      noMoreThanTheChange,
      sellingShopChosen,
    ],
  },
  road: [
    // What a phone is to pay stands among the unpaid sales.
    saveNamed(savePickUp, 'phoneOrder', ({ payment }) => !phonePart(payment)),
    charge({
      payId: savedPayId,
      purpose: '商品电话销售订单',
      mayCharge: (sent, repeat) => (repeat ? chargeAgainRefusal(() => waysFit(sent)) : null),
    }),
    book(({ payment, saved }, paid) => ({
      paySeqWay: saved?.paySeqWay ?? {},
      ways: payWayText(payment),
      type: 'pick',
      purpose: '订单支付',
      documentNo: paid.reqsn,
    })),
    { run: changeToCard },
  ],
};

/** Telesales choose anew for each payment which shop has sold it. */
type PaidOrder = O2oSalesOrder & { sellingShopId?: string };

function savePickUp({ requestId, payment }: SentDocument) {
  const { memberId = '', guideId = null, salesNo, sellingShopId } = payment.header as PaidOrder;
  const { lines, total, receivedMoney, member, entered } = payment;
  const info = {
    ...keptOfPayment(payment),
    // Change goes onto the card by a call of its own.
    returnMemberCard: false,
    returnMemberMoney: 0,
    memberId,
    memberNo: member?.no ?? '',
    guideId,
    salesNo,
    realPay: total,
    receivedMoney,
    usedPointAmount: '',
    adjust: null,
    duePay: lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0),
    discount: Math.trunc(discountOf(lines)),
    remarks: entered.remarks,
    ...(sellingShopId && { salesDepartId: sellingShopId }),
  };
  return settlementSales({
    type: 'pick',
    requestId,
    paytype: payWayText(payment),
    combinationPay: typeof payment.paytype !== 'string',
    salesInfoJson: toJson(info),
    salesGoodsList: asItCame(lines),
  });
}

export interface SentChange {
  money: Money;
  member: Pick<Member, 'id' | 'no' | 'name'>;
  beforeBalance: Money;
  orderNo: string;
  /** The sale that the pick-up has made. */
  salesNo: string;
}

/** How the log of the member's card marks such change. */
const CHANGE = '8';

/** Null: the store doesn't say. */
function changesOnCard({ member }: SentChange) {
  const answer = answerTo([MEMBERS, 'queryMemberCardLog', member.id]);
  return answer.end === 'done' ? (answer.data ?? []).filter(({ operType }) => operType === CHANGE) : null;
}

/** What the customer would get back in cash goes onto his card. */
export const changeOnce: SentOnce<SentChange, PostedRecharge> = {
  kind: 'changeToCard',
  screen: PHONE_SCREEN,
  keyOf: ({ salesNo }) => salesNo,
  nameOf: ({ money, member, salesNo }) => `找零 ${moneyText(money)} 元存入会员卡 ${member.name} ${salesNo}`,
  hasRequestId: true,
  send({ money, member, beforeBalance, salesNo }, named) {
    const record = {
      memberId: member.id,
      memberNo: member.no ?? '',
      beforeBalance,
      afterBalance: beforeBalance + money,
      operType: CHANGE,
      rechargeAmount: money,
      giftAmount: 0,
      payType: 'cash',
      paySeq: salesNo,
    } as MsMemberRecharge;
    return answerTo([MEMBERS, 'rechargeForMember', named.submission, toJson(record)], named);
  },
  isWhole: Boolean,
  lacksData: '没有查找到数据',
  recordIn: ({ paySeq }) => paySeq,
  // The member may have got as much at another till.
  before: (sent) => (changesOnCard(sent) ?? []).flatMap(({ paySeq }) => paySeq || []),
  look(sent, { since, others }) {
    const changes = changesOnCard(sent)?.filter(({ createDate }) => createDate === '' || createDate >= since);
    if (!changes) return null;
    const made = changes.find(
      ({ useRechargeBalance, paySeq }) => useRechargeBalance === sent.money && !others.includes(paySeq ?? ''),
    );
    return {
      // A change without its time may be older.
      has: made ? made.createDate !== '' || null : false,
      record: made?.paySeq ?? undefined,
      list: changes.map(({ createDate, useRechargeBalance = 0 }) => [
        createDate,
        `${moneyText(useRechargeBalance)} 元`,
      ]),
    };
  },
  finish() {},
};

/** The sale is paid, whatever becomes of its change: what the store refuses is counted out. */
async function changeToCard(sent: SentDocument): Promise<Refusal | null> {
  const { payment, saved } = sent;
  const { member, paytype, returnMemberMoney: money } = payment;
  if (money <= 0 || !member || sent.change) return null;
  const paidFromCard = typeof paytype === 'string' ? 0 : Number(paytype.memberpay ?? 0);
  const beforeBalance = (member.balance ?? 0) - paidFromCard;
  const { id, no, name } = member;
  const change = {
    money,
    member: { id, no, name },
    beforeBalance,
    orderNo: payment.documentNo,
    salesNo: saved!.salesNo,
  };
  const end = await sendOnce(changeOnce, change);
  if (end.end !== 'done' && end.end !== 'refused') {
    const text = `已收款，没有收到找零${moneyText(money)}元存入会员卡的结果。请再次确认，不会重复收款或存入。`;
    return { ...inLine(text), unknown: true };
  }
  sent.change = { onCard: end.end === 'done' ? money : 0 };
  if (end.end === 'refused') tellNotOnCard(end.info, money);
  return null;
}

const tellNotOnCard = (title: string, money: Money) =>
  showBox({
    title,
    text: '找零没有存入会员卡，请交给顾客',
    emphasis: moneyText(money),
    kind: 'warning',
  });

/**
 * The change was cleared up outside of the dialog. Nothing else of the pick-up was open, so that ends too, unless the
 * till has started anew since. True: the cashier reads here what to count out.
 */
export function endChange(
  { money, orderNo }: SentChange,
  { end, info }: SentEnd<SentChange>,
  paid: (sent: SentDocument) => void,
): boolean {
  const isOnCard = end === 'done';
  if (!isOnCard && end !== 'refused' && end !== 'missing') return false;
  const holder = holderOf(orderNo);
  if (holder.sent) {
    holder.sent.change = { onCard: isOnCard ? money : 0 };
    paid(holder.sent);
    holder.sent = null;
  }
  if (!isOnCard) tellNotOnCard(end === 'refused' ? info : '门店系统没有登记', money);
  return !isOnCard;
}

const payableOf = (
  { goodssales: order, goodssalesDetail }: O2oOrderDetail,
  member: Member | null,
): Payable => ({
  due: () => ({ exact: order.realPay, freight: 0, freightDiscount: 0, credit: 0 }),
  member: () => member,
  lines: () => withOwnIds(wholeLines(goodssalesDetail, '1')),
  documentNo: () => order.salesNo,
  header: (): PaidOrder => ({ ...order, ...(isTelesales() && { sellingShopId: app.selectSalesShop?.id }) }),
});

/** A payment was begun here and not finished: the order goes on with it, whatever the store says of its state. */
export function isBeingPaid({ salesNo }: Pick<O2oSalesOrder, 'salesNo'>): boolean {
  const { sent } = holderOf(salesNo);
  return sent !== null && !endedInRecords.has(sent.saved?.salesNo ?? '');
}

/** What was paid by hand and not answered may be hours old. False: it stays as it is. */
async function goesOn(sent: SentDocument): Promise<boolean> {
  const said = await askAboutLast(sent.payment);
  // Another payment keeps the request id, so there is one sale of the order.
  if (said === 'other') sent.refused = true;
  return said === 'confirm' || said === 'other';
}

const isLongAgo = ({ saved, payment, posting }: SentDocument): boolean =>
  !saved && !phonePart(payment) && !knownLater(posting?.silentSince);

/** `paid` gets what was sent; `changed`: the order has to be read anew. */
export function openPickUp(
  detail: O2oOrderDetail,
  { paid, changed }: { paid(sent: SentDocument): void; changed(): void },
): void {
  const { goodssales: order, goodssalesDetail } = detail;
  if (goodssalesDetail.length === 0) {
    warn('当前没有订单，请先选择商品!');
    return;
  }
  const holder = holderOf(order.salesNo);
  const saleNo = () => holder.sent?.saved?.salesNo ?? '';
  const fate = saleNo() ? fateInRecords('sale', saleNo()) : null;
  if (fate?.end === 'open') {
    warn(fate.text);
    return;
  }
  if (fate) {
    holder.sent = null;
    changed();
    if (fate.end === 'paid') {
      warn('该订单已在销售记录中付款，请勿重复收款');
      return;
    }
  }
  const member = memberOf(order);
  if (member === undefined) return;
  const open = () => {
    const pay = openPayDialog(screen, payableOf(detail, member), {
      paid: () => paid(holder.sent!),
      left: async () => changed(),
      wayOut: {
        name: `转${recordsName('sale')}处理`,
        leave() {
          const no = saleNo();
          closePayDialog();
          openRecords('sale', no);
        },
      },
    });
    if (pay && isLocked(holder)) settlePayment(pay);
  };
  if (!isLocked(holder) || !isLongAgo(holder.sent!)) open();
  else goesOn(holder.sent!).then((isWanted) => isWanted && open());
}

/**
 * Null: the order has no member, or the store hasn't got him any more. It can be paid all the same, but not from his
 * card. Undefined: nobody knows, and the cashier has been told.
 */
function memberOf({ memberId }: O2oSalesOrder): Member | null | undefined {
  if (!memberId) return null;
  const answer = authMember(memberId);
  if (answer.end === 'done' && answer.data) return answer.data;
  if (answer.end === 'unknown') {
    warn(refusalIn(answer), { kind: 'error' });
    return undefined;
  }
  warnInPassing(refusalIn(answer) || '没有查找到会员');
  return null;
}
