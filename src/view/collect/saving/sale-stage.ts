/**
 * How far the store has come with a cart. Whatever it has reached is never done again: what was sent goes out
 * once more only under its own id, and what is saved is only completed.
 */
import type { SettlementResult } from '@/backend/contract/settlement';
import type { SettlementType } from '@/services/settlement-service';
import type { OnlineStage } from '@/view/pay/online-payment';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { getBaseList, type Sale, type SalesGoodsLine } from '../sale-state';

export interface SaleStage {
  /** The cart that was sent. */
  cart: string;
  payment: ReadyPayment;
  /** Missing while nobody knows whether the store has saved the sale. */
  saved: SavedSale | null;
}

export interface SavedSale {
  document: SettlementResult;
  type: SettlementType;
  payment: ReadyPayment;
  /** When the sale was sent, as slips show it, and the lines that were sold: the cart never works on these. */
  date: string;
  lines: readonly SalesGoodsLine[];
  /** What is known of its online payment. */
  online: OnlineStage;
}

/** What is sold, in whatever order, for telling whether a cart is still the one that was sent. */
export const cartText = (sale: Sale): string =>
  getBaseList(sale)
    .map((line) => {
      const { goodsId, cardNo, id, salesNumber, cardNumber, dealPrice, transactionPrice, amount } =
        line as Record<string, unknown>;
      const units = salesNumber ?? cardNumber;
      return JSON.stringify([goodsId ?? cardNo ?? id, units, dealPrice ?? transactionPrice ?? amount]);
    })
    .sort()
    .join();
