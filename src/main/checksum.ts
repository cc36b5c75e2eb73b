import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';

const kinds = ['sha512', 'sha256', 'sha1', 'md5'] as const;

/** Under the name of its kind, as Base64 or in hexadecimal digits. */
export type Checksums = Partial<Record<(typeof kinds)[number], string>>;

/** Whether a downloaded file is what its server has described; without a description it is. */
export async function isAsDescribed(file: string, described: Checksums): Promise<boolean> {
  for (const kind of kinds) {
    const wanted = described[kind];
    if (!wanted) continue;
    const hash = createHash(kind);
    await pipeline(createReadStream(file), hash);
    const sum: Buffer = hash.read();
    if (wanted !== sum.toString('base64') && wanted.toLowerCase() !== sum.toString('hex')) return false;
  }
  return true;
}
