/** The page's own host: what the page can't do itself, this machine does for it. */
import type { HostApi, HostOperation } from '@/host/host-api';

/** A request that is answered before it returns: the only such place besides tests. */
export function askHost<T>(path: string, body: unknown): T {
  const request = new XMLHttpRequest();
  request.open('POST', path, false);
  request.setRequestHeader('content-type', 'application/json');
  request.send(JSON.stringify(body));
  return readReply(path, request.status, request.responseText);
}

/** A browser opens six connections to one address: two stay free for the requests that the page waits for. */
let freePlaces = 4;
const waiting: (() => void)[] = [];

/** The same request in the background. */
export async function askHostLater<T>(path: string, body: unknown): Promise<T> {
  if (freePlaces > 0) freePlaces--;
  else await new Promise<void>((go) => waiting.push(go));
  try {
    const headers = { 'content-type': 'application/json' };
    const response = await fetch(path, { method: 'POST', headers, body: JSON.stringify(body) });
    return readReply(path, response.status, await response.text());
  } finally {
    const next = waiting.shift();
    if (next) next();
    else freePlaces++;
  }
}

function readReply<T>(path: string, status: number, text: string): T {
  if (status !== 200) throw new Error(`${path}: ${status} ${text}`);
  return JSON.parse(text) as T;
}

type Reply = { value?: unknown; error?: string };

function takeValue({ value, error }: Reply): unknown {
  if (error !== undefined) throw new Error(error);
  return value;
}

type LaterHostApi = {
  [O in HostOperation]: (...args: Parameters<HostApi[O]>) => Promise<ReturnType<HostApi[O]>>;
};

const operations = <Api extends object>(run: (operation: HostOperation, args: unknown[]) => unknown) =>
  new Proxy({} as Api, {
    get:
      (_, operation: HostOperation) =>
      (...args: unknown[]) =>
        run(operation, args),
  });

let current = operations<HostApi>((operation, args) => takeValue(askHost('/host', { operation, args })));
let later = operations<LaterHostApi>(async (operation, args) =>
  takeValue(await askHostLater('/host', { operation, args })),
);

/** Tests put a host of their own here. */
export function useHost(replacement: HostApi): void {
  current = replacement;
  later = operations(async (operation, args) =>
    (replacement[operation] as (...given: unknown[]) => unknown)(...args),
  );
}

export const host = (): HostApi => current;

/** The same operations without keeping the page waiting, for those that take their time. */
export const hostLater = (): LaterHostApi => later;
