/** From the filled form to the store: the checks, the question, the member's proof, and what follows for him. */
import type { Member } from '@/backend/contract/member';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { agreesTo } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { queryMsMemberById } from '@/services/people/current-member';
import { sendOnce } from '@/services/sent-once';
import { type AskedMobile, askAboutMobile, missesIntroducer, provesMobile } from './form-checks';
import { change, draftRefusal, type MemberDraft, type Refusal, registration } from './member-record';
import { registeredWith, registrationOnce } from './register-member';

/** `isOpen`: nobody knows whether the store has done it. */
type Sending = () => Promise<{ id?: string; refusal?: string; isOpen?: true }>;

/** How far a form has come. */
interface SavingState extends AskedMobile {
  /** What was sent and not answered yet. Until it is, the form is locked. */
  unanswered: Sending | null;
}

export const newSavingState = (): SavingState => ({
  asked: { mobile: '', refusal: null },
  provedMobile: '',
  unanswered: null,
});

/** The member as the store has him now, or what has to be mended first. Neither: the cashier thought better of it. */
interface SaveEnd {
  saved?: Member;
  refusal?: Refusal;
}

const refusedAt = (part: Refusal['part'], field: string, text: string): SaveEnd => ({
  refusal: { part, field, text },
});

export async function saveMember(draft: MemberDraft, state: SavingState): Promise<SaveEnd> {
  if (state.unanswered) return settle(draft, state, state.unanswered);
  const refusal = draftRefusal(draft, today());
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

/** Settles now what will be sent: later changes to the draft don't reach it. */
function sendingOf(draft: MemberDraft): Sending {
  const { known, record } = draft;
  if (known) {
    const call = change(draft, known);
    return async () => {
      const answer = answerTo(call);
      if (answer.end === 'done') return { id: known.id };
      const isOpen = answer.end === 'unknown';
      return isOpen ? { refusal: unsaved, isOpen } : { refusal: refusalIn(answer) };
    };
  }
  const sent = { name: record.name.trim(), mobile: record.mobile, call: registration(draft) };
  return async () => {
    const end = await sendOnce(registrationOnce, sent);
    if (end.end === 'done') return { id: end.data?.id ?? registeredWith(sent.mobile)?.id };
    const isOpen = end.end === 'missing' || end.end === 'unknown';
    return { refusal: end.info, ...(isOpen && { isOpen }) };
  };
}

const unsaved = '门店系统没有回应，不知道修改是否已保存，请再试一次。';

async function settle(draft: MemberDraft, state: SavingState, send: Sending): Promise<SaveEnd> {
  const { known, record } = draft;
  const { id, refusal, isOpen } = await send();
  state.unanswered = isOpen ? send : null;
  if (isOpen) return refusedAt('first', 'mobile', refusal!);

  const hadPassword = record.password !== '';
  record.password = '';
  draft.password2 = '';
  if (refusal && hadPassword) return refusedAt('personal', 'password', `${refusal}\n请重新输入会员密码`);
  if (refusal || !id) return refusedAt('first', 'mobile', refusal ?? '会员已经登记，请按手机号查询');

  const saved = queryMsMemberById(id) ?? { ...known, id, name: record.name, mobile: record.mobile };
  if (known) tellInPassing('修改会员信息成功');
  return { saved };
}
