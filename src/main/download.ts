import { createWriteStream, type WriteStream } from 'node:fs';
import { isAbsolute, relative, resolve } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream } from 'node:stream/web';

export interface DownloadOptions {
  /** Milliseconds without a sign of life after which the server is given up. */
  patience: number;
  signal?: AbortSignal;
  /** Shared by downloads that may have to wait for each other: data for one show that the server is alive for all. */
  clocks?: Set<NodeJS.Timeout>;
  onProgress?(received: number, total: number): void;
}

export class DownloadRefused extends Error {}

/** Downloads into a file and resolves when all of it is on the disk. */
export async function download(address: string, file: string, options: DownloadOptions): Promise<void> {
  const { patience, signal, clocks = new Set(), onProgress } = options;
  const silence = new AbortController();
  const giveUp = () => silence.abort(new Error(`${address}: silent for ${patience} ms`));
  const clock = setTimeout(giveUp, patience);
  clocks.add(clock);
  try {
    const signals = signal ? [silence.signal, signal] : [silence.signal];
    const answer = await get(address, AbortSignal.any(signals));
    if (answer.status !== 200 || answer.body === null)
      throw new DownloadRefused(`${address}: ${answer.status}`);
    const total = Number(answer.headers.get('content-length'));
    let received = 0;
    const written = createWriteStream(file, { flush: true });
    await pipeline(
      Readable.fromWeb(answer.body as ReadableStream),
      async function* (chunks: AsyncIterable<Uint8Array>) {
        for await (const chunk of chunks) {
          for (const each of clocks) each.refresh();
          received += chunk.length;
          onProgress?.(received, total);
          yield chunk;
        }
      },
      written,
    ).finally(() => closed(written));
  } finally {
    clocks.delete(clock);
    clearTimeout(clock);
  }
}

/** Resolves when the file is closed: before, Windows neither replaces it nor removes its folder. */
const closed = (file: WriteStream) =>
  new Promise<void>((done) => {
    if (file.closed) done();
    else file.once('close', done);
  });

/** Asks a server, and follows where it sends us. */
export async function get(address: string, signal: AbortSignal): Promise<Response> {
  let from = address;
  for (let ways = 0; ways < 10; ways++) {
    const answer = await fetch(from, { signal, redirect: 'manual' });
    const next = answer.headers.get('location');
    if (answer.status < 300 || answer.status > 399 || next === null) return answer;
    await answer.body?.cancel();
    from = addressFrom(from, next);
  }
  throw new Error(`${address} leads nowhere`);
}

/** The address to which a server sends us. From https it can't send us to an address without it. */
export function addressFrom(server: string, next: string): string {
  const { protocol, href } = new URL(next, server);
  if (new URL(server).protocol === 'https:' && protocol !== 'https:')
    throw new Error(`${server} leads to ${href}, which is not safe`);
  return href;
}

/** The path of a file that a server has named. A name that leads out of the folder is refused. */
export function pathInside(folder: string, name: string): string {
  const path = resolve(folder, name);
  const way = relative(folder, path);
  if (way === '' || way.startsWith('..') || isAbsolute(way))
    throw new Error(`${name} leads out of ${folder}`);
  return path;
}
