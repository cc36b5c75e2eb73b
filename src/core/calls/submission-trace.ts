import { askHost } from '../host';

/**
 * What the page's host knows of a submission: all that went out under its name. Without an answer in time the page asks
 * for it at the next press.
 */
export interface SubmissionTrace {
  className: string;
  methodName: string;
  /** As they came, also those that came too late. */
  answers: (string | null)[];
  /** Calls that the store still works at, and those that broke: it may have done what they said. */
  running: number;
  lost: number;
  /** Since the first of them went out. */
  seconds: number;
}

/** Null: this host doesn't know it, for instance since it was started later. */
export const traceOf = (submission: string): SubmissionTrace | null =>
  JSON.parse(askHost('/backend/submission', submission) ?? 'null');
