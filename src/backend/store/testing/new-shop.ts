import { existsSync, mkdtempSync, readFileSync, statfsSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import dayjs from 'dayjs';
import { openStore } from '../index';

/** A test shop needn't survive a power cut: with a gigabyte free it lies in memory, where nobody waits for the disk. */
function roomForShops(): string {
  const memory = '/dev/shm';
  if (!existsSync(memory)) return tmpdir();
  const { bavail, bsize } = statfsSync(memory);
  return bavail * bsize > 2 ** 30 ? memory : tmpdir();
}

/** The shop that is copied, and its day: its dates are counted from the day on which it was filled. */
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
