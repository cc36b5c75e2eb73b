import type { SubmissionTrace, TracedCall } from '@/core/calls/submission-trace';
import type { BackendCall } from './opening-calls';

/** Nobody asks for older submissions than these: they were answered long ago. */
const mostKept = 300;

/**
 * What the page has sent under a name. The page stops waiting after a while, or dies; the call goes on, and its answer is
 * kept here until somebody asks for it.
 */
export function submissionBook() {
  type Call = Omit<TracedCall, 'seconds'> & { begun: number };
  const traces = new Map<string, Omit<SubmissionTrace, 'calls'> & { calls: Call[] }>();

  return {
    /** Passes the call's answer on, and keeps it. */
    async keep(
      { submission, className, methodName }: BackendCall,
      answer: Promise<string | null>,
    ): Promise<string | null> {
      if (submission === undefined) return answer;
      const trace = traces.get(submission) ?? { className, methodName, calls: [] };
      traces.delete(submission);
      traces.set(submission, trace);
      for (const [name, { calls }] of traces) {
        if (traces.size <= mostKept) break;
        if (calls.every(({ end }) => end !== 'running')) traces.delete(name);
      }
      const call: Call = { end: 'running', answer: null, begun: performance.now() };
      trace.calls.push(call);
      try {
        call.answer = await answer;
        call.end = 'answered';
        return call.answer;
      } catch (failure) {
        call.end = 'lost';
        throw failure;
      }
    },
    /** Null: this host doesn't know the submission, for instance because it was started later. */
    traceOf(submission: string): SubmissionTrace | null {
      const trace = traces.get(submission);
      if (!trace) return null;
      const seconds = (begun: number) => (performance.now() - begun) / 1000;
      return {
        ...trace,
        calls: trace.calls.map(({ begun, ...call }) => ({ ...call, seconds: seconds(begun) })),
      };
    },
  };
}
