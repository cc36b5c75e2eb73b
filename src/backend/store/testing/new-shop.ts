import { existsSync, mkdtempSync, readFileSync, statfsSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import dayjs from 'dayjs';
import { openStore } from '../index';

/** No test cuts the power: where memory has a folder with a gigabyte to spare, nobody need wait for the disk. */
function roomForShops(): string {
  const memory = '/dev/shm';
  if (!existsSync(memory)) return tmpdir();
  const { bavail, bsize } = statfsSync(memory);
  return bavail * bsize > 2 ** 30 ? memory : tmpdir();
}

/** Its dates are counted from the day on which it was filled. */
let filled = { day: '', shop: Buffer.alloc(0) };

/** A folder of its own with a new example shop. It takes long to fill one, so later ones are copies of the first. */
export function newShopFolder(): string {
  const folder = mkdtempSync(join(roomForShops(), 'shop-'));
  const file = join(folder, 'store.db');
  const day = dayjs().format('YYYY-MM-DD');
  if (day === filled.day) {
    writeFileSync(file, filled.shop);
  } else {
    openStore({ dataFolder: folder, programVersion: '1.0.0' }).close();
    filled = { day, shop: readFileSync(file) };
  }
  return folder;
}
