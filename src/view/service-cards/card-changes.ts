/** A card gets another number or another owner. After silence the cards as the store has them say whether it has. */
import type { Member } from '@/backend/contract/member';
import type { ServiceCard } from '@/backend/contract/service-cards';
import { app, ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { type SentEnd, sendOnce } from '@/services/sent-once-old';

const SERVICES = 'com.qom.pos.service.ServiceUtils';

/** Whether the member has the card now, under this number. Null: nobody says. */
export function hasCard(memberId: string, serviceNo: string): boolean | null {
  const lists = (['effective', 'expire'] as const).map((which) =>
    answerTo([SERVICES, 'queryUseServiceAndPreserve', null, memberId, which]),
  );
  const cards: ServiceCard[] = [];
  for (const list of lists) {
    if (list.end !== 'done') return null;
    if (list.data && !Array.isArray(list.data))
      cards.push(...(list.data.serviceCards ?? []), ...(list.data.serviceExpCards ?? []));
  }
  return cards.some((card) => card.serviceNo === serviceNo);
}

interface SentNumber {
  card: ServiceCard;
  newNo: string;
}

export const updateServiceNo = (sent: SentNumber): SentEnd<SentNumber> =>
  sendOnce(
    {
      key: `serviceNo ${sent.card.serviceNo}`,
      send: ({ card, newNo }) => answerTo([SERVICES, 'updateServiceNo', newNo, card.serviceNo]),
      look: ({ card, newNo }) => hasCard(card.memberId, newNo),
    },
    sent,
  );

export interface SentTransfer {
  card: ServiceCard;
  to: Member;
}

export const transferServiceCard = (sent: SentTransfer): SentEnd<SentTransfer> =>
  sendOnce(
    {
      key: `serviceTransfer ${sent.card.serviceNo}`,
      send: ({ card, to }) =>
        answerTo([
          ...([SERVICES, 'transferServiceCard', to.id, card.serviceNo, card.memberId] as const),
          ...([ownShopId(), app.currentUser?.id ?? ''] as const),
        ]),
      look: ({ card, to }) => hasCard(to.id, card.serviceNo),
    },
    sent,
  );
