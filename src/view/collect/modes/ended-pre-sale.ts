import { tellInPassing } from '@/core/screen/passing-notice';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import type { Sale } from '../sale-state';

/** A pre-sale ends with its order or its screen. Who doesn't notice takes the next order for one, and sells the goods. */
export function tellEndedPreSale(sale: Sale): void {
  const model = preSaleModel(sale.endedPreSale);
  if (!model || sale.mode !== 'goods') return;
  sale.endedPreSale = '';
  tellInPassing(`已退出${model.name}下单模式`);
}
