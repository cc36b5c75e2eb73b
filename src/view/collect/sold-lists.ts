/** How the lists that the screen sells from differ: goods, services, gift cards. Whoever works on them asks here. */
import { delTr, hideinput, showinput, stepLine } from './cart/cart-editing';
import type { Cashier } from './cashier';
import { queryBase } from './goods/goods-entry';
import { queryCardBase, removeCard } from './modes/card-sale';
import { delService, queryServiceBase, stepServices, typeServices } from './modes/service-sale';
import type { AnyLine, CardLine, Sale, SalesGoodsLine, SellingMode, ServiceLine } from './sale-state';

/** A line as cashier and customer read it. */
export type ReadLine = Pick<
  SalesGoodsLine,
  'goodsName' | 'salesPrice' | 'dealPrice' | 'salesNumber' | 'totalPrice'
> &
  Partial<SalesGoodsLine>;

/**
 * One record of this shape stands for each kind of list. The functions that take a line are
 * declared as methods, whose parameters TypeScript compares loosely. That lets a list for one kind
 * of line stand as a SoldList of AnyLine in `others`; as function properties they would be checked
 * strictly.
 */
interface SoldList<Line = AnyLine> {
  name: string;
  /** What the entry field takes. */
  takes: string;
  takesWords?: boolean;
  empty: { title: string; text: string };
  read(line: Line): ReadLine;
  /** Enter in the entry field. */
  enter(cashier: Cashier): Promise<void>;
  /** F2 opens the quantity; null: there is one of each. */
  quantity: {
    /**
     * The line may be undefined, so an implementation has to cope with none being chosen.
     */
    open(sale: Sale, line: Line | undefined): unknown;
    type(line: Line, units: number): void;
    typed(sale: Sale, line: Line): unknown;
    step(sale: Sale, line: Line, by: 1 | -1): unknown;
  } | null;
  /** Delete, on the chosen line. */
  remove(sale: Sale): unknown;
}

const goods: SoldList<SalesGoodsLine> = {
  name: '商品',
  takes: '扫描或输入商品条码',
  empty: { title: '请扫描商品', text: '扫描条码，或输入条码、编号后按回车；3*条码 一次录入 3 件' },
  // A goods line already has the shape, so the line itself is returned, not a copy: writing to the
  // result would change the sale.
  read: (line) => line,
  enter: queryBase,
  quantity: {
    open: showinput,
    type(line, units) {
      line.salesNumber = units;
    },
    typed: hideinput,
    step: stepLine,
  },
  remove: delTr,
};

const services: SoldList<ServiceLine> = {
  name: '服务',
  takes: '输入服务名称或编号',
  takesWords: true,
  empty: { title: '请选择服务', text: '输入名称或编号后按回车；直接按回车列出全部服务' },
  // Builds a new object at each call, so writing to it doesn't reach the service line. The total
  // is worked out here: a transactionPrice of 30 with a cardNumber of 2 reads as 60. A line with
  // ticketFlag shows no code.
  read: ({ cardName, id, price, transactionPrice, cardNumber, disFlag, ...line }) => ({
    goodsName: cardName ?? '',
    barCode: line.ticketFlag ? '' : id,
    salesPrice: price,
    dealPrice: transactionPrice,
    salesNumber: cardNumber,
    manualDiscount: disFlag,
    totalPrice: transactionPrice * cardNumber,
    checked: line.checked,
    showinput: line.showinput,
    autoDiscount: false,
    ispromotion: line.ispromotion,
    inPromotion: line.inPromotion,
    inTicketFlag: line.inTicketFlag,
    ticketFlag: line.ticketFlag,
    shareTicketMoney: line.shareTicketMoney,
  }),
  enter: queryServiceBase,
  quantity: {
    open: typeServices,
    type(line, units) {
      // The count is enough, as `read` multiplies it afresh.
      line.cardNumber = units;
    },
    typed(_, line) {
      line.showinput = false;
    },
    step: stepServices,
  },
  remove: delService,
};

const cards: SoldList<CardLine> = {
  name: '礼金卡',
  takes: '扫描或输入礼金卡号',
  empty: { title: '请录入礼金卡', text: '扫描或输入卡号后按回车，也可以读卡' },
  // A card counts as one piece without discount, so one amount serves as both prices and the
  // total: '200' reads as 200 three times.
  read: ({ cardName, cardNo, amount, checked }) => ({
    goodsName: cardName ?? '礼金卡',
    barCode: cardNo,
    checked,
    salesPrice: Number(amount),
    dealPrice: Number(amount),
    salesNumber: 1,
    totalPrice: Number(amount),
  }),
  enter: queryCardBase,
  quantity: null,
  remove: removeCard,
};

/**
 * Goods are left out on purpose of the lookup: a mode without an entry here falls back to them in
 * `soldList`.
 */
const others: Partial<Record<SellingMode, SoldList>> = { service: services, card: cards };

/** The list that is sold now. */
export const soldList = ({ mode }: Sale): SoldList => others[mode] ?? goods;
