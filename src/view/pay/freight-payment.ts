/**
 * A freight that is paid for itself, because the goods were paid before. Inputs and checks are those of any payment;
 * what comes first, the bill or its money, the document's road says.
 */
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import { type Money, moneyscale } from '@/services/money';
import { askAloud } from './ask-aloud';
import { noMoreThanTheChange } from './change-to-member-card';
import { confirmWay } from './confirm-way';
import { inBox, type PayScreen, type SettleCheck } from './pay-screen';
import { isChosen } from './pay-way-choice';
import type { Payable } from './payable';
import { paysWithPoints } from './points';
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

/** `due` is what coupons have left of it; `document` the one that it is paid for. */
export const freightPayable = (
  due: Money,
  document: Pick<Payable, 'member' | 'documentNo' | 'header'>,
): Payable => ({
  ...document,
  due: () => ({ exact: due, freight: 0, freightDiscount: 0, credit: 0 }),
  lines: () => [],
});

/** Points are no way of their own; the others pay for goods alone. */
const notHere = ['brand_coupon', 'pointpay', 'pre_pay'];

const noSelfPay: SettleCheck = (pay) =>
  isChosen(pay, 'self_pay')
    ? inBox('销售转送货上门，暂时不支持使用【线下自助付款】支付方式', 'warning')
    : null;

export function freightPayScreen({ member }: Payable, road: Pick<PayScreen, 'road' | 'holder'>): PayScreen {
  const payer = member();
  const takesPoints =
    payer !== null &&
    paysWithPoints(payer) &&
    askAloud(['com.qom.pos.msmember.MsAcctBookUtils', 'selectPointPayFreight']) === true;
  return {
    ...road,
    ways: {
      allowed: () => app.shopPayWays.filter(({ able, type }) => able === 'true' && !notHere.includes(type)),
      noneAllowed: null,
      atOpening: setting('posPayTypeDefault'),
      byArrows: 5,
    },
    books: { sells: 'freight', services: {} },
    points: { mayPay: () => takesPoints, dueName: '应收金额' },
    receipts: { tolerance: Math.round(setting('staticCodePayDiff') * moneyscale()) },
    changeToCard: true,
    proofs: ['memberPay', 'pointPay', 'staticCodePay'],
    settle: {
      confirm: confirmWay,
      checks: [
        remarksWithin(250, 255),
        noSelfPay,
        booksShared,
        receivedMoneyFits,
        pointsFit,
        memberProved,
        eachWay(memberKnown, partsComplete, remarksGiven, paymentCodeFits),
        severalWays,
        noMoreThanTheChange,
      ],
    },
  };
}
