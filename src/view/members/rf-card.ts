/** A member's card that a reader has read. It stands for one of his books of stored value. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { MemberRfCard } from '@/backend/contract/ms-member-utils';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { askText } from '@/global/ask-text';

/** The card's numbers and the book that it pays from, which it may not have yet. */
export interface RfCard extends Omit<MemberRfCard, 'needBindCard'> {
  /** The card has just been bound. */
  isNew?: true;
}

/**
 * A card that isn't bound yet is bound to the member first, by its printed number. With `opensBook` the caller binds
 * it, together with the book that it opens. Null: the store refuses the card, or the cashier has given it up.
 */
export async function readMemberRfCard(
  { id }: Member,
  cardNo: string,
  opensBook = false,
): Promise<RfCard | null> {
  const read = () => answerTo([MEMBERS, 'readMemberRfCard', id, cardNo]);
  const first = read();
  if (first.end !== 'done') warn(refusalIn(first), { kind: 'error' });
  if (first.end !== 'done' || !first.data) return null;
  const { needBindCard, cardSeq } = first.data;
  if (needBindCard !== '1') return first.data;

  let card: RfCard | null = null;
  let unanswered = false;
  function bind(typedNo: string): string | undefined {
    if (!typedNo) return '请输入会员实体卡号!';
    if (opensBook) {
      card = { cardNo: typedNo, cardSeq, msAcctBookDefId: '' };
      return undefined;
    }
    if (unanswered) {
      // The last binding got no answer: the card itself tells whether it was bound.
      const now = read();
      if (now.end !== 'done') return refusalIn(now) ?? undefined;
      if (now.data?.needBindCard !== '1') {
        card = now.data;
        return undefined;
      }
    }
    const bound = answerTo([MEMBERS, 'bindMemberRfCard', id, typedNo, cardSeq]);
    unanswered = bound.end === 'unknown';
    if (bound.end === 'done') card = bound.data;
    return refusalIn(bound) ?? undefined;
  }
  await askText({ title: '绑定会员实体卡', placeholder: '请输入会员实体卡号', scanned: true, check: bind });
  return card && { ...(card as RfCard), isNew: true };
}
