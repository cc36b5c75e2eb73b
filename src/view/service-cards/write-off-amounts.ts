/** A use of a card, or one taken back: how much it takes, and what the customer has to add. Records in, figures out. */

import type { Member } from '@/backend/contract/member';
import type {
  MovedBoxGoods,
  ServiceCard,
  ServicePreserve,
  ServiceSubType,
  ServiceTechnician,
} from '@/backend/contract/service-cards';
import type { ServiceBoxDetail } from '@/backend/contract/service-utils';
import { fen, type Money, yuan } from '@/services/money';
import { heldFor, isPeriodCard } from './fitting-cards';

/** The goods of a box, each with what leaves it now or comes back. */
export interface BoxGoods extends ServiceBoxDetail {
  requireList: MovedBoxGoods[];
  optionList: MovedBoxGoods[];
  multipleList: MovedBoxGoods[];
}

/** Made whole when its dialog opens. Request, slip and notice read nothing else. */
export interface WriteOff {
  card: ServiceCard;
  member: Member;
  reservation: ServicePreserve | null;
  revokes: boolean;
  /** What is taken, or comes back, in money or in uses: one use is 10000. */
  quantity: Money;
  /** The number of uses that the money of a money card pays for. */
  uses: number | null;
  subType: ServiceSubType | null;
  technician: ServiceTechnician | null;
  box: BoxGoods | null;
  remarks: string;
  copies: number;
}

/** One use, as the store counts uses. */
export const oneUse: Money = yuan;

export const isMoneyCard = ({ card }: Pick<WriteOff, 'card'>): boolean => card.cardPayType === 'M';

/** In the same units as a quantity. */
export const balanceOf = ({ card }: Pick<WriteOff, 'card'>): Money =>
  isMoneyCard({ card }) ? card.totalAmountBalance : card.totalAmountBalance * oneUse;

/** What is on the card afterwards. */
export const balanceAfter = (writeOff: WriteOff): Money =>
  balanceOf(writeOff) + (writeOff.revokes ? writeOff.quantity : -writeOff.quantity);

export const priceOfUse = ({ subType }: Pick<WriteOff, 'subType'>): Money => subType?.onceAmount ?? 0;

/** More than is left can't be taken; what comes back is never cut. */
export const withinBalance = (writeOff: WriteOff, money: Money): Money =>
  writeOff.revokes ? money : Math.min(money, balanceOf(writeOff));

/** The money for so many uses, rounded up to a whole fen: a part of a fen would be of no use on the card. */
export const moneyForUses = (writeOff: WriteOff, uses: number): Money =>
  withinBalance(writeOff, Math.ceil((priceOfUse(writeOff) * uses) / fen) * fen);

/** What she has to add when the card doesn't cover the uses; she is never asked for a part of a fen. */
export const missingMoney = (writeOff: WriteOff): Money => {
  if (writeOff.revokes || heldFor(writeOff.reservation) > 0) return 0;
  const cost = Math.floor((priceOfUse(writeOff) * (writeOff.uses ?? 0)) / fen) * fen;
  return Math.max(0, cost - balanceOf(writeOff));
};

/** What a use takes before the cashier has entered anything, and whenever he chooses another kind of service. */
export function proposed(writeOff: WriteOff): Pick<WriteOff, 'quantity' | 'uses'> {
  const { card, reservation, subType } = writeOff;
  if (isPeriodCard(card)) return { quantity: 0, uses: null };
  const held = heldFor(reservation);
  if (!isMoneyCard(writeOff)) return { quantity: held > 0 ? held * oneUse : oneUse, uses: null };
  if (held > 0) return { quantity: withinBalance(writeOff, held), uses: writeOff.uses ?? 1 };
  const money = subType ? moneyForUses(writeOff, 1) : withinBalance(writeOff, card.onceAmount ?? 0);
  return { quantity: money, uses: 1 };
}

/** Why a money card can't be used at a fixed price: nobody has set one. Empty: it can. */
export function priceRefusal(writeOff: WriteOff, fixedPrice: boolean): string {
  if (!fixedPrice || !isMoneyCard(writeOff)) return '';
  if (!writeOff.subType) return '请联系管理员先配置服务小类及单次消费金额，再核销';
  return writeOff.revokes || writeOff.subType.onceAmount
    ? ''
    : '请联系管理员先配置服务小类单次消费金额，再核销';
}
