/** Kinds and brands by which goods are looked for, on whatever screen. */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsBrand, GoodsKind } from '@/backend/contract/goods-base-utils';
import { ask, silentStore } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';

export type { GoodsBrand };

export interface Picked {
  id: string;
  name: string;
}

export const namesOf = (picked: readonly Picked[]): string => picked.map(({ name }) => name).join(',');

/** Checked records join at the end, unchecked ones leave. */
export function toggled(picked: readonly Picked[], record: Picked): Picked[] {
  const others = picked.filter(({ id }) => id !== record.id);
  return others.length === picked.length ? [...picked, record] : others;
}

/** A kind as its list shows it: how deep it stands, and itself with all kinds below it. */
export interface KindRow extends Picked {
  depth: number;
  family: Picked[];
}

/** Each kind is followed by those below it. */
export function kindRows(kinds: readonly GoodsKind[]): KindRow[] {
  const known = new Set(kinds.map(({ id }) => id));
  const rowsOf = (wanted: (kind: GoodsKind) => boolean, depth: number): KindRow[] =>
    kinds.filter(wanted).flatMap(({ id, kindName: name }) => {
      const below = rowsOf(({ parentKindId }) => parentKindId === id, depth + 1);
      return [
        { id, name, depth, family: [{ id, name }, ...below.map(({ id, name }) => ({ id, name }))] },
        ...below,
      ];
    });
  return rowsOf(({ parentKindId }) => !known.has(parentKindId), 0);
}

/** Kinds below this one are checked and unchecked with it; those above it stay as they are. */
export function toggledKind(picked: readonly Picked[], { id, family }: KindRow): Picked[] {
  const others = picked.filter((kind) => !family.some((each) => each.id === kind.id));
  if (picked.some((kind) => kind.id === id)) return others;
  return [...picked, ...family.filter((each) => !picked.some((kind) => kind.id === each.id))];
}

/** The cashier reads why there is nothing to choose from. */
export const toldFailures = {
  alert: true,
  needData: true,
  unreachable: (failure: unknown) => {
    console.error(failure);
    showBox({ text: silentStore, kind: 'error' });
  },
};

export const brandPageSize = 20;

/** Pages count from 1. */
export const queryGoodsBrandPage = (name: string, page: number) =>
  ask([GOODS, 'queryGoodsBrandPage', name, page - 1, brandPageSize], toldFailures);

export const queryGoodsKinds = (): KindRow[] =>
  kindRows(ask([GOODS, 'queryGoodsKinds', ''], toldFailures) ?? []);
