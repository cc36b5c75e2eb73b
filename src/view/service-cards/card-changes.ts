/** A card gets another number or another owner. After silence the cards as the store has them say whether it has. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard } from '@/backend/contract/service-cards';
import { app, ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import type { Seen, SentOnce } from '@/services/sent-once';

/** The card as its member has it now, also one that is over. Undefined: he hasn't; null: nobody says. */
function cardOf(memberId: string, { id, serviceNo }: ServiceCard): ServiceCard | undefined | null {
  const cards: ServiceCard[] = [];
  for (const which of ['effective', 'expire'] as const) {
    const list = answerTo([SERVICES, 'queryUseServiceAndPreserve', null, memberId, which]);
    if (list.end !== 'done') return null;
    if (list.data && !Array.isArray(list.data))
      cards.push(...(list.data.serviceCards ?? []), ...(list.data.serviceExpCards ?? []));
  }
  return cards.find((card) => card.id === id) ?? cards.find((card) => card.serviceNo === serviceNo);
}

/** While its member has it, nothing was done. A card that is gone doesn't say by what. */
export function lookAtOwner(card: ServiceCard, now = cardOf(card.memberId, card)): Seen<never> | null {
  if (now === null) return null;
  return {
    has: now ? false : null,
    list: [[now?.serviceNo ?? card.serviceNo, now ? '仍在原会员名下' : '原会员名下已没有此卡']],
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
  isWhole: Boolean,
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
