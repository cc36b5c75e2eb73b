/** From the filled form to the store: the checks, the question, the member's proof, and what follows for him. */
import type { Member } from '@/backend/contract/member';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { datafomat } from '@/core/dates';
import { agreesTo } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { queryMsMemberById } from '@/services/people/current-member';
import { lookUp } from '../store-members';
import { type AskedMobile, askAboutMobile, missesIntroducer, provesMobile } from './form-checks';
import { change, draftRefusal, type MemberDraft, type Refusal, registration } from './member-record';

type Sending = () => Answer<{ id: string }>;

/** How far a form has come. */
export interface SavingState extends AskedMobile {
  /** Sent without an answer: nobody knows whether the store has done it. Until then the draft stays as it is. */
  unanswered: Sending | null;
}

export const newSavingState = (): SavingState => ({
  asked: { mobile: '', refusal: null },
  provedMobile: '',
  unanswered: null,
});

/** The member as the store has him now, or what has to be mended first. Neither: the cashier thought better of it. */
export interface SaveEnd {
  saved?: Member;
  refusal?: Refusal;
}

const refusedAt = (part: Refusal['part'], field: string, text: string): SaveEnd => ({
  refusal: { part, field, text },
});

export async function saveMember(draft: MemberDraft, state: SavingState): Promise<SaveEnd> {
  if (state.unanswered) return sendAgain(draft, state, state.unanswered);
  const refusal = draftRefusal(draft, datafomat(new Date()));
  if (refusal) return { refusal };
  const introducerRefusal = missesIntroducer(draft);
  if (introducerRefusal) return refusedAt('personal', 'introducer', introducerRefusal);
  const mobileRefusal = askAboutMobile(draft, state);
  if (mobileRefusal) return refusedAt('first', 'mobile', mobileRefusal);
  const send = sendingOf(draft);
  return (await isConfirmed(draft)) && (await provesMobile(draft, state)) ? settle(draft, state, send) : {};
}

async function isConfirmed({ known, record }: MemberDraft): Promise<boolean> {
  return agreesTo({
    title: known ? '确认修改会员信息？' : '确认新增会员？',
    text: `${record.name}  ${record.mobile}`,
    cancel: '取消',
  });
}

/** What is sent is settled now, whatever happens to the draft. */
function sendingOf(draft: MemberDraft): Sending {
  if (draft.known) {
    const call = change(draft, draft.known);
    return () => answerTo(call);
  }
  const call = registration(draft);
  return () => answerTo(call);
}

/** Whoever is found under the mobile was registered by what was sent before. */
function sendAgain(draft: MemberDraft, state: SavingState, send: Sending): SaveEnd {
  if (!draft.known) {
    const found = registeredWith(draft.record.mobile);
    if (found === 'unknown') return unanswered(draft);
    if (found) return { saved: found };
  }
  return settle(draft, state, send);
}

function registeredWith(mobile: string): Member | null | 'unknown' {
  const answer = lookUp(mobile);
  if (answer.end !== 'done') return 'unknown';
  return [answer.data ?? []].flat().find((member) => member.mobile === mobile) ?? null;
}

const unanswered = ({ known }: MemberDraft): SaveEnd =>
  refusedAt(
    'first',
    'mobile',
    known
      ? '门店系统没有回应，不知道修改是否已保存，请再试一次。'
      : '门店系统没有回应，不知道会员是否已登记。再按一次会先查询，不会重复登记。',
  );

function settle(draft: MemberDraft, state: SavingState, send: Sending): SaveEnd {
  const { known, record } = draft;
  const answer = send();
  const id = known?.id ?? (answer.end === 'done' ? answer.data?.id : '');
  const isClear = answer.end !== 'unknown' && id !== undefined;
  state.unanswered = isClear ? null : send;
  if (!isClear) return unanswered(draft);

  const hadPassword = record.password !== '';
  record.password = '';
  draft.password2 = '';
  const refusal = refusalIn(answer);
  if (refusal && hadPassword) return refusedAt('personal', 'password', `${refusal}\n请重新输入会员密码`);
  if (refusal) return refusedAt('first', 'mobile', refusal);

  const saved = queryMsMemberById(id) ?? { ...known, id, name: record.name, mobile: record.mobile };
  if (known) tellInPassing('修改会员信息成功');
  return { saved };
}
