/** What the cashier's window leaves for the customer's display in the storage that both share. */
import type { ShopAdvert } from '@/backend/contract/global';

/** The sale in progress. Amounts are whole money units. */
export interface DisplaySnapshot {
  msMember: DisplayMember | null;
  superMemberId?: string;
  goodsalelist: DisplayLine[] | null;
  totalPrice: number;
  /** What the customer paid when he ordered the goods. */
  paidBefore?: number;
  totalCount: number;
}

interface DisplayMember {
  name?: string;
  mobile?: string;
  balance?: number;
  remainPointAmount?: number | string;
}

/** A line of goods; one of a service sale has no more than its name, number and prices. */
export interface DisplayLine {
  barCode?: string;
  goodsName: string;
  ispromotion?: string;
  unit?: string;
  spec?: string;
  salesNumber: number;
  salesPrice: number;
  memberPrice?: number;
  dealPrice: number;
}

/** Null for what is missing or can't be read: the display must go on. */
function read<T>(key: string): T | null {
  try {
    return JSON.parse(localStorage.getItem(key) || 'null');
  } catch {
    return null;
  }
}

export const readSnapshot = () => read<DisplaySnapshot>('base_current_data');
/** Each holds a slogan's text, or where the file of a picture, video or logo lies. */
export const readAdverts = () => read<ShopAdvert[]>('base_advert_data') ?? [];

const paid = 'base_current_data_result';
export const isPaidAnnounced = () => read<boolean>(paid) === true;
export const takeAnnouncement = () => localStorage.setItem(paid, 'false');

/** The till's own period, should it be missing. */
const everyTenMinutes = 600_000;
export const advertPeriod = () => Math.max(0, read<number>('base_advert_fresh_time') ?? 0) || everyTenMinutes;
export const isMuted = () => read<boolean>('muted') === true;
