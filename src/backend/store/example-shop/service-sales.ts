/** Services that were sold before, with their cards and uses, and members who are expected. */
import dayjs from 'dayjs';
import { change, type Db, first, insert } from '../database';
import { sum, units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';
import { addTicket } from '../records/members/members';
import type { PayLine } from '../records/payments/pay-lines';
import { addPayLines } from '../records/sales/settlement';
import { saleOf } from '../records/sales/stored-documents';
import { makeCards } from '../records/services/service-cards';
import { findServices } from '../records/services/services';
import { SHOP } from './address';
import { addPastRepayment } from './past-credit';
import { addTrades, insertPastDocument, pastDate } from './past-document';

/**
 * One earlier use of a card. Within `uses` the oldest comes first, because each use starts from
 * the balance that the one before has left.
 */
interface PastUse {
  daysAgo: number;
  /** Yuan or uses; 0 on a card that only counts days. */
  amount: number;
  type?: string;
  /** By name, what left the box. */
  goods?: Record<string, number>;
}

interface SoldService {
  service: string;
  memberId: string;
  daysAgo?: number;
  payWay?: string;
  /**
   * The book that the credit is on: it goes into `info4` of the pay line and to the repayment.
   */
  book?: string;
  /** Sales of today that wait for their payment: nobody has paid, or a phone has and nobody noticed. */
  unpaid?: 'nobody' | 'unnoticed';
  /** In yuan: how much of the credit was repaid since. */
  repaid?: number;
  /** In yuan: what rounding takes off, and a coupon. */
  rounded?: number;
  coupon?: number;
  /**
   * In yuan, what the customer handed over if it wasn't the exact sum: 50 for a price of 25 gives
   * a `returnChange` of -25.
   */
  given?: number;
  uses?: PastUse[];
  transferred?: true;
}

const MOTHER = 'm80000011';

/** "FWD0001", "FWD0002", … A card has the number of its sale behind 6600. */
const sold: SoldService[] = [
  {
    service: 'FW003',
    memberId: MOTHER,
    daysAgo: 60,
    uses: [
      { daysAgo: 30, amount: 25, type: 'wash' },
      { daysAgo: 8, amount: 45, type: 'dry' },
    ],
  },
  {
    service: 'FW004',
    memberId: MOTHER,
    daysAgo: 45,
    payWay: 'unionpay',
    uses: [30, 16, 2].map((daysAgo) => ({ daysAgo, amount: 1, type: 'touch' })),
  },
  { service: 'FW009', memberId: MOTHER, daysAgo: 20, uses: [{ daysAgo: 6, amount: 0 }] },
  {
    service: 'FW008',
    memberId: MOTHER,
    daysAgo: 15,
    uses: [
      {
        daysAgo: 10,
        amount: 1,
        goods: { 暖阳贝贝婴儿柔湿巾80抽: 2, 暖阳贝贝高铁米粉225g: 1, 暖阳贝贝纸尿裤M码44片: 1 },
      },
    ],
  },
  { service: 'FW002', memberId: MOTHER, daysAgo: 400, uses: [{ daysAgo: 380, amount: 4, type: 'wash' }] },
  { service: 'FW010', memberId: MOTHER, daysAgo: 12 },
  { service: 'FW011', memberId: MOTHER, daysAgo: 1 },
  { service: 'FW005', memberId: 'm80000001', daysAgo: 3 },
  { service: 'FW004', memberId: 'm80000004', daysAgo: 90, transferred: true },
  {
    service: 'FW002',
    memberId: 'm80000009',
    daysAgo: 9,
    payWay: 'membercredit',
    book: 'book-1',
    repaid: 131.5,
  },
  { service: 'FW001', memberId: MOTHER, payWay: 'wxpay', unpaid: 'nobody' },
  { service: 'FW002', memberId: 'm80000001', payWay: 'wxpay', unpaid: 'unnoticed' },
  { service: 'FW001', memberId: 'm80000002', payWay: 'alipay', unpaid: 'nobody', coupon: 10 },
  { service: 'FW005', memberId: 'm80000003', unpaid: 'nobody', rounded: 0.9 },
  { service: 'FW001', memberId: 'm80000004', given: 50 },
  { service: 'FW001', memberId: 'm80000023', daysAgo: 6, payWay: 'membercredit', book: 'book-13' },
];

/** Past sales are written when somebody first asks for them, so that they are as old as they say. */
export function fetchServiceSales(db: Db): void {
  // This one number stands for the whole batch: everything is written in one transaction, so where
  // it is found the rest is there too.
  if (first(db, `select salesNo from sale where salesNo = 'FWD0001'`)) return;
  db.transaction(() => {
    // The place in `sold` decides the number, the minute and the card of a sale, so new entries
    // belong at the end.
    for (const [place, service] of sold.entries()) addSoldService(db, place + 1, service);
    // Has to follow the sales: the first reservation names `card-66000001`, which the first sale
    // brings about.
    addReservations(db);
  })();
}

/**
 * Writes the document, then how it was paid, and only for a paid sale the repayment, the card and
 * its uses. Each step builds on what the one before has stored.
 */
function addSoldService(db: Db, place: number, service: SoldService): void {
  const { memberId, daysAgo = 0, payWay = 'cash', book = '', unpaid, rounded = 0, coupon = 0 } = service;
  const salesNo = `FWD${String(place).padStart(4, '0')}`;
  // Sets the sales of one day apart: 08:21 for the first, 08:36 for the sixteenth. Beyond 39
  // entries the minutes would pass 59.
  const salesDate = pastDate(daysAgo, `08:${20 + place}:00`);
  const [record] = findServices(db, service.service, true);
  const price = record!.price;
  // A coupon is a line of its own with a negative price, so the sum below takes it off: 25 yuan
  // less 10 leaves 15. The service's line keeps its full price and notes the coupon in
  // `shareTicketMoney`.
  const lines = [
    {
      ...record!,
      cardNumber: 1,
      discountPrice: 0,
      transactionPrice: price,
      ...(coupon && { shareTicketMoney: units(coupon) }),
    },
    ...(coupon ? [couponLine(db, memberId, salesNo, units(coupon))] : []),
  ];
  const due = sum(lines.map(({ transactionPrice }) => transactionPrice));
  // With 0.9 rounded off, 9.9 yuan become 9. The document keeps 9.9 as `duePay` and -0.9 as
  // `gainsLoss`, which together give `realPay`.
  const realPay = due - units(rounded);
  const given = service.given ? units(service.given) : realPay;
  insertPastDocument(db, {
    salesNo,
    kind: 'service',
    tillCode: `${SHOP.shopCode}900`,
    cashierId: 'op-1001',
    memberId,
    salesDate,
    completed: unpaid ? 0 : 1,
    info: {
      memberId,
      guideId: 'op-2001',
      realPay,
      duePay: due,
      gainsLoss: -units(rounded),
      receivedMoney: given,
      returnChange: realPay - given,
    },
    lines,
  });
  // Carries `realPay` and not what was handed over, so a sale of 25 paid with a note of 50 still
  // counts as 25.
  const line: PayLine = {
    payWay,
    payMoney: realPay,
    payName: '',
    info1: '',
    info4: book,
    openCardOfficeName: '',
  };
  addPayLines(db, salesNo, [line]);
  // The trade is there although the sale stays at `completed: 0`, which is how a payment looks
  // that nobody has noticed.
  if (unpaid === 'unnoticed') addTrades(db, salesNo, salesDate, false);
  // An unpaid sale gets no card, so `repaid`, `transferred` and `uses` would have no effect in its
  // entry.
  if (unpaid) return;
  if (service.repaid) addPastRepayment(db, { salesNo, memberId, bookId: book, yuan: service.repaid });
  makeCards(db, saleOf(db, salesNo), 66000000 + place);
  // Must be the id under which `makeCards` stores the card, as the transfer and the uses find it
  // by this alone.
  const cardId = `card-${66000000 + place}`;
  if (service.transferred) change(db, 'update serviceCard set transferTimes = 1 where id = ?', cardId);
  for (const use of service.uses ?? []) addUse(db, cardId, use);
}

/**
 * Gives the member a coupon and ties it to the sale at once through `usedBy`, even while that sale
 * is unpaid. `money` comes in units already; the name speaks of 10 yuan, the one amount that
 * `sold` has.
 */
function couponLine(db: Db, memberId: string, salesNo: string, money: number) {
  const name = '洗衣服务抵10元券';
  const no = addTicket(db, memberId, name, { money });
  change(db, 'update memberTicket set usedBy = ? where no = ?', salesNo, no);
  const ticket = { id: `T${no}`, ticketId: `T${no}`, ticketFlag: true, cardName: name, cardNumber: 1 };
  return { ...ticket, price: -money, discountPrice: 0, transactionPrice: -money };
}

function addUse(db: Db, cardId: string, { daysAgo, amount: typed, type = '', goods = {} }: PastUse): void {
  const card = first<{ cardPayType: string; balance: number; memberId: string }>(
    db,
    'select * from serviceCard where id = ?',
    cardId,
  )!;
  // On a card with money the amount is typed in yuan, so 25 becomes `units(25)`. Otherwise it is
  // taken as it stands: 1 is one use, and the 0 of a card that counts days leaves the balance
  // alone.
  const amount = card.cardPayType === 'M' ? units(typed) : typed;
  const afterBalance = card.balance - amount;
  change(db, 'update serviceCard set balance = ? where id = ?', afterBalance, cardId);
  // Stores the balance as it was right after this use. Goods from a box don't change `amount`: the
  // one use of `FW008` takes 1 off the card, though four units left the box.
  insert(db, 'serviceUse', {
    cardId,
    memberId: card.memberId,
    amount,
    afterBalance,
    subTypeId: type,
    technicianId: 'op-2001',
    shopId: SHOP.officeId,
    tillCode: `${SHOP.shopCode}900`,
    remarks: '',
    createDate: pastDate(daysAgo, '15:10:00'),
    goodsJson: JSON.stringify(
      Object.entries(goods).map(([name, count]) => ({ goodsId: goodsIdByName(db, name), units: count })),
    ),
  });
}

/** The first has an amount held for it, the third may be anything, and the fourth is late. */
const reservations: Record<string, string | number>[] = [
  {
    memberId: MOTHER,
    preservePeriod: 'P1',
    serviceCategory: '1',
    serviceType: 'dry',
    serviceCardDefId: 'card-66000001',
    holdingAmount: units(45),
  },
  { memberId: MOTHER, preservePeriod: 'P2', serviceCategory: '4', technicianId: 'op-2002' },
  { memberId: MOTHER, preservePeriod: 'P3' },
  { memberId: 'm80000004', preservePeriod: 'P1', serviceCategory: '2', status: '30' },
];

/** "YY0001", "YY0002", … */
function addReservations(db: Db): void {
  reservations.forEach((reservation, place) => {
    const authCode = `YY${String(place + 1).padStart(4, '0')}`;
    // The reservation's own fields come last and would win over those above. What it leaves out
    // isn't passed on: only the fourth sets a `status`.
    insert(db, 'servicePreserve', {
      id: `preserve-${place + 1}`,
      authCode,
      preserveDate: dayjs().format('YYYY-MM-DD 00:00:00'),
      ...reservation,
    });
  });
}
