/** The shop for which a telesales till sells: chosen once, until another is chosen or the operator logs out. */
import { LOGIN } from '@/backend/contract/classes';
import type { UseableShop } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { isTelesales } from './shop-type';

declare module '@/core/screen/operations' {
  interface Operations {
    /** Offered wherever the selling shop is shown: opens its choice. False: none was chosen. */
    selectSalseShop(): Promise<boolean>;
  }
}

/** A telesales till can't sell without this shop. */
export const lacksSellingShop = (): boolean => isTelesales() && !app.selectSalesShop;

/** The shops to choose from; null after a failure, which the cashier has read by then. */
export function getSalesShopData(): UseableShop[] | null {
  const answer = answerTo([LOGIN, 'getZyUseableShop']);
  if (answer.end === 'done') return answer.data ?? [];
  warn(refusalIn(answer), { kind: 'error' });
  return null;
}
