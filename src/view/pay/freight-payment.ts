/**
 * A freight that is paid alone, because the goods were paid before. Inputs and checks are those of any payment; the
 * document's `road` says what comes first, the bill or its money.
 */
import { BOOKS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { setting } from '@/core/settings';
import { dynamicCodeOf } from '@/global/member-proof/proofs';
import type { Money } from '@/services/money';
import { checksAfterFirst } from './later/second-payment';
import type { FirstPayment } from './later/unfinished-payment';
import { paymentParameters } from './online/online-booking';
import type { PayScreen, ReadyPayment } from './pay-screen';
import type { Payable } from './payable';
import { keptOfPayment } from './payment-figures';
import type { SentDocument } from './sent-document';
import {
  booksShared,
  eachWay,
  memberKnown,
  memberProved,
  partsComplete,
  paymentCodeFits,
  pointsFit,
  receivedMoneyFits,
  remarksGiven,
  remarksWithin,
  severalWays,
} from './settle-checks';
import { noMoreThanTheChange } from './ways/change-to-member-card';
import { noSelfPay, waysInUse } from './ways/pay-way-choice';
import { paysWithPoints } from './ways/points';
import { shopTolerance } from './ways/static-code-receipts';

/** `due` is the freight after its coupons; `document` is the one that it is paid for. */
export const freightPayable = (
  due: Money,
  document: Pick<Payable, 'member' | 'documentNo' | 'header'>,
): Payable => ({
  ...document,
  due: () => ({ exact: due, freight: 0, freightDiscount: 0, credit: 0 }),
  lines: () => [],
});

/** What differs between the documents whose freight is paid. */
interface FreightPayment extends Pick<PayScreen, 'road' | 'holder'> {
  /** What is paid for, as the cashier reads it where the customer can't pay later by himself. */
  name: string;
  /** The question before the checks. */
  confirm: PayScreen['settle']['confirm'];
  /** An earlier payment of the freight that was never finished. `isOver`: it can't go through any more. */
  first?: { payment: FirstPayment; isOver: boolean };
}

export function freightPayScreen({ member }: Payable, own: FreightPayment): PayScreen {
  const { road, holder, name, confirm, first } = own;
  const payer = member();
  const takesPoints =
    payer !== null && paysWithPoints(payer) && askAloud([BOOKS, 'selectPointPayFreight']) === true;
  const checks = [
    remarksWithin(250, 255),
    booksShared,
    receivedMoneyFits,
    pointsFit,
    memberProved,
    eachWay(memberKnown, partsComplete, remarksGiven, paymentCodeFits),
    severalWays,
    noMoreThanTheChange,
  ];
  return {
    road,
    holder,
    ways: {
      // An advance was paid for goods alone.
      allowed: () => waysInUse().filter(({ type }) => type !== 'pre_pay'),
      noneAllowed: null,
      atOpening: setting('posPayTypeDefault'),
      byArrows: 5,
      fixed: noSelfPay(name),
    },
    books: { sells: 'freight', services: {} },
    points: { mayPay: () => takesPoints, dueName: '应收金额' },
    receipts: { tolerance: shopTolerance() },
    changeToCard: true,
    furtherSlip: () => 'send',
    proofs: ['memberPay', 'pointPay', 'staticCodePay'],
    settle: {
      confirm,
      checks: first ? checksAfterFirst(first.payment, first.isOver, checks) : checks,
    },
  };
}

/** How the member has proved himself, here or when he was looked up. */
const proofOfPayer = ({ member }: ReadyPayment) => ({
  superMemberCode: member ? dynamicCodeOf(member) : undefined,
  superMemberChecked:
    member && member.id === app.msMember?.id && setting('checkSuperMemberQry') && app.isCheckedByQryMode
      ? false
      : undefined,
});

/** What goes along with the booking, without the channel's discount: that was given for goods. */
export function freightParameters({ online: { confirmed } }: SentDocument): Record<string, unknown> {
  const parameters = paymentParameters(confirmed);
  return confirmed ? { ...parameters, wxPromotionInfo: '' } : parameters;
}

/** How the freight was paid, as the bill of its delivery tells the store. */
export const paidFreight = (payment: ReadyPayment, freight: Money, freightDiscount: Money) => ({
  ...keptOfPayment(payment),
  ...proofOfPayer(payment),
  realPay: payment.total,
  receivedMoney: payment.receivedMoney,
  usedPointAmount: '',
  duePay: freight,
  // What is left of the freight, not what the coupons take off.
  discount: freight - freightDiscount,
  remarks: payment.entered.remarks,
  desShopType: null,
  desShopValue: null,
  delivery: false,
  // Books for certain goods pay for no freight.
  msAcctBookList: [],
  msAcctBookGoodsMoney: 0,
  prepareGoods: setting('posPrepareGoods'),
  freightPrice: freight,
  freightDiscount,
});
