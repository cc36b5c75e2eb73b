/**
 * Members are found by what somebody types or scans: one is taken, of several the cashier chooses, and who has to
 * prove himself is asked. Each screen looks in its own way and does something else with him.
 */
import type { Member } from '@/backend/contract/member';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { initMemberCheckModal, type Proof } from '@/global/member-proof/ask-proof';
import { isProved, rememberProof } from '@/global/member-proof/proofs';
import { provesAtLookup } from '@/services/people/current-member';
import { chooseMember } from './member-choice';

export interface MemberSearch {
  /** The store's method with its arguments. */
  ask(text: string): Answer<Member | Member[]>;
  /** Why he isn't served here, which he hears before he has to prove himself. Null: he is. */
  refusal(member: Member): BoxOptions | null;
  asksProof: boolean;
  /** The store knows nobody: the offer to register, or a box. */
  nobody(text: string): void;
  /** Whose member he becomes. Null: nobody's, since the store hasn't said, or he wasn't chosen or proved. */
  taken(member: Member | null, proof: Proof): void;
}

export async function searchMember(search: MemberSearch, text: string): Promise<void> {
  const answer = search.ask(text);
  if (answer.end !== 'done') {
    showBox({ title: '操作提示', text: `未能查询会员：${refusalIn(answer)}`, kind: 'error' });
    search.taken(null, 'none');
    return;
  }
  const [only, ...others] = [answer.data ?? []].flat();
  if (!only) {
    search.nobody(text);
    return;
  }
  const member = others.length > 0 ? await chosenOf([only, ...others]) : only;
  const refusal = member && search.refusal(member);
  if (refusal) showBox(refusal);
  const proof = member && !refusal ? await proofOf(search, member, text) : 'none';
  search.taken(proof === 'none' ? null : member, proof);
}

/** The list may be a while old, and short: the one who is chosen is looked up once more. */
async function chosenOf(members: Member[]): Promise<Member | null> {
  const chosen = await chooseMember(members);
  if (!chosen) return null;
  const answer = answerTo([
    'com.qom.pos.msmember.MsMemberUtils',
    'queryMsMemberByConditionSync',
    chosen.id,
    false,
  ]);
  const known = answer.end === 'done' ? [answer.data ?? []].flat() : [];
  return known.find(({ id }) => id === chosen.id) ?? chosen;
}

/** The code from the app on his phone, by which he was found, proves him too. */
async function proofOf({ asksProof }: MemberSearch, member: Member, text: string): Promise<Proof> {
  if (member.dtmMember) {
    rememberProof('qryMember', member, { way: 'memberPayCheckDynCode', text });
    return 'proved';
  }
  if (asksProof && provesAtLookup(member)) return initMemberCheckModal('qryMember', member);
  return isProved('qryMember', member) ? 'proved' : 'notAsked';
}
