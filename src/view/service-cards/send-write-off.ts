/**
 * A use of a card goes to the store, or one that is taken back. No number goes along by which the store would know a
 * second press, so after silence the card's own log says what became of it.
 */
import { toJson } from '@/backend/contract';
import type { MovedBoxGoods, ServiceCardLog, ServiceWriteOffResult } from '@/backend/contract/service-cards';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { giveUp, leftUnanswered, type SentEnd, type SentOnce, sendOnce } from '@/services/sent-once-old';
import { heldFor, isPeriodCard } from './fitting-cards';
import { balanceAfter, isMoneyCard, oneUse, type WriteOff } from './write-off-amounts';

const SERVICES = 'com.qom.pos.service.ServiceUtils';
const SCREEN = 'serviceUses';

interface SentUse {
  writeOff: WriteOff;
  /** The uses that the log had before tell the new one. Null: it couldn't be read. */
  before: string[] | null;
}

export type WriteOffEnd =
  | { end: 'done'; writeOff: WriteOff; result: ServiceWriteOffResult; info: string }
  /** Refused, or not known: the dialog stays open and says why. `isMissing`: the store was found without it. */
  | { end: 'undone'; info: string; isMissing?: boolean };

export const usesOf = (serviceNo: string): Answer<ServiceCardLog[]> =>
  answerTo([SERVICES, 'queryServiceCardLogByNo', serviceNo]);

export function sendWriteOff(writeOff: WriteOff): WriteOffEnd {
  const { serviceNo } = writeOff.card;
  const log = usesOf(serviceNo);
  if (log.end === 'unknown') return { end: 'undone', info: refusalIn(log) };
  let told = '';
  const once = usedOnce(writeOff, (info) => {
    told = info;
  });
  const before = log.end === 'done' ? (log.data ?? []).map(({ id }) => id) : null;
  const end = sendOnce(once, { writeOff, before });
  if (end.end === 'done') return doneOf(end, told);
  const isMissing = end.end === 'missing';
  return {
    end: 'undone',
    info: `${isMissing ? '当前使用未成功，请检查网络\n' : ''}${end.info || '请求失败'}`,
    isMissing,
  };
}

/** Without the store's answer all follows from what was sent. */
function doneOf(
  { sent: { writeOff }, data }: Extract<SentEnd<SentUse, ServiceWriteOffResult>, { end: 'done' }>,
  info = '',
): Extract<WriteOffEnd, { end: 'done' }> {
  return { end: 'done', writeOff, result: data ?? resultOf(writeOff), info };
}

/** Nobody wants any more what the store was found without. It may have come late: then it is done all the same. */
export function giveUpWriteOff(writeOff: WriteOff): Extract<WriteOffEnd, { end: 'done' }> | null {
  const end = giveUp(usedOnce(writeOff));
  return end?.end === 'done' ? doneOf(end) : null;
}

const usedOnce = (
  { card }: WriteOff,
  told?: (info: string) => void,
): SentOnce<SentUse, ServiceWriteOffResult> => ({
  key: `serviceUse ${card.serviceNo}`,
  keepsFor: SCREEN,
  send({ writeOff }) {
    const answer = request(writeOff);
    if (answer.end === 'done') told?.(answer.info);
    return answer;
  },
  look: isLogged,
});

/** What became of the uses that a till had sent before it died, as far as the store says. */
export const usesBefore = (): { writeOff: WriteOff; isDone: boolean }[] =>
  leftUnanswered<SentUse>(SCREEN).flatMap(({ writeOff }) => {
    const end = giveUp(usedOnce(writeOff))?.end;
    return end === 'done' || end === 'missing' ? [{ writeOff, isDone: end === 'done' }] : [];
  });

function isLogged({ writeOff, before }: SentUse): boolean | null {
  const log = before && usesOf(writeOff.card.serviceNo);
  if (log?.end !== 'done') return null;
  const { revokes, quantity, technician } = writeOff;
  const amount = isMoneyCard(writeOff) ? quantity : quantity / oneUse;
  return (log.data ?? []).some(
    ({ id, consumType, rechargeAmount, guideNo }) =>
      !before?.includes(id) &&
      (consumType === '2') === revokes &&
      Math.abs(rechargeAmount) === amount &&
      (!guideNo || guideNo === technician?.no),
  );
}

function resultOf(writeOff: WriteOff): ServiceWriteOffResult {
  const { card, member } = writeOff;
  const { serviceNo, cardName, cardTypeNo, cardPayType, expireTime, totalAmountBalance } = card;
  const after = balanceAfter(writeOff);
  return {
    ...{ serviceNo, cardName, cardTypeNo, cardPayType, expireTime, serviceSeqNo: '--' },
    totalAmountBalance: isPeriodCard(card)
      ? totalAmountBalance
      : isMoneyCard(writeOff)
        ? after
        : after / oneUse,
    ...{ memberId: member.id, memberNo: member.no, msName: member.name, msMobile: member.mobile },
  };
}

function request(writeOff: WriteOff): Answer<ServiceWriteOffResult> {
  const { card, revokes, quantity, uses, technician, remarks, subType, reservation, box } = writeOff;
  const signed = (figure: number): string => String(revokes && figure ? -figure : figure);
  const use = [card.serviceNo, signed(quantity), technician?.id ?? '', remarks] as const;
  const subTypeId = subType?.id ?? '';
  const useCount = uses === null ? '' : signed(uses);
  const goods = box ? toJson(movedGoods(writeOff)) : '';
  return reservation
    ? answerTo([
        ...([SERVICES, 'useServiceAndPreserveByNo', ...use, reservation.id, subTypeId] as const),
        ...([heldFor(reservation) > 0, useCount, goods] as const),
      ])
    : answerTo([SERVICES, 'useServiceByNo', ...use, subTypeId, useCount, goods]);
}

/** Of goods that can be chosen only those that were. */
const movedGoods = ({ box }: WriteOff): MovedBoxGoods[] => [
  ...box!.optionList,
  ...box!.requireList,
  ...box!.multipleList.filter(({ checked }) => checked),
];

/** In yuan or uses, what was taken from the card today in this shop. Null: nobody says. */
export function usedToday({ card }: WriteOff, shopId: string): number | null {
  const answer = answerTo([SERVICES, 'queryServiceCardCurDayUse', card.id, shopId]);
  return answer.end === 'done' ? Number(answer.data ?? 0) : null;
}
