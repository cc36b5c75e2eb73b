/** What only one document can sell: cards, the last of a service, an order made ahead. It is held until the payment. */
import type { ServiceLine } from '@/backend/contract/service-line';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { sum } from '../../money';
import { purchaseRefusal } from '../goods/services';
import { freeCards, holdCards, openCards } from '../payments/gift-cards';
import { differ } from '../payments/pay-lines';
import { freeOrder, holdOrder, isGoodsOrder, openOrder } from './pre-sale-orders';
import type { DocumentInfo, DocumentToSave, SaleRow } from './settlement';

function checkAmount(sum: number, { realPay, gainsLoss = 0 }: DocumentInfo): void {
  if (differ(sum + gainsLoss, realPay)) throw new Refusal('单据金额与明细不符');
}

export function holdForSale(db: Db, salesNo: string, { kind, info, lines }: DocumentToSave): void {
  if (info.preSalesOrder?.id) holdOrder(db, salesNo, info.preSalesOrder.id);
  if (kind === 'card') {
    const numbers = (lines as { cardNo: string }[]).map(({ cardNo }) => cardNo);
    checkAmount(holdCards(db, salesNo, numbers), info);
  }
  if (kind !== 'service') return;
  const services = lines as ServiceLine[];
  const refusal = purchaseRefusal(db, info.memberId ?? '', services, salesNo);
  if (refusal) throw new Refusal(refusal);
  const costs = services.map(({ transactionPrice, cardNumber }) => transactionPrice * cardNumber);
  checkAmount(sum(costs), info);
}

/** The document is paid. */
export function handOverSold(db: Db, sale: SaleRow, info: DocumentInfo): void {
  openCards(db, sale.salesNo);
  if (isGoodsOrder(info)) openOrder(db, sale, info);
}

/** The document is given up. */
export function freeHeld(db: Db, salesNo: string): void {
  freeCards(db, salesNo);
  freeOrder(db, salesNo);
}
