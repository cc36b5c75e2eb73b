/** Serves the page on a loopback port and does for it what a page can't do itself. */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { json } from 'node:stream/consumers';
import sirv from 'sirv';
import { advertFiles } from './advert-files';
import { pageGuard } from './guard';
import { listen } from './listen';

/** Answers one kind of request from the page: its body in, the reply out. */
export type Service = (body: unknown, query: URLSearchParams) => Promise<unknown>;

export interface PageHost {
  port: number;
  address: string;
  close(): void;
}

interface Options {
  pageFolder: string;
  /** From here the display gets the files of the shop's adverts. */
  programFolder: string;
  key: string;
  /** By path, such as "/backend". */
  services: Record<string, Service>;
  /** The port to take when it is free. */
  port?: number;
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
  key,
  services,
  port = 0,
}: Options): Promise<PageHost> {
  const server = createServer();
  // An idle connection that closes just as the page uses it would lose a request, or send it twice.
  server.keepAliveTimeout = 0;
  const taken = await listen(server, port).catch(() => listen(server));
  const guard = pageGuard(taken, key);
  // Read anew for each request: an update puts new files in place under a running till.
  const files = sirv(pageFolder, { dev: true, etag: true });
  const adverts = advertFiles(programFolder);

  const answer = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    for (const [name, value] of Object.entries(headers)) response.setHeader(name, value);
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://page');
    const givenKey = pathname === '/' && searchParams.get('key');
    if (!guard.comesFromPage(request.headers)) refuse(response);
    else if (givenKey && guard.isKey(givenKey)) {
      response.writeHead(302, { location: '/', 'set-cookie': guard.cookie }).end();
    } else if (!guard.hasKey(request.headers)) refuse(response);
    else if (pathname.startsWith('/adverts/')) adverts(pathname.slice('/adverts'.length), request, response);
    else if (request.method !== 'POST') files(request, response);
    else if (!Object.hasOwn(services, pathname)) response.writeHead(404).end();
    else {
      const reply = JSON.stringify(await services[pathname]?.(await json(request), searchParams));
      response.writeHead(200, { 'content-type': 'application/json' }).end(reply);
    }
  };
  server.on('request', (request, response) => {
    answer(request, response).catch((failure) => {
      console.error(request.method, request.url?.split('?')[0], failure);
      if (!response.headersSent) response.writeHead(500);
      response.end(String(failure));
    });
  });

  return {
    port: taken,
    address: `http://127.0.0.1:${taken}/?key=${key}`,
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
