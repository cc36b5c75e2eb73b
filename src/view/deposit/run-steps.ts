/** What goods that are left in the shop and goods that are fetched have in common on their way to the store. */
import { refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { authMember } from '@/global/member-proof/auth-member';
import { fileProof } from '@/global/member-proof/proofs';
import { type CodeRules, codeWords, goodsRules } from '@/view/codes/code-faults';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp } from '@/view/pay/settle-run';
import { type Owner, whoseGoods } from '@/view/records/whose-goods';

export const depositRules: CodeRules = { ...goodsRules, words: codeWords('商品', '本次寄存数量') };
export const pickRules: CodeRules = { ...goodsRules, words: codeWords('商品', '本次取货数量') };

/** What the cashier reads until the store has answered. */
export const waits = '正在提交，请稍候…';

/** Null: on to the next one. */
export type Step = () => Refusal | null | Promise<Refusal | null>;

/** The member whose goods they are proves himself, where the shop wants that. */
export const proves =
  (use: 'deposit' | 'pick', memberId: string, isExempt = async () => false): Step =>
  async () => {
    const answer = authMember(memberId);
    const member = answer.end === 'done' ? answer.data : null;
    if (!member) return inBox((answer.end === 'refused' && refusalIn(answer)) || '查询会员信息出错', 'error');
    if (setting('memberDepositCheckPwd') && !member.password)
      return inBox('会员没有设置密码,请先设置密码', 'error');
    if (await isExempt()) return null;
    return (await initMemberCheckModal(use, member)) === 'none' ? givenUp : null;
  };

/**
 * The cashier confirms whose goods move. `isOfBefore`: the next customer was looked for in vain, so an Enter out of habit
 * isn't meant for the goods of the one before.
 */
export const agreed =
  (text: string, owner: Owner, units: Record<string, number>, isOfBefore: boolean): Step =>
  () =>
    ask({ text, facts: whoseGoods(owner, units), confirm: '确认', cancelFirst: isOfBefore });

/** The member's proof is filed with the deposit or pick-up that it was for. */
export function fileProofFor(
  use: 'deposit' | 'pick',
  { memberId: id, msMobile: mobile }: { memberId: string; msMobile?: string },
  made: { salesNo?: string; salesDate?: string } | null,
): void {
  const isAsked =
    use === 'deposit'
      ? setting('memberDepositChecks').length > 0
      : setting('memberDepositCheckPwd') ||
        setting('memberDepositCheckSms') ||
        setting('memberDepositCheckDynCode');
  if (made?.salesNo && isAsked)
    fileProof({ id, mobile }, { businessType: use, businessNo: made.salesNo, businessDate: made.salesDate });
}
