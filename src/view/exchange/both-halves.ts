/** An exchange is paid once, and both of its documents say so: the return, and the sale of the new goods. */
import type { ReturnHeader } from '@/backend/contract/returns';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { refundPayWay } from '@/view/pay/payment-figures';

/**
 * The payment as both documents have it. What is paid out is rounded, and that belongs to the goods that came back:
 * the new ones cost what they cost.
 */
export function ofBothHalves(payment: ReadyPayment): ReadyPayment {
  if (!refundPayWay(payment)) return payment;
  const { total, credit, gainsLoss } = payment;
  return { ...payment, total: total - gainsLoss, credit: credit - gainsLoss, gainsLoss: 0 };
}

type Worth = Pick<ReturnHeader, 'duePay' | 'useGiftCouponsMoney'>;

/** What the return brings its customer, as amounts below 0. */
export function returnedMoney(
  { duePay, useGiftCouponsMoney = 0 }: Worth,
  payment: ReadyPayment,
): Pick<ReturnHeader, 'realPay' | 'receivedMoney' | 'gainsLoss'> {
  const realPay = -payment.credit;
  // Gift cards that were kept back are no rounding.
  const gainsLoss = refundPayWay(payment) ? realPay - duePay - useGiftCouponsMoney : 0;
  return { realPay, receivedMoney: realPay, gainsLoss };
}
