/** What the store and the member are asked while the form is being filled, and once more before it is sent. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { dict } from '@/services/display-filters';
import type { MemberDraft } from './member-record';

export interface AskedMobile {
  /** The mobile that was asked about last, and why the store doesn't want it. */
  asked: { mobile: string; refusal: string | null };
  /** The mobile for which a proof was given. */
  provedMobile: string;
}

const isNewMobile = ({ known, record }: MemberDraft): boolean => record.mobile !== known?.mobile;

/** Why the store doesn't want the mobile. When it can't say now, it will when the member is saved. */
export function askAboutMobile(draft: MemberDraft, state: AskedMobile): string | null {
  const { mobile } = draft.record;
  state.asked = { mobile, refusal: isNewMobile(draft) ? refusalOfMobile(mobile, draft.known) : null };
  return state.asked.refusal;
}

function refusalOfMobile(mobile: string, known: Member | null): string | null {
  const moved = known && answerTo([MEMBERS, 'modifyMemberMobileToYZCheck', known.id, mobile]);
  if (moved?.end === 'refused' && moved.info) return moved.info;
  if (!app.netOnline) return null;
  const answer = answerTo([MEMBERS, 'checkMsMobile', mobile, known !== null]);
  return answer.end === 'refused' ? answer.info || '该手机号码不能使用' : null;
}

/** A known member's code goes to the number that the store holds; a new one's to his mobile, or to a contact. */
export async function provesMobile(draft: MemberDraft, state: AskedMobile): Promise<boolean> {
  const { known, record } = draft;
  if (!isNewMobile(draft) || state.provedMobile === record.mobile) return true;
  const newMember = { id: '', name: record.name, mobile: record.mobile };
  const proof = known
    ? await initMemberCheckModal('qryMemberUpdateMobile', known)
    : await initMemberCheckModal('regist', newMember, codeReceivers(draft));
  if (proof === 'none') return false;
  state.provedMobile = record.mobile;
  return true;
}

const codeReceivers = ({ record }: MemberDraft) =>
  record.moreRelation
    .filter(({ checked, mobile }) => checked && mobile)
    .map(({ relation, name, mobile }) => ({
      id: mobile,
      name: `(${dict(relation, 'ms_relation') ?? ''})${name}-${mobile}`,
    }));

/** Finds the member who brought this one. Returns why there is none; a till without network doesn't ask. */
export function findIntroducer({ record, introducer }: MemberDraft): string | null {
  introducer.name = '';
  record.introducer = '';
  if (!introducer.mobile || !app.netOnline) return null;
  const answer = answerTo([MEMBERS, 'msMemberMobile', introducer.mobile]);
  if (answer.end !== 'done') return refusalIn(answer);
  introducer.name = answer.data?.name ?? '';
  record.introducer = answer.data?.id ?? '';
  return record.introducer ? null : '未找到介绍人';
}

/** The introducer's mobile may have been typed without leaving the field, and so not been looked up. */
export const missesIntroducer = (draft: MemberDraft): string | null =>
  draft.introducer.mobile && !draft.record.introducer ? findIntroducer(draft) : null;
