/** How the arrow keys move through a list whose chosen elements are marked. */

export type Direction = 'up' | 'down';

/** Where the mark goes: from the last marked element to its neighbour, staying at the ends; to the first without one. */
export function movedPlace(marked: readonly boolean[], direction: Direction): number {
  const from = marked.lastIndexOf(true);
  if (from < 0) return 0;
  return direction === 'up' ? Math.max(from - 1, 0) : Math.min(from + 1, marked.length - 1);
}

/** The marks with the neighbours of all marked elements in that direction marked too. */
export const widened = (marked: readonly boolean[], direction: Direction): boolean[] =>
  marked.map((on, place) => on || marked[place + (direction === 'up' ? 1 : -1)] === true);
