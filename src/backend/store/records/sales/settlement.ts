/**
 * Saving a sale and booking its payment. One request is one document, however often it is sent, and everything
 * that belongs to a document is written together or not at all.
 */
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { PayWayArgument, SalesInfo, SettlementResult } from '@/backend/contract/settlement';
import { Refusal, unlessEmpty } from '../../answer';
import { dateTimeText } from '../../clock';
import { change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { FEN, YUAN } from '../../money';
import { checkFreight } from '../deliveries/freight';
import { takeFromShelf } from '../goods/catalogue';
import { giveCoupons } from '../goods/packages';
import { useUpCodes } from '../goods/security-codes';
import { logPayments } from '../members/account-log';
import { addPoints, putOnMemberCard, ticketsOfSale } from '../members/members';
import { checkFunds, takeFunds } from '../payments/funds';
import {
  advanceLines,
  creditLine,
  differ,
  goodsBookLines,
  type PayLine,
  payLines,
} from '../payments/pay-lines';
import { hasPaidOnline, paidTrade } from '../payments/payment-provider';
import { awaitSelfPayment } from '../payments/self-payments';
import { isPaidInPart, ORDER, withOrder } from '../pre-sales/orders';
import { freeBrandCoupons, holdBrandCoupons } from '../promotions/brand-coupons';
import { useDiscountCredit } from '../promotions/discounts';
import { freeTickets, holdFreightTickets, holdTickets, useUpTickets } from '../promotions/member-tickets';
import { checkPromotions, settlePromotions } from '../promotions/promotion-effects';
import type { Shop } from '../shop/shop';
import { freeHeld, handOverSold, holdForSale } from './held-for-sale';
import { dropHeldSale } from './held-sales';
import { payLinesOf, type SaleRow, saleOf } from './stored-documents';

/** The figures of a header that every kind of document has. */
export type DocumentInfo = Pick<SalesInfo, 'realPay'> &
  Partial<SalesInfo> & {
    /** When a finished sale was sent home after all. */
    sentDate?: string;
    /** What was changed of its deliveries, in their order. */
    deliveryChanges?: Partial<SendGoodsOrder>[];
    /** How many deliveries of the sale were given up, and whether it has got its freight back. */
    givenUpDeliveries?: number;
    freightRefunded?: boolean;
    /** The order of an activity that has become this sale. */
    issuedFrom?: string;
  };

/** A document for a freight alone names the sales whose goods it delivers, and its amount is their freight. */
const isFreightAlone = (info: DocumentInfo): boolean => 'goodsSalesList' in info;

const freightBeside = (info: DocumentInfo): number =>
  isFreightAlone(info) ? 0 : (info.freightPrice ?? 0) - (info.freightDiscount ?? 0);

/** What the ways of paying must cover: the sale and its freight without what was paid before. */
function amountDue(info: DocumentInfo): number {
  const due =
    info.realPay +
    freightBeside(info) -
    (info.msAcctBookGoodsMoney ?? 0) -
    (info.preSalesOrder?.payMoney ?? 0) -
    (info.exchangePayMoney ?? 0);
  // Of goods that are ordered ahead the customer pays as much as he likes.
  return Math.min(info.payMoney ?? due, due);
}

export interface DocumentToSave {
  kind: string;
  requestId: string;
  info: DocumentInfo;
  lines: object[];
  /** Units that leave the shelf; negative for goods that come back. */
  goodsOut: { goodsId: string; units: number }[];
  payWay: PayWayArgument;
  combinationPay: boolean;
  heldSaleId?: string;
  /** Promotions, coupons and whatever else belongs to the kind. */
  relations?: Record<string, unknown>;
  /** Refuses what can't be saved, unless it was saved before. */
  check?(): void;
}

/** Which promotions and packages the lines belong to; cards and services have none. */
export const promotionsOf = ({ relationsJson }: Pick<SaleRow, 'relationsJson'>): PromotionRelation[] =>
  JSON.parse(JSON.parse(relationsJson).promotions ?? '[]');

export function saveDocument(shop: Shop, sent: DocumentToSave): SettlementResult {
  const { db } = shop;
  return db
    .transaction(() => {
      const document = withOrder(db, sent);
      const known = first<SaleRow>(db, 'select * from sale where requestId = ?', document.requestId);
      if (known?.cancelled) throw new Refusal('单据已取消');
      if (known) {
        payAnew(db, known, document);
        return resultOf(db, known);
      }
      document.check?.();
      checkFreight(document.info, document.lines);
      const sale = insertSale(shop, document);
      checkPromotions(db, { ...sale, info: document.info, relations: promotionsOf(sale) });
      addPayLines(db, sale.salesNo, linesToPay(document));
      moveGoods(db, sale, 1);
      // Goods that are ordered ahead aren't there yet, nor are their codes.
      if (!isPaidInPart(document.info))
        useUpCodes(db, sale.salesNo, document.info.goodsSalesDetailSecurityList);
      holdTickets(db, sale.salesNo, document.lines, document.relations?.coupons);
      holdFreightTickets(db, sale.salesNo, document.info.freightTicketsList);
      holdForSale(db, sale.salesNo, document);
      if (document.heldSaleId) dropHeldSale(db, document.heldSaleId);
      completeWhenPaid(db, sale.salesNo);
      return resultOf(db, sale);
    })
    .immediate();
}

export function insertSale({ db, operatorId, tillCode }: Shop, document: DocumentToSave): SaleRow {
  const { kind, requestId, info, lines, goodsOut, relations = {} } = document;
  if (!requestId) throw new Refusal('业务请求号为空');
  const salesDate = dateTimeText();
  const sale = {
    salesNo: nextSalesNo(db, salesDate),
    kind,
    salesDate,
    memberId: info.memberId ?? '',
    infoJson: JSON.stringify(info),
    linesJson: JSON.stringify(lines),
    relationsJson: JSON.stringify({ ...relations, goodsOut }),
  };
  insert(db, 'sale', { ...sale, requestId, tillCode, cashierId: operatorId });
  return { ...sale, completed: 0, cancelled: 0, points: 0 };
}

/** Shop, day and a running number. */
export function nextSalesNo(db: Db, salesDate: string): string {
  const day = SHOP.shopCode + salesDate.slice(2, 10).replaceAll('-', '');
  const last = first<{ salesNo: string }>(
    db,
    `select salesNo from sale where salesNo > ? and salesNo < ? || ':' order by salesNo desc limit 1`,
    day,
    day,
  );
  return day + String(Number(last?.salesNo.slice(day.length) ?? 0) + 1).padStart(6, '0');
}

/** An unpaid document that is sent again takes its new ways of paying, unless the customer has paid meanwhile. */
function payAnew(db: Db, sale: SaleRow, document: DocumentToSave): void {
  if (sale.completed || hasPaidOnline(db, sale.salesNo)) return;
  replacePayment(db, sale.salesNo, document);
  completeWhenPaid(db, sale.salesNo);
}

type Payment = Pick<DocumentToSave, 'info' | 'lines' | 'payWay' | 'combinationPay'>;

/** A stored document takes new ways of paying; its lines carry their shares of these. */
export function replacePayment(db: Db, salesNo: string, payment: Payment): void {
  const { info, lines } = payment;
  change(db, 'delete from payLine where salesNo = ?', salesNo);
  change(
    db,
    'update sale set infoJson = ?, linesJson = ? where salesNo = ?',
    JSON.stringify(info),
    JSON.stringify(lines),
    salesNo,
  );
  addPayLines(db, salesNo, linesToPay(payment));
}

function linesToPay({ info, payWay, combinationPay }: Payment): PayLine[] {
  const missing = info.returnChange ?? 0;
  if (missing > 0) throw new Refusal('收款金额不足');
  const fromGoodsBooks = goodsBookLines(info);
  const booked = fromGoodsBooks.reduce((sum, { payMoney }) => sum + payMoney, 0);
  if (differ(booked, info.msAcctBookGoodsMoney ?? 0)) throw new Refusal('储值卡支付金额与单据不符');
  const due = amountDue(info);
  const { exchangePayMoney: credit } = info;
  const before = [...fromGoodsBooks, ...advanceLines(info)];
  // Old goods that are worth more than the new ones pay for these alone; the rest goes out with the return.
  if (credit !== undefined && due < FEN) return [...before, creditLine(credit + Math.min(0, due))];
  const lines = payLines({
    payWay,
    combinationPay,
    due,
    change: -missing,
    toMemberCard: info.returnMemberCard ? (info.returnMemberMoney ?? 0) : 0,
  });
  return [...lines, ...before, ...(credit ? [creditLine(credit)] : [])];
}

interface PayWayRow {
  itemName: string;
  moreJson: string;
}

/** What is paid over the provider, or goes back over him, is open until it is booked. */
export function addPayLines(db: Db, salesNo: string, lines: PayLine[]): void {
  holdBrandCoupons(db, salesNo, lines);
  lines.forEach((line, index) => {
    const way = first<PayWayRow>(
      db,
      `select itemName, moreJson from parameter where groupName = 'qom-shop.pay.type' and itemKey = ?`,
      line.payWay,
    );
    const online = way !== undefined && JSON.parse(way.moreJson).ext1 === 'online';
    insert(db, 'payLine', {
      ...line,
      payId: `${salesNo}-${index + 1}`,
      salesNo,
      payName: line.payName || (way?.itemName ?? line.payWay),
      paid: online && line.payMoney !== 0 ? 0 : 1,
    });
  });
}

export function resultOf(
  db: Db,
  { salesNo, salesDate }: Pick<SaleRow, 'salesNo' | 'salesDate'>,
): SettlementResult {
  const lines = payLinesOf(db, salesNo).filter(({ info1 }) => info1 !== 'recharge');
  const sendTicketList = ticketsOfSale(db, salesNo);
  return {
    salesNo,
    salesDate,
    paySeqWay: Object.fromEntries(lines.map(({ payId, payWay }) => [payId, payWay])),
    couponFreeze: lines.some(({ paid }) => !paid) || undefined,
    sendTicketList: unlessEmpty(sendTicketList),
    promotionSendTicketList: undefined,
    promotionList: undefined,
    isSendTicket: sendTicketList.length > 0 ? 'Y' : 'N',
  };
}

/** With the last payment stored value, cards, points and receipts change hands, once; until then nothing moves. */
export function completeWhenPaid(db: Db, salesNo: string): void {
  const lines = payLinesOf(db, salesNo);
  const sale = saleOf(db, salesNo);
  const info: DocumentInfo = JSON.parse(sale.infoJson);
  if (lines.some(({ paid }) => !paid)) {
    checkFunds(db, info, lines);
    return;
  }
  noteOwnMoney(db, sale);
  takeFunds(db, info, lines);
  // Goods that are ordered ahead earn their customer something once they are sold.
  const isOrder = sale.kind === ORDER;
  if (!isOrder) useDiscountCredit(db, sale);
  change(
    db,
    `update payLine set cardBalance = (select balance from giftCard where cardNo = info4)
     where salesNo = ? and payWay = 'card_pay'`,
    salesNo,
  );
  for (const { payWay, payMoney, info1 } of lines) {
    if (info1 === 'recharge') putOnMemberCard(db, sale.memberId, payMoney);
    // What he had paid too much before.
    if (payWay === 'memberpay' && payMoney < 0) putOnMemberCard(db, sale.memberId, -payMoney);
  }
  logPayments(db, sale, payLinesOf(db, salesNo));
  const points =
    sale.memberId && !isOrder && earnsPoints(info) ? Math.max(0, Math.floor(info.realPay / YUAN)) : 0;
  addPoints(db, sale.memberId, points);
  const earned = isOrder ? [] : promotionsOf(sale);
  settlePromotions(db, { salesNo, info, relations: earned });
  useUpTickets(db, salesNo);
  if (sale.memberId) giveCoupons(db, salesNo, sale.memberId, earned);
  handOverSold(db, sale, info);
  awaitSelfPayment(db, salesNo, lines);
  change(db, 'update sale set completed = 1, points = ? where salesNo = ?', points, salesNo);
}

/** What a member had paid in pays first. It goes back apart from what was given to him. */
function noteOwnMoney(db: Db, { salesNo, memberId }: SaleRow): void {
  change(
    db,
    `update payLine set ownMoney = min(payMoney, case info4
       when '' then (select balance from member where id = ?)
       else (select balance from memberBook where id = info4) end)
     where salesNo = ? and payWay = 'memberpay'`,
    memberId,
    salesNo,
  );
}

/** One point for each whole yuan, unless the sale was marked to give none. */
const earnsPoints = (info: DocumentInfo) =>
  !isFreightAlone(info) && !['1', '10'].includes(info.exField4 ?? '');

/** Books what the payment provider took for a document; saying it again changes nothing. */
export function bookOnlinePayment(db: Db, salesNo: string, tradeId: string, promotions: string): void {
  db.transaction(() => {
    const sale = saleOf(db, salesNo);
    const trade = paidTrade(db, salesNo, tradeId);
    if (!trade) throw new Refusal('支付平台没有该笔收款');
    if (sale.completed) return;
    const booked = change(
      db,
      'update payLine set paid = 1, tradeId = ?, exField1 = ? where payId = ? and salesNo = ?',
      tradeId,
      promotions,
      trade.payId,
      salesNo,
    );
    if (booked === 0) throw new Refusal('该笔收款与单据的支付方式不符');
    completeWhenPaid(db, salesNo);
  }).immediate();
}

/** The document's goods leave the shelf, or with -1 come back to it. */
export function moveGoods(db: Db, { relationsJson }: Pick<SaleRow, 'relationsJson'>, way: 1 | -1): void {
  const { goodsOut = [] }: Partial<DocumentToSave> = JSON.parse(relationsJson);
  for (const { goodsId, units } of goodsOut) takeFromShelf(db, goodsId, way * units);
}

/** An unpaid document is given up: its goods go back to the shelf, its codes and coupons can be used again. */
export function cancelDocument(db: Db, salesNo: string): void {
  db.transaction(() => {
    const sale = saleOf(db, salesNo);
    if (sale.completed || hasPaidOnline(db, salesNo)) throw new Refusal('单据已支付，不能取消');
    if (sale.cancelled) throw new Refusal('单据已取消');
    moveGoods(db, sale, -1);
    change(db, 'delete from soldCode where salesNo = ?', salesNo);
    freeTickets(db, salesNo);
    freeBrandCoupons(db, salesNo);
    freeHeld(db, salesNo);
    change(db, 'update sale set cancelled = 1 where salesNo = ?', salesNo);
  }).immediate();
}

export function checkPaid(db: Db, salesNo: string): void {
  if (!saleOf(db, salesNo).completed) throw new Refusal('单据尚未支付完成');
}
