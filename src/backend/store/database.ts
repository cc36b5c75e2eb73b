import { existsSync, mkdirSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { SCHEMA, SCHEMA_VERSION } from './schema';
import { type Db, openSqlite } from './sqlite.mjs';

export type { Db };

type Value = string | number | null;

export const all = <T>(db: Db, sql: string, ...values: Value[]): T[] => db.prepare(sql).all(...values) as T[];

export const first = <T>(db: Db, sql: string, ...values: Value[]): T | undefined =>
  db.prepare(sql).get(...values) as T | undefined;

/** Gives the number of rows changed. */
export const change = (db: Db, sql: string, ...values: Value[]): number =>
  db.prepare(sql).run(...values).changes;

export function insert(db: Db, table: string, row: Record<string, Value>): void {
  const columns = Object.keys(row);
  change(
    db,
    `insert into ${table} (${columns.join(', ')}) values (${columns.map(() => '?').join(', ')})`,
    ...Object.values(row),
  );
}

/** Opens the store's file in its folder; `fill` makes the shop in a new one. */
export function openDatabase(folder: string, fill: (db: Db) => void): Db {
  mkdirSync(folder, { recursive: true });
  const path = join(folder, 'store.db');
  let db = connect(path);
  const version = versionOf(db);
  if (version !== 0 && version !== SCHEMA_VERSION) {
    db.close();
    setAside(path);
    db = connect(path);
  }
  if (versionOf(db) === 0) {
    db.transaction(() => {
      db.exec(SCHEMA);
      fill(db);
      db.exec(`pragma user_version = ${SCHEMA_VERSION}`);
    })();
  }
  return db;
}

const versionOf = (db: Db) => db.prepare('pragma user_version').pluck().get();

function connect(path: string): Db {
  const db = openSqlite(path);
  db.exec('pragma journal_mode = WAL');
  // A sale that was answered for is on the disk.
  db.exec('pragma synchronous = FULL');
  return db;
}

/** A file of another version of the store stays beside the new one. */
function setAside(path: string): void {
  const dated = `${path}.${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}`;
  for (const part of ['', '-wal', '-shm']) if (existsSync(path + part)) renameSync(path + part, dated + part);
  console.warn(`the store's file is of another version and was set aside as ${dated}`);
}
