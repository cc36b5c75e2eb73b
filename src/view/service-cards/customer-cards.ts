/** A customer's cards on the screen: what was looked for, and which card and reservation of hers are chosen. */
import { computed, shallowReactive, shallowRef } from 'vue';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard, ServicePreserve } from '@/backend/contract/service-cards';
import type { KeyName } from '@/core/screen/key-names';
import type { KeyHandler } from '@/core/screen/keys';
import { warnInPassing } from '@/core/screen/passing-notice';
import type { CardsOfSale } from './cards-of-sale';
import { fittingCards } from './fitting-cards';
import { type CardSearch, type FoundCards, findCards, nothingFound } from './found-cards';
import { isOver } from './reservations';

/** Nothing is done with a card without its owner. */
export const noOwner = '没有读到持卡会员，请在“会员”栏查找';

const textOf = (by: CardSearch): string => ('text' in by ? by.text : '');

const hasCard = ({ cards }: FoundCards, no: string): boolean =>
  cards.some(({ serviceNo }) => serviceNo === no);

const nothingChosen = {
  reservationId: '',
  cardId: '',
  /** What was done last: Enter doesn't do it once more. */
  lastDone: '',
};

/** `ofSale`: the cards of this sale are shown alone, until somebody else is looked for. */
export function newCustomerCards(ofSale: CardsOfSale | null) {
  let awaited = ofSale;
  const found = shallowRef(nothingFound());
  const state = shallowReactive({
    /** What is typed, and what of it was looked for. */
    text: '',
    sought: '',
    /** The search that is repeated after each change to her cards. */
    by: null as CardSearch | null,
    /** The cards that are over are shown, not those that can be used. */
    expired: false,
    /** The number of a card has led to the other list. The next search goes back to the one that the cashier chose. */
    isLed: false,
    ...nothingChosen,
  });

  const reservation = computed(
    (): ServicePreserve | null =>
      found.value.reservations.find(({ id }) => id === state.reservationId) ?? null,
  );
  const cards = computed(() =>
    state.expired ? found.value.cards : fittingCards(found.value.cards, reservation.value),
  );
  const place = computed(() =>
    Math.max(
      0,
      cards.value.findIndex(({ id }) => id === state.cardId),
    ),
  );
  const card = computed((): ServiceCard | null => cards.value[place.value] ?? null);

  /** Looks for a typed card in the other list: another of her cards must not be used in its place. */
  function inOtherList(text: string, listed: FoundCards): FoundCards | null {
    const { member, reservations } = listed;
    const isKnown = [member?.mobile, member?.no, member?.name].includes(text);
    if (!text || isKnown || hasCard(listed, text) || reservations.some(({ authCode }) => authCode === text))
      return null;
    const other = findCards({ by: { text }, expired: !state.expired }, listed);
    if (!other || !hasCard(other, text)) return null;
    Object.assign(state, { expired: !state.expired, isLed: true });
    return other;
  }

  /** False: what was shown stays. */
  function load(by: CardSearch): boolean {
    const text = textOf(by);
    const sale = awaited?.mobile === text ? awaited : null;
    const listed = findCards({ by, expired: state.expired }, found.value);
    if (listed?.unknown) warnInPassing(`没有查找到数据：${listed.unknown}`);
    else if (listed && !listed.member && listed.cards.length > 0) warnInPassing(noOwner);
    const next = listed?.member && !listed.unknown ? (inOtherList(text, listed) ?? listed) : listed;
    awaited = next ? null : sale;
    if (!next) return false;
    found.value = sale
      ? { ...next, cards: next.cards.filter(({ serviceSalesNo }) => serviceSalesNo === sale.salesNo) }
      : next;
    const known = next.reservations.find(
      (each) => !isOver(each) && (text ? each.authCode === text : each.id === state.reservationId),
    );
    const scanned = next.cards.find(({ serviceNo }) => serviceNo === text);
    Object.assign(state, { by, reservationId: known?.id ?? '', cardId: scanned?.id ?? state.cardId });
    return true;
  }

  /** Somebody is looked for. False: what was shown stays. */
  function find(by: CardSearch): boolean {
    const expired = state.expired !== state.isLed;
    Object.assign(state, { ...nothingChosen, expired, isLed: false, text: textOf(by) });
    const isFound = load(by);
    if (isFound) state.sought = state.text;
    // Only a search warns of this: a card that its last use has moved there is no surprise.
    if (isFound && state.isLed && state.expired) warnInPassing('该服务卡已过期');
    return isFound;
  }

  /** Nobody is served any more. */
  function leave(): void {
    found.value = nothingFound();
    Object.assign(state, { ...nothingChosen, text: '', sought: '', by: null });
  }

  /** After a change the screen shows what the store has. */
  function reload(): void {
    if (state.by) load(state.by);
  }

  /** A card that was changed can't be found by its scanned number any more: her other cards are loaded by her name. */
  function reloadAll(): void {
    const { member } = found.value;
    if (member && hasCard(found.value, state.text)) {
      Object.assign(state, { text: '', sought: '' });
      load({ member });
    } else reload();
  }

  function turnList(): void {
    Object.assign(state, { expired: !state.expired, isLed: false, reservationId: '' });
    const { member } = found.value;
    if (member) load({ member });
    else reload();
  }

  function choose({ id }: ServiceCard): void {
    Object.assign(state, { cardId: id, lastDone: '' });
  }

  function move(by: number): void {
    const next = cards.value[Math.min(Math.max(place.value + by, 0), cards.value.length - 1)];
    if (next) choose(next);
  }

  /** Choosing the same reservation once more lets it go. */
  function chooseReservation({ id }: ServicePreserve): void {
    Object.assign(state, { reservationId: state.reservationId === id ? '' : id, lastDone: '' });
  }

  /** The field holds something other than what found the cards shown: it wasn't searched yet, or got no answer. */
  const isUnsought = (): boolean => state.text.trim() !== state.sought;

  /** The chosen card with its owner. It stays chosen when the list is loaded anew. */
  function chosen(): { card: ServiceCard; member: Member } | null {
    const { member } = found.value;
    if (!card.value || !member || (state.text && isUnsought())) return null;
    state.cardId = card.value.id;
    return { card: card.value, member };
  }

  const keys: Record<KeyName, KeyHandler> = {
    arrowup: () => move(-1),
    arrowdown: () => move(1),
    pageup: () => move(-10),
    pagedown: () => move(10),
  };
  for (let at = 0; at < 9; at++)
    keys[`ctrl+${at + 1}`] = () => {
      const wanted = found.value.reservations[at];
      if (wanted) chooseReservation(wanted);
    };

  return {
    state,
    found,
    reservation,
    cards,
    place,
    card,
    isUnsought,
    chosen,
    find,
    leave,
    reload,
    reloadAll,
    turnList,
    choose,
    chooseReservation,
    keys,
  };
}
