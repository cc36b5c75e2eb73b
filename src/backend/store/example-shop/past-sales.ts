import { change, type Db, first, insert } from '../database';
import { units, YUAN } from '../money';
import { leaveInShop } from '../records/deposits/deposits';
import { addTicket } from '../records/members/members';
import { pointsWorth } from '../records/payments/funds';
import { type PayLine, waysOfPaying } from '../records/payments/pay-lines';
import { addPayLines } from '../records/sales/settlement';
import { OTHER_SHOP, SHOP } from './address';
import { addTrades, insertPastDocument, pastDate, pastLine } from './past-document';
import { addOpenExchange, addPastReturn, addPastSwap, type OpenExchange } from './past-exchanges';
import { GIFT_CARD } from './tickets';

interface LeftUnits {
  units: number;
  /** The only shop in which they can be fetched. */
  shop?: string;
  /** In a pick-up that nobody has finished. */
  begun?: number;
}

interface PastSale {
  daysAgo: number;
  /** Barcode, units, and the price in yuan where it wasn't the shelf's. */
  goods: [string, number, number?][];
  /** In yuan. The rest was paid in cash, without the odd fen. */
  paid?: Record<string, number | { id?: string; key?: string; name?: string; useMoney: number }[]>;
  memberId?: string;
  guideId?: string;
  /** Who brings the goods. */
  delivery?: 'shop' | 'logistics';
  /** The codes of the pieces, all of the first goods. */
  codes?: string[];
  /** Units of the first goods that are still in the shop, that came back since, or that are being exchanged. */
  left?: LeftUnits;
  returned?: number;
  exchanged?: OpenExchange;
  /** One unit was exchanged for `taken`, without money. */
  swapped?: { daysAgo: number; taken: string };
  /** What the cashier is told when its goods are exchanged. */
  exchangeTips?: string;
  /** In yuan: stored value that the sale gave, and a gift card, which the member has used since. */
  gave?: { book: string; value: number; giftCard: number };
  /** In yuan: a coupon paid so much of it, and no line bears that. */
  coupon?: number;
  /** In yuan: so much cash came back to the member. */
  rebate?: number;
  /** Its customer has won a prize with it. */
  hasWon?: true;
  otherShop?: true;
}

const RECEIVER = {
  linkPerson: '陈静',
  linkTele: '13900000001',
  province: '330000',
  city: '330100',
  district: '330102',
  detailAddress: '中山中路88号2单元302室',
  wholeAdress: '浙江省杭州市上城区中山中路88号2单元302室',
};

const MILK = '6999010100043';
const RICE = '6999010300016';
const TISSUES = '6999020100019';
const TOOTHBRUSH = '6999020200023';
const DETERGENT = '6999020300020';
const FORMULA = '6999030100047';
const NAPPIES = '6999030200013';

/** Sold by another till, and each a road at the return: "TH0001", "TH0002", … */
const pastSales: PastSale[] = [
  {
    daysAgo: 0,
    guideId: 'op-2001',
    goods: [
      [MILK, 6],
      ['1184', 3],
      [TISSUES, 2],
      ['6999010200026', 1],
    ],
  },
  {
    daysAgo: 2,
    goods: [
      [RICE, 2],
      ['6999010300023', 1],
    ],
    paid: { unionpay: 100, transfer: 100 },
  },
  // The member paid with points too, and earned others.
  {
    daysAgo: 5,
    memberId: 'm80000013',
    goods: [
      ['6999020200030', 2, 33],
      ['6999020200047', 1, 30],
    ],
    paid: { memberpay: [{ useMoney: 50 }], pointpay: 10 },
  },
  // The shop no longer takes this way of paying.
  { daysAgo: 10, goods: [[DETERGENT, 2]], paid: { citypay: 60 } },
  // One delivery has arrived, the other is on its way.
  { daysAgo: 3, memberId: 'm80000001', delivery: 'logistics', goods: [['6999030200013', 2]] },
  { daysAgo: 0, memberId: 'm80000001', delivery: 'shop', goods: [[RICE, 1]] },
  // Alipay takes no money back on a later day.
  { daysAgo: 1, goods: [[MILK, 12]], paid: { alipay: 42 } },
  // The voucher comes back, the platform's coupon doesn't.
  {
    daysAgo: 1,
    goods: [['6999010200033', 2]],
    paid: {
      voucher: [{ key: 'mall', name: '商场代金券', useMoney: 20 }],
      coupon_pay: [{ key: 'groupon', name: '团购代金券', useMoney: 10 }],
    },
  },
  { daysAgo: 4, goods: [[FORMULA, 2]], codes: ['880000900001', '880000900002'] },
  // The book has expired since.
  {
    daysAgo: 20,
    memberId: 'm80000010',
    goods: [[TISSUES, 5]],
    paid: { memberpay: [{ id: 'book-4', name: '周年庆储值卡', useMoney: 24.5 }] },
  },
  { daysAgo: 40, goods: [[MILK, 1]] },
  {
    daysAgo: 6,
    goods: [
      [MILK, 4],
      [TISSUES, 1],
    ],
    returned: 3,
  },
  {
    daysAgo: 8,
    goods: [
      [RICE, 1],
      [MILK, 2],
    ],
    otherShop: true,
  },
  {
    daysAgo: 6,
    memberId: 'm80000003',
    goods: [
      [RICE, 3],
      [MILK, 6],
    ],
    left: { units: 2 },
  },
  // The toothbrushes had earned the gift card, which is worth more than they are.
  {
    daysAgo: 7,
    memberId: 'm80000010',
    goods: [
      [TOOTHBRUSH, 1],
      [RICE, 2],
    ],
    gave: { book: '通用储值卡', value: 10, giftCard: 20 },
  },
  // Nobody knew whether the phone had paid: it had. The other till waits for a customer who went away.
  { daysAgo: 12, goods: [[MILK, 6]], exchanged: { daysAgo: 10, units: 2, taken: DETERGENT, isPaid: true } },
  { daysAgo: 14, goods: [[MILK, 6]], exchanged: { daysAgo: 9, units: 2, taken: DETERGENT, elsewhere: true } },
  {
    daysAgo: 2,
    goods: [
      [TISSUES, 1, 20],
      [TOOTHBRUSH, 1, 10],
    ],
    coupon: 5,
  },
  // What members have left here: of one goods from three sales, the second past its day, the third for another shop.
  { daysAgo: 20, memberId: 'm80000012', goods: [[MILK, 10]], left: { units: 8 } },
  { daysAgo: 45, memberId: 'm80000012', goods: [[MILK, 6]], left: { units: 6 } },
  { daysAgo: 3, memberId: 'm80000012', goods: [[MILK, 4]], left: { units: 4, shop: OTHER_SHOP.officeId } },
  { daysAgo: 5, memberId: 'm80000012', goods: [[FORMULA, 3]], codes: ['880000900011'], left: { units: 2 } },
  // A frozen member, one beyond her credit, and one who may have fetched some already.
  { daysAgo: 9, memberId: 'm80000005', goods: [[RICE, 2]], left: { units: 2 } },
  { daysAgo: 4, memberId: 'm80000009', goods: [[FORMULA, 2]], left: { units: 2 } },
  { daysAgo: 7, memberId: 'm80000004', goods: [[TISSUES, 5]], left: { units: 5, begun: 2 } },
  // Goods that can be exchanged for others: one of them was, the next stand on two lines, the last has serial numbers.
  {
    daysAgo: 6,
    memberId: 'm80000001',
    goods: [[NAPPIES, 3]],
    swapped: { daysAgo: 3, taken: '6999030200020' },
  },
  {
    daysAgo: 1,
    memberId: 'm80000001',
    goods: [
      [FORMULA, 1],
      [FORMULA, 2, 198],
    ],
    codes: ['880000900021', '880000900022', '880000900023'],
  },
  {
    daysAgo: 2,
    goods: [['6999030300034', 1]],
    codes: ['880000900031'],
    exchangeTips: '该单的吸奶器须带齐配件才能换货',
  },
  { daysAgo: 3, memberId: 'm80000012', goods: [[DETERGENT, 2]], rebate: 8 },
  { daysAgo: 1, goods: [[TISSUES, 3]], hasWon: true },
];

/** The other till's sales come into the books when somebody asks for them, so they are as old as they say. */
export function fetchPastSale(db: Db, salesNo: string): void {
  const sale = pastSales[Number(/^TH(\d{4})$/.exec(salesNo)?.[1]) - 1];
  if (!sale || first(db, 'select salesNo from sale where salesNo = ?', salesNo)) return;
  db.transaction(() => addPastSale(db, salesNo, sale))();
}

export function fetchPastSales(db: Db): void {
  for (const place of pastSales.keys()) fetchPastSale(db, `TH${String(place + 1).padStart(4, '0')}`);
}

function addPastSale(db: Db, salesNo: string, sale: PastSale): void {
  const {
    daysAgo,
    memberId = '',
    guideId = null,
    delivery,
    codes = [],
    gave,
    left,
    otherShop,
    coupon,
    exchangeTips,
    hasWon,
  } = sale;
  const salesDate = pastDate(daysAgo, '09:30:00');
  const lines = sale.goods.map(([barCode, salesNumber, yuan]) =>
    pastLine(db, barCode, salesNumber, yuan && units(yuan)),
  );
  if (coupon) lines.push(couponLine(units(coupon)));
  const duePay = lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  const { pays, gainsLoss } = paymentOf(sale, duePay);
  const realPay = duePay + gainsLoss;
  const points = pays.find(({ payWay }) => payWay === 'pointpay')?.payMoney ?? 0;
  const [coded] = lines;
  const rows = codes.map((securityCode) => ({ goodsId: coded!.goodsId, securityCode }));
  const info = {
    goodsSalesDetailSecurityList: rows.length > 0 ? { [coded!.goodsId]: rows } : undefined,
    memberId,
    guideId,
    realPay,
    duePay,
    gainsLoss,
    discount: lines.reduce((sum, line) => sum + (line.salesPrice - line.dealPrice) * line.salesNumber, 0),
    salesMemberPoint: pointsWorth(points),
    couponsApart: coupon !== undefined,
    exchangeTips,
    hasWon,
    rebate: units(sale.rebate ?? 0),
    ...(gave && { promotionAcctBookList: [{ name: gave.book, giftAmount: units(gave.value), memberId }] }),
    ...(delivery ? { sendHomeFlag: true, saveSendParams: { ...RECEIVER, deliveryMode: delivery } } : {}),
  };
  insertPastDocument(db, {
    salesNo,
    kind: left ? 'partDeposit' : 'sales',
    tillCode: `${(otherShop ? OTHER_SHOP : SHOP).shopCode}900`,
    cashierId: 'op-1001',
    memberId,
    salesDate,
    completed: 1,
    points: memberId ? Math.floor(realPay / YUAN) : 0,
    info,
    lines,
  });
  if (left) addPastDeposit(db, { salesNo, salesDate, memberId, left }, lines[0]!);
  addPayLines(db, salesNo, pays);
  addTrades(db, salesNo, salesDate);
  change(db, `update payLine set ownMoney = payMoney where salesNo = ? and payWay = 'memberpay'`, salesNo);
  for (const code of codes) insert(db, 'soldCode', { code, salesNo });
  if (gave) {
    const no = addTicket(db, memberId, GIFT_CARD, { money: units(gave.giftCard), salesNo });
    change(db, 'update memberTicket set used = 1 where no = ?', no);
  }
  if (sale.returned) addPastReturn(db, salesNo, sale.returned);
  if (sale.exchanged) addOpenExchange(db, salesNo, sale.exchanged);
  if (sale.swapped) addPastSwap(db, salesNo, sale.swapped);
}

function addPastDeposit(
  db: Db,
  {
    salesNo,
    salesDate,
    memberId,
    left,
  }: { salesNo: string; salesDate: string; memberId: string; left: LeftUnits },
  { goodsId, dealPrice }: { goodsId: string; dealPrice: number },
): void {
  const { units, shop, begun } = left;
  const depositNo = leaveInShop(db, {
    documentNo: salesNo,
    memberId,
    goods: [{ goodsId, units, dealPrice }],
    pickUp: shop ? { desShopType: '2', desShopValue: shop } : undefined,
    depositDate: salesDate,
  });
  if (begun)
    insert(db, 'depositPick', {
      pickNo: `Q${salesNo}`,
      pickDate: salesDate,
      lineId: `${depositNo}-1`,
      units: begun,
      finished: 0,
    });
}

const couponLine = (money: number) => ({
  id: 'T5',
  goodsId: 'T5',
  ticketId: 'T5',
  ticketFlag: true,
  no: '',
  barCode: '',
  goodsName: '满减券',
  quantity: 0,
  salesPrice: 0,
  memberPrice: 0,
  salesNumber: 1,
  dealPrice: -money,
  totalPrice: -money,
});

function paymentOf({ paid = {} }: PastSale, due: number): { pays: PayLine[]; gainsLoss: number } {
  const ways = Object.entries(paid).map(([way, money]) => [
    way,
    typeof money === 'number'
      ? units(money)
      : money.map((part) => ({ ...part, useMoney: units(part.useMoney) })),
  ]);
  const others = waysOfPaying({
    payWay: JSON.stringify(Object.fromEntries(ways)),
    combinationPay: true,
    due,
  });
  const rest = due - others.reduce((sum, { payMoney }) => sum + payMoney, 0);
  const cash = Math.floor(rest / 1000) * 1000;
  const inCash = waysOfPaying({ payWay: 'cash', combinationPay: false, due: cash });
  return { pays: cash > 0 ? [...others, ...inCash] : others, gainsLoss: cash - rest };
}
