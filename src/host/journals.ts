/*
 * Keeps each journal as a JSON file in the data folder and passes its text on unparsed. A damaged
 * one is renamed, never deleted, and the newest `.new` file beside it is offered in its stead.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { HostApi } from './host-api';
import { replaceFile } from './replace-file';

type Journals = Pick<HostApi, 'readJournal' | 'writeJournal' | 'setAsideJournal'>;

/** Lists of money that has moved and isn't booked yet. Nothing in them may be lost by a power cut. */
export function journals(dataFolder: string): Journals {
  const placeOf = (name: string) => {
    // Letters, digits and underscores only: no dot or slash can lead out of the data folder.
    if (!/^\w+$/.test(name)) throw new Error(`not a journal: ${name}`);
    return join(dataFolder, `${name}.json`);
  };
  const textOf = (place: string) => (existsSync(place) ? readFileSync(place, 'utf8') : null);
  return {
    readJournal: (name) => textOf(placeOf(name)),
    writeJournal: (name, text) => {
      mkdirSync(dataFolder, { recursive: true });
      replaceFile(placeOf(name), text);
    },
    setAsideJournal: (name) => {
      const place = placeOf(name);
      const aside = `${place}.damaged-${new Date().toISOString().replace(/\D/g, '')}`;
      if (existsSync(place)) renameSync(place, aside);
      console.error(`${place} is set aside as ${aside}`);
      // The file just set aside begins the same way but ends in digits, so it isn't picked.
      // Without a `.new` file the answer is null.
      const cutOff = newestBeside(dataFolder, `${name}.json.`);
      return cutOff ? textOf(cutOff) : null;
    },
  };
}

function newestBeside(folder: string, begins: string): string | undefined {
  // Sorted from oldest to newest; an empty list gives undefined.
  return readdirSync(folder)
    .filter((file) => file.startsWith(begins) && file.endsWith('.new'))
    .map((file) => join(folder, file))
    .sort((one, other) => statSync(one).mtimeMs - statSync(other).mtimeMs)
    .at(-1);
}
