/** What the shop's books say when customers pay with their phones: sales, charges, and the till's journal. */
import type Database from 'better-sqlite3';
import { charge } from '@/view/pay/charge';
import { book } from '@/view/pay/online-booking';
import { newOnlineStage } from '@/view/pay/online-payment';
import type { SentDocument } from '@/view/pay/sent-document';

export interface Books {
  read<T>(query: (db: Database.Database) => T): T;
  journal(): unknown[];
}

interface StoredSale {
  salesNo: string;
  salesDate: string;
  completed: number;
  payId: string;
  payWay: string;
  payMoney: number;
  tradeId: string;
}

export const storedSales = (books: Books) =>
  books.read((db) =>
    // What was paid before for a released order is no payment of its sale.
    db.prepare(`select * from sale join payLine using (salesNo) where payWay <> 'pre_pay'`).all(),
  ) as StoredSale[];

export const paidTrades = (books: Books) =>
  books.read((db) => db.prepare(`select tradeId from trade where state = 'paid'`).pluck().all()) as string[];

/** Sales for which the provider has taken money that the store doesn't know of. */
export const chargedButUnbooked = (books: Books) =>
  books.read((db) =>
    db
      .prepare(
        `select documentNo from trade where state = 'paid' and tradeId not in (select tradeId from payLine)`,
      )
      .pluck()
      .all(),
  ) as string[];

/** What is done later for a sale that was left unpaid: ask the provider, charge what it never took, book it. */
export async function completeFromRecords(books: Books, authcode: string): Promise<void> {
  for (let tries = 0; tries < 5; tries++) {
    const unpaid = storedSales(books).find(({ completed }) => !completed);
    if (!unpaid) return;
    const { payId, payWay, payMoney, salesNo, salesDate } = unpaid;
    const saved = { salesNo, salesDate, paySeqWay: { [payId]: payWay } };
    const payment = { paytype: payWay, receivedMoney: payMoney, lines: [], entered: { authcode } };
    const online = { ...newOnlineStage(), uncertain: true, payWay, payId };
    const sent = { saved, payment, online } as unknown as SentDocument;
    const booking = { ...saved, ways: payWay, type: 'sales', purpose: '', documentNo: salesNo };
    await charge({ payId: () => payId, purpose: '' }).run(sent);
    await book(() => booking).run(sent);
  }
}

/** Each customer has one paid sale; what was charged is booked; an entry left in the journal is a booked charge. */
export function disagreements(books: Books, customers: number): string[] {
  const sales = storedSales(books);
  const unpaid = sales.filter(({ completed }) => !completed);
  const charged = paidTrades(books);
  const booked = sales.flatMap(({ payWay, tradeId }) => (payWay === 'cash' ? [] : [tradeId]));
  const journal = books.journal() as { trxId: string }[];
  return [
    ...(sales.length === customers ? [] : [`${sales.length} sales for ${customers} customers`]),
    ...unpaid.map(({ salesNo }) => `sale ${salesNo} isn’t paid`),
    ...(String(charged.sort()) === String(booked.sort()) ? [] : [`charged ${charged}, booked ${booked}`]),
    ...(journal.every(({ trxId }) => booked.includes(trxId))
      ? []
      : ['journal of a charge that isn’t booked']),
  ];
}
