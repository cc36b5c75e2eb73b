import type { SubmissionTrace } from '@/core/calls/submission-trace';
import type { BackendCall } from './opening-calls';

/** Of a day's work nobody asks for more of what was answered long ago. */
const mostKept = 300;

/**
 * What the page has sent under a name. The page stops waiting after a while, or dies; the call goes on, and its answer is
 * kept here until somebody asks for it.
 */
export function submissionBook() {
  const traces = new Map<string, SubmissionTrace & { begun: number }>();

  return {
    /** Passes the call's answer on, and keeps it. */
    async keep(
      { submission, className, methodName }: BackendCall,
      answer: Promise<string | null>,
    ): Promise<string | null> {
      if (submission === undefined) return answer;
      const trace = traces.get(submission) ?? {
        className,
        methodName,
        answers: [],
        running: 0,
        lost: 0,
        seconds: 0,
        begun: performance.now(),
      };
      traces.delete(submission);
      traces.set(submission, trace);
      for (const [name, { running }] of traces) {
        if (traces.size <= mostKept) break;
        if (running === 0) traces.delete(name);
      }
      trace.running += 1;
      try {
        const text = await answer;
        trace.answers.push(text);
        return text;
      } catch (failure) {
        trace.lost += 1;
        throw failure;
      } finally {
        trace.running -= 1;
      }
    },
    /** Null: nobody knows it here, for instance since this host was started after it was sent. */
    traceOf(submission: string): SubmissionTrace | null {
      const trace = traces.get(submission);
      if (!trace) return null;
      const { begun, ...told } = trace;
      return { ...told, seconds: (performance.now() - begun) / 1000 };
    },
  };
}
