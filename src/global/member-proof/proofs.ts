/** The proofs that members have given: each spares him the next questions for some minutes. */

import { shallowReactive } from 'vue';
import { toJson } from '@/backend/contract';
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberCertificationRecord } from '@/backend/contract/ms-member-utils';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { setting } from '@/core/settings';
import { type ProofUse, type ProofWay, proofUse, proofWays } from './proof-uses';

export interface TypedProof {
  way: ProofWay;
  text: string;
  /** The mobile that got the SMS code, when it isn't the member's own. */
  sentTo?: string;
}

interface GivenProof {
  /** In milliseconds. */
  date: number;
  record: MemberCertificationRecord;
  /** The code from his app, where he proved himself by it. */
  dynamicCode?: string;
}

/** The last proof for each mobile. */
const given = shallowReactive(new Map<string, GivenProof>());

/** A new member's mobile may have been proved before he was registered: then that proof is his. */
function proofOf({ id, mobile = '' }: Member): GivenProof | undefined {
  const proof = given.get(mobile);
  return proof && ['', id].includes(proof.record.memberId) ? proof : undefined;
}

/** Without a mobile of his own a member is asked each time. */
export function rememberProof(
  use: ProofUse,
  { id, mobile }: Member,
  { way, text, sentTo }: TypedProof,
): void {
  if (!mobile) return;
  given.set(mobile, {
    date: Date.now(),
    record: {
      memberId: id,
      certificationWay: way,
      certificationDate: dateTimeNow(),
      linkmanMobile: sentTo && sentTo !== mobile ? sentTo : null,
      reconfirmType: proofUse(use).unnamed ? null : use,
    },
    dynamicCode: way === 'memberPayCheckDynCode' ? text : undefined,
  });
}

export const dynamicCodeOf = (member: Member): string | undefined => proofOf(member)?.dynamicCode;

/** Whether a proof that he has given before is good for this use. */
export function isProved(use: ProofUse, member: Member): boolean {
  const proof = proofOf(member);
  if (!proof || proofUse(use).asksAnew?.()) return false;
  const minutes = Math.floor((Date.now() - proof.date) / 60_000);
  const forThisUseOnly = setting('posMemberUseReconfirm').includes(use);
  return (
    minutes < Number(setting('msMemberVerifyTime')) && (!forThisUseOnly || proof.record.reconfirmType === use)
  );
}

/** The shop asks for a proof, and none that he has given is good for this use. */
export const needsProof = (use: ProofUse, member: Member): boolean =>
  proofWays(use, member).length > 0 && !isProved(use, member);

/** A business for which the shop wanted a proof is done: the store learns who proved himself, and how. */
export function fileProof(
  member: Member,
  business: { businessType: string; businessNo: string; businessDate?: string },
): void {
  const proof = proofOf(member);
  if (!proof) return;
  const record = { ...proof.record, memberId: member.id, ...business };
  const refusal = refusalIn(answerTo([MEMBERS, 'addMsMemberCertificationRecord', toJson(record)]));
  console.log(business.businessNo + (refusal ?? '认证记录保存成功'));
}

export function forgetProof({ mobile = '' }: Member): void {
  given.delete(mobile);
}

/** `business` has ended. After those that `posSalesMemberCancel` lists, a member has to prove himself anew. */
export function forgetProofAfter(business: string, member: Member | null): void {
  if (member && setting('posSalesMemberCancel').includes(business)) forgetProof(member);
}
