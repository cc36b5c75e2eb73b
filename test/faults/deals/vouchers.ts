/*
 * Deals with vouchers of another platform: two that redeem them and one that takes the redemption
 * back. Redeeming first asks for an earlier outcome of the code, and only without one does it
 * prepare, count and verify the voucher. Taking back needs redeemed vouchers, so open makes them
 * if the member has no records yet. All are counted in groupVerify, where status 2 marks a
 * redeemed voucher and 4 one given back.
 */
import { toJson } from '@/backend/contract';
import { MEMBERS, PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { Db } from '@/backend/store/sqlite.mjs';
import { ask } from '@/core/calls/backend';
import { verifyPrepare, verifyRequest } from '@/services/coupons/platform-vouchers';
import { initFirstDesShop } from '@/services/places/pick-up-shops';
import { sendOnce } from '@/services/sent-once';
import { countVouchers, voucherOf } from '@/view/platform-vouchers/found-voucher';
import { takeBackOnce } from '@/view/platform-vouchers/record-actions';
import { earlierOutcome, recordsOf, voucherOnce } from '@/view/platform-vouchers/redeem-voucher';
import { verifyVoucher } from '@/view/platform-vouchers/verify-voucher';
import type { Deal } from './deal';

const platform = { value: '01', name: '抖音' };
const chenJing = () => ask([MEMBERS, 'queryMsMemberByMemberId', 'm80000001'])!;

/**
 * The count belongs to the identity of a deal: the same code shown for one and for two vouchers
 * makes two different deals.
 */
interface Shown {
  code: string;
  count: number;
}

/** The customer shows a code: what became of it before comes first. */
async function redeem({ code, count }: Shown): Promise<string> {
  // With an earlier outcome nothing is verified again, even if it was for another number of
  // vouchers.
  let outcome = await earlierOutcome(platform, code);
  if (!outcome) {
    const found = await verifyPrepare(code, platform, { coupons: null, presets: 'one' });
    // The text of the refusal becomes the result of the press.
    if ('refusal' in found) return found.refusal;
    const voucher = voucherOf(code, found.items)!;
    countVouchers(voucher, count);
    outcome = await verifyVoucher(
      { platform, member: chenJing(), pickUp: initFirstDesShop(), voucher },
      true,
    );
  }
  // The screen shows how many vouchers it was.
  const isThis = outcome?.end === 'verified' && outcome.sent.verifyCount === count;
  // An outcome for two vouchers where one was asked for comes back as verified and not as done, so
  // the caller sees that it was the other deal.
  return isThis ? 'done' : (outcome?.end ?? '');
}

const redeemed = (db: Db, { code, count }: Shown): number =>
  db
    .prepare(
      `select count(*) from groupVerify where code = ? and status = '2' and json_extract(requestJson, '$.verifyCount') = ?`,
    )
    .pluck()
    .get(code, count) as number;

const vouchers = (shown: Record<'this' | 'other', Shown>): Deal => ({
  once: voucherOnce,
  method: 'douVerify',
  records: 'queryVerifyByCond',
  // Nothing is looked up in open, so it never returns null; each press starts from the code.
  open: (_, which) => () => redeem(shown[which]),
  booked: (db) => [redeemed(db, shown.this), redeemed(db, shown.other)],
});

const taken = { this: 'DY10001', other: 'DY10003' };

/** Both were redeemed a moment ago. */
async function redeemBoth(): Promise<void> {
  for (const code of Object.values(taken)) {
    const [item] = ask([PLATFORM_VOUCHERS, 'verifyPrepare', code, platform.value])!;
    // Redeems a single voucher of the code, however many the answer would allow.
    const one = { ...item!, canVerifyCount: 1, verifyCount: 1 };
    ask([PLATFORM_VOUCHERS, 'douVerify', toJson(verifyRequest(one, chenJing().id, platform))]);
  }
}

const isBack = (db: Db, code: string) =>
  db.prepare(`select count(*) from groupVerify where code = ? and status = '4'`).pluck().get(code) as number;

export const deals: Record<string, Deal> = {
  'vouchers of other platforms': vouchers({
    this: { code: 'DY10001', count: 1 },
    other: { code: 'DY10003', count: 1 },
  }),
  'goods for vouchers of one code': vouchers({
    this: { code: 'DY10004', count: 1 },
    other: { code: 'DY10004', count: 2 },
  }),
  'vouchers given back': {
    once: takeBackOnce,
    method: 'douCancelVerify',
    isDoneByWord: true,
    open(_, which) {
      // A function, because the records are read again after redeemBoth may have added to them.
      const records = () => recordsOf(platform.value, chenJing(), '2000-01-01') ?? [];
      // Not awaited, which works because redeemBoth has no await inside and is finished when the
      // call returns. With an await added there, the next line would look for its row too early.
      if (records().length === 0) redeemBoth();
      const row = records().find(({ certificateId }) => certificateId === taken[which])!;
      const sent = { row, guideId: '', isReturn: false };
      // Only a redeemed voucher can be given back; once its status has changed, open returns null.
      return row.status === '2' ? async () => (await sendOnce(takeBackOnce, sent)).end : null;
    },
    booked: (db) => [isBack(db, taken.this), isBack(db, taken.other)],
  },
};
