/** Codes as a scanner types them: characters that follow each other faster than any hand can, then Enter. */
import { shallowReactive } from 'vue';

/** From one character to the next, in milliseconds. */
const scanPause = 60;

let text = '';
let ended = '';
let lastAt = Number.NEGATIVE_INFINITY;

/** Sees every key before anybody handles it. True for a character within a code. */
export function followScan(event: KeyboardEvent): boolean {
  if (['Shift', 'CapsLock'].includes(event.key)) return false;
  const fast = event.timeStamp - lastAt < scanPause;
  const typed = event.key.length === 1 && !event.ctrlKey && !event.altKey;
  ended = event.key === 'Enter' && fast ? text : '';
  if (typed) text = fast ? text + event.key : event.key;
  lastAt = typed ? event.timeStamp : Number.NEGATIVE_INFINITY;
  return typed && fast;
}

/** Shorter runs are fingers on a keypad. */
const shortestCode = 4;

/** The code that ends with the Enter now handled, wherever its characters went; empty for an Enter by hand. */
export const scannedCode = (): string => (ended.length >= shortestCode ? ended : '');

/** Codes scanned while a message box was shown. They are goods that the cashier has put aside already. */
export const lateCodes: string[] = shallowReactive([]);
