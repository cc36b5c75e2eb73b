/** The kind of a sale, as the store settles it and as its records are filed. */
import { setting } from '@/core/settings';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import type { SettlementType } from '@/services/payments/settlement-service';
import { isTelesales } from '@/services/places/shop-type';
import { isPartDeposit, isPreSale, type Sale, sellsGoods } from '../sale-state';

export function settlementType(sale: Sale): SettlementType {
  if (sale.mode === 'card' || sale.mode === 'service') return sale.mode;
  if (sale.returned?.exchange) return 'exchange';
  if (isPreSale(sale)) return 'preSales';
  if (isTelesales()) return 'phone';
  if (sale.handOver.isDeposit) return 'deposit';
  return isPartDeposit(sale) ? 'partDeposit' : 'sales';
}

/** The shop wants to know whether goods were sold in it or online. For an order by phone that is clear. */
export const asksClosing = (sale: Sale): boolean =>
  setting('posSalesDoneMode') && sellsGoods(sale) && (isPreSale(sale) || !isTelesales());

/** Under which business the rights lent during the sale, and its other records, are filed. */
export function businessType(sale: Sale): string {
  const type = settlementType(sale);
  if (type === 'card' || type === 'service') return type;
  if (sale.mode === 'return') return 'refund';
  if (type === 'exchange') return type;
  if (sale.preSalesOrder) return 'preGoodsSales';
  return preSaleModel(sale.mode)?.businessType ?? (type === 'partDeposit' ? 'deposit' : type);
}
