import { Refusal } from '../../answer';
import { FEN } from '../../money';
import { payStoredSale, type SecondPayment } from '../payments/second-payment';
import { saleOf } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { isPaidInPart } from './orders';

/** Only goods that were ordered ahead without an activity can be paid in part. */
export function payStoredOrder(shop: Shop, payment: SecondPayment): void {
  const { salesNo, realPay, receivedMoney } = payment.sale;
  const isShort = receivedMoney <= realPay - FEN;
  if (isShort && !isPaidInPart(JSON.parse(saleOf(shop.db, salesNo).infoJson)))
    throw new Refusal('活动提前享订单须全额付款');
  payStoredSale(shop, payment);
}
