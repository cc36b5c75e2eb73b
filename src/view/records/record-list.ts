/**
 * Stored records in a list, of which one stands chosen with its details. A screen says by one `RecordScreen` where they
 * come from; what they are is never known here.
 */

import { computed, onScopeDispose, reactive, shallowReactive } from 'vue';
import { daysAgo } from '@/core/dates';
import type { KeyName } from '@/core/screen/key-names';
import type { KeyHandler } from '@/core/screen/keys';
import { askBeforeReplacing } from '@/core/screen/leaving';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { andThen, type Soon } from '@/core/soon';
import type { CriteriaList } from './criterion';
import { matching } from './matching';

/** What every list is asked by. A screen adds criteria of its own. */
export interface RecordFilter {
  /** Narrows the rows while it is typed, and goes along with the next question to the store. */
  text: string;
  /** Days, as "yyyy-MM-dd". Some records are asked for without them. */
  begin?: string;
  end?: string;
  /** Finished records, or those with open money. */
  finished?: boolean;
}

export interface DatedFilter extends RecordFilter {
  begin: string;
  end: string;
}

/** From the first second to the last, as most questions to the store want them. An empty day stays empty. */
export const wholeDays = ({ begin, end }: Omit<DatedFilter, 'text'>) =>
  [begin && `${begin} 00:00:00`, end && `${end} 23:59:59`] as const;

/** A slow answer comes as a promise, and counts only while nothing else was asked for since. */
export type Answered<T> = Soon<T | null>;

/** How a screen gets its records, and how its list behaves. Null: no answer came, and the cashier was told why. */
export interface RecordScreen<Row, Detail, Filter> {
  query(filter: Filter): Answered<Row[]>;
  /** The choice is an id, never a position. */
  idOf(row: Row): string;
  detail(row: Row): Answered<Detail>;
  /** The first day that can be chosen, and how far back a record is looked for by its number; a year without it. */
  earliest?: string;
  /** The days hold as they stand: an emptied one stays empty, and a number is looked for in them alone. */
  keepsDays?: true;
  /** Only the store understands the text: it is asked when somebody searches, and the rows aren't narrowed by it. */
  textIsForStore?: true;
  /** The part of a row that is searched, to the letter; without it all that the row holds, whatever the capitals. */
  searched?(row: Row): string;
  /** What is shown of the rows that the store has found by a text; without it, those that hold the text. */
  found?(rows: Row[], text: string): Row[];
  /** Where a search finds nothing, the record before stays open with all that was entered. */
  staysOpen?: true;
  /** Something was entered for the open record: it stays, whatever is found, until the cashier agrees to open another. */
  hasEntered?(detail: Detail): boolean;
  /** Why the store isn't asked, such as for lack of any criterion. */
  missing?(filter: Filter): BoxOptions | null;
  /** How many rows the store sends at once, where they aren't `MOST_RECORDS`. */
  most?: number;
  /** Leaves out rows by what the store can't be asked for. */
  shows?(row: Row, filter: Filter): boolean;
}

export const MOST_RECORDS = 2000;

/** How the store is asked anew. */
interface Question<Row> {
  /** The record that is to stand chosen. */
  wanted?: (rows: Row[]) => Row | undefined;
  /** Instead of what is typed. */
  text?: string;
  /** The record may be older than the days that are chosen. */
  anyAge?: boolean;
  /** The slip of a change goes first: the page stands still until the store has answered. */
  afterSlips?: boolean;
}

export type RecordList<Row extends object, Detail, Filter extends RecordFilter> = ReturnType<
  typeof newRecordList<Row, Detail, Filter>
>;

/** A record that is looked for by its number may be as old as this. */
const LONGEST_AGO = 365;

/**
 * Details wait so many milliseconds for the next letter, or for the next row under an arrow key held down. Other tills'
 * come behind the busy overlay, where what is typed would be lost.
 */
const REST = 500;

const barcode = /^(?:\d{8}|\d{12,14})$/;

export function newRecordList<Row extends object, Detail, Filter extends RecordFilter>(
  screen: RecordScreen<Row, Detail, Filter>,
  firstFilter: Filter,
) {
  const filter = reactive(firstFilter) as Filter;
  const { begin, end } = firstFilter;
  const guardsDays = begin !== undefined && !screen.keepsDays;
  const state = shallowReactive({
    /** As the store gave them; null when it didn't, undefined until somebody searches. */
    loaded: undefined as Row[] | null | undefined,
    /** The text by which the store has found them. */
    askedBy: '',
    /** That text is an article's code. Found in vain, it says nothing of who is served. */
    isOfArticle: false,
    isLoading: false,
    chosenId: '',
    /** The details of the chosen record: undefined until they are there, null when they can't be had. */
    detail: undefined as Detail | null | undefined,
    /** The record that is open though the list hasn't got it. */
    unlisted: null as Row | null,
  });
  /** The last question that went back beyond the chosen days. Repeated, it does so again, to keep its record. */
  let ageless = '';
  /** The text that was last looked for without the store, or in vain. */
  let lookedFor: string | null = null;
  /** The slip that is looked for among all records, though the cashier has chosen the finished ones. */
  let slipAnywhere: string | null = null;
  let lastQuery = 0;
  let lastChoice = 0;
  let rest: ReturnType<typeof setTimeout> | undefined;
  const criteria: CriteriaList = {
    typing: null,
    forgetText: () => {
      filter.text = '';
    },
  };
  /** What waits for the details of the chosen record. */
  let next: ((detail: Detail) => void) | null = null;
  onScopeDispose(() => {
    clearTimeout(rest);
    next = null;
  }, true);

  const shown = computed(() => (state.loaded ?? []).filter((row) => screen.shows?.(row, filter) ?? true));
  const rows = computed(() => {
    if (screen.textIsForStore) return shown.value;
    const text = filter.text.trim();
    return (
      (text === state.askedBy && screen.found?.(shown.value, text)) ||
      matching(shown.value, text, screen.searched)
    );
  });
  const place = computed(() => rows.value.findIndex((row) => screen.idOf(row) === state.chosenId));
  const chosen = computed(() => rows.value[place.value] ?? state.unlisted);
  /** Somebody was looked for in vain: the record that is still open is that of the customer before. */
  const isOfBefore = computed(
    () =>
      chosen.value !== null && state.loaded !== undefined && rows.value.length === 0 && !state.isOfArticle,
  );
  /** Whatever is done with a record takes it from here: row and details are of the same one. */
  const record = computed(() =>
    chosen.value && state.detail ? { row: chosen.value, detail: state.detail } : null,
  );

  const hasEntered = (detail: Detail | null | undefined): boolean =>
    Boolean(detail && screen.hasEntered?.(detail));

  /** `isPassing`: the next choice may follow at once, so the details wait a moment. */
  function choose(row: Row | undefined, isPassing = false): void {
    clearTimeout(rest);
    next = null;
    const choice = ++lastChoice;
    const chosenId = row ? screen.idOf(row) : '';
    const isListed = rows.value.some((each) => screen.idOf(each) === chosenId);
    Object.assign(state, { chosenId, detail: undefined, unlisted: isListed ? null : (row ?? null) });
    if (!row) return;
    const ask = () =>
      andThen(screen.detail(row), (detail) => {
        if (choice !== lastChoice) return;
        state.detail = detail;
        if (detail) next?.(detail);
        next = null;
      });
    if (isPassing) rest = setTimeout(ask, REST);
    else ask();
  }

  /** The cashier turns to another record. He is asked first, where that drops what he has entered. */
  function turnTo(row: Row, isPassing = false): void {
    const isEntered = hasEntered(state.detail);
    if (!isEntered) choose(row, isPassing);
    else if (screen.idOf(row) !== state.chosenId) askBeforeReplacing(isEntered, () => choose(row));
  }

  /**
   * Runs `act` once the details of the chosen record are there: a cashier may scan and press on at once. After silence
   * the store is asked once more, and the cashier reads why there are none.
   */
  function whenRead(act: (record: { row: Row; detail: Detail }) => void): void {
    const row = chosen.value;
    if (!row) return;
    if (state.detail === null) choose(row);
    if (state.detail) act({ row, detail: state.detail });
    else if (state.detail === undefined) next = (detail) => act({ row, detail });
  }

  /** Operations on the chosen record, which wait for its details. Where none is chosen they say so themselves. */
  function onceRead<O extends Record<string, () => unknown>>(operations: O): Record<keyof O, () => void> {
    const waiting = Object.entries(operations).map(([name, run]) => [
      name,
      () => {
        if (findTyped()) return;
        if (chosen.value) whenRead(run);
        else run();
      },
    ]);
    return Object.fromEntries(waiting);
  }

  function takeTyped(): boolean {
    const take = criteria.typing;
    criteria.typing = null;
    return take?.() === true;
  }

  /** A record is gone: only it leaves the list, and the first of the others stands chosen. */
  function drop(id: string): void {
    state.loaded = state.loaded?.filter((row) => screen.idOf(row) !== id);
    choose(rows.value[0]);
  }

  const openRecord = () => ({
    chosenId: state.chosenId,
    detail: state.detail,
    unlisted: chosen.value,
  });

  /** As at the beginning: nothing is listed until somebody searches. */
  function clear(): void {
    lastQuery++;
    choose(undefined);
    Object.assign(state, { loaded: undefined, isLoading: false });
  }

  /** Nothing is listed until somebody searches, and the open record stays with all that was entered. */
  function clearList(): void {
    const open = openRecord();
    clear();
    Object.assign(state, open);
  }

  /**
   * Asks the store anew. The wanted record is chosen, else the one that was; when that has left the list, the one in
   * its place. A promise where the answer takes its time.
   */
  function load(asking: Question<Row> = {}): void | Promise<void> {
    // A search by number leaves alone what was begun in the fields beside the list.
    const isTyped = asking.text === undefined && criteria.typing !== null;
    if (isTyped && takeTyped()) return undefined;
    const { wanted, text = filter.text, anyAge, afterSlips } = asking;
    const isNext = isTyped || text !== slipAnywhere;
    if (slipAnywhere !== null && isNext && !asking.text) {
      filter.finished = true;
      slipAnywhere = null;
    }
    // An emptied day becomes the one that the list opened with.
    if (guardsDays) Object.assign(filter, { begin: filter.begin || begin, end: filter.end || end });
    const question = [text, filter.begin, filter.end].join('\n');
    const isAgeless = anyAge ?? question === ageless;
    ageless = isAgeless ? question : '';
    const longAgo = guardsDays && isAgeless && { begin: screen.earliest ?? daysAgo(LONGEST_AGO) };
    const asked = { ...filter, text, ...longAgo };
    const missing = screen.missing?.(asked);
    if (missing) {
      showBox({ kind: 'warning', ...missing });
      return undefined;
    }
    const before = { id: state.chosenId, place: Math.max(0, place.value) };
    const open = openRecord();
    const wasOfBefore = isOfBefore.value;
    clear();
    lookedFor = null;
    state.isLoading = true;
    const query = lastQuery;
    const ask = () => (query === lastQuery ? screen.query(asked) : null);
    const answer = afterSlips ? nextTask().then(ask) : ask();
    return andThen(answer, (found) => {
      if (query !== lastQuery) return;
      const askedBy = asked.text.trim();
      const isOfArticle = barcode.test(askedBy) && !wasOfBefore;
      Object.assign(state, { askedBy, isOfArticle, loaded: found, isLoading: false });
      const listed = rows.value;
      const same = listed.find((row) => screen.idOf(row) === before.id);
      // Who types the next customer beside the list wants him, as one who types him into the list's own field.
      const next = wanted?.(listed) ?? (isTyped && !same ? listed[0] : undefined);
      if (hasEntered(open.detail) || (open.detail && screen.staysOpen && listed.length === 0)) {
        Object.assign(state, open);
        if (next) turnTo(next);
        return;
      }
      choose(next ?? same ?? listed[Math.min(before.place, listed.length - 1)]);
    });
  }

  /** Asks by other criteria. A number that was typed or scanned is looked for there too, however old its record is. */
  function show(changes: Partial<Filter>, wanted?: Question<Row>['wanted']): void | Promise<void> {
    Object.assign(filter, changes);
    if (changes.finished !== undefined) slipAnywhere = null;
    return load({ anyAge: filter.text !== '', wanted });
  }

  /** Shows only some of the rows that are loaded, without asking the store. */
  function showOnly(changes: Partial<Filter>): void {
    Object.assign(filter, changes);
    if (!chosen.value) choose(rows.value[0]);
  }

  /** The cashier types: the rows that are loaded follow. Those that the store has found by a text go with the text. */
  function narrow(text: string): void {
    filter.text = text;
    if (screen.textIsForStore) return;
    const open = rows.value[place.value];
    if (!text.trim() && state.askedBy && !screen.missing?.(filter)) load({ text: '' });
    else if (!open || state.detail === undefined) choose(open ?? rows.value[0], true);
  }

  /** Finds a record by its number, however old it is. Others may name that number too: a return names its sale's. */
  function find(number: string): void {
    const no = number.trim();
    filter.text = no;
    const isIt = (row: Row) => screen.idOf(row) === no;
    const listed = rows.value.find(isIt);
    const found = listed ?? rows.value[place.value] ?? rows.value[0];
    if (screen.textIsForStore && listed) {
      // The list stays, so that several of its records can be ticked.
      lookedFor = no;
      turnTo(listed);
    } else if (screen.textIsForStore)
      load({ wanted: (found) => found.find(isIt) ?? found[0], anyAge: no !== '' });
    else if (!found) load({ wanted: (listed) => listed.find(isIt), anyAge: no !== '' });
    else if (found !== chosen.value || state.detail === undefined) turnTo(found);
  }

  /** Keeps the list as it stands, with what it was asked by: called afterwards, the returned function shows it again. */
  function keepList(): () => void {
    const { loaded, askedBy } = state;
    const asked = { ...filter };
    return () => {
      const { text } = filter;
      Object.assign(filter, asked, { text });
      Object.assign(state, { loaded, askedBy });
      lookedFor = text.trim();
      choose(rows.value[0]);
    };
  }

  /**
   * For a slip that is looked for among all records. Called with each question, the returned function has the next
   * search be among the finished ones again, where the cashier has chosen those.
   */
  function keepFinished(): () => void {
    const isChosen = filter.finished || slipAnywhere !== null;
    return () => {
      slipAnywhere = isChosen ? filter.text : null;
    };
  }

  /** Whether a loaded record has this code, whatever is typed. */
  const holds = (code: string): boolean => matching(shown.value, code, screen.searched).length > 0;

  /** What is typed hasn't been looked for yet. */
  const isUnasked = (): boolean =>
    (screen.textIsForStore || rows.value.length === 0) &&
    ![state.askedBy, lookedFor].includes(filter.text.trim());

  /** True: something was typed and not searched yet. It is looked for, and nothing is done with the record before. */
  function findTyped(): boolean {
    const isTyped = filter.text.trim() !== '' && isUnasked();
    if (!criteria.typing && !isTyped) return false;
    if (criteria.typing) load();
    else find(filter.text);
    return true;
  }

  /** The store has sent as many as it sends at once: there may be more. */
  const isCut = computed(() => (state.loaded?.length ?? 0) >= (screen.most ?? MOST_RECORDS));

  function move(by: number, isPassing = false): void {
    const to = Math.min(Math.max(place.value + by, 0), rows.value.length - 1);
    const row = rows.value[to];
    if (row && to !== place.value) turnTo(row, isPassing);
  }

  /** A field with a list to choose from has a use of its own for these keys. */
  const moving =
    (by: number): KeyHandler =>
    ({ target, repeat }) =>
      target instanceof Element && target.matches('select') ? false : move(by, repeat);

  const keys: Record<KeyName, KeyHandler> = {
    arrowup: moving(-1),
    arrowdown: moving(1),
    pageup: moving(-10),
    pagedown: moving(10),
  };

  return {
    filter,
    criteria,
    state,
    rows,
    place,
    chosen,
    isOfBefore,
    record,
    keys,
    idOf: screen.idOf,
    earliest: screen.earliest,
    isCut,
    keepList,
    keepFinished,
    holds,
    isUnasked,
    findTyped,
    choose,
    turnTo,
    whenRead,
    onceRead,
    drop,
    clear,
    clearList,
    load,
    show,
    showOnly,
    narrow,
    find,
    move,
  };
}

const nextTask = () => new Promise((begins) => setTimeout(begins));
