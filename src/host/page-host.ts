/** Serves the page on a loopback port and does for it what a page can't do itself. */
import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import sirv from 'sirv';
import { advertFiles } from './advert-files';
import { pageGuard } from './guard';
import { listen } from './listen';

/** What the page hears. The text is null for nothing at all. */
export interface Reply {
  text: string | null;
  /** Of a failure, as in HTTP; the text says why. */
  status?: number;
}

/** Answers one kind of request from the page: its body in, the reply out. */
export type Service = (body: unknown, query: URLSearchParams) => Promise<Reply>;

export interface PageHost {
  port: number;
  key: string;
  /** Opens the page. It holds the key, so it belongs in no log and no command line. */
  address: string;
  close(): void;
}

interface Options {
  pageFolder: string;
  /** From here the display gets the files of the shop's adverts. */
  programFolder: string;
  /** By path, such as "/backend". */
  services: Record<string, Service>;
  /** Port and key of the host before this one: a page that it has opened lives on. */
  former?: Pick<PageHost, 'port' | 'key'>;
}

const headers = {
  // Pictures and films of the shop's adverts, and pages of the back office, come from outside.
  'content-security-policy': [
    "default-src 'self'",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob: http: https:",
    "media-src 'self' data: blob: http: https:",
    "font-src 'self' data:",
    'frame-src http: https:',
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'none'",
  ].join('; '),
  'cross-origin-resource-policy': 'same-origin',
  'referrer-policy': 'no-referrer',
  'x-content-type-options': 'nosniff',
};

export async function startPageHost({
  pageFolder,
  programFolder,
  services,
  former = { port: 0, key: '' },
}: Options): Promise<PageHost> {
  const server = createServer();
  // An idle connection that closes just as the page uses it would lose a request, or send it twice.
  server.keepAliveTimeout = 0;
  const port = await listen(server, former.port).catch(() => listen(server));
  // Another program that has taken the port hears the page that lived there, and with it the old key.
  const key = (port === former.port && former.key) || randomBytes(32).toString('base64url');
  const guard = pageGuard(port, key);
  const noteStranger = strangersBook();
  // Read anew for each request: an update puts new files in place under a running till.
  const files = sirv(pageFolder, { dev: true, etag: true });
  const adverts = advertFiles(programFolder);

  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    for (const [name, value] of Object.entries(headers)) response.setHeader(name, value);
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://page');
    // The program's own files, which the page's tags ask for, are no secret.
    const forEverybody = pathname.startsWith('/assets/') && request.method === 'GET';
    const mayAsk = guard.comesFromPage(request.headers);
    if (mayAsk && forEverybody) files(request, response);
    else if (!mayAsk || !guard.hasKey(request.headers, searchParams)) {
      noteStranger(request, 'refused');
      refuse(response);
    } else if (pathname.startsWith('/adverts/'))
      adverts(pathname.slice('/adverts'.length), request, response);
    else if (request.method !== 'POST') files(request, response);
    else if (!Object.hasOwn(services, pathname)) response.writeHead(404).end();
    else {
      const { text, status = text === null ? 204 : 200 } = await services[pathname]!(
        await json(request),
        searchParams,
      );
      response.writeHead(status, { 'content-type': 'text/plain; charset=utf-8' }).end(text);
    }
  };
  server.on('request', (request, response) => {
    answer(request, response).catch((failure) => {
      if (guard.hasKey(request.headers)) console.error(request.method, request.url, failure);
      else noteStranger(request, failure);
      if (!response.headersSent) response.writeHead(500);
      response.end(String(failure));
    });
  });

  return {
    port,
    key,
    address: `http://127.0.0.1:${port}/?key=${key}`,
    close: () => {
      server.close();
      server.closeAllConnections();
    },
  };
}

function refuse(response: ServerResponse): void {
  response
    .writeHead(403, { 'content-type': 'text/plain; charset=utf-8' })
    .end('只有收银系统自己的页面可以访问。请打开系统启动时给出的地址。');
}

/** Strangers get one line a minute: more would drive out of the log what the shop needs to find there. */
function strangersBook() {
  let quietUntil = 0;
  return ({ method, url = '' }: IncomingMessage, outcome: unknown): void => {
    if (performance.now() < quietUntil) return;
    quietUntil = performance.now() + 60_000;
    console.error('a stranger asks:', method, url.split('?')[0]?.slice(0, 100), String(outcome));
  };
}
