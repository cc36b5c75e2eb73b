/** A voucher is redeemed as it was entered, and what follows for the cashier and on paper. */
import type { GroupVerifyRequest } from '@/backend/contract/third-platform-group-utils';
import { agreesTo } from '@/core/screen/message-boxes';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { verifyRequest } from '@/services/coupons/platform-vouchers';
import { pickUpRecords } from '@/services/places/pick-up-shops';
import { type Outcome, redeemVoucher } from './redeem-voucher';
import { barCodeOf, leftUnits, nameOf, sentGoods, takenUnits, units } from './redeemed-goods';
import type { Entry } from './verify-checks';

/** An entry that nothing speaks against. */
export type WholeEntry = { [Field in 'voucher' | 'member']: NonNullable<Entry[Field]> } & Entry;

function requestOf({ platform, voucher, member, guide, pickUp }: WholeEntry): GroupVerifyRequest {
  const { depositType, item } = voucher;
  const request = verifyRequest(item, member.id, platform);
  return {
    ...request,
    verifyItems: request.verifyItems.map((each) => ({ ...each, ...sentGoods(voucher) })),
    guiderId: guide?.id ?? '',
    depositType,
    desShopType: pickUp.desShopType,
    desShopValue: depositType ? pickUpRecords(pickUp) : null,
  };
}

const sentVoucher = (code: string, { platform, voucher, member, guide }: WholeEntry) => {
  const { item, goods } = voucher;
  const { id, no, name, mobile } = member;
  return {
    ...{ code, platform, member: { id, no, name, mobile }, guideName: guide?.name ?? '' },
    name: item.detail?.name || item.subDetailList?.map((each) => each.name).join('，') || code,
    verifyCount: item.verifyCount,
    entityType: item.entityType,
    goods: goods
      .filter((each) => units(item, each) > 0)
      .map((each) => ({
        name: nameOf(each),
        barCode: barCodeOf(each),
        taken: takenUnits(voucher, each),
        left: leftUnits(voucher, each),
      })),
  };
};

/** Null: the store doubts a code, and so does the cashier. */
export async function verifyVoucher(
  code: string,
  entry: WholeEntry,
  prints: boolean,
): Promise<Outcome | null> {
  const sent = { ...sentVoucher(code, entry), request: requestOf(entry), prints };
  const outcome = await redeemVoucher(sent);
  if (outcome.end !== 'weak') return outcome;
  const question = { title: '是否继续核销', text: outcome.info, cancel: '取消', confirm: '继续' };
  return (await agreesTo({ ...question, kind: 'warning' }))
    ? redeemVoucher({ ...sent, request: { ...sent.request, isVerifyBottonCodeFlag: false } })
    : null;
}

/** Whoever has lent his right to it is written down with its records, also while nobody has confirmed them. */
export function fileOutcome(outcome: Outcome): void {
  const made = 'result' in outcome ? outcome.result : 'failure' in outcome ? outcome.failure : null;
  if (made?.exchangeIdJoin) addSalesGrantPermissionsRecord('groupVerify', made.exchangeIdJoin);
}
