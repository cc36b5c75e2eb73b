import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { FEN } from '../../money';
import { payStoredSale, type SecondPayment } from '../payments/second-payment';
import { saleOf } from '../sales/settlement';
import { isPaidInPart } from './orders';

/** Only goods that were ordered ahead without an activity can be paid in part. */
export function payStoredOrder(db: Db, payment: SecondPayment): void {
  const { salesNo, realPay, receivedMoney } = payment.sale;
  const isShort = receivedMoney <= realPay - FEN;
  if (isShort && !isPaidInPart(JSON.parse(saleOf(db, salesNo).infoJson)))
    throw new Refusal('活动提前享订单须全额付款');
  payStoredSale(db, payment);
}
