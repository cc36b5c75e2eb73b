/** An order that was taken by phone, as its shop finds it in the list. */
import { PHONE_ORDERS } from '@/backend/contract/classes';
import type { O2oOrderDetail } from '@/backend/contract/outside-orders';
import { SHOP } from '@/backend/store/example-shop/address';
import { told } from '@/backend/store/testing/own-store';
import { answerTo } from '@/core/calls/backend';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { endedInRecords, sentDocuments } from '@/view/pay/sent-document';
import { isBeingPaid, openPickUp } from '@/view/web-orders/phone-pick-up';
import { completeFromRecords, disagreements, storedSales } from './books';
import { compare, onShelf } from './pressed-on';
import { finishNamed } from './saved-then-paid';
import { pays, type Roads } from './served-customer';
import { fromOutside } from './steps';

/** A bag of rice, for somebody who isn't known. */
export const ORDER = 'DX0002';
export const RICE = '6999010300016';

/**
 * Asks the store again on each call, so isPaid sees the order as it stands now and not a kept
 * copy.
 */
export const phoneOrder = (): O2oOrderDetail =>
  fromOutside(() =>
    told(answerTo([PHONE_ORDERS, 'queryGoodsSalesDetailByPhoneSalesNO', ORDER, SHOP.officeId])),
  );

export const phoneOrderFetched: Roads = {
  'an order by phone is fetched: its sale is saved, then paid'() {
    // Each shop numbers its sales anew.
    sentDocuments.clear();
    endedInRecords.clear();
    const shop = openCheckout();
    // Counted before the sale, so the check needs only the difference: 10 before and 9 after make
    // 1.
    const before = onShelf(shop, RICE);
    return {
      shop,
      settle: () => openPickUp(phoneOrder(), { paid() {}, changed() {} }),
      // Status '1' alone isn't enough: the order must also no longer be in the middle of being
      // paid.
      isPaid() {
        const { goodssales } = phoneOrder();
        return goodssales.salesStatus === '1' && !isBeingPaid(goodssales);
      },
      async afterRestart(wrong) {
        // Module state outlives the killed till, so it is emptied by hand. Records are used only
        // if a sale was stored; otherwise the next settle opens the order again.
        sentDocuments.clear();
        await finishNamed(shop, wrong);
        if (storedSales(shop).length > 0) await completeFromRecords(shop, pays);
      },
      // One sale and one bag gone give an empty list; two bags gone would add "2".
      disagreements: () => [...disagreements(shop, 1), ...compare(before - onShelf(shop, RICE), 1)],
    };
  },
};
