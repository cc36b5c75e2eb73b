import type { Db } from '../database';
import { addGoods } from './goods';
import { addMembers } from './members';
import { addOperators } from './operators';
import { addParameters, newPasswordSettings } from './parameters';

/** Puts the example shop into a new store. */
export function fillExampleShop(db: Db): void {
  const settings = newPasswordSettings();
  addParameters(db, settings);
  addOperators(db, settings);
  addMembers(db, settings);
  addGoods(db);
}
