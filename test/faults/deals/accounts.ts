/*
 * Builds the deals that move cash onto or off an account, with one factory for top-ups, refunds
 * and repayments. `open` follows a road for `this` or `other` and either begins a new change or
 * settles the one already begun for the same holder. That begun change lives in the holder from
 * `holderOf`, so it outlasts a single call of `open`. `booked` counts log rows by amount, which is
 * why `this` and `other` must move different sums.
 */
import { toJson } from '@/backend/contract';
import { MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { type Money, yuan } from '@/services/money';
import { holderOf, isLocked } from '@/view/pay/sent-document';
import { newRunState } from '@/view/pay/settle-run';
import {
  type AccountRoad,
  accountParameters,
  cardTopUpOf,
  refundOf,
  repaymentOf,
  topUpOf,
} from '@/view/recharge/changes-fixture';
import { finishChange, forgetUnmoved, giveUpChange, unfinishedChanges } from '@/view/recharge/finish-change';
import type { Deal } from './deal';

interface AccountDeal {
  method: string;
  records: string;
  road(which: 'this' | 'other'): AccountRoad;
  /** The amount that `this` moves; any other amount of the kind is `other`. */
  money: Money;
  kind: string;
}

const deal = ({ road, money, kind, ...calls }: AccountDeal): Deal => ({
  ...calls,
  parameters: accountParameters,
  open(_, which) {
    app.netOnline = true;
    const { account, begin } = road(which);
    const holder = holderOf(account);
    forgetUnmoved(holder);
    // Nothing is sent on opening: `begin` runs at the press.
    if (!isLocked(holder)) return async () => ((await begin('')) ? 'done' : 'open');
    // A change that was begun for the account comes first.
    const begun = Math.abs(holder.sent!.payment.receivedMoney) === money ? 'this' : 'other';
    // With 50 yuan begun, `this` finishes that change, while `other` gives it up and tells
    // "earlier …" without beginning its own.
    return begun === which
      ? async () => ((await finishChange(holder, newRunState())) ? 'done' : 'open')
      : async () => `earlier ${await giveUpChange(holder, newRunState())}`;
  },
  async clearUp() {
    // This is the account's own `kind`, which shadows the `operType` text of the deal. The road is
    // walked just to learn it, so the refund deal pays in once more here.
    const { kind } = road('this').account;
    for (const holder of unfinishedChanges(kind)) await giveUpChange(holder, newRunState());
    return unfinishedChanges(kind).length;
  },
  booked(db) {
    // The statement ends in `abs(own)`, so that one text serves both counts: `=` finds the amount
    // of `this`, `<>` every other amount of the same `operType`.
    const logged = `select count(*) from accountLog where requestId <> '' and operType = ? and abs(own)`;
    const count = (sign: '=' | '<>') => db.prepare(`${logged} ${sign} ?`).pluck().get(kind, money) as number;
    return [count('='), count('<>')];
  },
});

/** A member who pays in 50 yuan, beside what she had. */
const CHEN_JING = 'm80000001';

function payIn(memberId: string, money: Money): void {
  const record = {
    memberId,
    memberNo: '',
    operType: '7',
    id: '',
    acctBookId: '',
    combinationPay: false,
    beforeBalance: 0,
    afterBalance: 0,
    rechargeAmount: money,
    payType: 'cash',
    paySeq: null,
    onlinePayId: null,
    guideId: null,
    remarks: null,
    ticketInfoList: toJson([]),
  };
  ask([MEMBERS, 'rechargeForMember', 'paid in before', toJson(record)]);
}

export const deals: Record<string, Deal> = {
  'cash onto a member’s card': deal({
    method: 'rechargeForMember',
    records: 'queryMemberCardLog',
    kind: '7',
    money: 50 * yuan,
    road: (which) => topUpOf(which === 'this' ? 50 * yuan : 80 * yuan),
  }),
  'cash back from a member’s card': deal({
    method: 'refundForMember',
    records: 'queryMemberCardLog',
    kind: 'A',
    money: 50 * yuan,
    road(which) {
      payIn(CHEN_JING, 50 * yuan);
      return refundOf(CHEN_JING, which === 'this' ? '1' : '2');
    },
  }),
  'cash onto a gift card': deal({
    method: 'rechargeMsCard',
    records: 'queryMsCardLog',
    kind: '50',
    money: 50 * yuan,
    road: (which) => cardTopUpOf(which === 'this' ? 50 * yuan : 80 * yuan),
  }),
  'cash for what was bought on credit': deal({
    method: 'rechargeForMember',
    records: 'getCreditRepaymentLogList',
    kind: '7',
    money: 5 * yuan,
    // This shares '7' with the card deal; the amounts, 5 and 8 yuan against 50 and 80, keep them
    // apart.
    road: (which) => repaymentOf(which === 'this' ? 5 * yuan : 8 * yuan),
  }),
};
