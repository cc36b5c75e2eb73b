import { watch } from 'vue';
import { awaitLateCodes, lateCodes } from './scans';
import { isCovered } from './uncovered';

/**
 * Codes that were scanned while something lay over the screen follow in their turn, as soon as nothing does. `isBusy`:
 * the screen is still at work on the code before. Returns what the screen calls with each code that it gets itself.
 */
export function takeLateCodes(take: (code: string) => void, isBusy = () => false): (code: string) => void {
  const mustWait = () => isCovered.value || isBusy();
  const takeNext = () => {
    const code = mustWait() ? undefined : lateCodes.shift();
    if (code) take(code);
  };
  awaitLateCodes();
  watch([() => lateCodes.length, isBusy], takeNext);
  // The answer to a question is acted on first: the screen may be at something else then.
  watch(isCovered, () => setTimeout(takeNext));
  return (code) => {
    if (mustWait() || lateCodes.length > 0) lateCodes.push(code);
    else take(code);
  };
}
