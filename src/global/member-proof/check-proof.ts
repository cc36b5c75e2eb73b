/** What a member shows as his proof, and whether it is one. */
import { COMMON, GOODS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';
import { missingText, type ProofUse, type ProofWay } from './proof-uses';
import { rememberProof, type TypedProof } from './proofs';

const noMobile = '请输入手机号码';

/** Sends an SMS code. Returns why it didn't go. */
export const sendProofCode = (mobile: string): string | null =>
  mobile ? refusalIn(answerTo([COMMON, 'posSendSmsCode', mobile])) : noMobile;

const checks: Record<ProofWay, (member: Member, text: string, mobile: string) => string | null> = {
  memberPayCheckPwd: ({ mobile = '', password }, text) =>
    password && encrypt(text, mobile) === password ? null : '会员密码错误!',
  memberPayCheckSms: (_, text, mobile) =>
    mobile ? refusalIn(answerTo([COMMON, 'PosCheckSmsCode', mobile, text])) : noMobile,
  memberPayCheckDynCode: ({ id }, text) => refusalIn(answerTo([GOODS, 'checkMemberDynamicCode', id, text])),
};

/** Why the proof is refused. Null: it has passed, and is remembered. */
export function checkProof(use: ProofUse, member: Member, proof: TypedProof): string | null {
  const { way, text, sentTo } = proof;
  if (!text) return missingText(use, way);
  const mobile = sentTo ?? member.mobile ?? '';
  const refusal = checks[way](member, text, mobile);
  if (refusal) return refusal;
  rememberProof(use, member, proof);
  console.log(`${member.mobile}认证成功`);
  return null;
}
