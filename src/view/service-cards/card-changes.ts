/** A card gets another number or another owner. After silence the store's list of cards says whether it did. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard } from '@/backend/contract/service-cards';
import { app, ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import type { Seen, SentOnce } from '@/services/sent-once';

const lists = { effective: 'serviceCards', expire: 'serviceExpCards' } as const;

/** The card as its member has it now, in one of these lists. Undefined: he hasn't; null: the store doesn't say. */
function cardOf(
  memberId: string,
  { id, serviceNo }: ServiceCard,
  among: (keyof typeof lists)[] = ['effective', 'expire'],
): ServiceCard | undefined | null {
  const cards: ServiceCard[] = [];
  for (const which of among) {
    const list = answerTo([SERVICES, 'queryUseServiceAndPreserve', null, memberId, which]);
    if (list.end !== 'done') return null;
    if (list.data && !Array.isArray(list.data)) cards.push(...(list.data[lists[which]] ?? []));
  }
  return cards.find((card) => card.id === id) ?? cards.find((card) => card.serviceNo === serviceNo);
}

/**
 * While its old owner can use a card, it was neither passed on nor given back. A card that is gone or over proves
 * nothing: some stores keep those that were given back among the ones that are over.
 */
export function lookAtOwner(
  card: ServiceCard,
  now = cardOf(card.memberId, card, ['effective']),
): Seen<never> | null {
  if (now === null) return null;
  return {
    has: now ? false : null,
    list: [[now?.serviceNo ?? card.serviceNo, now ? '仍在原会员名下' : '原会员已没有可用的此卡']],
  };
}

interface SentNumber {
  card: ServiceCard;
  owner: Member;
  newNo: string;
}

export const numberOnce: SentOnce<SentNumber, boolean> = {
  kind: 'serviceNo',
  screen: '/service/index',
  keyOf: ({ card }) => card.id,
  nameOf: ({ card, owner, newNo }) =>
    `修改卡号 ${card.cardName} ${card.serviceNo} → ${newNo} ${owner.name ?? ''}`,
  send: ({ card, newNo }, named) => answerTo([SERVICES, 'updateServiceNo', newNo, card.serviceNo], named),
  // Some stores only answer with a text that it is done.
  isWhole: (isDone, info) => Boolean(isDone || info),
  look({ card, newNo }) {
    const now = cardOf(card.memberId, card);
    return now?.serviceNo === newNo ? { has: true } : lookAtOwner(card, now);
  },
  finish() {},
};

interface SentTransfer {
  card: ServiceCard;
  owner: Member;
  to: Member;
}

export const transferOnce: SentOnce<SentTransfer, boolean> = {
  kind: 'serviceTransfer',
  screen: '/service/index',
  keyOf: ({ card }) => card.id,
  nameOf: ({ card, owner, to }) =>
    `转让 ${card.cardName} ${card.serviceNo} ${owner.name ?? ''} → ${to.name ?? to.mobile ?? ''}`,
  send: ({ card, to }, named) =>
    answerTo(
      [
        SERVICES,
        'transferServiceCard',
        to.id,
        card.serviceNo,
        card.memberId,
        ownShopId(),
        app.currentUser?.id ?? '',
      ],
      named,
    ),
  isWhole: Boolean,
  look({ card, to }) {
    const theirs = cardOf(to.id, card);
    return theirs ? { has: true } : theirs === null ? null : lookAtOwner(card);
  },
  finish() {},
};
