/** Codes as a scanner types them: characters that follow each other faster than any hand can, then Enter. */
import { shallowReactive } from 'vue';
import { endsWithPart } from './ends-with-part';
import { isMarked } from './focus';
import { tellUntaken } from './untaken';

/** From one character to the next, in milliseconds. */
export const scanPause = 60;

/** Shorter runs are fingers on a keypad. */
const shortestCode = 4;

/** What was typed since the last code, and that code while the scanner goes on without a pause. */
let text = '';
let last = '';
/** The code that ends with the key now handled. */
let ended = '';
/** The key now handled is one more Enter behind a code: some scanners send two. */
let isFurther = false;
let lastAt = Number.NEGATIVE_INFINITY;

/** The fields that the characters went into, each with what it held before, and whether that was marked. */
const typedInto = new Map<HTMLInputElement, { before: string; wasMarked: boolean }>();

/** Sees every key before anybody handles it. True for a character within a code. */
export function followScan({ key, target, timeStamp, ctrlKey, altKey }: KeyboardEvent): boolean {
  ended = '';
  isFurther = false;
  if (['Shift', 'CapsLock', 'Alt'].includes(key)) return false;
  const fast = timeStamp - lastAt < scanPause;
  if (!fast) text = last = '';
  const typed = key.length === 1 && !ctrlKey && !altKey;
  lastAt = typed || (fast && key === 'Enter') ? timeStamp : Number.NEGATIVE_INFINITY;
  if (key === 'Enter') endCode();
  if (!typed) return false;
  const isWithin = fast && text !== '';
  if (text === '') typedInto.clear();
  if (target instanceof HTMLInputElement && !typedInto.has(target))
    typedInto.set(target, { before: target.value, wasMarked: isMarked(target) });
  text += key;
  return isWithin;
}

/** An Enter by hand may fall into a scan. What is too short to be a code is then the end or the beginning of one. */
function endCode(): void {
  if (text.length >= shortestCode) ended = text;
  else if (text && last) ended = last + text;
  else {
    isFurther = text === '' && last !== '';
    if (endsSlowCode()) text = '';
    return;
  }
  last = ended;
  text = '';
}

/** The scanner paused just before the end of a code, which stands whole in its field. */
const endsSlowCode = () =>
  [...typedInto].some(([field, { before }]) => before !== '' && field.value === before + text);

/** The code that ends with the Enter now handled, wherever its characters went; empty for an Enter by hand. */
export const scannedCode = (): string => ended;

/** Whether the Enter now handled belongs to the code before it, and confirms nothing. */
export const isFurtherEnter = (): boolean => isFurther;

/** Whether the confirmation now handled fell into a scan, whose first characters may stand in an amount. */
export async function isWithinScan(): Promise<boolean> {
  if (lastAt === Number.NEGATIVE_INFINITY) return false;
  const before = text;
  await new Promise((resolve) => setTimeout(resolve, scanPause));
  return text !== before;
}

/** Tells a field that its earlier text was put back: nobody has typed that now. */
export const putBack = 'historyUndo';

/** A code that wasn't meant for the field under the cursor leaves no trace in it: what was to be typed over still is. */
export function untypeScan(): void {
  for (const [field, { before, wasMarked }] of typedInto) {
    if (field.value === before) continue;
    field.value = before;
    field.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: putBack }));
    if (wasMarked) field.select();
  }
  typedInto.clear();
}

/** Goods scanned while something lay over the cashier screen. They join the cart as soon as nothing does. */
export const lateCodes: string[] = shallowReactive([]);

/** The screen that takes late codes. */
let awaitedBy: object | null = null;

/** A screen with a cart takes late codes until it goes. Those that are left then are named. */
export function awaitLateCodes(): () => void {
  const screen = {};
  awaitedBy = screen;
  lateCodes.length = 0;
  return endsWithPart(() => {
    if (awaitedBy !== screen) return;
    awaitedBy = null;
    dropLateCodes(0);
  });
}

/** What was scanned since there were `from` of them isn't for the cart after all. */
export function dropLateCodes(from: number): void {
  const dropped = lateCodes.splice(from);
  if (dropped.length > 0) tellMissed(dropped);
}

/** Where no cart waits, the cashier hears that the code has gone nowhere. */
export function keepForCart(code: string): void {
  untypeScan();
  if (awaitedBy) lateCodes.push(code);
  else tellMissed([code]);
}

const tellMissed = (codes: string[]) => tellUntaken(`没有录入 ${codes.join('、')}，请稍后再扫描`);

/** Passwords, and codes that a customer reads from his phone, are shorter. */
const shortestBarcode = 8;

export const mayBeGoods = (code: string): boolean => code.length >= shortestBarcode;

/** Goods scanned into a field for such a short text wait for the cart. False for what belongs into the field. */
export function keepGoodsForCart(code: string): boolean {
  if (mayBeGoods(code)) keepForCart(code);
  return mayBeGoods(code);
}
