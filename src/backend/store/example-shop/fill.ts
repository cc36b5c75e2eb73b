/*
 * Fills an empty store by calling the other parts of the example shop one after the other on the
 * same database. The order matters, since later steps look up rows of earlier ones.
 */
import type { Db } from '../database';
import { addDeductionTickets } from './deduction-tickets';
import { addDeliveries } from './deliveries';
import { addDiscounts } from './discounts';
import { addExchangeGoods } from './exchange-goods';
import { addGoods } from './goods';
import { addMemberAccounts } from './member-accounts';
import { addMembers } from './members';
import { addMemberships } from './memberships';
import { addOperators } from './operators';
import { addOrders } from './orders';
import { addOutsideOrders } from './outside-orders';
import { addPackages } from './packages';
import { addParameters, newPasswordSettings } from './parameters';
import { addActivities } from './pre-sales';
import { addPromotions } from './promotions';
import { addServices } from './services';
import { addStaticCodeReceipts } from './static-code-receipts';
import { addLastDeposit } from './takings';
import { addTickets } from './tickets';
import { addTopUpRewards } from './top-up-rewards';

/** Puts the example shop into a new store. */
export function fillExampleShop(db: Db): void {
  // Made once and handed to the parameters, operators and members, so that all three work from the
  // same settings.
  const settings = newPasswordSettings();
  addParameters(db, settings);
  addOperators(db, settings);
  addGoods(db);
  addMembers(db, settings);
  addTopUpRewards(db);
  addMemberAccounts(db);
  addMemberships(db);
  addDiscounts(db);
  addStaticCodeReceipts(db);
  addPackages(db);
  // Picks its goods by barcode from the goods table; before addGoods it would add nothing and
  // raise no error.
  addExchangeGoods(db);
  addOrders(db);
  addOutsideOrders(db);
  addPromotions(db);
  addServices(db);
  addActivities(db);
  addTickets(db);
  addDeductionTickets(db);
  addLastDeposit(db);
  // Updates member rows, so the members must exist by now.
  addDeliveries(db);
}
