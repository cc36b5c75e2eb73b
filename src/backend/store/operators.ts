import type { Operator } from '@/backend/contract/operator';
import type { Db } from './database';
import { SHOP } from './example-shop/address';

interface OperatorRow {
  id: string;
  loginName: string;
  name: string;
  no: string;
  password: string;
  mobile: string;
  rights: string;
}

const rowOf = (db: Db, loginName: string) =>
  db.prepare('select * from operator where loginName = ?').get(loginName) as OperatorRow | undefined;

/** An operator with his shop; null when the store doesn't know him. */
export function operatorOf(db: Db, loginName: string): Operator | null {
  const row = rowOf(db, loginName);
  if (!row) return null;
  const { rights, ...operator } = row;
  return { ...SHOP, ...operator };
}

/** What an operator may do: token name to value. */
export function rightsOf(db: Db, loginName: string): Record<string, string | number | boolean> {
  return JSON.parse(rowOf(db, loginName)?.rights ?? '{}');
}
