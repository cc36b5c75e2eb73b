import type { SubmissionTrace } from './submission-trace';

/** A value that the backend's methods take. */
export type BackendArgument = string | number | boolean | null | readonly BackendArgument[];

export type PlainCall = readonly [className: string, methodName: string, ...BackendArgument[]];

/** Receives the failure of an asynchronous call, or its answer text. */
type Completion = (failure: Error | null, answer?: string | null) => void;

/** The connection to the store backend. Answers are JSON texts; a failed call raises. */
export interface Bridge {
  callSync(
    className: string,
    methodName: string,
    args: readonly BackendArgument[],
    submission?: string,
  ): string | null;
  callAsync(
    className: string,
    methodName: string,
    args: readonly BackendArgument[],
    completion: Completion,
    submission?: string,
  ): void;
  /** In one request: the answers in their order, up to the first call that failed. Not every road knows lists. */
  callInTurn?(calls: readonly PlainCall[]): (string | null)[];
  /** Null: nobody knows this submission. */
  traceOf?(submission: string): SubmissionTrace | null;
}

let current: Bridge | null = null;

/** Settled once when the page loads; tests put their own store here. */
export function useBridge(bridge: Bridge): void {
  current = bridge;
}

export function bridge(): Bridge {
  if (!current) throw new Error('no connection to the store backend yet');
  return current;
}
