/** A cashier at the example shop who serves its members. For tests. */

import { effectScope, reactive } from 'vue';
import { GLOBAL } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { followCart } from '../cart/cart-follow-up';
import { type Cashier, newView } from '../cashier';
import { openCheckout } from '../checkout/checkout-fixture';
import { queryBase } from '../goods/goods-entry';
import { memberChanged } from './member-change';

/**
 * Serving somebody here runs the real memberChanged on the till's own sale, so the cart is
 * repriced along with him. The caller has to close the shop again.
 */
export function openMemberService() {
  const till = openCheckout();
  app.settingGroups = ask([GLOBAL, 'initGlobalCfg', null])!;
  Object.assign(app, { usableTokenList: ['memberAdd'], userToken: { memberAdd: true } });
  const cashier: Cashier = { sale: till.sale, screen: reactive(newView()), focusCode: () => {} };
  // Only the latest change is held: after two calls of serve, followed() waits for the second.
  let following: Promise<void> = Promise.resolve();
  const takeBack = offerOperations({
    memberChanged(change) {
      following = memberChanged(till.sale, change);
    },
  });
  return {
    ...till,
    cashier,
    async scan(...codes: string[]): Promise<void> {
      for (const code of codes) {
        // queryBase is handed only the cashier, so each code has to stand on his screen first.
        cashier.screen.barCode = code;
        await queryBase(cashier);
      }
    },
    /** Null: nobody. */
    serve: (no: string | null) => setMsMember((no && queryMsMemberById(`m${no}`)) || null, { proved: true }),
    /** All that follows when the new prices can be read. */
    followed: () => following,
    // Prices are kept in ten-thousandths: a dealPrice of 19000 reads as 1.9.
    prices: () => till.sale.salesGoodsList.map(({ dealPrice }) => dealPrice / 10000),
    told: () => messageBoxes.map(({ title, text }) => title + text),
    close(): void {
      // Withdrawn first, so that taking the member off starts no further memberChanged on a till
      // that is closing.
      takeBack();
      setMsMember(null);
      till.close();
    },
  };
}

/** The same with totals, prices and codes that follow the cart, as on the cashier's screen. */
export function openFollowedCart() {
  const shop = openMemberService();
  const following = effectScope();
  following.run(() => followCart(shop.sale));
  return {
    ...shop,
    close(): void {
      // The effects end before the shop does, or they would still follow the member being taken
      // off.
      following.stop();
      shop.close();
    },
  };
}
