import { watch } from 'vue';
import { tellInPassing } from './passing-notice';
import { awaitLateCodes, lateCodes } from './scans';
import { keyCapOf } from './shortcuts';
import { isCovered } from './uncovered';
import { noteLateAmount } from './untaken';

/** How many codes have joined late. */
let joined = 0;
/** The cashier had asked for the money before they joined. */
let isAskedAgain = false;

/**
 * For what a press begins, and looks at again before money moves. True: codes have come that it doesn't know, and the
 * cashier will read that he has to press once more.
 */
export function followLateCodes(): () => boolean {
  const before = joined;
  return () => {
    const haveCome = lateCodes.length > 0 || joined > before;
    if (haveCome) askAgainOnceJoined();
    return haveCome;
  };
}

/** No money moves before all codes have joined: the cashier looks at the new sum, and asks for it again. */
export function askAgainOnceJoined(): void {
  if (lateCodes.length > 0) isAskedAgain = true;
  else tellJoined();
}

function tellJoined(): void {
  noteLateAmount();
  tellInPassing(`已加入，请再按 ${keyCapOf('settlementModal')}`);
}

/**
 * Codes that were scanned while something lay over the screen follow in their turn, as soon as nothing does. `take`
 * returns false for one that didn't join, of which the cashier reads why. `isBusy`: the screen is still at work on the
 * code before. Returns what the screen calls with each code that it gets itself.
 */
export function takeLateCodes(take: (code: string) => unknown, isBusy = () => false): (code: string) => void {
  const mustWait = () => isCovered.value || isBusy();
  const takeNext = async () => {
    const code = mustWait() ? undefined : lateCodes.shift();
    if (!code) return;
    const hasJoined = (await take(code)) !== false;
    if (hasJoined) joined += 1;
    if (lateCodes.length > 0) return;
    if (hasJoined && isAskedAgain) tellJoined();
    isAskedAgain = false;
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
