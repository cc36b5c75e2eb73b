/** What a search has found, page after page. Each page belongs to the search that was made, whatever is typed since. */
import { reactive } from 'vue';
import { type Answer, refusalIn } from '@/core/calls/backend';
import type { Conditions, PrintRow } from './print-kind';

const PAGE_SIZE = 20;

type Query = (conditions: Conditions, page: number, size: number) => Promise<Answer<PrintRow[]>>;

interface Search {
  conditions: Conditions;
  /** The next page to be asked for. */
  page: number;
}

export function newFoundRows(query: Query, firstPage: number) {
  const state = reactive({
    rows: [] as PrintRow[],
    /** "more" until a page isn't full. */
    left: 'unasked' as 'unasked' | 'more' | 'nothing',
    isLoading: false,
    /** A new search is under way: the rows are still those of the one before. */
    isSearching: false,
    /** Why the next page didn't come. */
    refusal: '',
  });
  /** The search to which the rows belong. */
  let search: Search | null = null;
  let next: Search | null = null;

  /**
   * One question at a time: a silent store must not hold the places that slips and payments need. Gives the reason
   * when a search wasn't answered: the rows are still those of the one before.
   */
  async function ask(): Promise<string | null> {
    const asked = next ?? search;
    if (!asked || state.isLoading) return null;
    Object.assign(state, { isLoading: true, refusal: '' });
    const answer = await query(asked.conditions, asked.page, PAGE_SIZE);
    state.isLoading = false;
    // Meanwhile something else was looked for.
    if (next && asked !== next) return ask();
    next = null;
    state.isSearching = false;
    if (answer.end !== 'done') {
      if (asked !== search) return refusalIn(answer);
      state.refusal = refusalIn(answer);
      return null;
    }
    const page = answer.data ?? [];
    state.rows = asked === search ? [...state.rows, ...page] : page;
    state.left = page.length < PAGE_SIZE ? 'nothing' : 'more';
    search = asked;
    search.page += 1;
    return null;
  }

  return {
    state,
    find(conditions: Conditions): Promise<string | null> {
      next = { conditions: JSON.parse(JSON.stringify(conditions)), page: firstPage };
      state.isSearching = true;
      return ask();
    },
    /** The end of the list is in view. After a refusal the page is asked for again only when somebody wants it. */
    async more(isWanted = false): Promise<void> {
      if (state.left === 'more' && (isWanted || !state.refusal)) await ask();
    },
  };
}
