/** The page's own host: what the page can't do itself, this machine does for it. */
import type { HostApi, HostOperation } from '@/host/host-api';

/** The page's address holds the key that its host asks for. Cookies would carry it to every port of the machine. */
const headers = () => ({
  'content-type': 'application/json',
  'till-key': new URLSearchParams(location.search).get('key') ?? '',
});

/** The host has died and is started again; the page goes on with it. */
const goneForNow = (cause: unknown) => new Error('收银服务正在重新启动，请稍候再试', { cause });

/** A request that is answered before it returns: the only such place besides tests. */
export function askHost<T>(path: string, body: unknown): T {
  const request = new XMLHttpRequest();
  request.open('POST', path, false);
  for (const [name, value] of Object.entries(headers())) request.setRequestHeader(name, value);
  try {
    request.send(JSON.stringify(body));
  } catch (failure) {
    // Where no screen says more, the operator reads this.
    throw Object.assign(goneForNow(failure), { type: 'warning' });
  }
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
    const sent = { method: 'POST', headers: headers(), body: JSON.stringify(body) };
    const response = await fetch(path, sent).catch((failure) => Promise.reject(goneForNow(failure)));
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
