import { askHost } from '../host';

/** One call that has gone out under the name of a submission. */
export interface TracedCall {
  /** `lost`: the line broke, and the store may do what it was told all the same. */
  end: 'running' | 'lost' | 'answered';
  /** As it came, also too late. */
  answer: string | null;
  /** Since it went out. */
  seconds: number;
}

/**
 * What the page's host knows of a submission. Without an answer in time the page asks for it at the next press.
 */
export interface SubmissionTrace {
  className: string;
  methodName: string;
  /** In the order in which they went out. */
  calls: TracedCall[];
}

/** Null: this host doesn't know the submission, for instance because it was started later. */
export const traceOf = (submission: string): SubmissionTrace | null =>
  JSON.parse(askHost('/backend/submission', submission) ?? 'null');
