/**
 * A freight that is paid for itself, because the goods were paid before. Inputs and checks are those of any payment;
 * what comes first, the bill or its money, the document's road says.
 */
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import { askAloud } from './ask-aloud';
import type { PayScreen } from './pay-screen';
import type { Payable } from './payable';
import {
  booksShared,
  eachWay,
  memberKnown,
  memberProved,
  noSelfPay,
  partsComplete,
  paymentCodeFits,
  pointsFit,
  receivedMoneyFits,
  remarksGiven,
  remarksWithin,
  severalWays,
} from './settle-checks';
import { noMoreThanTheChange } from './ways/change-to-member-card';
import { confirmWay } from './ways/confirm-way';
import { waysInUse } from './ways/pay-way-choice';
import { paysWithPoints } from './ways/points';
import { shopTolerance } from './ways/static-code-receipts';

/** `due` is what coupons have left of it; `document` the one that it is paid for. */
export const freightPayable = (
  due: Money,
  document: Pick<Payable, 'member' | 'documentNo' | 'header'>,
): Payable => ({
  ...document,
  due: () => ({ exact: due, freight: 0, freightDiscount: 0, credit: 0 }),
  lines: () => [],
});

export function freightPayScreen({ member }: Payable, road: Pick<PayScreen, 'road' | 'holder'>): PayScreen {
  const payer = member();
  const takesPoints =
    payer !== null &&
    paysWithPoints(payer) &&
    askAloud(['com.qom.pos.msmember.MsAcctBookUtils', 'selectPointPayFreight']) === true;
  return {
    ...road,
    ways: {
      // An advance was paid for goods alone.
      allowed: () => waysInUse().filter(({ type }) => type !== 'pre_pay'),
      noneAllowed: null,
      atOpening: setting('posPayTypeDefault'),
      byArrows: 5,
    },
    books: { sells: 'freight', services: {} },
    points: { mayPay: () => takesPoints, dueName: '应收金额' },
    receipts: { tolerance: shopTolerance() },
    changeToCard: true,
    proofs: ['memberPay', 'pointPay', 'staticCodePay'],
    settle: {
      confirm: confirmWay,
      checks: [
        remarksWithin(250, 255),
        noSelfPay('销售转送货上门'),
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
