/** Runs jobs one after the other, so that two slips never mix on paper. A failed one lets the next go on. */
export function newQueue(): (job: () => Promise<void>) => Promise<void> {
  let last = Promise.resolve();
  return (job) => {
    const mine = last.then(job);
    last = mine.catch(() => {});
    return mine;
  };
}
