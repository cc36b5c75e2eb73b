import type { Db } from '../database';
import { addOperators } from './operators';
import { addParameters, newPasswordSettings } from './parameters';

/** Puts the example shop into a new store. */
export function fillExampleShop(db: Db): void {
  const settings = newPasswordSettings();
  addParameters(db, settings);
  addOperators(db, settings);
}
