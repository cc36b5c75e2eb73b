/** What the purchase of a membership wants of the pay dialog. Inputs, rounding and checks are the cashier's. */
import { toJson } from '@/backend/contract';
import type { Member } from '@/backend/contract/member';
import type { SuperMemberSalesInfo } from '@/backend/contract/ms-super-member-util';
import { app, type ShopPayWay } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { settlementSales } from '@/services/payments/settlement-service';
import { lacksSellingShop } from '@/services/places/selling-shop';
import { isTelesales } from '@/services/places/shop-type';
import { filterEmoji } from '@/services/remarks';
import { charge, savedPayId } from '@/view/pay/online/charge';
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
import { save } from '@/view/pay/save-document';
import { type DocumentHolder, isLocked, type SentDocument } from '@/view/pay/sent-document';
import {
  booksShared,
  cardsBesidePhone,
  eachWay,
  memberKnown,
  memberProved,
  noSelfPay,
  partsComplete,
  paymentCodeFits,
  receivedMoneyFits,
  remarksGiven,
  remarksWithin,
  severalWays,
} from '@/view/pay/settle-checks';
import { noMoreThanTheChange } from '@/view/pay/ways/change-to-member-card';
import { confirmWay } from '@/view/pay/ways/confirm-way';
import { waysInUse } from '@/view/pay/ways/pay-way-choice';
import { membershipKinds } from './membership-kinds';
import { type Purchase, priceOf, purchaseHolder, purchaseOf } from './purchase';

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
    remarks: filterEmoji(entered.remarks),
    goodsTicket: coupon,
    ...(salesDepartId !== undefined && { salesDepartId }),
  };
}

function saveMembership(sent: SentDocument) {
  const { requestId, payment } = sent;
  const purchase = purchaseOf(sent);
  return settlementSales({
    type: 'supermember',
    requestId,
    msSuperMemberId: purchase.grade.id,
    superMemberInfoJson: toJson(salesInfo(payment, purchase)),
    paytype: payWayText(payment),
    combinationPay: typeof payment.paytype !== 'string',
    isReturnMemberCard: membershipKinds[purchase.kind].sendsChangeToCard
      ? String(payment.returnMemberMoney > 0)
      : '',
  });
}

const mayChargeAgain = ({ payment }: SentDocument) =>
  chargeAgainRefusal(() =>
    answerTo([
      'com.qom.pos.supermember.MsSuperMemberUtil',
      'ValidMsSuperMemberInstance',
      payment.member?.id ?? '',
    ]),
  );

/** Saved, then paid. */
const purchaseRoad = (purpose: string): PayStep[] => [
  save(saveMembership),
  charge({
    payId: savedPayId,
    purpose,
    kind: 'superMember',
    asksTwice: true,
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

function payScreen({ kind }: Purchase, holder: DocumentHolder): PayScreen {
  const ways = waysInUse().map(offered);
  return {
    ways: {
      // What the shop gives up meanwhile still pays, and as it did.
      allowed: () => ways,
      noneAllowed: null,
      atOpening: setting('posPayTypeDefault'),
      fixed: () => holder.sent?.isStored === true,
    },
    books: { sells: 'memberships', services: {} },
    changeToCard: true,
    proofs: ['memberPay'],
    settle: {
      confirm: confirmWay,
      checks: [
        remarksWithin(125),
        noSelfPay(`超级会员${membershipKinds[kind].act}`),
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
    road: purchaseRoad(membershipKinds[kind].purpose),
    holder,
  };
}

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
  const holder = purchaseHolder(member.id);
  const begun = isLocked(holder) ? holder.sent : null;
  if (!begun) holder.sent = null;
  const purchase = begun ? purchaseOf(begun) : chosen();
  if (!purchase) return;
  const buyer = begun?.payment.member ?? member;
  openPayDialog(payScreen(purchase, holder), payable(purchase, buyer), events(holder));
}
