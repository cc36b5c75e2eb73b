/**
 * Runs jobs one after the other, so that two slips never mix on paper. A failed one lets the next go on. The first begins
 * at once: the page may be kept busy by questions to the store right after it.
 */
export function newQueue(): (job: () => Promise<void>) => Promise<void> {
  let last: Promise<void> | null = null;
  return (job) => {
    const mine = last ? last.then(job) : job();
    const end = () => {
      if (last === ended) last = null;
    };
    const ended = mine.then(end, end);
    last = ended;
    return mine;
  };
}
