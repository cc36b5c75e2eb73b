/** Redeems a voucher as the cashier has entered it. */

import type { Member } from '@/backend/contract/member';
import type { GroupVerifyRequest } from '@/backend/contract/third-platform-group-utils';
import { pick } from '@/core/pick';
import { agreesTo } from '@/core/screen/message-boxes';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { nameOfVoucher, type Platform, verifyRequest } from '@/services/coupons/platform-vouchers';
import { pickUpRecords } from '@/services/places/pick-up-shops';
import type { FoundVoucher } from './found-voucher';
import { type HandedGoods, type Outcome, type ReadyVoucher, redeemVoucher } from './redeem-voucher';
import {
  barCodeOf,
  type GoodsVoucher,
  leftUnits,
  nameOf,
  sentGoods,
  takenUnits,
  units,
} from './redeemed-goods';
import type { Entry } from './verify-checks';

/** An entry that nothing speaks against. */
export type WholeEntry = { [Field in 'voucher' | 'member']: NonNullable<Entry[Field]> } & Entry;

/** The voucher as it is sent when the customer gets nothing but coupons for it. */
export function sentVoucher(
  { code, item }: Pick<FoundVoucher, 'code' | 'item'>,
  member: Member,
  platform: Platform,
): ReadyVoucher {
  // `||` lets the code stand in for an empty name too. The empty goods and guide and `prints:
  // false` are what `verifyVoucher` replaces for a full entry.
  return {
    code,
    platform,
    member: pick(member, ['id', 'no', 'name', 'mobile']),
    name: nameOfVoucher(item) || code,
    ...pick(item, ['verifyCount', 'entityType']),
    goods: [],
    guideName: '',
    prints: false,
    request: verifyRequest(item, member.id, platform),
  };
}

/**
 * Adds to the plain request what the cashier chose. Each verify item gets the same goods of the
 * whole voucher, and they win over fields of the same name. The shop's records go along only with
 * a `depositType`, otherwise null.
 */
function wholeRequest(request: GroupVerifyRequest, { voucher, pickUp }: WholeEntry): GroupVerifyRequest {
  const { depositType, guide } = voucher;
  return {
    ...request,
    verifyItems: request.verifyItems.map((each) => ({ ...each, ...sentGoods(voucher) })),
    guiderId: guide?.id ?? '',
    depositType,
    desShopType: pickUp.desShopType,
    desShopValue: depositType ? pickUpRecords(pickUp) : null,
    isVerifyBottonCodeFlag: true,
  };
}

/**
 * Goods without units are left out. `taken` and `left` are kept apart because the slip needs both:
 * 2 taken and 1 left are printed as 3 sold, 2 of them picked up.
 */
const handedGoods = (voucher: GoodsVoucher): HandedGoods[] =>
  voucher.goods
    .filter((each) => units(voucher.item, each) > 0)
    .map((each) => ({
      name: nameOf(each),
      barCode: barCodeOf(each),
      taken: takenUnits(voucher, each),
      left: leftUnits(voucher, each),
    }));

/** Null: the store doubts a code, and so does the cashier. */
export async function verifyVoucher(entry: WholeEntry, prints: boolean): Promise<Outcome | null> {
  // Sends the voucher with the flag `isVerifyBottonCodeFlag` set. Only the end 'weak' leads to a
  // question; every other outcome goes straight back to the caller.
  const { voucher, member, platform } = entry;
  const plain = sentVoucher(voucher, member, platform);
  const sent = {
    ...plain,
    goods: handedGoods(voucher),
    guideName: voucher.guide?.name ?? '',
    prints,
    request: wholeRequest(plain.request, entry),
  };
  const outcome = await redeemVoucher(sent);
  if (outcome.end !== 'weak') return outcome;
  const question = { title: '是否继续核销', text: outcome.info, cancel: '取消', confirm: '继续' };
  // The second request differs from the first only in the flag, so the goods, guide and place stay
  // as entered. Its outcome is returned without another question, even if it is 'weak' again. If
  // the cashier declines, nothing more is sent.
  return (await agreesTo({ ...question, kind: 'warning' }))
    ? redeemVoucher({ ...sent, request: { ...sent.request, isVerifyBottonCodeFlag: false } })
    : null;
}

/** Files who has lent his right to redeem the voucher, with its records, also while those aren't confirmed. */
export function fileOutcome(outcome: Outcome): void {
  // A failure may carry record numbers as well, so both kinds of outcome are looked at. Without
  // `exchangeIdJoin` there is nothing to file the right under.
  const made = 'result' in outcome ? outcome.result : 'failure' in outcome ? outcome.failure : null;
  if (made?.exchangeIdJoin) addSalesGrantPermissionsRecord('groupVerify', made.exchangeIdJoin);
}
