/** What only one document can sell: cards, the last of a service, an order made ahead. It is held until the payment. */
import type { DepositDetail, SalesGoodsLine } from '@/backend/contract/goods-record';
import type { SuperMemberSalesInfo } from '@/backend/contract/ms-super-member-util';
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { sum } from '../../money';
import { type LeftGoods, leaveInShop } from '../deposits/deposits';
import { addMembership, beginMembership } from '../members/memberships';
import { freeCards, holdCards, openCards } from '../payments/gift-cards';
import { isGoods } from '../payments/paid-lines';
import { differ } from '../payments/pay-lines';
import { addOrder, freeOrder, holdOrder, ORDER } from '../pre-sales/orders';
import { PICKED_AT_ONCE, pickAllAtOnce } from '../pre-sales/picks';
import { makeCards } from '../services/service-cards';
import { purchaseRefusal } from '../services/services';
import type { DocumentInfo, DocumentToSave } from './settlement';
import type { SaleRow } from './stored-documents';

/**
 * The lines have to come to what is paid once gainsLoss is added: lines of 100 with a gainsLoss of
 * -5 go with a realPay of 95.
 */
function checkAmount(sum: number, { realPay, gainsLoss = 0 }: DocumentInfo): void {
  if (differ(sum + gainsLoss, realPay)) throw new Refusal('单据金额与明细不符');
}

/**
 * Reserves what the document sells before it is paid; handOverSold completes this and freeHeld
 * undoes it. A refusal over the amount comes after the order has been marked as sold by this
 * document, so that mark stays unless the caller rolls it back.
 */
export function holdForSale(db: Db, salesNo: string, { kind, info, lines }: DocumentToSave): void {
  if (info.preSalesOrder?.id) holdOrder(db, salesNo, info.preSalesOrder.id);
  if (kind === 'card') {
    const numbers = (lines as { cardNo: string }[]).map(({ cardNo }) => cardNo);
    // holdCards gives the sum to check, so the cards are held before the amount is compared.
    checkAmount(holdCards(db, salesNo, numbers), info);
  }
  if (kind !== 'service') return;
  const services = lines as ServiceLine[];
  const refusal = purchaseRefusal(db, info.memberId ?? '', services, salesNo);
  if (refusal) throw new Refusal(refusal);
  // Each line costs its price times the number of cards: 2 cards at 30 make 60.
  const costs = services.map(({ transactionPrice, cardNumber }) => transactionPrice * cardNumber);
  checkAmount(sum(costs), info);
}

/** The document is paid. */
export function handOverSold(db: Db, sale: SaleRow, info: DocumentInfo): void {
  // Runs for documents of every kind, as the cards are found by the sale's number.
  openCards(db, sale.salesNo);
  if (sale.kind === 'service') makeCards(db, sale);
  if (sale.kind === 'supermember') addSoldMembership(db, sale, info);
  if (info.superInstanceId) beginMembership(db, info.superInstanceId);
  if (sale.kind === ORDER) {
    // The order is added first, so that it exists when its goods are picked in the next step.
    addOrder(db, sale);
    if (info.salesPickType === PICKED_AT_ONCE) pickAllAtOnce(db, sale);
  }
  const goods = goodsLeft(sale, info);
  const { salesNo: documentNo, memberId, salesDate: depositDate } = sale;
  if (goods.length > 0) leaveInShop(db, { documentNo, memberId, goods, pickUp: info, depositDate });
}

/**
 * Reads only the first line, so the document must have one: an empty list would throw here.
 */
function addSoldMembership(db: Db, { salesNo, memberId, linesJson }: SaleRow, info: DocumentInfo): void {
  const [{ superMemberId }] = JSON.parse(linesJson);
  const isRenewal = (info as Partial<SuperMemberSalesInfo>).superMemberSalesType === 'manualRenew';
  addMembership(db, { salesNo, memberId, superMemberId, paid: info.realPay, isRenewal });
}

/** What the customer doesn't take along: all, or what the till has listed. */
function goodsLeft({ kind, linesJson, relationsJson }: SaleRow, info: DocumentInfo): LeftGoods[] {
  // Lines that aren't goods are dropped first, so they are neither left in the shop nor looked up
  // for a price.
  const lines = (JSON.parse(linesJson) as SalesGoodsLine[]).filter(isGoods);
  // Everything stays in the shop, with the units and prices of the sale.
  if (kind === 'deposit' || info.exchangeDepositType === '1')
    return lines.map(({ goodsId, salesNumber: units, dealPrice }) => ({ goodsId, units, dealPrice }));
  if (kind !== 'partDeposit' && info.exchangeDepositType !== '2') return [];
  // Parsed twice, because the list is itself a JSON text inside the relations.
  const listed: DepositDetail[] = JSON.parse(JSON.parse(relationsJson).more[0]);
  // The list has units but its price comes from the sale's line: of 5 pieces sold at 80, a listed
  // 3 stay at 80 each. Goods that no line names are left at a price of 0.
  return listed.map(({ goodsId, depositNumber: units }) => ({
    goodsId,
    units,
    dealPrice: lines.find((line) => line.goodsId === goodsId)?.dealPrice ?? 0,
  }));
}

/** The document is given up. */
export function freeHeld(db: Db, salesNo: string): void {
  // Both run without asking for the kind, as each goes by the sale's number; freeOrder changes
  // nothing if no order was held.
  freeCards(db, salesNo);
  freeOrder(db, salesNo);
}
