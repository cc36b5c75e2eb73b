/** Goods have no place in a list of services or cards: what was added unseen would be lost with the mode. */
import { showBox } from '@/core/screen/message-boxes';
import { type Sale, sellsGoods } from '../sale-state';

/** False: the cashier was told what comes first. */
export function takesGoods(sale: Sale, purpose: string): boolean {
  const may = sellsGoods(sale);
  if (!may) showBox({ text: `请先返回商品销售，再${purpose}`, kind: 'warning' });
  return may;
}
