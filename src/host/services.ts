import { inspect } from 'node:util';
import { maskedFailure } from '@/core/calls/masked-call';
import type { StoreConnection } from '../backend/connection';
import { askOutsideService } from '../backend/outside-service';
import type { HostOperations } from './host-api';
import { inTime } from './in-time';
import { isLoopback } from './loopback';
import { type BackendCall, opensStore } from './opening-calls';
import type { Reply, Service } from './page-host';
import { submissionBook } from './submissions';

/**
 * Passes the page's calls to the store backend, or to the outside service that the page was told to use. `keep`
 * gets those that a new host has to make again.
 */
export function backendServices(
  store: Promise<StoreConnection>,
  keep: (call: BackendCall) => void,
): Record<'/backend' | '/backend/list' | '/backend/submission', Service> {
  const book = submissionBook();

  async function askStore(call: BackendCall): Promise<string | null> {
    // The backend takes no records: they travel as JSON texts.
    const args = call.args.map((value) =>
      typeof value === 'object' && !Array.isArray(value) ? null : value,
    );
    if (opensStore(call)) keep({ ...call, args });
    return (await store).call(call.className, call.methodName, args);
  }

  async function answer(
    { patience, submission, ...call }: BackendCall,
    query: URLSearchParams,
  ): Promise<Reply> {
    const outside = query.get('host');
    try {
      const road = outside
        ? askOutside(outside, Number(query.get('port')), call)
        : askStore({ patience, ...call });
      return { text: await inTime(patience, book.keep({ submission, ...call }, road)) };
    } catch (failure) {
      const masked = (text: string) => maskedFailure(call.methodName, call.args, text);
      console.error(`${call.className}.${call.methodName}`, masked(inspect(failure)));
      return { status: 502, text: masked(messageOf(failure)) };
    }
  }

  return {
    '/backend': (call, query) => answer(call as BackendCall, query),
    /** Answered in their order, up to the first that fails. */
    '/backend/list': async (calls, query) => {
      const answers: Reply['text'][] = [];
      for (const call of calls as BackendCall[]) {
        const { status, text } = await answer(call, query);
        if (status) break;
        answers.push(text);
      }
      return { text: JSON.stringify(answers) };
    },
    /** What became of a submission that the page had no answer to. */
    '/backend/submission': async (submission) => ({
      text: JSON.stringify(book.traceOf(submission as string)),
    }),
  };
}

async function askOutside(host: string, port: number, call: unknown): Promise<string> {
  if (!isLoopback(host)) throw new Error(`${host} is not this machine`);
  return askOutsideService(host, port, JSON.stringify(call));
}

export const hostService =
  (operations: HostOperations): Service =>
  async (body) => {
    const { operation, args } = body as { operation: keyof HostOperations; args: unknown[] };
    try {
      if (!Object.hasOwn(operations, operation)) throw new Error(`no operation ${operation}`);
      const run = operations[operation] as (...given: unknown[]) => unknown;
      return { text: JSON.stringify(await run(...args)) ?? null };
    } catch (failure) {
      console.error(operation, failure);
      return { status: 500, text: messageOf(failure) };
    }
  };

const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));
