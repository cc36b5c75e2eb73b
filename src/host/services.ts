import { inspect } from 'node:util';
import { maskedFailure } from '@/core/calls/masked-call';
import type { StoreConnection } from '../backend/connection';
import { askOutsideService } from '../backend/outside-service';
import type { HostOperations } from './host-api';
import { isLoopback } from './loopback';
import { type BackendCall, opensStore } from './opening-calls';
import type { Service } from './page-host';

/**
 * Passes the page's calls to the store backend, or to the outside service that the page was told to use. `keep`
 * gets those that a new host has to make again.
 */
export const backendService =
  (store: Promise<StoreConnection>, keep: (call: BackendCall) => void): Service =>
  async (body, query) => {
    const outside = query.get('host');
    if (outside) return askOutside(outside, Number(query.get('port')), body);
    const { className, methodName, args: given } = body as BackendCall;
    // The backend takes no records: they travel as JSON texts.
    const args = given.map((value) => (typeof value === 'object' ? null : value));
    const call = { className, methodName, args };
    if (opensStore(call)) keep(call);
    try {
      return { code: 0, msg: '', data: await (await store).call(className, methodName, args) };
    } catch (failure) {
      console.error(`${className}.${methodName}`, maskedFailure(methodName, args, inspect(failure)));
      return { code: 1, msg: maskedFailure(methodName, args, messageOf(failure)), data: null };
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
      return { error: messageOf(failure) };
    }
  };

const messageOf = (failure: unknown) => (failure instanceof Error ? failure.message : String(failure));
