import type { StoreConnection } from '../backend/connection';
import { askOutsideService } from '../backend/outside-service';
import type { HostOperations } from './host-api';
import { isLoopback } from './loopback';
import type { Service } from './page-host';

interface BackendCall {
  className: string;
  methodName: string;
  args: unknown[];
}

/** Passes the page's calls to the store backend, or to the outside service that the page was told to use. */
export const backendService =
  (store: Promise<StoreConnection>): Service =>
  async (body, query) => {
    const outside = query.get('host');
    if (outside) return askOutside(outside, Number(query.get('port')), body);
    const { className, methodName, args } = body as BackendCall;
    try {
      // The backend takes no records: they travel as JSON texts.
      const taken = args.map((value) => (typeof value === 'object' ? null : value));
      return { code: 0, msg: '', data: await (await store).call(className, methodName, taken) };
    } catch (failure) {
      console.error(`${className}.${methodName}`, failure);
      return { code: 1, msg: reasonOf(failure), data: null };
    }
  };

function askOutside(host: string, port: number, call: unknown): Promise<unknown> {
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
      return { value: await run(...args) };
    } catch (failure) {
      console.error(operation, failure);
      return { error: reasonOf(failure) };
    }
  };

const reasonOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));
