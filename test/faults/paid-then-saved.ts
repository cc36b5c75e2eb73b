/** Documents that have their number before they are paid: each road from its list to the books. */

import { toJson } from '@/backend/contract';
import { SERVICES } from '@/backend/contract/classes';
import type { SalesInfo } from '@/backend/contract/settlement';
import { scan } from '@/backend/store/testing/own-store';
import { ask } from '@/core/calls/backend';
import { paymentAttempts } from '@/services/payments/payment-attempts';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { settledService } from '@/view/collect/modes/service-figures';
import { sentDocuments } from '@/view/pay/sent-document';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { findUnbookedPayments, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import { disagreements, paidTrades, storedSales, unfinishedSale, unfinishedService } from './books';
import {
  exchangeDisagreements,
  isExchanged,
  leaveUnpaid,
  sellApples,
  unfinishedExchange,
} from './exchanged-goods';
import { orderBook, type PaidOrder, payOrder } from './order';
import { orderAhead, unpaidOrderAhead } from './ordered-ahead';
import { bringHome, unfinishedFreight } from './paid-freight';
import type { Road, Roads } from './served-customer';
import { life, onlyDead } from './steps';
import { leftTopUp, memberBooks, type PostedTopUp, payTopUp } from './top-up';

type Shop = ReturnType<typeof openCheckout>;

const MOTHER = 'm80000011';

export const exchangeLeftUnpaid: Roads = {
  'an exchange that was left unpaid is paid, then saved'() {
    const shop = openCheckout();
    leaveUnpaid();
    return paidThenSaved({
      shop,
      // `done` travels with the opened exchange and is how the road learns of the payment. A
      // rejection goes to `onlyDead`.
      settle: (done) => unfinishedExchange(done).repeatSettlementSales().catch(onlyDead),
      isSaved: () => isExchanged(shop),
      disagreements: () => [...disagreements(shop, 1), ...exchangeDisagreements(shop, 3)],
    });
  },
};

export const saleLeftUnpaid: Roads = {
  'a sale that was left unpaid is paid, then saved': () =>
    leftUnpaid(() => sellApples('wxpay'), unfinishedSale),
};

export const freightLeftUnpaid: Roads = {
  'a freight that was left unpaid is paid, then saved': () =>
    leftUnpaid(() => bringHome('wxpay').salesNo, unfinishedFreight, 2),
};

export const orderAheadLeftUnpaid: Roads = {
  'an order made ahead that was left unpaid is paid, then saved': () =>
    leftUnpaid(() => orderAhead('wxpay'), unpaidOrderAhead),
};

export const serviceLeftUnpaid: Roads = {
  'a service that was left unpaid is paid, then saved': () => leftUnpaid(sellService, unfinishedService),
};

/**
 * The little that `leftUnpaid` needs from a list: something opened by its number that can be
 * settled again and calls `done` at the end.
 */
type Records = (no: string, done: () => void) => { repeatSettlementSales(): Promise<void> };

/** `documents`: how many are in the books when it is paid. */
function leftUnpaid(sell: () => string, records: Records, documents = 1): Road {
  // The checkout is opened before `sell` runs, so that the document is made in the shop whose
  // books are compared later.
  const shop = openCheckout();
  const salesNo = sell();
  return paidThenSaved({
    shop,
    settle: (done) => records(salesNo, done).repeatSettlementSales().catch(onlyDead),
    // `every` is true for an empty list as well, so this relies on `sell` having stored its
    // document first. For a freight both the sale and the bill must be completed.
    isSaved: () => storedSales(shop).every(({ completed }) => completed),
    disagreements: () => [...disagreements(shop, documents), ...leftTraces()],
  });
}

/** A service that a phone is to pay for; nobody has asked it yet. */
function sellService(): string {
  const [service] = ask([SERVICES, 'queryServiceByCondition', 'FW001'])!;
  const { price } = service!;
  // The money received equals the price, which leaves no change and no rounding difference.
  const money = { realPay: price, duePay: price, receivedMoney: price, returnChange: 0, gainsLoss: 0 };
  const lines = [settledService(service!)];
  return ask([
    SERVICES,
    'settlementService',
    'r1',
    toJson({ memberId: MOTHER, ...money } as SalesInfo),
    toJson(lines),
    'wxpay',
    false,
    toJson([]),
    toJson({}),
    'false',
  ])!.salesNo;
}

export const orderPaid: Roads = {
  'an order is paid, then saved'() {
    // The shop gets the methods without the array; `paid` stays here, where the road can count
    // what they have booked.
    const { paid, ...book } = orderBook();
    const shop = openCheckout(book);
    const order = { no: 'D1', amount: 123400, member: { id: 'm1' } };
    return paidThenSaved({
      shop,
      settle: (done) => payOrder(order, done),
      isSaved: () => paid.length > 0,
      disagreements: () => moneyDisagreements(shop, paid),
    });
  },
};

export const accountToppedUp: Roads = {
  'a member’s account is topped up'() {
    const { posted, ...books } = memberBooks();
    const shop = openCheckout(books);
    // A posting alone isn't the end: while an attempt is still on record, the top-up counts as
    // unfinished.
    const isPosted = () => posted.length > 0 && paymentAttempts.entries().length === 0;
    return paidThenSaved({
      shop,
      settle: (done) => payTopUp({ memberId: 'm1', amount: 123456 }, done),
      isSaved: isPosted,
      disagreements: () => moneyDisagreements(shop, posted),
    });
  },
};

export const topUpFoundPaid: Roads = {
  'another till’s top-up is found paid, booked and posted'() {
    const { posted, ...books } = memberBooks();
    const shop = openCheckout(books);
    const left = { salesNo: 'CZ9', payId: 'CZ9-1' };
    // The money is taken at the provider directly, as if by another till. This till therefore has
    // no attempt of its own to find.
    scan({ salesNo: left.salesNo, paySeqWay: { [left.payId]: 'wxpay' } }, '130000000000000000').pay();
    return paidThenSaved({
      shop,
      settle: (done) =>
        unpaidOperations(() => leftTopUp('m1', left, done), '')
          .repeatSettlementSales()
          .catch(onlyDead),
      // `isStoresOwn` belongs to this road because the till can't name a payment it didn't start;
      // without it `afterRestart` would report one.
      isSaved: () => posted.length > 0 && paymentAttempts.entries().length === 0,
      isStoresOwn: true,
      disagreements: () => moneyDisagreements(shop, posted),
    });
  },
};

/** What stands on a list until it is paid. After a restart the list shows whether it is. */
function paidThenSaved(listed: {
  shop: Shop;
  settle(done: () => void): void;
  isSaved(): boolean;
  /** The store's list names what is paid, not the till. */
  isStoresOwn?: true;
  disagreements(): string[];
}): Road {
  const { shop, settle, isSaved, isStoresOwn, disagreements } = listed;
  // What earlier courses sent is still in memory, and numbers such as `D1` come again, so a new
  // road must not find them there.
  sentDocuments.clear();
  let isPaid = false;
  // What a dead till does afterwards reaches nobody.
  const done = () => {
    // Once true it stays true. A callback that arrives while the till is dead leaves it as it was,
    // so the road goes on until a living till sees the payment through.
    isPaid ||= !life.dead;
  };
  return {
    shop,
    settle: () => settle(done),
    isPaid: () => isPaid,
    async afterRestart(wrong) {
      // Memory is emptied first, so the search has to manage with what outlives a restart.
      sentDocuments.clear();
      await findUnbookedPayments();
      if (isSaved()) done();
      else if (!isStoresOwn && paidTrades(shop).length > unbookedPayments.length)
        wrong.push('it is paid and not named');
    },
    disagreements,
  };
}

const leftTraces = (): string[] => (paymentAttempts.entries().length > 0 ? ['a trace of what is paid'] : []);

/** It is paid once, with the money that was taken for it, and nothing is left on the disk. */
function moneyDisagreements(shop: Shop, paid: (PaidOrder | PostedTopUp)[]): string[] {
  // Cash has no trade at the provider, so it drops out before the comparison.
  const booked = paid.flatMap(({ ways, tradeId }) => (ways === 'cash' ? [] : [tradeId]));
  // The journal and the attempts are counted together, since either one left behind would make a
  // paid document look unfinished.
  const left = [...shop.journal(), ...paymentAttempts.entries()].length;
  // The checks are independent, so one failure can give several messages. A document booked twice
  // with trade 7 is reported as paid 2 times and also as charged 7, booked 7,7. The lists are
  // compared as text, so their order counts too.
  return [
    ...(paid.length === 1 ? [] : [`it is paid ${paid.length} times`]),
    ...(String(paidTrades(shop)) === String(booked) ? [] : [`charged ${paidTrades(shop)}, booked ${booked}`]),
    ...(left === 0 ? [] : [`${left} traces of what is paid`]),
  ];
}
