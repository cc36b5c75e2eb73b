/** The kind of a sale, as the store settles it and as its records are filed. */
import type { SettlementType } from '@/services/settlement-service';
import { isTelesales } from '@/services/shop-type';
import type { Sale } from '../sale-state';

export function settlementType(sale: Sale): SettlementType {
  const { cardMode, serviceModel, preActivityModel, preGoodsModel } = sale.collect_index;
  if (cardMode) return 'card';
  if (serviceModel) return 'service';
  if (sale.openExchangePayFlag) return 'exchange';
  if (preActivityModel || preGoodsModel) return 'preSales';
  if (isTelesales()) return 'phone';
  if (sale.isDeposit) return 'deposit';
  return sale.isPartDeposit && sale.depositList.length > 0 ? 'partDeposit' : 'sales';
}

/** Under which business the rights lent during the sale, and its other records, are filed. */
export function businessType(sale: Sale): string {
  const { returnMode, preGoodsModel } = sale.collect_index;
  const type = settlementType(sale);
  if (type === 'card' || type === 'service') return type;
  if (returnMode) return 'refund';
  if (type === 'exchange') return type;
  if (sale.preGoodsSalesFlag) return 'preGoodsSales';
  if (type === 'preSales') return preGoodsModel ? 'preGoods' : 'preActivity';
  return type === 'partDeposit' ? 'deposit' : type;
}
