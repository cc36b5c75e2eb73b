/** What is told of a change that the store has posted: the slip first, then the notices. */
import type { PostedRecharge } from '@/backend/contract/account-changes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { dateTimeNow } from '@/core/dates';
import { setting } from '@/core/settings';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import type { PrintData } from '@/printing/content/print-data';
import { renewMsMember } from '@/services/people/current-member';
import { member as notify } from '@/services/people/notifications';
import type { SentDocument } from '@/view/pay/sent-document';
import { printAlike } from '@/view/slips/print-alike';
import { type BookChange, changeOf, openedChange } from './book-change';
import { ofMember } from './book-log';
import { changeKinds } from './change-kinds';

type Guide = Partial<Pick<GuideRecord, 'no' | 'name'>> | null;

/** What every slip says of who was served, and by whom. */
export const servedBy = (member: Member | null, guide: Guide, remarks: string): PrintData => ({
  user: app.currentUser?.no,
  ...(member && ofMember(member)),
  shopPayWays: app.shopPayWays,
  ...(setting('rechangeSelectGuide') && { cashier: guide?.no || '----' }),
  guider: guideOnSlip(guide),
  printRemarks: remarks,
});

/**
 * The name is printed only where isPrinterGuideName is on: number 7 and name A then give "[7]A",
 * and a name without a number stands alone. Otherwise the number is left, or undefined where that
 * is empty too.
 */
function guideOnSlip(guide: Guide): string | undefined {
  const { no = '', name = '' } = guide ?? {};
  if (!setting('isPrinterGuideName') || !name) return no || undefined;
  return no ? `[${no}]${name}` : name;
}

/** The notices name the time of the change each in its own way. */
const times: Record<string, string> = {
  msChangeBalance: 'transationTime',
  msBalanceRefund: 'transitionTime',
};

/**
 * Goes by the answer that the posting left on the document. Without one, posted is null: the slip
 * is still printed from the change itself, but the member isn't renewed.
 */
export function tellChange(sent: SentDocument): void {
  const change = changeOf(sent);
  const posted = (sent.posting?.answer ?? null) as PostedRecharge | null;
  // The posting's own number comes before the one under which the change was opened. A change that
  // was never opened has only the former.
  const paySeq = posted?.paySeq ?? openedChange(sent)?.salesNo;
  // The voucher is spread last, so a paySeq of its own would replace this one.
  const slip = { tplType: changeKinds[change.kind].slip, data: { paySeq, ...change.voucher } };
  attempt('凭证', () => printAlike(slip, change.copies ?? 1));
  if (posted?.msMember) renewMsMember(posted.msMember, posted.bookDef ?? undefined);
  attempt('通知', () => tellMember(change, posted));
}

/**
 * A gift card has no member, so the change ends here without a notice.
 */
function tellMember({ member, notice, kind }: BookChange, posted: PostedRecharge | null): void {
  if (!member) return;
  // The member in the posting's answer is preferred to the one that the change has carried since
  // the cashier was asked.
  const { id, no = '', name = '', mobile = '' } = posted?.msMember ?? member;
  // Spread before the notice's parameters, which win where both have the same name.
  const own = { memberName: name, memberNo: no, memberMobileNo: mobile, memberOpenID: id };
  if (notice)
    notify(mobile, notice.code, { ...own, ...notice.parameters, [times[notice.code]!]: dateTimeNow() });
  // Doesn't depend on a notice. Without an answer the ticket flag is undefined and the number
  // empty.
  if (kind === 'topUp')
    dealMemberTicketSms(member.id, 'recharge', posted?.isSendTicket, posted?.rechargeSeq ?? '');
}
