/** Records that are ticked, to be worked on together. */
import { computed, ref, watch } from 'vue';
import type { KeyName } from '@/core/screen/key-names';
import type { KeyHandler } from '@/core/screen/keys';
import type { RecordFilter, RecordList } from './record-list';

type Ticked<Row extends object> = Pick<
  RecordList<Row, unknown, RecordFilter>,
  'state' | 'rows' | 'chosen' | 'idOf'
>;

export type Ticks<Row extends object> = ReturnType<typeof newTicks<Row>>;

/** Fields in which a space is a letter. */
const typesSpaces = (target: EventTarget | null) => (target as Element).matches('.own-scan, .date');

/** `changed` is called after each tick that the cashier sets or takes away. A new list drops all ticks. */
export function newTicks<Row extends object>(
  { state, rows, chosen, idOf }: Ticked<Row>,
  isTickable: (row: Row) => boolean,
  changed: () => void = () => {},
) {
  const ids = ref<ReadonlySet<string>>(new Set());
  watch(
    () => state.loaded,
    () => {
      ids.value = new Set();
    },
    { flush: 'sync' },
  );
  const isTicked = (row: Row): boolean => ids.value.has(idOf(row));
  /** In the order of the list. What the typed text hides is worked on once it is in view again. */
  const ticked = computed(() => rows.value.filter(isTicked));
  /** Rows in view. */
  const tickable = computed(() => rows.value.filter(isTickable));
  const areAllTicked = computed(() => tickable.value.length > 0 && tickable.value.every(isTicked));

  function set(changes: Row[], isOn: boolean): void {
    const next = new Set(ids.value);
    for (const id of changes.map(idOf)) {
      if (isOn) next.add(id);
      else next.delete(id);
    }
    ids.value = next;
  }

  function tick(changes: Row[], isOn: boolean): void {
    set(changes, isOn);
    changed();
  }

  function toggle(row: Row | null): void {
    if (row && isTickable(row)) tick([row], !isTicked(row));
  }

  const toggleAll = () => tick(tickable.value, !areAllTicked.value);

  const keys: Record<KeyName, KeyHandler> = {
    f2: toggleAll,
    space: ({ target }) => (typesSpaces(target) ? false : toggle(chosen.value)),
  };

  return {
    ticked,
    isTicked,
    isTickable,
    areAllTicked,
    toggle,
    toggleAll,
    clear: (gone = state.loaded ?? []) => set(gone, false),
    keys,
  };
}
