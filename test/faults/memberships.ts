/** Paid memberships: bought by a member, and given back for cash out of the drawer. */

import { join } from 'node:path';
import { toJson } from '@/backend/contract';
import { GLOBAL, MEMBERS, MEMBERSHIPS } from '@/backend/contract/classes';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { clearUp, readUnanswered, type SentEnd, sendOnce, unansweredOf } from '@/services/sent-once';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { sentDocuments } from '@/view/pay/sent-document';
import { finishPurchase } from '@/view/super-member/finish-purchase';
import { payPurchase } from '@/view/super-member/membership-pay-screen';
import { gradesToRenew, noOffer, type Purchase } from '@/view/super-member/purchase';
import { type MembershipRefund, openRefund, refundOnce } from '@/view/super-member/refund-membership';
import { chargedButUnbooked, paidTrades } from './books';
import type { Road, Roads } from './served-customer';
import { life, onlyDead } from './steps';

/** The shop lists memberships by tills whose codes begin with its own: this till gets such a code. */
export function useTillOfShop({ folder }: Road['shop']): void {
  // A connection of its own to the store's file, closed again before the store is asked. The
  // insert passes over a till that is there already.
  const db = openSqlite(join(folder, 'store.db'));
  db.exec(`insert or ignore into till values ('1001901', 's1')`);
  db.close();
  ask([GLOBAL, 'putContextMap', toJson({ 'pos.code': '1001901' })]);
}

const guide = { id: 'op-2001', no: '2001', name: '孙丽', officeId: 's1', loginName: '2001' };

/**
 * The condition goes into the query as it stands, so callers pass finished SQL with its quotes.
 */
const memberships = (shop: Road['shop'], where: string): unknown[] =>
  shop.read((db) => db.prepare(`select salesNo from membership where ${where}`).pluck().all());

function bought(kind: Purchase['kind']): Road {
  // The sent documents live in module memory, which outlasts a course. Without this, a new shop
  // would begin with those of the last one.
  sentDocuments.clear();
  const shop = openCheckout();
  useTillOfShop(shop);
  // His last membership has run out.
  const member = ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000012'])!;
  const offer = gradesToRenew(member.id, noOffer());
  const [grade] = (offer.end === 'done' && offer.data?.grades) || [];
  // Numbers that begin with CJ are left out, so that exactly one membership is right at the end,
  // for a purchase and a renewal alike.
  const his = () => memberships(shop, `memberId = '${member.id}' and salesNo not like 'CJ%'`);
  let isPaid = false;
  return {
    shop,
    settle: () =>
      payPurchase(
        member,
        () => ({ kind, grade: grade!, coupon: null, guide }),
        (holder) => ({
          paid() {
            // This comes before isPaid is set: if finishing the purchase throws, the customer
            // still counts as unpaid.
            finishPurchase(holder.sent!);
            isPaid ||= !life.dead;
          },
        }),
      ),
    isPaid: () => isPaid,
    async afterRestart() {
      // A till that was killed has lost its memory, but the test's process lives on, so the memory
      // is emptied by hand.
      sentDocuments.clear();
      // The list shows his membership; what still stands on the disk has to be finished.
      isPaid = his().length > 0 && paymentAttempts.entries().length === 0;
    },
    // What a phone has refused may stay unpaid among the sales.
    disagreements: () => [
      ...(his().length === 1 ? [] : [`he has ${his().length} memberships`]),
      ...(paidTrades(shop).length <= 1 ? [] : ['he has paid twice']),
      ...chargedButUnbooked(shop).map((salesNo) => `${salesNo} is paid and not booked`),
      ...(paymentAttempts.entries().length === 0 ? [] : ['a trace of what is paid']),
    ],
  };
}

/**
 * Each road is a function, so that it opens a new shop when it is called and shares none with
 * another course.
 */
export const membershipsBought: Roads = {
  'a membership is saved, then paid': () => bought('sale'),
  'a renewal is saved, then paid': () => bought('manualRenew'),
};

export const membershipsGivenBack: Roads = {
  'a membership is given back for cash'() {
    const shop = openCheckout();
    const call = [MEMBERSHIPS, 'querySuperMemberInfo'] as const;
    const { msMember: member, msMemberSuperInfo } = ask([...call, '13900000006', ''])!;
    const membership = { ...msMemberSuperInfo[0]!, member };
    const money = 1_000_000;
    const isRefunded = () => memberships(shop, `refundedBy like '1%'`).length > 0;
    // Kept by the test and not by the till, so it survives a kill. It is a sum: cash handed out
    // twice would show as 2000000.
    let cashOut = 0;
    let isOver = false;
    /** The cashier counts the cash out when the till says that the store has it. */
    function countOut(end: SentEnd<MembershipRefund> | null) {
      // No refund opened, a refund not done, or a dead till: no cash leaves the drawer and the
      // road stays open for another press.
      if (end?.end !== 'done' || life.dead) return;
      cashOut += Number(end.sent.money);
      isOver = true;
    }
    return {
      shop,
      settle() {
        // A refund that was sent without an answer is cleared up first. Opening a new one instead
        // could give the same membership back a second time.
        const [left] = unansweredOf(refundOnce);
        const end = left
          ? clearUp(refundOnce, left)
          : openRefund(membership).then(
              (refund) => refund && sendOnce(refundOnce, { ...refund, guide, money }),
            );
        end.then(countOut).catch(onlyDead);
      },
      // This is the cashier's side, true once the cash is counted out; isBooked asks the store. A
      // till killed in between leaves the refund booked and no cash counted.
      isPaid: () => isOver,
      isBooked: isRefunded,
      async afterRestart() {
        // Has to come before the next line, which asks whether a refund is still unanswered.
        readUnanswered();
        // Can become true with no cash counted, when the refund is booked and its trace is gone
        // but the till died before countOut.
        isOver = isRefunded() && unansweredOf(refundOnce).length === 0;
      },
      // The cash must be the whole sum. Nothing at all is accepted too, unless life.last is
      // 'never', because a killed till may not have told the cashier; 2000000 is wrong in either
      // case.
      disagreements: () => [
        ...(isRefunded() ? [] : ['it isn’t given back']),
        ...(cashOut === money || (cashOut === 0 && life.last !== 'never') ? [] : [`${cashOut} went out`]),
        ...(unansweredOf(refundOnce).length === 0 ? [] : ['a trace of what is given back']),
      ],
    };
  },
};
