import type { HostApi, HostOperation } from '@/host/host-api';

/** A request to the page's own host, answered before it returns: the only such place besides tests. */
export function askHost<T>(path: string, body: unknown): T {
  const request = new XMLHttpRequest();
  request.open('POST', path, false);
  request.setRequestHeader('content-type', 'application/json');
  request.send(JSON.stringify(body));
  if (request.status !== 200) throw new Error(`${path}: ${request.status} ${request.responseText}`);
  return JSON.parse(request.responseText) as T;
}

type Reply = { value?: unknown; error?: string };

function callHost(operation: string, args: unknown[]): unknown {
  const reply = askHost<Reply>('/host', { operation, args });
  if (reply.error !== undefined) throw new Error(reply.error);
  return reply.value;
}

let current = new Proxy({} as HostApi, {
  get:
    (_, operation: HostOperation) =>
    (...args: unknown[]) =>
      callHost(operation, args),
});

/** Tests put a host of their own here. */
export function useHost(replacement: HostApi): void {
  current = replacement;
}

export const host = (): HostApi => current;
