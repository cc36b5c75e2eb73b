import { focusHome, markSearched } from '@/core/screen/focus';
import type { KeyName } from '@/core/screen/key-names';
import type { KeyHandler } from '@/core/screen/keys';
import { scannedCode, untypeScan } from '@/core/screen/scans';
import { andThen } from '@/core/soon';
import { leadsToMember } from '@/global/quick-keys';
import { isMobile } from './find-slip';
import type { RecordFilter, RecordList } from './record-list';

export interface Search<Filter> {
  /** What Enter does with a record that stands chosen already. */
  start?: () => void;
  /** Criteria that leave out nothing, for a scanned slip: it names one record, whatever was looked for before. */
  anything?: Partial<Filter>;
  /** Looks for a scanned number, where one list doesn't have them all. */
  findSlip?: (number: string) => unknown;
  /** Takes a scanned code that names no record, such as goods of the chosen one. False: it is looked for all the same. */
  scan?: (code: string, target: Element) => boolean;
  /** Further keys, and what the screen does with those of the list. */
  keys?: (list: Record<KeyName, KeyHandler>) => Record<KeyName, KeyHandler>;
}

const isOwnScan = (target: EventTarget | null) => (target as Element).matches('.own-scan');
const isMember = (target: EventTarget | null) => (target as Element).matches('.of-member');
const isDay = (target: EventTarget | null) => (target as Element).matches('.date');

/** Half of what is seen of a long list of goods stays in sight. */
const scrollDetails = (way: 1 | -1) => () => {
  for (const list of document.querySelectorAll('.details .list-frame'))
    list.scrollBy({ top: (way * list.clientHeight) / 2 });
};

const field = (place: string) => document.querySelector<HTMLInputElement>(`.search > ${place}`);

/** The next customer is typed over the one before. Without a field of his own he is found in the list's. */
function selectMember(): boolean {
  if (!leadsToMember()) return false;
  (field('.of-member') ?? field('input'))?.select();
  return true;
}

/**
 * The keys of a screen whose records are looked for by a scanned or typed number. `findScanned` is null where the screen
 * has an Enter of its own, and says itself what a code is there.
 */
export function searchKeys<Row extends object, Detail, Filter extends RecordFilter>(
  records: RecordList<Row, Detail, Filter>,
  { start, anything = {}, findSlip, scan = () => false, keys }: Search<Filter> = {},
): { keys: Record<KeyName, KeyHandler>; findScanned: ((code: string) => void) | null } {
  const { filter } = records;

  async function findInList(number: string): Promise<void> {
    const isNarrowed = Object.entries(anything).some(
      ([name, value]) => filter[name as keyof Filter] !== value,
    );
    if (!isNarrowed) {
      records.find(number);
      return;
    }
    const before = { ...filter };
    const isIt = (row: Row) => records.idOf(row) === number;
    await records.show({ ...anything, text: number }, (found) => found.find(isIt));
    // It is nowhere: the criteria of the first list stand again.
    const isNowhere = records.state.loaded?.length === 0 && filter.text === number;
    if (isNowhere) Object.assign(filter, before, { text: number });
  }

  function findScanned(code: string, target: Element = document.body): void {
    if (!scan(code, target)) findNumber(code);
  }

  function findNumber(code: string): void {
    (findSlip ?? findInList)(code);
    markSearched();
  }

  /** Who leads the cursor to the customer by habit may scan his slip there: what is no member's code is a slip's number. */
  function findMemberOrSlip(code: string): void {
    const { finished: _, ...before } = filter;
    const answer = records.load();
    focusHome();
    andThen(answer, () => {
      if (!records.state.loaded || records.rows.value.length > 0 || isMobile(code)) return;
      Object.assign(filter, before);
      // With this number the list goes that the store has found by it.
      records.state.askedBy = code;
      findNumber(code);
    });
  }

  const list: Record<KeyName, KeyHandler> = {
    ...records.keys,
    'shift+arrowup': scrollDetails(-1),
    'shift+arrowdown': scrollDetails(1),
    f4: selectMember,
    enter({ target }) {
      const code = scannedCode();
      if (code && isMember(target)) findMemberOrSlip(code);
      else if (isOwnScan(target)) focusHome();
      else if (code) {
        untypeScan();
        findScanned(code, target as Element);
      } else if (isDay(target)) records.load();
      // The record before may still be open beside those that were found: it isn't what somebody looks for.
      else if (start && records.place.value >= 0 && !records.isUnasked()) start();
      else {
        records.find(filter.text);
        markSearched();
      }
    },
    escape: () => (filter.text ? records.narrow('') : false),
  };
  const own = keys?.(list) ?? {};
  return { keys: { ...list, ...own }, findScanned: own.enter ? null : findScanned };
}
