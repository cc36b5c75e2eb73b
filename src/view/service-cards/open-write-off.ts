/** Before a card is used or a use taken back: whether it may be, who is served by whom, and what is in a box. */
import { SERVICES } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { ServiceCard, ServicePreserve, ServiceTechnician } from '@/backend/contract/service-cards';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { showBox, warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { isRefused } from './card-refusals';
import { type BoxGoods, proposed, type WriteOff } from './write-off-amounts';

interface Wanted {
  card: ServiceCard;
  member: Member;
  reservation: ServicePreserve | null;
  revokes: boolean;
  /** The technicians of this shop come first. */
  thisShop: boolean;
  /** The technicians who were found last. */
  known: Technicians;
}

/** The technicians of this shop, or of all shops. */
interface Technicians {
  list: ServiceTechnician[];
  thisShop: boolean;
}

export interface OpenedWriteOff {
  writeOff: WriteOff;
  technicians: Technicians;
}

/** Null: the card can't be used, or the use not taken back, and the cashier knows why. */
export async function openWriteOff({ thisShop, known, ...wanted }: Wanted): Promise<OpenedWriteOff | null> {
  const { card, member, reservation, revokes } = wanted;
  if (isRefused(revokes ? 'takeUseBack' : 'use', card)) return null;
  if ((await initMemberCheckModal('useService', member)) === 'none') return null;
  const technicians = findTechnicians(thisShop, known);
  const box = boxOf(card);
  if (box === undefined) return null;
  const types = card.serviceTypeList ?? [];
  const subType = types.find(({ id }) => id === reservation?.serviceType) ?? types[0] ?? null;
  const reserved = technicians.list.find(({ id }) => id === reservation?.technicianId);
  const writeOff: WriteOff = {
    ...wanted,
    quantity: 0,
    uses: null,
    subType,
    box,
    remarks: '',
    copies: setting('posPrintNum'),
    technician: reserved ?? technicians.list[0] ?? null,
  };
  return { writeOff: { ...writeOff, ...proposed(writeOff) }, technicians };
}

/** The technicians who can serve. Where the shop has none of its own, or the store refuses, those known before stay. */
export function findTechnicians(thisShop: boolean, known?: Technicians): Technicians {
  const asked = answerTo([SERVICES, 'queryServiceUser', '', thisShop]);
  // While the screen opens nobody is known yet: then silence must not stop it.
  const answer = known ? heard(asked) : asked;
  if (answer.end === 'done' && !answer.data)
    showBox({ title: '操作失败', text: '当前使用未成功，请检查网络', kind: 'warning' });
  const list = (answer.end === 'done' && answer.data) || [];
  return list.length > 0 || !known?.list.length ? { list, thisShop } : known;
}

/** The goods in a card's box. Null: it has none; undefined: the store doesn't say, and the cashier was told. */
function boxOf({ id }: ServiceCard): BoxGoods | null | undefined {
  const answer = heard(answerTo([SERVICES, 'queryServiceCardType', id]));
  if (answer.end !== 'done') {
    console.error('queryServiceCardType', refusalIn(answer));
    warn('出错啦! 请联系管理员');
    return undefined;
  }
  const { data } = answer;
  if (data?.type !== 'box') return null;
  return {
    isShowRequiredPage: true,
    isShowOptionalPage: true,
    requireList: data.requireList ?? [],
    optionList: data.optionList ?? [],
    multipleList: data.multipleList ?? [],
    groupMap: data.groupMap ?? {},
  };
}
