import type { Db } from './database';

/** What the store's classes work on. */
export interface Shop {
  readonly db: Db;
  readonly dataFolder: string;
  readonly programVersion: string;
  /** Login name of the operator at the till; empty before the first login. */
  loginName: string;
}
