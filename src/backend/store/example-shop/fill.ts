import type { Db } from '../database';
import { addGoods } from './goods';
import { addMemberAccounts } from './member-accounts';
import { addMembers } from './members';
import { addOperators } from './operators';
import { addOrders } from './orders';
import { addPackages } from './packages';
import { addParameters, newPasswordSettings } from './parameters';
import { addStaticCodeReceipts } from './static-code-receipts';

/** Puts the example shop into a new store. */
export function fillExampleShop(db: Db): void {
  const settings = newPasswordSettings();
  addParameters(db, settings);
  addOperators(db, settings);
  addGoods(db);
  addMembers(db, settings);
  addMemberAccounts(db);
  addStaticCodeReceipts(db);
  addPackages(db);
  addOrders(db);
}
