/** The customer at hand is registered, shown, changed. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { askText, type TextQuestion } from '@/global/ask-text';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { isProved } from '@/global/member-proof/proofs';
import { renewMsMember, setMsMember } from '@/services/people/current-member';
import { namedShop, member as notifyMember } from '@/services/people/notifications';
import { openMemberBalances } from '@/view/members/member-balances';
import { openMemberForm } from '@/view/members/member-form';
import { syncMember } from '@/view/members/sync-member';
import type { Sale } from '../sale-state';
import { mayChangeMember, orderOfOther } from './serve-member';

/** The new member is served at once, unless the cashier keeps what he had chosen for another. */
export async function newMsMemberAdd(sale: Sale, mobile = ''): Promise<void> {
  // A form that is closed without a member ends everything here, before any notice is sent.
  const member = await openMemberForm({ mobile });
  if (!member) return;
  welcome(member);
  // A refusal is shown as a box and rules out serving the new member; mayChangeMember is then not
  // even asked. The member stays registered and has been welcomed either way.
  const refusal = orderOfOther(sale, member);
  if (refusal) showBox(refusal);
  const isServed = !refusal && (await mayChangeMember(sale));
  if (isServed) setMsMember(member, { proved: isProved('qryMember', member) });
  // A top-up is offered only if both the function and the setting are on, and only to a member who
  // is now being served, since the recharge page opens for the customer at hand.
  const sellsTopUps = app.funConfig.isNeedMemberCard && setting('isNeedMemberCardRechange');
  if (!isServed || !sellsTopUps) {
    tellInPassing('新增成功');
    return;
  }
  const offer = { text: '是否马上充值？', confirm: '马上充值', cancel: '返回收银', cancelFirst: true };
  if (await agreesTo({ title: '新增成功', kind: 'success', ...offer }))
    runOperation('redirectPath', '/pay/recharge');
}

function welcome({ no, name, mobile }: Member): void {
  // The notice goes to the mobile, so without one there is nobody to send it to.
  if (!mobile) return;
  notifyMember(mobile, 'registerMember_notice', {
    memberName: name || '会员',
    memberNo: no,
    memberMobileNo: mobile,
    operTime: dateTimeNow(),
    ...namedShop(),
  });
}

/** In a service sale a mobile is enough. */
export async function addPotentialMember(mobile: string): Promise<void> {
  const question = {
    title: '输入潜在会员手机号码',
    text: '没有查找到数据,转成潜在会员?',
    placeholder: '输入手机号码',
    value: mobile,
  };
  // The number that was searched for stands in the field already, and the cashier can correct it
  // before it is sent.
  const member = await askForMobile(question, '请输入手机号码！', (typed) =>
    answerTo([MEMBERS, 'addPotentialMsMember', typed]),
  );
  if (!member) return;
  setMsMember(member);
  tellInPassing('新增潜在会员成功!');
}

/** Asks until the store takes the mobile. A number that is sent once more changes nothing. */
async function askForMobile(
  question: Omit<TextQuestion, 'check'>,
  missing: string,
  send: (mobile: string) => Answer<Member>,
): Promise<Member | null> {
  // check can only hand back a complaint, so the member that the store returns is put aside here.
  // If the cashier gives up, the list stays empty and the result is null.
  const taken: Member[] = [];
  function check(mobile: string): string | undefined {
    if (!mobile) return missing;
    const answer = send(mobile);
    if (answer.end === 'done' && answer.data) taken.push(answer.data);
    // A text keeps the question open with the refusal. The null of an answer without one becomes
    // undefined, as check has to return.
    return refusalIn(answer) ?? undefined;
  }
  await askText({ ...question, check });
  return taken[0] ?? null;
}

/**
 * Warns by itself when nobody is served, so callers just stop on null.
 */
function servedMember(): Member | null {
  if (!app.msMember) warn('请先输入会员信息');
  return app.msMember;
}

/** The member's details, which can be changed there too. */
export async function viewUserInfo(): Promise<void> {
  const member = servedMember();
  // Without a member the null goes straight through and no form opens.
  const changed = member && (await openMemberForm({ edit: member }));
  if (changed) renewMsMember(changed);
}

/** What the member has on his card and in his further books. */
export const getMemberTotalBalance = (): void => openMemberBalances(app.msMember);

export async function updateMsMobile(): Promise<void> {
  const member = servedMember();
  // The proof comes before the question for the new number. With 'none' nothing is asked or sent,
  // and the mobile stays as it is.
  if (!member || (await initMemberCheckModal('qryMemberUpdateMobile', member)) === 'none') return;
  const question = { title: '更新会员手机号码', placeholder: '请输入新的手机号码' };
  const changed = await askForMobile(question, '手机号码不能为空！', (mobile) =>
    answerTo([MEMBERS, 'updateMsMobile', member.id, member.no ?? '', mobile]),
  );
  if (!changed) return;
  // Still the same customer with new details, so he is renewed and not set as if another had come.
  renewMsMember(changed);
  tellInPassing('会员信息更新成功');
}

/** Without an answer nobody is served any more. */
export async function syncMsMember(sale: Sale): Promise<void> {
  // Syncing can end with nobody being served, so the change has to be permitted before it starts.
  // Without a member there is nothing to give up, and no question.
  if (app.msMember && !(await mayChangeMember(sale))) return;
  if (!syncMember()) setMsMember(null);
}
