/** What the purchase of a membership wants of the pay dialog. Inputs, rounding and checks are those of a sale. */

import { toJson } from '@/backend/contract';
import { MEMBERSHIPS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { SuperMemberSaleRecord, SuperMemberSalesInfo } from '@/backend/contract/ms-super-member-util';
import { app, type ShopPayWay } from '@/core/application';
import { answerTo, type Named } from '@/core/calls/backend';
import { dayOf, momentOf, shortMomentOf, today } from '@/core/dates';
import { setting } from '@/core/settings';
import { fen, moneyText } from '@/services/money';
import { settlementSales } from '@/services/payments/settlement-service';
import { lacksSellingShop } from '@/services/places/selling-shop';
import { isTelesales } from '@/services/places/shop-type';
import type { Seen, Trail } from '@/services/sent-once';
import { filedAs } from '@/view/pay/later/filed-document';
import { charge, phonePart, savedPayId } from '@/view/pay/online/charge';
import { chargeAgainRefusal } from '@/view/pay/online/charge-again';
import { book } from '@/view/pay/online/online-booking';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import {
  inLine,
  type PayEvents,
  type PayScreen,
  type PayStep,
  type ReadyPayment,
} from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { keptOfPayment, payWayText } from '@/view/pay/payment-figures';
import { type SavedOnce, savedOnce, saveOnce } from '@/view/pay/save-document';
import { type DocumentHolder, isLocked, type SentDocument } from '@/view/pay/sent-document';
import {
  booksShared,
  cardsBesidePhone,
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
import { noMoreThanTheChange } from '@/view/pay/ways/change-to-member-card';
import { confirmWay } from '@/view/pay/ways/confirm-way';
import { noSelfPay, otherWayText, waysInUse } from '@/view/pay/ways/pay-way-choice';
import { wholeDays } from '@/view/records/record-list';
import { membershipKinds } from './membership-kinds';
import { type Purchase, priceOf, purchaseHolder, purchaseOf, type SavedPurchase } from './purchase';

/**
 * The order of the spreads matters: figures in kept win over the fixed ones above them, while
 * remarks and goodsTicket win over kept. receivePaymentDefList is taken out so that it isn't sent.
 * With a coupon, realPay is 2780000 and oriPay 2980000, yet discount stays 0: the difference is
 * explained by goodsTicket alone.
 */
function salesInfo(payment: ReadyPayment, purchase: Purchase): SuperMemberSalesInfo {
  const { member, entered } = payment;
  const { receivePaymentDefList, ...kept } = keptOfPayment(payment);
  const { kind, grade, coupon, guide, salesDepartId } = purchase;
  return {
    superMemberSalesType: kind,
    memberId: member?.id ?? '',
    memberNo: member?.no ?? '',
    msMobile: member?.mobile ?? '',
    guideId: guide.id,
    realPay: payment.total,
    oriPay: grade.gradePrice,
    receivedMoney: payment.receivedMoney,
    usedPointAmount: '',
    duePay: 0,
    discount: 0,
    ...kept,
    remarks: entered.remarks,
    goodsTicket: coupon,
    ...(salesDepartId !== undefined && { salesDepartId }),
  };
}

function saveMembership(sent: SentDocument, named: Named) {
  const { requestId, payment } = sent;
  const purchase = purchaseOf(sent);
  // A paytype that isn't a plain string means several ways, hence combinationPay.
  // isReturnMemberCard has three values: "true" or "false" for a sale, and an empty text for a
  // renewal, whose change is told only within the JSON.
  return settlementSales(
    {
      type: 'supermember',
      requestId,
      msSuperMemberId: purchase.grade.id,
      superMemberInfoJson: toJson(salesInfo(payment, purchase)),
      paytype: payWayText(payment),
      combinationPay: typeof payment.paytype !== 'string',
      isReturnMemberCard: membershipKinds[purchase.kind].sendsChangeToCard
        ? String(payment.returnMemberMoney > 0)
        : '',
    },
    named,
  );
}

/** The purchase in the store's records, told as its lost answer would have been. */
function filedPurchase(row: SuperMemberSaleRecord): Seen<SavedPurchase> | null {
  const { paySalesNo, payDate, effectiveDate, invalidateDate } = row;
  const filed = filedAs(paySalesNo, payDate);
  // Both days are needed for a range. If one is missing, the filed purchase is still returned,
  // only without a validity of its own.
  if (!filed?.told || !effectiveDate || !invalidateDate) return filed;
  return { ...filed, told: { ...filed.told, validTime: `${dayOf(effectiveDate)}~${dayOf(invalidateDate)}` } };
}

/** Looks for the purchase among those that the member has made since then, paid or not. */
function purchaseFiled(sent: SentDocument, { since, others }: Trail): Seen<SavedPurchase> | null {
  // The result has three grades. Null means that the records couldn't be read, has: false that
  // nothing similar is there, and has: null that something similar is there which the cashier must
  // judge. Reading a failed query as "not there" would invite a second purchase.
  const { member, total } = sent.payment;
  const { grade } = purchaseOf(sent);
  // The store is asked for whole days, so rows from earlier on the first day come back too; the
  // filter on the time below drops them.
  const days = wholeDays({ begin: dayOf(since), end: today() });
  const answer = answerTo([MEMBERSHIPS, 'querySuperMemberByOfficeId', '', ...days]);
  if (answer.end !== 'done') return null;
  const timeOf = ({ payDate }: SuperMemberSaleRecord) => momentOf(payDate);
  // A record without a date may be of any time.
  const recent = (answer.data ?? []).filter(
    (row) => row.memberId === member?.id && (timeOf(row) || since) >= since,
  );
  // Numbers in others are ruled out, and the grade must have the same name. The amount is compared
  // only afterwards: with 2780000 paid, a row of 2780000 counts as this purchase, while one of
  // 2980000 stays merely alike.
  const alike = recent.filter(
    ({ paySalesNo, gradeName }) => !others.includes(paySalesNo) && gradeName === grade.gradeName,
  );
  // A store may file the price of the grade, or one without the cash rounding: the cashier reads the list.
  const made = alike.find((row) => timeOf(row) && Math.abs(row.price - total) < fen);
  // The list for the cashier is made from all recent rows of the member, also those of other
  // grades or with numbers ruled out above, so that he sees the whole picture.
  const list = recent.map((row): [string, string] => [
    `${shortMomentOf(row.payDate)} ${row.gradeName}`,
    moneyText(row.price),
  ]);
  const filed = made && filedPurchase(made);
  if (filed) return { ...filed, list };
  // Should the cashier say that it is there, it can only be this one.
  const [only, ...more] = alike;
  // With two or more alike nobody can tell which one is meant, so no number or validity is passed
  // on.
  const told = only && more.length === 0 ? filedPurchase(only)?.told : undefined;
  return { has: only ? null : false, told, list };
}

/**
 * Spreads the common rules for saved documents first and then replaces what differs for
 * memberships. The same object serves the saving step of the road and givesUp of the dialog, so
 * both go by the same rules.
 */
export const purchaseOnce: SavedOnce = {
  ...savedOnce,
  // join turns a missing name into an empty text, so a purchase without a member doesn't show
  // "undefined".
  nameOf: (sent) =>
    [purchaseOf(sent).grade.gradeName, moneyText(sent.payment.total), sent.payment.member?.name].join(' '),
  send: saveMembership,
  look: purchaseFiled,
  // With a phone part, being saved isn't the end: the charge that follows needs the pay id from
  // the saved document. Other payments get null.
  needsNumber: ({ payment }) =>
    phonePart(payment) ? '超级会员订单已经登记，顾客还没有付款。请到超级会员销售记录中收款。' : null,
};

const mayChargeAgain = ({ payment }: SentDocument) =>
  chargeAgainRefusal(() => answerTo([MEMBERSHIPS, 'ValidMsSuperMemberInstance', payment.member?.id ?? '']));

/** Saved, then paid. */
const purchaseRoad = (purpose: string): PayStep[] => [
  saveOnce(purchaseOnce),
  charge({
    payId: savedPayId,
    purpose,
    kind: 'superMember',
    asksTwice: true,
    // Only a repeated charge asks the store first, whether this member may still be charged. The
    // first one follows directly on the saving.
    mayCharge: (sent, repeat) => (repeat ? mayChargeAgain(sent) : null),
  }),
  book(({ payment, saved }, { settlementAmount, reqsn }) => ({
    paySeqWay: saved?.paySeqWay ?? {},
    ways: payWayText(payment),
    type: 'supermember',
    purpose: '订单支付',
    documentNo: reqsn,
    parameters: { settlementAmount },
  })),
];

/** Credit pays as one amount. */
const offered = (way: ShopPayWay): ShopPayWay =>
  way.type === 'membercredit' ? { ...way, ext2: undefined } : way;

/**
 * Built anew for each opening of the dialog. The ways are fixed here once, but holder is read at
 * each call, so the screen follows what is sent while it is open.
 */
function payScreen({ kind }: Purchase, holder: DocumentHolder): PayScreen {
  const ways = waysInUse().map(offered);
  const closed = noSelfPay(`超级会员${membershipKinds[kind].act}`);
  return {
    ways: {
      // A way that the shop gives up while the dialog is open still pays as before.
      allowed: () => ways,
      noneAllowed: null,
      atOpening: setting('posPayTypeDefault'),
      // The saved document already carries its pay way. Once the store has it, every way gets the
      // same refusal text, or the charge could differ from what was filed.
      fixed: (pay, way) => (holder.sent?.isStored ? otherWayText : closed(pay, way)),
    },
    books: { sells: 'memberships', services: {}, acctPayOpen: false },
    changeToCard: true,
    proofs: ['memberPay'],
    lookupProves: () => false,
    settle: {
      confirm: confirmWay,
      checks: [
        remarksWithin(125),
        memberProved,
        booksShared,
        receivedMoneyFits,
        eachWay(memberKnown, partsComplete, cardsBesidePhone, remarksGiven, paymentCodeFits),
        severalWays,
        noMoreThanTheChange,
        () => (lacksSellingShop() ? inLine('请选择销售门店') : null),
      ],
    },
    chargesAgain: true,
    givesUp: purchaseOnce,
    road: purchaseRoad(membershipKinds[kind].purpose),
    holder,
  };
}

/**
 * A membership has no goods lines and no number before it is saved. In telesales the shop chosen
 * at that moment replaces a salesDepartId of the purchase; an undefined one is left out again in
 * salesInfo.
 */
const payable = (purchase: Purchase, member: Member): Payable => ({
  due: () => ({ exact: priceOf(purchase), freight: 0, freightDiscount: 0, credit: 0 }),
  member: () => member,
  lines: () => [],
  documentNo: () => '',
  header: () => ({ ...purchase, ...(isTelesales() && { salesDepartId: app.selectSalesShop?.id }) }),
});

/** Until store or provider has clearly said no, what was begun for a member goes on, whatever is chosen by now. */
export function payPurchase(
  member: Member,
  chosen: () => Purchase | null,
  events: (holder: DocumentHolder) => PayEvents,
): void {
  // The holder goes by member, so a later press for the same member finds what an earlier one has
  // begun. What is left in it but not locked is dropped, so the new purchase doesn't inherit it.
  const holder = purchaseHolder(member.id);
  const begun = isLocked(holder) ? holder.sent : null;
  if (!begun) holder.sent = null;
  // While something is begun, chosen() isn't even called. If a sale with a coupon for 278.00 is
  // open and the cashier has since picked a renewal for 298.00, the dialog shows the sale for
  // 278.00 again. With nothing begun and nothing chosen, no dialog opens.
  const purchase = begun ? purchaseOf(begun) : chosen();
  if (!purchase) return;
  // The buyer is taken as he was when the purchase was sent, so that payment and slip fit what the
  // store has.
  const buyer = begun?.payment.member ?? member;
  openPayDialog(payScreen(purchase, holder), payable(purchase, buyer), events(holder));
}
