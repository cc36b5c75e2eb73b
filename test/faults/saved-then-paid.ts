/** Documents that the store has before the customer pays: each road from the cart to the finished sale. */
import { GOODS } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { clearUp, unansweredOf } from '@/services/sent-once';
import { openCheckout, waitForStore } from '@/view/collect/checkout/checkout-fixture';
import { saleOnce } from '@/view/collect/checkout/sale-once';
import { getBaseList, replaceSale } from '@/view/collect/sale-state';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { sentDocuments } from '@/view/pay/sent-document';
import { findUnbookedPayments, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import {
  chargedButUnbooked,
  completeFromRecords,
  disagreements,
  storedSales,
  unfinishedCards,
  unfinishedSale,
} from './books';
import { billDisagreements, conversionTo, sellSales, usedCoupons } from './converted-sales';
import {
  exchangeApples,
  exchangeDisagreements,
  isExchanged,
  sellApples,
  unfinishedExchange,
} from './exchanged-goods';
import { AGREED, agreeOnSum, putFullCart } from './full-cart';
import { unfinishedFreight } from './paid-freight';
import { pays, type Road, type Roads } from './served-customer';
import { type SpecialSale, specialSales } from './special-sales';
import { onlyDead } from './steps';

type Shop = ReturnType<typeof openCheckout>;

export const goodsSold: Roads = {
  'a sale is saved, then paid'() {
    const shop = openCheckout();
    putFullCart(shop);
    return {
      shop,
      // The sum is agreed on after settling, on each press anew.
      settle() {
        shop.settle();
        agreeOnSum(shop);
      },
      // An emptied cart stands for a finished sale, which is why the cart has to be full before
      // the first press.
      isPaid: () => shop.sale.salesGoodsList.length === 0,
      // The cart is filled again only when the store holds no sale. With a stored one the records
      // complete it, and a second full cart would sell the goods twice.
      async afterRestart(wrong) {
        replaceSale(shop.sale);
        await finishNamed(shop, wrong);
        if (storedSales(shop).length > 0) await completeFromRecords(shop, pays);
        else putFullCart(shop);
      },
      disagreements: () => [...disagreements(shop, 1), ...wrongFigures(shop)],
    };
  },
};

export const exchangeSaved: Roads = {
  'an exchange is saved, then paid'() {
    // This map belongs to the module and not to the shop, so entries of an earlier run must go
    // before a new shop begins.
    sentDocuments.clear();
    const shop = openCheckout();
    const salesNo = sellApples();
    let hasBegun = false;
    return {
      shop,
      settle() {
        exchangeApples(shop, salesNo);
        // sale.returned is null before the exchange as well as after it. Remembering that it was
        // once set tells the two apart: null and not begun is unpaid, set is under way, null again
        // is paid.
        hasBegun ||= shop.sale.returned !== null;
      },
      isPaid: () => hasBegun && !shop.sale.returned,
      async afterRestart(wrong) {
        replaceSale(shop.sale);
        sentDocuments.clear();
        await findUnbookedPayments();
        // Has to come before the records complete anything, since a payment booked by then would
        // no longer show up as missing from the list.
        wrong.push(...unnamed(shop));
        await completeFromRecords(shop, pays, () => unfinishedExchange());
        // What the screen knew is gone after a restart, so the shop is asked. If nothing was
        // exchanged, this goes back to false and the next press begins again.
        hasBegun = isExchanged(shop);
      },
      disagreements: () => [...disagreements(shop, 1), ...exchangeDisagreements(shop, 1)],
    };
  },
};

export const finishedSalesSentHome: Roads = {
  'the freight of finished sales is saved, then paid': () => sentHomeAfterwards('330105', 60000),
  'finished sales go home for nothing': () => sentHomeAfterwards('330102', 0),
  'finished sales go home for a coupon': () => sentHomeAfterwards('330105', 0, '免运费券'),
};

/** Special sales pass the same road as goods. */
function savedThenPaid({ put, pays: part, records, opened, comesTo }: SpecialSale): Road {
  const shop = openCheckout();
  // The sale is replaced first, so that put doesn't add to what an earlier attempt left in the
  // cart.
  const serveAnew = () => {
    replaceSale(shop.sale);
    put(shop.sale);
  };
  serveAnew();
  return {
    shop,
    settle() {
      shop.settle();
      const pay = currentPayDialog();
      // Without a dialog there is nothing to fill in, and once its document is sent the amount
      // must stay as it was.
      if (!pay || pay.holder.sent) return;
      if (part) pay.state.receivedMoney = part;
      // Only a plain false closes the dialog. A sale without opened, or one whose opened returns
      // nothing, leaves it open.
      if (opened?.(shop.sale, pay) === false) closePayDialog();
    },
    isPaid: () => getBaseList(shop.sale).length === 0,
    async afterRestart(wrong) {
      replaceSale(shop.sale);
      await finishLeft(shop, wrong, records);
      if (storedSales(shop).length === 0) serveAnew();
    },
    disagreements: () => [...disagreements(shop, 1), ...(comesTo ? otherSums(shop, comesTo) : [])],
  };
}

/**
 * Pay lines are summed for each sale, so 300 and 200 pass for 500, while 300 twice is reported as
 * "paid 600 for 500". A sale without pay lines has no row here.
 */
const otherSums = (shop: Shop, comesTo: number): string[] =>
  shop
    .read((db) => db.prepare('select sum(payMoney) from payLine group by salesNo').pluck().all())
    .filter((paid) => paid !== comesTo)
    .map((paid) => `paid ${paid} for ${comesTo}`);

const giveUp = (salesNo: string) => ask([GOODS, 'cancelSettlementSalesNoPay', salesNo]);

/**
 * Each sale is wrapped in a function, so its checkout opens when the road is walked and not when
 * the module loads.
 */
export const specialSalesSaved: Roads = Object.fromEntries(
  Object.entries(specialSales).map(([name, sale]) => [name, () => savedThenPaid(sale)]),
);

/** Three sales were paid before, and their member has them brought. */
function sentHomeAfterwards(district: string, freight: number, coupon = ''): Road {
  const shop = openCheckout();
  sellSales();
  let conversion = conversionTo(district, coupon);
  return {
    shop,
    settle: () => conversion.press().catch(onlyDead),
    isPaid: () => conversion.isOver(),
    async afterRestart(wrong) {
      await finishLeft(shop, wrong, unfinishedFreight);
      // Made anew only after the records have finished what was left, so that it starts from what
      // the store holds by then.
      conversion = conversionTo(district, coupon);
    },
    // The three earlier sales count too: a freight of 60000 is expected to add a fourth, a freight
    // of 0 leaves three.
    disagreements: () => [
      ...disagreements(shop, freight > 0 ? 4 : 3),
      ...billDisagreements(shop, freight),
      ...(String(usedCoupons(shop)) === coupon ? [] : [`coupons used: ${usedCoupons(shop)}`]),
    ],
  };
}

/**
 * Relies on findUnbookedPayments having just run. If A and B are charged but unbooked and the list
 * names only A, B is reported.
 */
function unnamed(shop: Shop): string[] {
  const named = unbookedPayments.map(({ salesNo }) => salesNo);
  return chargedButUnbooked(shop)
    .filter((salesNo) => !named.includes(salesNo))
    .map((salesNo) => `${salesNo} is paid and not named`);
}

/** The till names what was paid, and its records finish it. What nobody pays for is given up, and sold anew. */
async function finishLeft(shop: Shop, wrong: string[], records: SpecialSale['records']): Promise<void> {
  waitForStore();
  // The cart that was at hand is left with the till's last word on it.
  await new Promise((resolve) => setTimeout(resolve, 200));
  for (const left of unansweredOf(saleOnce)) await clearUp(saleOnce, left);
  // The records function itself chooses the way: for unfinishedSale the named payments are also
  // pressed, for the others they are only checked and the records do the finishing.
  if (records === unfinishedSale) await finishNamed(shop, wrong);
  else {
    await findUnbookedPayments();
    wrong.push(...unnamed(shop));
  }
  await completeFromRecords(shop, pays, records, records === unfinishedCards ? 20 : undefined);
  // Must stay last: before the records are worked through, a sale that was paid for could still
  // look unfinished and would be cancelled.
  for (const { salesNo, completed } of storedSales(shop)) if (!completed) giveUp(salesNo);
}

/** The till names what was paid and isn't booked, and a press finishes it; a second one where the first failed. */
export async function finishNamed(shop: Shop, wrong: string[]): Promise<void> {
  await findUnbookedPayments();
  wrong.push(...unnamed(shop));
  // What was paid by hand goes on where it was sold.
  const byPhone = () => unbookedPayments.filter(({ group }) => group === 'unbooked');
  // The list is read again for the second round, and filter makes a copy, so a press that changes
  // unbookedPayments doesn't disturb the loop. Payments are pressed one after another.
  for (let press = 0; press < 2; press++) for (const payment of byPhone()) await payment.press(payment);
  // The shop's own data decides here, not the outcome of the presses.
  wrong.push(...chargedButUnbooked(shop).map((salesNo) => `${salesNo} is paid and couldn’t be finished`));
}

/** The customer has paid what was agreed on, the lines come to it, and his coupon is used up. */
function wrongFigures(shop: Shop): string[] {
  // The join gives a row for each pay line, and the grouping folds them into one row for each sale
  // with all that was paid for it.
  const sales = shop.read((db) =>
    db
      .prepare(
        'select sum(payMoney) as paid, linesJson from sale join payLine using (salesNo) group by salesNo',
      )
      .all(),
  ) as { paid: number; linesJson: string }[];
  const costs = ({ linesJson }: { linesJson: string }) =>
    (JSON.parse(linesJson) as { totalPrice: number }[]).reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const used = shop.read((db) => db.prepare('select no from memberTicket where used = 1').pluck().all());
  // Both figures are held against AGREED, so the right payment for lines that add up to something
  // else fails too. No used coupon is as wrong as two.
  return [
    ...sales
      .filter((sale) => sale.paid !== AGREED || costs(sale) !== AGREED)
      .map((sale) => `paid ${sale.paid} for ${costs(sale)}`),
    ...(used.length === 1 ? [] : [`${used.length} coupons used up`]),
  ];
}
