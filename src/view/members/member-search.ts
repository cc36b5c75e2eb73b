/**
 * Finds a member by what is typed or scanned: the cashier chooses among several, and the member proves himself where he
 * has to. Each screen has its own search and rules, and does something else with him.
 */
import type { Member } from '@/backend/contract/member';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { type BoxOptions, showBox, warn } from '@/core/screen/message-boxes';
import { initMemberCheckModal, type Proof } from '@/global/member-proof/ask-proof';
import { isProved, rememberProof } from '@/global/member-proof/proofs';
import { withLevelName } from '@/services/people/current-member';
import { chooseMember } from './member-choice';

type Found = Answer<Member | Member[]>;

export interface MemberSearch {
  /** The store's method with its arguments. */
  ask(text: string): Found | Promise<Found>;
  /** Looks up the member who was chosen from a list: his record there may be old and short. */
  askAgain?(chosen: Member): Found;
  /** Why the member can't be taken, told before he has to prove himself. Null: he can. */
  refusal(member: Member, isChosen: boolean): BoxOptions | null;
  /** Whether he has to prove himself; without it nobody has to. */
  needsProof?(member: Member): boolean;
  /** Among several members the first one is marked. */
  marksFirst?: true;
}

/** "failed": the store didn't say, and the cashier was told. "left": he was refused, not chosen, or not proved. */
export interface MemberFound {
  end: 'found' | 'nobody' | 'failed' | 'left';
  member: Member | null;
  proof: Proof;
  /** The cashier has chosen him among several. */
  isChosen?: boolean;
  /** The store has answered "nobody" by an empty list, and not by an answer without data. */
  isNoneListed?: boolean;
}

/** A frozen member is taken when he is found alone, and can't be chosen from a list. */
export const frozenInList = ({ status }: Member, isChosen: boolean): BoxOptions | null =>
  isChosen && status === '0' ? { text: '该会员已经冻结禁用', kind: 'warning' } : null;

const without = (end: 'nobody' | 'failed' | 'left'): MemberFound => ({ end, member: null, proof: 'none' });

export async function searchMember(search: MemberSearch, text: string): Promise<MemberFound> {
  const answer = await search.ask(text);
  if (answer.end !== 'done') {
    warn(`未能查询会员：${refusalIn(answer)}`, { kind: 'error' });
    return without('failed');
  }
  const members = [answer.data ?? []].flat();
  const [only] = members;
  if (!only) return { ...without('nobody'), isNoneListed: Array.isArray(answer.data) };
  const isChosen = members.length > 1;
  const member = isChosen ? await chosenOf(search, members) : only;
  const refusal = member && search.refusal(member, isChosen);
  if (refusal) showBox(refusal);
  const proof = member && !refusal ? await proofOf(search, member, text) : 'none';
  return member && proof !== 'none'
    ? { end: 'found', member: withLevelName(member), proof, isChosen }
    : without('left');
}

async function chosenOf(search: MemberSearch, members: Member[]): Promise<Member | null> {
  const { refusal, askAgain, marksFirst } = search;
  const chosen = await chooseMember({ members, refusal: (member) => refusal(member, true), marksFirst });
  const answer = chosen && askAgain?.(chosen);
  const known = answer?.end === 'done' ? [answer.data ?? []].flat() : [];
  return known.find(({ id }) => id === chosen?.id) ?? chosen;
}

/** The code from the app on his phone, by which he was found, proves him too. */
async function proofOf({ needsProof }: MemberSearch, member: Member, text: string): Promise<Proof> {
  if (member.dtmMember) {
    rememberProof('qryMember', member, { way: 'memberPayCheckDynCode', text });
    return 'proved';
  }
  if (needsProof?.(member)) return initMemberCheckModal('qryMember', member);
  return isProved('qryMember', member) ? 'proved' : 'notAsked';
}
