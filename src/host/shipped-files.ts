import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { chosenStore } from '../backend/chosen-store';
import { isDamaged } from './config-folder';
import type { HostApi } from './host-api';
import type { Places } from './places';

/** Compares the till's configuration folder with the files that the program is shipped with. */
export const shippedFiles = ({
  programFolder,
  configFolder,
}: Places): Pick<HostApi, 'unreadableConfigFiles'> => ({
  unreadableConfigFiles() {
    const shipped = readdirSync(join(programFolder, 'config'), { withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ name }) => name);
    // What this till has added, such as its registration, must be readable too.
    const added = readdirSync(configFolder).filter((name) => name.endsWith('.json'));
    const unreadable = [...shipped, ...added].filter((name) => !isReadable(join(configFolder, name)));
    return [...new Set([...unreadable, ...(chosenStore(configFolder).isFaulty ? ['backend.json'] : [])])];
  },
});

/** Pictures, sounds and whatever else an update brings need only be there. */
const isRecord = (place: string): boolean => ['', '.json'].includes(extname(place));

function isReadable(place: string): boolean {
  if (!isRecord(place)) return existsSync(place);
  try {
    const text = readFileSync(place, 'utf8');
    return text !== '' && !isDamaged(text);
  } catch {
    return false;
  }
}
