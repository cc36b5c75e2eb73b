/** What of the shop's cash goes to the bank. */
import { inYuan, type Money, yuan } from '@/services/money';

/** Whole hundreds of yuan go, the rest stays. */
export const wholeHundreds = (cash: Money): Money => cash - (cash % (100 * yuan));

/** The least and the most that goes at once, in yuan. */
interface DepositLimits {
  least: number;
  most: number;
}

export function limitRefusal(amount: Money, { least, most }: DepositLimits): string | null {
  if (inYuan(amount) > most) return '存入金额不能超过指定金额数';
  return inYuan(amount) < least ? '存入金额没有达到指定金额数' : null;
}
