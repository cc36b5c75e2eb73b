/** Deliveries of the day, each a road for whoever looks after them: "TQ0001", "TQ0002", … */
import dayjs from 'dayjs';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { SaveSendParams } from '@/backend/contract/send-home';
import { change, type Db, first } from '../database';
import { sum, units } from '../money';
import { addTicket } from '../records/members/members';
import { type PayLine, waysOfPaying } from '../records/payments/pay-lines';
import { soldLinesLeft, soldRow } from '../records/returns/returned-sales';
import { addPayLines } from '../records/sales/settlement';
import { SHOP } from './address';
import { COURIERS } from './deliveries';
import { addTrades, insertPastDocument, pastLine } from './past-document';
import { fetchPastSales } from './past-sales';

interface PastDelivery {
  /** The last digits of the member's card; missing for a customer whom nobody knows. */
  member?: string;
  /** In yuan. What coupon and rounding leave of it was paid by the ways in `paid`. */
  freight: number;
  coupon?: { name: string; money: number };
  /**
   * Signed and added to the freight: 6.3 with -0.3 leaves 6. Nothing checks that `paid` adds up to
   * freight less coupon plus rounding, so a new entry has to get this right itself.
   */
  rounding?: number;
  paid?: Record<string, number>;
  /** Nobody has paid, only the provider knows of the money, or he still waits for a customer who went away. */
  open?: 'unpaid' | 'unnoticed' | 'hangs';
  /**
   * Is written to the trades of the freight, so it has no effect on a delivery that is 'unpaid',
   * for which no trade is made.
   */
  refundCourse?: 'hangsThenDone' | 'hangsThenFailed';
  /**
   * The shop itself when missing. 'all' splits the goods among the three `senders`.
   */
  by?: string;
  courier?: string;
  hours?: string;
  /** Goes to somebody else's address. */
  to?: typeof friend;
  state?: Partial<SendGoodsOrder>;
}

const friend = {
  linkPerson: '周建平',
  linkTele: '13700000035',
  province: '330000',
  city: '330100',
  district: '330108',
  detailAddress: '江陵路1916号2幢803室',
  wholeAdress: '浙江省杭州市滨江区江陵路1916号2幢803室',
};

/**
 * Person and phone are blank because `sentTo` puts those of the member, or of the unknown
 * customer, over them.
 */
const home = {
  linkPerson: '',
  linkTele: '',
  province: '330000',
  city: '330100',
  district: '330106',
  detailAddress: '文二路391号3幢502室',
  wholeAdress: '浙江省杭州市西湖区文二路391号3幢502室',
};

/**
 * A state becomes the single entry of `deliveryChanges`. Without one that property is undefined,
 * and `JSON.stringify` leaves it out of the document.
 */
const packed = { stockUpStatus: '1' };
const beingPacked = { stockUpStatus: '2', stockUpRemarks: '大米放在最下面' };
const givenUp = { stockUpStatus: '3' };
const numbered = { ...packed, logisticsBill: 'AJ7700012345' };

/**
 * The place in this list decides the numbers, the basket and the time. The fifth entry is "TQ0005"
 * for the sale "XS0005", with the second basket (4 % 3 = 1), sold at 00:00:04 and sent at
 * 00:00:05. Add new entries at the end, or the existing ones change their goods and numbers.
 */
const deliveries: PastDelivery[] = [
  { member: '02', freight: 6, paid: { wxpay: 6 }, open: 'unpaid' },
  { member: '01', freight: 6, paid: { wxpay: 6 }, open: 'unnoticed' },
  { member: '07', freight: 10, paid: { wxpay: 10 }, open: 'hangs' },
  {
    member: '02',
    freight: 10,
    coupon: { name: '运费抵3元券', money: 3 },
    paid: { wxpay: 7 },
    open: 'unpaid',
  },
  { member: '07', freight: 6.3, rounding: -0.3, paid: { cash: 6 }, hours: '18:00-21:00', state: packed },
  { member: '10', freight: 10, paid: { card_pay: 10 }, state: beingPacked },
  { member: '02', freight: 15, paid: { memberpay: 10, unionpay: 5 }, by: 'logistics', courier: 'anjie' },
  { member: '06', freight: 6, paid: { wxpay: 6 }, by: 'logistics', courier: 'anjie', state: numbered },
  { member: '09', freight: 6, paid: { wxpay: 6 }, refundCourse: 'hangsThenDone' },
  { member: '13', freight: 6, paid: { wxpay: 6 }, refundCourse: 'hangsThenFailed' },
  { member: '11', freight: 0, state: givenUp },
  { member: '02', freight: 6, coupon: { name: '免运费券', money: 6 }, to: friend },
  { member: '14', freight: 10, paid: { cash: 10 }, by: 'all', courier: 'tongcheng' },
  { freight: 6, paid: { cash: 6 }, by: 'logistics', courier: 'jisu' },
];

const numbersFrom = (letters: string) => (place: number) => `${letters}${String(place + 1).padStart(4, '0')}`;
const billNo = numbersFrom('TQ');
const saleNo = numbersFrom('XS');

/** Like the other till's sales, deliveries are written when somebody first asks for them, and are of that day. */
export function fetchPastDeliveries(db: Db): void {
  fetchPastSales(db);
  // The first delivery stands for all, as one transaction writes them together.
  if (first(db, 'select salesNo from sale where salesNo = ?', billNo(0))) return;
  db.transaction(() => {
    deliveries.forEach((delivery, place) => {
      addDelivery(db, delivery, place);
    });
  })();
}

const goods: [string, number][][] = [
  [['6999010300016', 2]],
  [
    ['6999010300023', 1],
    ['6999020100026', 2],
  ],
  [
    ['6999010300016', 1],
    ['6999020300020', 1],
    ['6999030200037', 4],
  ],
];

/**
 * Writes two documents: the sale of the goods, paid in cash, and the delivery that refers to it.
 * The sale must be stored first, because the delivery takes its lines from what `soldLinesLeft`
 * reads back. The coupon and the payment of the freight follow, both tied to the delivery's
 * number.
 */
function addDelivery(db: Db, delivery: PastDelivery, place: number): void {
  // '02' becomes 'm80000002'. Without a member the id is empty, and `sentTo` falls back to a
  // made-up person.
  const memberId = delivery.member ? `m800000${delivery.member}` : '';
  const common = { tillCode: `${SHOP.shopCode}900`, cashierId: 'op-1001', memberId };
  // Counts from midnight, moved on by the place in the list, so deliveries follow one another by a
  // second. The fourteenth is dated 00:00:14; a much longer list would run past the 40 seconds at
  // which the test sets its clock.
  const at = (seconds: number) =>
    dayjs()
      .startOf('day')
      .add(seconds + place, 'second')
      .format('YYYY-MM-DD HH:mm:ss');
  // Several senders need several lines.
  const basket = delivery.by === 'all' ? goods.at(-1)! : goods[place % goods.length]!;
  const sold = basket.map(([barCode, count]) => pastLine(db, barCode, count));
  const realPay = sum(sold.map(({ totalPrice }) => totalPrice));
  const salesNo = saleNo(place);
  insertPastDocument(db, {
    ...common,
    salesNo,
    kind: 'sales',
    salesDate: at(0),
    completed: 1,
    info: { realPay, memberId },
    lines: sold,
  });
  addPayLines(db, salesNo, waysOfPaying({ payWay: 'cash', combinationPay: false, due: realPay }));

  const { freight, coupon, rounding = 0, paid = {}, open, state } = delivery;
  const bill = billNo(place);
  // Also decides the kind of the document below: only freight above the coupon makes it 'freight'.
  // Freight 10 with a coupon of 3 does; 6 with 6, or 0 without a coupon, gives 'takeOut'. Rounding
  // plays no part in this.
  const discount = coupon?.money ?? 0;
  insertPastDocument(db, {
    ...common,
    salesNo: bill,
    salesDate: at(1),
    completed: open ? 0 : 1,
    kind: freight > discount ? 'freight' : 'takeOut',
    info: {
      ...sentTo(db, delivery, memberId),
      memberId,
      realPay: units(freight - discount + rounding),
      gainsLoss: units(rounding),
      duePay: units(freight),
      freightPrice: units(freight),
      freightDiscount: units(discount),
      sendHomeFlag: true,
      goodsSalesList: [{ salesNo }],
      deliveryChanges: state && [state],
    },
    lines: shared(soldLinesLeft(db, soldRow(db, salesNo)), delivery),
  });
  if (coupon) {
    // The coupon for free delivery is issued with 0 as its money, while the document still records
    // the whole discount, 6 yuan here.
    const no = addTicket(db, memberId, coupon.name, {
      money: coupon.name === '免运费券' ? 0 : units(discount),
    });
    // The coupon is tied to the delivery in either case, but counts as used only once the delivery
    // is completed.
    change(db, 'update memberTicket set usedBy = ?, used = ? where no = ?', bill, open ? 0 : 1, no);
  }
  payFreight(db, bill, at(1), delivery, paid);
}

/**
 * Pay lines are written in each case; `open` decides how far the rest goes. 'unpaid' ends with
 * them, 'unnoticed' adds trades that the pay lines know nothing of, 'hangs' changes the state of
 * these trades as well, and without `open` the lines are marked as paid. An empty `paid` gives no
 * lines, and so no trades.
 */
function payFreight(
  db: Db,
  bill: string,
  date: string,
  { open, refundCourse }: PastDelivery,
  paid: Record<string, number>,
): void {
  const lines = Object.entries(paid).flatMap(([payWay, yuan]): PayLine[] =>
    waysOfPaying({ payWay, combinationPay: false, due: units(yuan) }),
  );
  addPayLines(db, bill, lines);
  // The whole amount is taken from the member's own money. The lines have to be stored before this
  // update can find them.
  change(db, `update payLine set ownMoney = payMoney where salesNo = ? and payWay = 'memberpay'`, bill);
  if (open === 'unpaid') return;
  addTrades(db, bill, date, !open);
  // `addTrades` writes each trade as 'paid', so the state can only be changed after it.
  if (open === 'hangs') change(db, `update trade set state = 'hangsThenRefused' where documentNo = ?`, bill);
  if (refundCourse) change(db, 'update trade set refundCourse = ? where documentNo = ?', refundCourse, bill);
}

const senders = { shop: '门店配送', logistics: '快递配送', wms: '仓库代发' };

/**
 * Puts together whom the parcel goes to and who brings it, as the part of the delivery's `info`
 * that depends on address and sender.
 */
function sentTo(db: Db, { to, by = 'shop', courier, hours }: PastDelivery, memberId: string) {
  const member = first<{ linkPerson: string; linkTele: string }>(
    db,
    'select name as linkPerson, mobile as linkTele from member where id = ?',
    memberId,
  );
  const nobody = { linkPerson: '刘先生', linkTele: '13700000036' };
  const company = COURIERS.find(({ code }) => code === courier);
  // Without a courier no company is found and `parcel` stays undefined; spreading undefined adds
  // nothing.
  const parcel = company && { logisticsCompany: company.code, dockingWay: company.dockingWay };
  // Later spreads win: the member's name and phone replace the blanks of `home`, while `to`
  // replaces address and person together. With 'all' no single mode is set, as the list below
  // names all three.
  const saveSendParams: Partial<SaveSendParams> = {
    ...(to ?? { ...home, ...(member ?? nobody) }),
    ...(by === 'all' ? {} : { deliveryMode: by, ...parcel }),
    ...(hours && { isTaday: '0', expectationSendTime: hours }),
  };
  if (by !== 'all') return { saveSendParams };
  return {
    saveSendParams,
    coordinationSalesSendFlag: true,
    salesDeliveryModeList: Object.entries(senders).map(([deliveryMode, name]) => ({
      deliveryMode,
      value: deliveryMode,
      name,
      isTaday: '0',
      ...(deliveryMode === 'logistics' && parcel),
    })),
  };
}

/** The shop brings the first line, the courier the second, the warehouse all others. */
const shared = <Line extends { salesNumber: number }>(lines: Line[], { by }: PastDelivery) =>
  by === 'all'
    ? lines.map((line, place) => ({
        ...line,
        shopSendNum: place === 0 ? line.salesNumber : 0,
        logisticsSendNum: place === 1 ? line.salesNumber : 0,
        wmsSendNum: place > 1 ? line.salesNumber : 0,
      }))
    : lines;
