import type { GuideRecord } from '@/backend/contract/login-control';
import type { Operator } from '@/backend/contract/operator';
import type { Person } from '@/backend/contract/stored-sales';
import type { SmsAuthoriser } from '@/backend/contract/user-controller';
import { all, type Db, first } from '../../database';
import { OTHER_SHOP, SHOP, TELESALES } from '../../example-shop/address';
import { GUIDE, MANAGER } from '../../example-shop/operators';

interface Row {
  id: string;
  loginName: string;
  name: string;
  no: string;
  password: string;
  mobile: string;
  userType: string;
  shopId: string;
  rightsJson: string;
}

/** Anybody who has an account, with his shop; null when the store doesn't know him. */
export const accountOf = (db: Db, loginName: string): Operator | null =>
  withShop(first<Row>(db, 'select * from operator where loginName = ?', loginName));

export const accountById = (db: Db, id: string): Operator | null =>
  withShop(first<Row>(db, 'select * from operator where id = ?', id));

function withShop(row: Row | undefined): Operator | null {
  if (!row) return null;
  const { rightsJson, shopId, ...account } = row;
  const shop = [TELESALES, OTHER_SHOP].find(({ officeId }) => officeId === shopId) ?? SHOP;
  return { ...shop, ...account };
}

/** Somebody who may work at a till. */
export function operatorOf(db: Db, loginName: string): Operator | null {
  const account = accountOf(db, loginName);
  return account?.userType === GUIDE ? null : account;
}

/** What an operator may do: token name to value. */
export function rightsOf(db: Db, operatorId: string): Record<string, string | number | boolean> {
  const row = first<Row>(db, 'select rightsJson from operator where id = ?', operatorId);
  return JSON.parse(row?.rightsJson ?? '{}');
}

export const personById = (db: Db, id: string): Person | null =>
  first<Person>(db, 'select id, no, name from operator where id = ?', id) ?? null;

/** Whoever may work at a till. */
export const cashiers = (db: Db) =>
  all<Person>(db, 'select id, no, name from operator where userType <> ? order by no', GUIDE);

/** Guides by number or part of the name: the shop's own, or those of all shops. */
export const guides = (db: Db, text: string, kind = 'shop'): GuideRecord[] =>
  all<GuideRecord>(
    db,
    `select id, no, name, loginName, shopId as officeId, '' as containerId, userType from operator
     where userType = ? and (no = ? or instr(name, ?) > 0) and (? = 'all' or shopId = ?) order by no`,
    GUIDE,
    text,
    text,
    kind,
    SHOP.officeId,
  );

/** Only managers lend their rights by SMS code. */
export const smsAuthorisers = (db: Db): SmsAuthoriser[] =>
  all<SmsAuthoriser>(
    db,
    `select id, loginName, password, mobile, no, name, ? as officeId from operator
     where userType = ? order by no`,
    SHOP.officeId,
    MANAGER,
  );
