import type { RecordFilter, RecordList } from './record-list';

/** A customer without his slip says his mobile, which is no record's own number. */
export const isMobile = (text: string): boolean => /^1\d{10}$/.test(text);

const tills = [{ thisTill: true }, { thisTill: false }];
/** Where a slip may come from: this till, then the whole shop. `anything`: criteria that leave out nothing. */
export const tillPlaces = <Filter>(anything: Filter) => tills.map((till) => ({ ...till, ...anything }));
/** What the slip was printed for may also wait for its money. */
export const slipPlaces = <Filter>(anything: Filter) =>
  tillPlaces(anything).flatMap((place) => [true, false].map((finished) => ({ ...place, finished })));

/**
 * Opens the record whose number was scanned. Others may name that number too, such as a return that of its sale, so it
 * is looked for in each place, at any age, until it is found or something else is looked for. Where it is nowhere, the
 * first list stands again in which a record names it.
 */
export async function findSlip<Row extends object, Detail, Filter extends RecordFilter>(
  {
    idOf,
    filter,
    state,
    rows,
    narrow,
    turnTo,
    show,
    keepList,
    keepFinished,
  }: RecordList<Row, Detail, Filter>,
  number: string,
  places: Partial<Filter>[],
  isIts = (row: Row) => idOf(row) === number,
): Promise<void> {
  const find = () => rows.value.find((row) => isIts(row) || isMobile(number));
  narrow(number);
  const listed = find();
  if (listed) {
    turnTo(listed);
    return;
  }
  const searchOnAsChosen = keepFinished();
  let back = keepList();
  let isNamed = rows.value.length > 0;
  for (const place of places) {
    const shown = show({ ...place, text: number } as Partial<Filter>, find);
    searchOnAsChosen();
    await shown;
    if (find() || !state.loaded || filter.text !== number) return;
    if (!isNamed && rows.value.length > 0) {
      back = keepList();
      isNamed = true;
    }
  }
  back();
}
