/** The page's own host: what the page can't do itself, this machine does for it. */
import type { HostApi, HostOperation } from '@/host/host-api';
import { noteStandstill } from './screen/seen';

/** The page's address holds the key that its host asks for. Cookies would carry it to every port of the machine. */
const headers = () => ({
  'content-type': 'application/json',
  'till-key': new URLSearchParams(location.search).get('key') ?? '',
});

/** The host has died and is started again; the page goes on with it. */
const goneForNow = (cause: unknown) => new Error('收银服务正在重新启动，请稍候再试', { cause });

/** A request that is answered before it returns: the only such place besides tests. */
export function askHost(path: string, body: unknown): string | null {
  const request = new XMLHttpRequest();
  request.open('POST', path, false);
  for (const [name, value] of Object.entries(headers())) request.setRequestHeader(name, value);
  try {
    request.send(JSON.stringify(body));
  } catch (failure) {
    throw Object.assign(goneForNow(failure), { type: 'warning' });
  } finally {
    noteStandstill();
  }
  return readReply(request.status, request.responseText);
}

/** A browser opens six connections to one address: two stay free for the requests that the page waits for. */
let freePlaces = 4;
const waiting: (() => void)[] = [];

/** The same request in the background. */
export async function askHostLater(path: string, body: unknown): Promise<string | null> {
  if (freePlaces > 0) freePlaces--;
  else await new Promise<void>((go) => waiting.push(go));
  try {
    const sent = { method: 'POST', headers: headers(), body: JSON.stringify(body) };
    const response = await fetch(path, sent).catch((failure) => Promise.reject(goneForNow(failure)));
    return readReply(response.status, await response.text());
  } finally {
    const next = waiting.shift();
    if (next) next();
    else freePlaces++;
  }
}

function readReply(status: number, text: string): string | null {
  if (status === 200) return text;
  if (status === 204) return null;
  // 502: the store gives no answer. The operator reads why, unless a screen says more.
  throw Object.assign(new Error(text), status === 502 && { type: 'warning' });
}

const valueIn = (text: string | null): unknown => (text === null ? undefined : JSON.parse(text));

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

let current = operations<HostApi>((operation, args) => valueIn(askHost('/host', { operation, args })));
let later = operations<LaterHostApi>(async (operation, args) =>
  valueIn(await askHostLater('/host', { operation, args })),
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
