/** Pictures and films of the shop's adverts, which the store backend puts into the program's folder, and sounds. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import sirv from 'sirv';

/** The same folder holds the shop's data and the till's secrets. */
const picturesAndFilms = /\.(avif|bmp|gif|jpe?g|png|svg|webp|m4[av]|mov|mp4|og[gv]|webm)$/i;

export function advertFiles(programFolder: string) {
  const files = sirv(programFolder, { dev: true, etag: true, extensions: [] });
  return (path: string, request: IncomingMessage, response: ServerResponse): void => {
    request.url = path;
    if (picturesAndFilms.test(path)) files(request, response);
    else response.writeHead(404).end();
  };
}
