/** Sales of gift cards, paid and unpaid. */
import type { GiftCardSalesLine, GiftCardSalesOrder } from '@/backend/contract/ms-card-utils';
import { all, type Db } from '../../database';
import { holds } from '../../search';
import { headerOf, type StoredRow, withPeople } from './sales-records';

/**
 * What a search for card orders narrows by. An empty member or till code lets every order through,
 * while the dates and the payment state count each time.
 */
interface Search {
  card: string;
  /** Between commas; null for any. */
  numbers: string | null;
  member: string;
  tillCode: string;
  begin: string;
  end: string;
  isPaid: boolean;
  atMost: number;
}

/**
 * The query narrows by payment, till and date; people and cards are compared afterwards in memory.
 * The cut to atMost comes last, so it counts matches, not rows read.
 */
export function cardOrders(db: Db, search: Search): GiftCardSalesOrder[] {
  const { card, numbers, member, tillCode, begin, end, isPaid, atMost } = search;
  const cards = new Map(
    all<{ soldBy: string; numbers: string }>(
      db,
      'select soldBy, group_concat(cardNo) as numbers from giftCard group by soldBy',
    ).map((order) => [order.soldBy, order.numbers]),
  );
  return all<StoredRow>(
    db,
    `${withPeople} where kind = 'card' and cancelled = 0 and completed = ? and (? = '' or tillCode = ?)
       and salesDate between ? and ? order by salesDate desc, sale.rowid desc`,
    Number(isPaid),
    tillCode,
    tillCode,
    begin,
    end,
  )
    .filter(
      ({ memberNo, memberName, memberMobile }) =>
        !member || holds(member, memberNo, memberName, memberMobile),
    )
    .filter(({ salesNo }) => {
      // An order without cards gets an empty list here and drops out, since some() finds nothing
      // in it.
      const held = cards.get(salesNo)?.split(',') ?? [];
      // One shared number is enough: a search for 'A1,A2' finds an order with A2 and A3. Without
      // numbers the order is compared with its own cards.
      const wanted = numbers ? numbers.split(',') : held;
      return wanted.some((no) => held.includes(no)) && holds(card, salesNo, ...held);
    })
    .map(headerOf)
    .slice(0, atMost);
}

export const cardsOfOrder = (db: Db, salesNo: string): GiftCardSalesLine[] =>
  all<GiftCardSalesLine>(
    db,
    `select cardNo as msCardNo, cardName as msCardName, amount as realBalance, giftAmount as giftBalance,
       amount + giftAmount as balance from giftCard where soldBy = ? order by cardNo`,
    salesNo,
  );
