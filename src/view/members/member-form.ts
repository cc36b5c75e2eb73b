/**
 * The form that registers a member or changes him. Any screen opens it like a message box, and goes on with the member
 * that it returns.
 */
import { MEMBERS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { MemberApproval, MemberDetails, MemberForm } from '@/backend/contract/ms-member-utils';
import { answerTo, nodeAjax, refusalIn } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { showBox, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { frameDialog } from '@/global/frame-dialog';
import { addSalesGrantPermissionsRecord, delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { getStaffList } from '@/services/people/guides';
import { shopArea } from '@/services/places/areas';
import { testInput } from '@/services/validation-rules';
import { draftOf, type MemberDraft, newDraft } from './form/member-record';

export interface MemberFormQuestion {
  draft: MemberDraft;
  /** What the store tells about the member beside his own record. */
  details: MemberDetails | null;
  approval: MemberApproval | null;
  /** Where members have heard of the shop. */
  sources: string[];
  guides: GuideRecord[];
}

const dialog = frameDialog<MemberFormQuestion, Member | null>(null);
export const { asked: askedMemberForm, end: endMemberForm } = dialog;

interface Wanted {
  /** What was searched in vain; a mobile is taken over into the form. */
  mobile?: string;
  /** The member to show and to change; without him a new one is registered. */
  edit?: Member;
}

/** The member as the store has him afterwards; null when nobody was registered or changed. */
export async function openMemberForm({ mobile = '', edit }: Wanted = {}): Promise<Member | null> {
  const details = edit ? detailsOf(edit) : null;
  if (edit && !details) return null;
  const lists = answerTo([MEMBERS, 'initAddMemberInfo', 'L1']);
  if (lists.end === 'unknown') {
    tell(refusalIn(lists));
    return null;
  }
  const { hearfrom, reward } = (lists.end === 'done' && lists.data) || {};
  const guides = getStaffList().filter(({ userType }) => userType !== '9' || setting('isAllowServiceGuide'));
  const member = await dialog.ask({
    draft:
      edit && details
        ? draftOf(edit.id, details, today())
        : newDraft({ ...firstFields(mobile), salesmanId: guides[0]?.id ?? '' }, reward ?? [], guides),
    details,
    approval: edit ? approvalOf(edit) : null,
    sources: (hearfrom ?? []).map(({ value }) => value),
    guides,
  });
  if (!edit) endRegistration(member);
  return member;
}

/** A right that was lent for this registration isn't there for the next. */
function endRegistration(member: Member | null): void {
  if (member) {
    addSalesGrantPermissionsRecord('memberAdd', member.id);
    dealMemberTicketSms(member.id, 'regist', 'Y', member.id);
  } else delSalesGrantPermissionsRecord('memberAdd');
}

const firstFields = (mobile: string): Partial<MemberForm> => ({
  mobile: testInput(mobile, ['mobile']).$error ? '' : mobile,
  ...shopArea(),
});

function detailsOf({ id, no = '', superMemberId = '' }: Member): MemberDetails | null {
  let details: MemberDetails | null = null;
  let refusal = '请求失败';
  nodeAjax([MEMBERS, 'showMsMember', superMemberId, id, no], {
    success({ success, data, info }) {
      if (success) details = data;
      refusal = info || refusal;
    },
    error: ({ info }) => {
      refusal = info || refusal;
    },
    unreachable: (failure) => console.error('showMsMember', failure),
  });
  if (!details) tell(refusal);
  return details;
}

/** Whether his name may be changed, and how far he is on his way to platinum. Without an answer his name stays. */
function approvalOf({ id, no, mobile }: Member): MemberApproval {
  const answer = answerTo([MEMBERS, 'queryMemberApprove', mobile || no || id]);
  if (answer.end === 'done' && answer.data) return answer.data;
  showBox({ text: refusalIn(answer) ?? '' });
  return { platinumFlag: 'N', status: 'waiting', msMemberNameEdit: 'false' };
}

const tell = (text: string | null) => warn(text ?? '', { kind: 'error' });
