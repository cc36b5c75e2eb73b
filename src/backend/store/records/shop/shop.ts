import type { Db } from '../../database';

/** What the store's classes work on. */
export interface Shop {
  readonly db: Db;
  readonly dataFolder: string;
  readonly programVersion: string;
  /** Who is logged in; empty before the first login. */
  operatorId: string;
  /** The till, as its registration names it. */
  tillCode: string;
}
