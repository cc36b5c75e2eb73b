import { watch } from 'vue';
import { awaitLateCodes, lateCodes } from './scans';
import { isCovered } from './uncovered';

/**
 * What was scanned while something lay over the screen follows in its turn, as soon as nothing does. `isBusy`: the
 * screen is still at work on the code before. Answers with the way for codes that the screen is given itself.
 */
export function takeLateCodes(take: (code: string) => void, isBusy = () => false): (code: string) => void {
  const mustWait = () => isCovered.value || isBusy();
  const takeNext = () => {
    const code = mustWait() ? undefined : lateCodes.shift();
    if (code) take(code);
  };
  awaitLateCodes();
  watch([() => lateCodes.length, isBusy], takeNext);
  // Whoever has asked acts on the answer first: the screen may be at something else then.
  watch(isCovered, () => setTimeout(takeNext));
  return (code) => {
    if (mustWait() || lateCodes.length > 0) lateCodes.push(code);
    else take(code);
  };
}
