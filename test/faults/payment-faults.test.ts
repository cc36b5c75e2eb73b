/**
 * A customer pays with his phone while the till, the store and the payment provider fail. Whatever fails, and
 * wherever the till is killed, in the end sales, charges and journal agree. `TILL_FAULTS=all` lets two failures,
 * or a failure and a death, come together.
 */
import { describe, expect, test, vi } from 'vitest';
import { GOODS } from '@/backend/store/testing/own-store';
import { ask } from '@/core/calls/backend';
import { messageBoxes } from '@/core/screen/message-boxes';
import { paymentAttempts } from '@/services/payment-attempts';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { getBaseList, replaceSale } from '@/view/collect/sale-state';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { changePayType } from '@/view/pay/pay-way-choice';
import { isLocked, sentByNumber } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { findUnbookedPayments, finishSale, unbookedPayments } from '@/view/unbooked/unbooked-payments';
import {
  answerQuestion,
  chargedButUnbooked,
  completeFromRecords,
  disagreements,
  paidTrades,
  storedSales,
  unfinishedSale,
} from './books';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import {
  exchangeApples,
  exchangeDisagreements,
  isExchanged,
  leaveUnpaid,
  sellApples,
  unfinishedExchange,
} from './exchanged-goods';
import { AGREED, agreeOnSum, putFullCart } from './full-cart';
import { orderBook, type PaidOrder, payOrder } from './order';
import { type SpecialSale, specialSales } from './special-sales';
import { life, onlyDead, unlessDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

type Shop = ReturnType<typeof openCheckout>;

/** What a customer pays for, and how the till and the shop come to hold it. */
interface Road {
  shop: Shop;
  /** The cashier asks for the money. */
  settle(): void;
  isPaid(): boolean;
  /** What a till that has started anew does of itself, before the customer is served again. */
  afterRestart(wrong: string[]): Promise<void>;
  disagreements(): string[];
}

/** What is sold under another heading passes the same road. */
function savedThenPaid({ put, pays: part, isInRecords }: SpecialSale): Road {
  const shop = openCheckout();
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
      if (pay && !pay.holder.sent && part) pay.state.receivedMoney = part;
    },
    isPaid: () => getBaseList(shop.sale).length === 0,
    async afterRestart(wrong) {
      replaceSale(shop.sale);
      await finishNamed(shop, wrong);
      if (isInRecords) await completeFromRecords(shop, pays);
      // What nobody has paid for is given up by its number, and sold anew.
      else for (const { salesNo, completed } of storedSales(shop)) if (!completed) giveUp(salesNo);
      if (storedSales(shop).length === 0) serveAnew();
    },
    disagreements: () => disagreements(shop, 1),
  };
}

const giveUp = (salesNo: string) => ask([GOODS, 'cancelSettlementSalesNoPay', salesNo]);

/** What stands on a list until it is paid. After a restart the list shows whether it is. */
function paidThenSaved(listed: {
  shop: Shop;
  settle(done: () => void): void;
  isSaved(): boolean;
  disagreements(): string[];
}): Road {
  const { shop, settle, isSaved, disagreements } = listed;
  sentByNumber.clear();
  let isPaid = false;
  const done = () => {
    isPaid = true;
  };
  return {
    shop,
    settle: () => settle(done),
    isPaid: () => isPaid,
    async afterRestart(wrong) {
      sentByNumber.clear();
      await findUnbookedPayments();
      if (isSaved()) done();
      else if (paidTrades(shop).length > unbookedPayments.length) wrong.push('it is paid and not named');
    },
    disagreements,
  };
}

const roads: Record<string, () => Road> = {
  'a sale is saved, then paid'() {
    const shop = openCheckout();
    putFullCart(shop);
    return {
      shop,
      settle() {
        shop.settle();
        agreeOnSum(shop);
      },
      isPaid: () => shop.sale.salesGoodsList.length === 0,
      async afterRestart(wrong) {
        replaceSale(shop.sale);
        await finishNamed(shop, wrong);
        if (storedSales(shop).length > 0) await completeFromRecords(shop, pays);
        else putFullCart(shop);
      },
      disagreements: () => [...disagreements(shop, 1), ...wrongFigures(shop)],
    };
  },
  ...Object.fromEntries(
    Object.entries(specialSales).map(([name, prepare]) => [name, () => savedThenPaid(prepare)]),
  ),
  'an exchange is saved, then paid'() {
    sentByNumber.clear();
    const shop = openCheckout();
    const salesNo = sellApples();
    let hasBegun = false;
    return {
      shop,
      settle() {
        exchangeApples(shop, salesNo);
        hasBegun ||= shop.sale.returned !== null;
      },
      isPaid: () => hasBegun && !shop.sale.returned,
      async afterRestart(wrong) {
        replaceSale(shop.sale);
        sentByNumber.clear();
        await findUnbookedPayments();
        wrong.push(...unnamed(shop));
        await completeFromRecords(shop, pays, () => unfinishedExchange());
        hasBegun = isExchanged(shop);
      },
      disagreements: () => [...disagreements(shop, 1), ...exchangeDisagreements(shop, 1)],
    };
  },
  'an exchange that was left unpaid is paid, then saved'() {
    const shop = openCheckout();
    leaveUnpaid();
    return paidThenSaved({
      shop,
      settle: (done) => unfinishedExchange(done).repeatSettlementSales().catch(onlyDead),
      isSaved: () => isExchanged(shop),
      disagreements: () => [...disagreements(shop, 1), ...exchangeDisagreements(shop, 3)],
    });
  },
  'a sale that was left unpaid is paid, then saved'() {
    const shop = openCheckout();
    const salesNo = sellApples('wxpay');
    return paidThenSaved({
      shop,
      settle: (done) => unfinishedSale(salesNo, done).repeatSettlementSales().catch(onlyDead),
      isSaved: () => storedSales(shop).every(({ completed }) => completed),
      disagreements: () => [
        ...disagreements(shop, 1),
        ...(paymentAttempts.entries().length > 0 ? ['a trace of a paid sale'] : []),
      ],
    });
  },
  'an order is paid, then saved'() {
    const { paid, ...book } = orderBook();
    const shop = openCheckout(book);
    const order = { no: 'D1', amount: 123400, member: { id: 'm1' } };
    return paidThenSaved({
      shop,
      settle: (done) => payOrder(order, done),
      isSaved: () => paid.length > 0,
      disagreements: () => orderDisagreements(shop, paid),
    });
  },
};

interface Payment extends Course {
  road: string;
  /** What the customer's phone shows, one code after the other; "cash" when he gives up his phone. */
  codes: string[];
}

const pays = '130000000000000000';
const customers = {
  'who pays': [pays],
  'whose phone refuses first': ['130000000000000091', pays],
  'who types his password late': ['130000000000000092', pays],
  'who never types it, and shows another code': ['130000000000000093', pays],
  'whose phone refuses, and who pays in cash': ['130000000000000091', 'cash'],
  'who types his password when cash is on the table': ['130000000000000092', 'cash'],
};

countCourses('sales');

/** Lets a customer pay, and gives what doesn't agree afterwards. */
async function serve({ road: name, codes, ...course }: Payment) {
  const road = roads[name]!();
  const { shop } = road;
  // A till that doesn't ask at once leaves the cashier time to take cash.
  setParameters({ posRepeatTimes: codes.includes('cash') ? '0' : '1', preSalesGoodsPayType: 'cash,wxpay' });
  const phone = [...codes];
  const nextCode = () => (phone.length > 1 ? phone.shift()! : phone[0]!);
  const wrong: string[] = [];
  try {
    return await runCourse(course, shop.faults, {
      serve: () => sell(road, nextCode),
      startAnew() {
        // A till that starts knows only what lies on the disk.
        closePayDialog();
        unbookedPayments.length = 0;
        return finished(road.afterRestart(wrong));
      },
      disagreements: () => [...wrong, ...road.disagreements()],
      wrongCall: (method, args) => wrongCall(shop, method, args),
    });
  } finally {
    shop.close();
  }
}

/** The cashier confirms, says yes to every question, and now and then closes the dialog and begins again. */
async function sell({ settle, isPaid }: Road, nextCode: () => string): Promise<void> {
  let looks = 0;
  for (let presses = 0; presses < 60 && !isPaid() && !life.dead; presses++) {
    const pay = currentPayDialog();
    const box = messageBoxes.at(-1);
    if (box) answerQuestion(box);
    else if (!pay) unlessDead(settle);
    else if (++looks % 3 === 0 && pay.state.isUseEsc) closePayDialog();
    else if (pay.state.isEnterAccount) {
      const code = nextCode();
      const paytype = code === 'cash' ? 'cash' : 'wxpay';
      const way = pay.screen.ways.allowed().find(({ type }) => type === paytype)!;
      // While the phone may have paid, the till takes no cash: it asks about the phone again.
      if (!isLocked(pay.holder)) changePayType(pay, way);
      pay.state.authcode = code === 'cash' ? '' : code;
      settlePayment(pay).catch(onlyDead);
    }
    await vi.advanceTimersByTimeAsync(3500);
  }
  await vi.advanceTimersByTimeAsync(10_000);
}

async function finished(work: Promise<void>): Promise<void> {
  let over = false;
  work.finally(() => {
    over = true;
  });
  while (!over) await vi.advanceTimersByTimeAsync(500);
}

function unnamed(shop: Shop): string[] {
  const named = unbookedPayments.map(({ salesNo }) => salesNo);
  return chargedButUnbooked(shop)
    .filter((salesNo) => !named.includes(salesNo))
    .map((salesNo) => `${salesNo} is paid and not named`);
}

/** The till names what was paid and isn't booked, and a press finishes it; a second one where the first failed. */
async function finishNamed(shop: Shop, wrong: string[]): Promise<void> {
  await findUnbookedPayments();
  wrong.push(...unnamed(shop));
  for (let press = 0; press < 2; press++)
    for (const payment of [...unbookedPayments]) await finishSale(payment);
  wrong.push(...chargedButUnbooked(shop).map((salesNo) => `${salesNo} is paid and couldn’t be finished`));
}

/** The order is paid once, with the money that was taken for it, and nothing is left on the disk. */
function orderDisagreements(shop: Shop, paid: PaidOrder[]): string[] {
  const booked = paid.flatMap(({ ways, tradeId }) => (ways === 'cash' ? [] : [tradeId]));
  const left = [...shop.journal(), ...paymentAttempts.entries()].length;
  return [
    ...(paid.length === 1 ? [] : [`the order is paid ${paid.length} times`]),
    ...(String(paidTrades(shop)) === String(booked) ? [] : [`charged ${paidTrades(shop)}, booked ${booked}`]),
    ...(left === 0 ? [] : [`${left} traces of a paid order`]),
  ];
}

/** The customer has paid what was agreed on, the lines come to it, and his coupon is used up. */
function wrongFigures(shop: Shop): string[] {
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
  return [
    ...sales
      .filter((sale) => sale.paid !== AGREED || costs(sale) !== AGREED)
      .map((sale) => `paid ${sale.paid} for ${costs(sale)}`),
    ...(used.length === 1 ? [] : [`${used.length} coupons used up`]),
  ];
}

/** What each save of a document was told about its goods, by its request. */
const savedLines = new Map<unknown, string>();

/** A sale that is sent again costs what it did. */
function otherPrices([requestId, , lines]: readonly unknown[]): string[] {
  const prices = JSON.stringify(
    (JSON.parse(String(lines)) as Record<string, unknown>[]).map(({ id, dealPrice, totalPrice }) => [
      id,
      dealPrice,
      totalPrice,
    ]),
  );
  const before = savedLines.get(requestId) ?? prices;
  savedLines.set(requestId, prices);
  return before === prices ? [] : ['sent again at other prices'];
}

/** Calls that no failure excuses. */
function wrongCall(shop: Shop, method: string, args: readonly unknown[]): string[] {
  if (method === 'settlementSales') return otherPrices(args);
  const journal = shop.journal() as { salesNo: string; trxId: string }[];
  if (method === 'scanpay') {
    const { reqsn } = JSON.parse(String(args[0]));
    const running = shop.read((db) =>
      db.prepare(`select * from trade where documentNo = ? and state <> 'refused'`).all(reqsn),
    );
    const isTraced = [...journal, ...paymentAttempts.entries()].some(({ salesNo }) => salesNo === reqsn);
    return [
      ...(running.length > 0 ? ['charged again what is paid, or may still be'] : []),
      ...(isTraced ? [] : ['charged without a trace on the disk']),
    ];
  }
  const booked = method === 'updateSalesPayParam' && String(args[3]);
  const saved = method === 'saveOrder' && JSON.parse(String(args[0])).tradeId;
  const repaid = method === 'repeatSettlementSales' && String(args[5]);
  const exchanged = method === 'repeatSettlementRefundExchangeSales' && String(args[7]);
  const tradeId = booked || saved || repaid || exchanged;
  return tradeId && !journal.some(({ trxId }) => trxId === tradeId)
    ? ['the store heard of it before it was in the journal']
    : [];
}

/** Whoever has seen how a sale of goods bears each customer needs no more than one to see the others. */
const courses = Object.keys(roads).flatMap((road) =>
  Object.entries(customers)
    .slice(0, road in specialSales || road.includes('exchange') ? 1 : undefined)
    .map(([who, codes]) => [road, who, codes] as const),
);

describe.each(courses)('%s, by a customer %s', (road, _, codes) => {
  const plain: Payment = { road, codes };

  test('once, wherever the till is killed', async () => {
    const { steps } = await serve(plain);
    expect(await runAll(eachDeath(plain, steps), serve)).toEqual([]);
  });

  test('once, whatever call to the store or the provider fails', async () => {
    const { calls } = await serve(plain);
    expect(await runAll(eachFailure(plain, calls), serve)).toEqual([]);
  });

  test.runIf(process.env.TILL_FAULTS === 'all')(
    'once, whatever second failure or death follows a failure',
    async () => {
      const { calls } = await serve(plain);
      for (const course of eachFailure(plain, calls)) {
        const alone = await serve(course);
        expect(await runAll(eachFailure(course, alone.calls), serve)).toEqual([]);
        expect(await runAll(eachDeath(course, alone.steps), serve)).toEqual([]);
      }
    },
    3_600_000,
  );
});
