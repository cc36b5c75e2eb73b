/** What somebody does to one slip until it is sent. Other slips have drafts of their own. */
import type { TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { loadSlip, type SlipAmounts, statusOf } from './load-slip';
import { byTerminals, isAutomatic, isOpen, type SlipRow } from './slip-rows';
import type { TakingsScreen } from './takings-screens';
import { allPaytype, type TakingsShop } from './takings-shop';

/** A picture that waits for its slip. */
interface NewPicture {
  name: string;
  /** Where the store backend finds it; empty until it is there. */
  path: string;
  /** Where the page finds it. */
  address: string;
}

export interface SlipDraft extends SlipAmounts {
  slip: TakingsSlip;
  bankId: string;
  added: NewPicture[];
  /** The addresses of stored pictures that are taken away. */
  removed: string[];
  asLoaded: string;
}

const contentOf = ({ rows, bankId, added, removed }: Omit<SlipDraft, 'asLoaded'>) =>
  JSON.stringify([rows, bankId, added, removed]);

export function newDraft(slip: TakingsSlip, amounts: SlipAmounts, firstBank = ''): SlipDraft {
  const status = statusOf(slip);
  const bankId = status === '0' ? firstBank : (slip.bankId ?? '');
  // A closed slip stays as it was sent, also when a terminal is gone since.
  const rows = isOpen(status) ? amounts.rows.map(byTerminals) : amounts.rows;
  const draft = { slip, ...amounts, rows, bankId, added: [], removed: [] };
  return { ...draft, asLoaded: contentOf(draft) };
}

export const hasChanges = (draft: SlipDraft): boolean => contentOf(draft) !== draft.asLoaded;

/**
 * Fills in what the store couldn't tell when the slip was opened, and nothing else: what was typed stays. What it still
 * can't tell is left as it is.
 */
export function fillUntold(draft: SlipDraft, screen: TakingsScreen): void {
  const now = draft.untold.length > 0 ? loadSlip(draft.slip, screen) : null;
  if (!now) return;
  const wasChanged = hasChanges(draft);
  for (const row of now.rows.filter(isAutomatic)) {
    const own = draft.rows.find(({ payType }) => payType === row.payType);
    if (!own) draft.rows.unshift(row);
    else if (draft.untold.includes(own.payName) && !own.payMoney) Object.assign(own, row);
  }
  const { untold, salesTotal, knowsSales } = now;
  Object.assign(draft, { untold, salesTotal, knowsSales });
  if (!wasChanged) draft.asLoaded = contentOf(draft);
}

export const storedPictures = ({ slip, removed }: SlipDraft): string[] =>
  (slip.imgInfoList ?? []).filter((address) => !removed.includes(address));

/** Only a row that the cashier has added can be taken away. */
export const isRemovable = ({ other, isDefault }: SlipRow): boolean => Boolean(other) && !isDefault;

const newRow = (payType: string, payName: string): SlipRow => ({
  payType,
  payName,
  payMoney: 0,
  remarks: null,
  other: true,
  demandMoneyShowFlag: true,
});

/** Why no row can be added; null when one was. */
export function addRow({ rows }: SlipDraft): string | null {
  if (!rows.at(-1)?.payType) return '请先选择缴款类型！';
  rows.push(newRow('', ''));
  return null;
}

/** Types in force that the slip doesn't have yet, and the row's own. */
export const typesFor = (row: SlipRow, { rows }: SlipDraft, shop: TakingsShop) =>
  allPaytype(shop).filter(
    ({ type, able }) =>
      type === row.payType || (able === 'true' && !rows.some(({ payType }) => payType === type)),
  );

/** Some types bring a second one along. */
export function chooseType({ rows }: SlipDraft, row: SlipRow, payType: string, shop: TakingsShop): void {
  const payName = allPaytype(shop).find(({ type }) => type === payType)?.name ?? '';
  Object.assign(row, { payType, payName });
  const { itemValue, ext1 = '' } = shop.otherTypes[payType] ?? {};
  const second = itemValue === 'true' && ext1 !== 'default' ? ext1 : '';
  if (second && !rows.some((other) => other.payType === second)) rows.push(newRow(second, payName));
}

/** Rows without a type can't be sent. Those without an amount as well go, so that the next attempt succeeds. */
export function lacksTypes(draft: SlipDraft): boolean {
  const isLacking = draft.rows.some(({ payType }) => !payType);
  draft.rows = draft.rows.filter(({ payType, payMoney }) => payType || payMoney);
  return isLacking;
}
