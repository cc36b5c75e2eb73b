/**
 * Sends a use of a card, or one that is taken back. The store gets no request id by which it would know a second press,
 * so after silence the card's own log says what became of the first.
 */

import { SERVICES } from '@/backend/contract/classes';
import type { MovedBoxGoods, ServiceCardLog } from '@/backend/contract/service-cards';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { type Answer, answerTo, type Named, silentStore } from '@/core/calls/backend';
import { shortMomentOf } from '@/core/dates';
import { setting } from '@/core/settings';
import { PosRegisterValue } from '@/core/start/registration';
import { type SentEnd, type SentOnce, sendOnce, unansweredOf } from '@/services/sent-once';
import { finishWriteOff, resultOf, type SentUse, type ToldUse } from './finish';
import { heldFor, isPeriodCard } from './fitting-cards';
import { isMoneyCard, oneUse, type WriteOff } from './write-off-amounts';
import { writeOffRefusal } from './write-off-checks';
import { amountText } from './write-off-slip';

export const usesOf = (serviceNo: string): Answer<ServiceCardLog[]> =>
  answerTo([SERVICES, 'queryServiceCardLogByNo', serviceNo]);

/** Stands for the earlier uses of a card where the store hasn't told them: its log can't prove a new one then. */
const untold = 'untold';

const isBack = ({ consumType }: ServiceCardLog): boolean => consumType === '2';

/** A value that the store leaves out may be any. */
const isOrEmpty = (told: string | number | undefined, own: string | number | undefined): boolean =>
  !told || told === own;

/** Whether a use in the log took as much as this one. A card for a period has no amounts to compare. */
function isSoMuch({ rechargeAmount }: ServiceCardLog, writeOff: WriteOff): boolean {
  const { card, quantity } = writeOff;
  const amount = isMoneyCard(writeOff) ? quantity : quantity / oneUse;
  return isPeriodCard(card) || isOrEmpty(Math.abs(rechargeAmount), amount);
}

export const useOnce: SentOnce<SentUse, ToldUse> = {
  kind: 'serviceUse',
  screen: '/service/index',
  keyOf: ({ writeOff }) => writeOff.card.id,
  nameOf({ writeOff }) {
    const { revokes, card, quantity, subType, member } = writeOff;
    const amount = isPeriodCard(card) ? '1次' : amountText(card, quantity, quantity % oneUse !== 0);
    const goods = movedGoods(writeOff).filter(({ checked, currAmount }) => checked || currAmount);
    return [
      revokes ? '撤销' : '核销',
      card.cardName,
      subType?.serviceTypeName,
      amount,
      ...goods.map(({ goodsName, currAmount }) => `${goodsName} ×${currAmount || 1}`),
      card.serviceNo,
      member.name,
    ]
      .filter(Boolean)
      .join(' ');
  },
  send({ writeOff }, named) {
    const answer = request(writeOff, named);
    if (answer.end !== 'done' || !answer.data) return answer;
    return { ...answer, data: { ...answer.data, info: answer.info } };
  },
  isWhole: Boolean,
  lacksData: '没有查找到数据',
  recordIn: ({ serviceCardLogId }) => serviceCardLogId,
  before({ writeOff }) {
    const log = usesOf(writeOff.card.serviceNo);
    return log.end === 'done' ? (log.data ?? []).map(({ id }) => id) : [untold];
  },
  look({ writeOff }, { others }) {
    const log = usesOf(writeOff.card.serviceNo);
    if (log.end !== 'done') return null;
    const uses = (log.data ?? []).filter(({ id }) => !others.includes(id));
    const alike = uses.filter((use) => isBack(use) === writeOff.revokes && isSoMuch(use, writeOff));
    const made = alike.find(
      ({ guideNo, machineId }) =>
        isOrEmpty(guideNo, writeOff.technician?.no) && isOrEmpty(machineId, PosRegisterValue.machineCode),
    );
    const own = resultOf(writeOff);
    const isMade = made !== undefined && !others.includes(untold);
    return {
      has: isMade || (alike.length > 0 ? null : false),
      ...(isMade && {
        record: made.id,
        told: {
          ...own,
          serviceCardLogId: made.id,
          totalAmountBalance: made.afterBalance || own.totalAmountBalance,
        },
      }),
      list: uses.map((use) => [
        `${shortMomentOf(use.createDate)} ${isBack(use) ? '撤销' : '使用'}`,
        [amountOf(use), use.guideName].filter(Boolean).join(' '),
      ]),
    };
  },
  finish: finishWriteOff,
};

function amountOf({ cardPayType, rechargeAmount }: ServiceCardLog): string {
  const units = Math.abs(rechargeAmount) * (cardPayType === 'M' ? 1 : oneUse);
  return units ? amountText({ cardPayType }, units, units % oneUse !== 0) : '';
}

/** Why a use can't be confirmed. `onlyOfToday`: no more comes back than was used today in this shop. */
export function useRefusal(use: SentUse, onlyOfToday: boolean): string | null {
  const { writeOff, halves } = use;
  // What waits for its answer was checked before, and may be in the store's figures by now.
  const isWaiting = unansweredOf(useOnce).some(({ name }) => name === useOnce.nameOf(use));
  const asksStore = onlyOfToday && writeOff.revokes && !isWaiting;
  const usedToday = asksStore ? usedTodayOf(writeOff) : null;
  if (asksStore && usedToday === null) return silentStore;
  return writeOffRefusal(writeOff, { halves, fixedPrice: !setting('posServiceEditUseMoney'), usedToday });
}

/** In yuan or uses. Null: the store doesn't say. */
function usedTodayOf({ card }: WriteOff): number | null {
  const answer = answerTo([SERVICES, 'queryServiceCardCurDayUse', card.id, ownShopId()]);
  return answer.end === 'done' ? Number(answer.data ?? 0) : null;
}

export async function sendWriteOff(use: SentUse): Promise<SentEnd<SentUse, ToldUse>> {
  const end = await sendOnce(useOnce, use);
  return end.end === 'missing' ? { ...end, info: `当前使用未成功，请检查网络\n${end.info}` } : end;
}

function request(writeOff: WriteOff, named: Named): Answer<ToldUse> {
  const { card, revokes, quantity, uses, technician, remarks, subType, reservation, box } = writeOff;
  const signed = (figure: number): string => String(revokes && figure ? -figure : figure);
  const use = [card.serviceNo, signed(quantity), technician?.id ?? '', remarks] as const;
  const subTypeId = subType?.id ?? '';
  const useCount = uses === null ? '' : signed(uses);
  const goods = box ? asItCame(movedGoods(writeOff)) : '';
  return reservation
    ? answerTo(
        [
          SERVICES,
          'useServiceAndPreserveByNo',
          ...use,
          reservation.id,
          subTypeId,
          heldFor(reservation) > 0,
          useCount,
          goods,
        ],
        named,
      )
    : answerTo([SERVICES, 'useServiceByNo', ...use, subTypeId, useCount, goods], named);
}

/** Goods that leave the box or come back; of those to choose from only the chosen ones. */
const movedGoods = ({ box }: WriteOff): MovedBoxGoods[] =>
  box ? [...box.optionList, ...box.requireList, ...box.multipleList.filter(({ checked }) => checked)] : [];
