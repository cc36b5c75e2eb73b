/*
 * Builds two deals about members: registering a customer, and using up a coupon of another
 * business. Registration goes through the form's own `saveMember`, told apart by mobile number.
 * The coupons are written straight into the shop's database, then looked up in the member's list
 * and sent with `sendOnce`.
 */
import { join } from 'node:path';
import { GLOBAL, MEMBERS } from '@/backend/contract/classes';
import { type Db, openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { sendOnce } from '@/services/sent-once';
import { couponsOf, queryCoupons } from '@/view/coupons/member-coupons';
import { partnerCouponOnce } from '@/view/coupons/partner-coupon';
import { newDraft } from '@/view/members/form/member-record';
import { registrationOnce } from '@/view/members/form/register-member';
import { newSavingState, saveMember } from '@/view/members/form/save-member';
import type { Deal, Shop } from './deal';

const mobiles = { this: '13700000001', other: '13700000002' };
const registered = (db: Db, mobile: string) =>
  db.prepare('select count(*) from member where mobile = ?').pluck().get(mobile) as number;

const MEMBER = 'm80000001';
const coupons = { this: '90000000000000000001', other: '90000000000000000002' };

/** Two cinema coupons for the member. */
function addCoupons({ folder }: Shop): void {
  // A connection of its own to the shop's database, closed again before the lists are asked for.
  const db = openSqlite(join(folder, 'store.db'));
  // Both coupons are written whichever is opened. One that is there already is passed over and
  // keeps its `used` mark, so opening the deal again doesn't renew it.
  for (const no of Object.values(coupons))
    db.prepare(
      `insert or ignore into memberTicket (no, memberId, name, createDate) values (?, ?, '邻里影院代金券', '')`,
    ).run(no, MEMBER);
  db.close();
}

const isUsed = (db: Db, no: string) =>
  db.prepare('select count(*) from memberTicket where no = ? and used = 1').pluck().get(no) as number;

export const deals: Record<string, Deal> = {
  'a customer’s registration': {
    once: registrationOnce,
    method: 'addNewMsMember',
    records: 'queryMsMemberByConditionSync',
    open(_, which) {
      app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
      // Draft and saving state are new at each press; the mobile number is what makes it the same
      // customer.
      return async () => {
        const draft = newDraft({ name: '王芳', mobile: mobiles[which], sex: '2' }, [], []);
        const { saved, refusal } = await saveMember(draft, newSavingState());
        // A member isn't registered again.
        return saved || refusal?.text.includes('已是会员') ? 'done' : (refusal?.text ?? '');
      };
    },
    booked: (db) => [registered(db, mobiles.this), registered(db, mobiles.other)],
  },
  'coupons of other businesses': {
    once: partnerCouponOnce,
    method: 'verifySalesGoodsTicket',
    records: 'queryMsTicket',
    isDoneByWord: true,
    open(shop, which) {
      addCoupons(shop);
      const member = ask([MEMBERS, 'queryMsMemberByMemberId', MEMBER])!;
      const lists = queryCoupons(MEMBER, null);
      // `queryCoupons` may give a text instead of lists. That counts as having no coupons, so
      // `open` ends in null.
      const all = typeof lists === 'string' ? [] : lists.merchant!.flatMap(couponsOf);
      const coupon = all.find(({ no }) => no === coupons[which]);
      return coupon ? async () => (await sendOnce(partnerCouponOnce, { member, coupon })).end : null;
    },
    booked: (db) => [isUsed(db, coupons.this), isUsed(db, coupons.other)],
  },
};
