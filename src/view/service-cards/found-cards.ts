/** Member, cards and reservations as one search has found them. An answer that says nothing leaves what was there. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard, ServiceCardQueryResult, ServicePreserve } from '@/backend/contract/service-cards';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { queryMsMemberById } from '@/services/people/current-member';
import { withDay } from './reservations';

export interface FoundCards {
  member: Member | null;
  /** What was typed, where it has found nothing. */
  unknown?: string;
  cards: ServiceCard[];
  reservations: ServicePreserve[];
  /** The services that the operator sees to. */
  categories: string;
  /** Half a use counts; no more comes back than was used today; cards that were passed on can be given back. */
  halves: boolean;
  onlyOfToday: boolean;
  returnsTransferred: boolean;
  /** The member hears of each use. */
  notifies: boolean;
}

export const nothingFound = (member: Member | null = null): FoundCards => ({
  member,
  cards: [],
  reservations: [],
  categories: '',
  halves: false,
  onlyOfToday: false,
  returnsTransferred: false,
  notifies: false,
});

/** What cards are looked for by: a card, the code of a reservation, a mobile, or the member who was found. */
export type CardSearch = { text: string } | { member: Member };

interface Search {
  by: CardSearch;
  /** Looks among the cards that are over, not among those that can be used. */
  expired: boolean;
}

/** Null: the screen keeps what it shows. */
export function findCards({ by, expired }: Search, shown: FoundCards): FoundCards | null {
  const text = 'text' in by ? by.text : null;
  const asked = 'member' in by ? by.member : null;
  const answer = answerTo([
    SERVICES,
    'queryUseServiceAndPreserve',
    text,
    asked?.id ?? null,
    expired ? 'expire' : 'effective',
  ]);
  if (answer.end !== 'done') {
    warn(`未能查询服务卡：${refusalIn(answer)}`, { kind: 'error' });
    return null;
  }
  const { data } = answer;
  // The cards of the customer before go, so that none of them is used for this one.
  const nobody = { ...nothingFound(), categories: shown.categories };
  if (!data || Array.isArray(data))
    return { ...nobody, member: asked ?? shown.member, unknown: text ?? undefined };
  if (data.msMember?.status === '0') {
    warn('该会员已经冻结禁用');
    return nobody;
  }
  const cards = (expired ? data.serviceExpCards : data.serviceCards) ?? [];
  const categories = data.userCategoryAuthList?.map(({ label }) => label).join('、');
  return { ...found(data, cards, asked), categories: categories ?? shown.categories };
}

function found(data: ServiceCardQueryResult, cards: ServiceCard[], asked: Member | null) {
  const [owned] = cards;
  return {
    // Without a member in the answer the owner is looked up: the customer before isn't taken for him.
    member: data.msMember ?? asked ?? (owned ? (queryMsMemberById(owned.memberId) ?? null) : null),
    cards,
    reservations: (data.preserves ?? []).map(withDay),
    halves: data.hxhalf === 'true',
    onlyOfToday: Boolean(data.msHxCurday),
    returnsTransferred: Boolean(data.msTransferReturn),
    notifies: data.posNotifiFlag === 'true' && data.serviceWritOff === 'true',
  };
}
