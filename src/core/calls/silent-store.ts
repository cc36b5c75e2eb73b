import type { Answer } from './backend';

/** What the cashier reads wherever the store gives no answer. */
export const silentStore = '门店系统没有回应';

/** For a question that others follow: silence ends the press, the cashier reads so once, and the rest isn't asked. */
export function heard<A extends Answer<unknown>>(answer: A): Exclude<A, { end: 'unknown' }> {
  if (answer.end === 'unknown')
    throw Object.assign(new Error(answer.info || silentStore), { type: 'warning' });
  return answer as Exclude<A, { end: 'unknown' }>;
}
