import { createRequire } from 'node:module';

/**
 * @typedef {string | number | null | undefined} Value
 *
 * Rows come as records; after `pluck` as the value of their first column, after `raw` as lists.
 * @typedef {{
 *   get(...values: Value[]): unknown;
 *   all(...values: Value[]): unknown[];
 *   run(...values: Value[]): { changes: number };
 *   pluck(): Statement;
 *   raw(): Statement;
 * }} Statement
 *
 * A transaction is made whole or not at all, also within another one. `immediate` keeps others from writing from its
 * beginning on.
 * @typedef {<T>(act: () => T) => (() => T) & { immediate(): T }} Transaction
 *
 * @typedef {{
 *   prepare(sql: string): Statement;
 *   exec(sql: string): unknown;
 *   transaction: Transaction;
 *   close(): unknown;
 * }} Db
 */

/**
 * Node has a database of its own from release 22.13 on.
 *
 * @type {{ DatabaseSync: new (path: string, options: object) => any } | undefined}
 */
const own = process.getBuiltinModule?.('node:sqlite');

export const nodeHasDatabase = own !== undefined;

/**
 * Opens a database file; with an older Node by the package that does the same.
 *
 * @param {string} path
 * @param {{ readOnly?: boolean }} [options]
 * @returns {Db}
 */
export function openSqlite(path, { readOnly = false } = {}) {
  const db = own ? openOwn(own, path, readOnly) : openPackage(path, readOnly);
  // Another process may be writing.
  db.exec('pragma busy_timeout = 5000');
  return db;
}

/** @type {(path: string, readonly: boolean) => Db} */
function openPackage(path, readonly) {
  const Database = createRequire(import.meta.url)('better-sqlite3');
  return new Database(path, { readonly });
}

/** @type {(sqlite: NonNullable<typeof own>, path: string, readOnly: boolean) => Db} */
function openOwn({ DatabaseSync }, path, readOnly) {
  const db = new DatabaseSync(path, { readOnly });
  let depth = 0;
  /** @type {<T>(act: () => T, begin: string) => T} */
  const within = (act, begin) => {
    const [first, last, undo] =
      depth > 0
        ? ['savepoint inner', 'release inner', 'rollback to inner; release inner']
        : [begin, 'commit', 'rollback'];
    db.exec(first);
    depth++;
    try {
      const answer = act();
      db.exec(last);
      return answer;
    } catch (failure) {
      try {
        db.exec(undo);
      } catch {
        // On a full disk it has already been undone.
      }
      throw failure;
    } finally {
      depth--;
    }
  };
  return {
    prepare: (sql) => ownStatement(db.prepare(sql)),
    exec: (sql) => db.exec(sql),
    transaction: (act) =>
      Object.assign(() => within(act, 'begin'), { immediate: () => within(act, 'begin immediate') }),
    close: () => db.close(),
  };
}

/** @type {(statement: any, shape?: (row: object) => unknown) => Statement} */
function ownStatement(statement, shape = (row) => ({ ...row })) {
  /** @param {Value[]} values */
  const known = (values) => values.map((value) => value ?? null);
  return {
    get(...values) {
      const row = statement.get(...known(values));
      return row && shape(row);
    },
    all: (...values) => statement.all(...known(values)).map(shape),
    run: (...values) => ({ changes: Number(statement.run(...known(values)).changes) }),
    pluck: () => ownStatement(statement, (row) => Object.values(row)[0]),
    raw: () => ownStatement(statement, Object.values),
  };
}
