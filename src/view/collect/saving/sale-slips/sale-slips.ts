/** What prints after a paid sale, in this order. Built while the sale still stands on the screen. */

import { copiesOf, type Slip } from '@/view/slips/slip';
import type { Sale } from '../../sale-state';
import type { SavedSale } from '../sale-stage';
import { furtherSlips } from './further-slips';
import { saleReceipt } from './receipt';

export interface SaleSlips {
  /** Kept for a reprint, also when the customer wanted none. */
  receipt: Slip;
  toPrint: Slip[];
}

export function saleSlips(sale: Sale, saved: SavedSale): SaleSlips {
  const { isEnterPrinter, printNum } = saved.payment.entered;
  const receipt = saleReceipt(sale, saved);
  const copies = copiesOf(receipt, isEnterPrinter ? printNum : 0);
  return { receipt, toPrint: [...copies, ...furtherSlips(sale, saved)] };
}
