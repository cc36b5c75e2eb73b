import type { SalesGoodsLine } from '@/backend/contract/goods-record';

/** The unfinished sale while another screen is shown. It lives as long as the program runs. */
export interface KeptSale {
  /** The very list that the cashier screen works on. Without lines the rest of the sale counts for nothing. */
  goodsSalesList: SalesGoodsLine[];
  /** All else that belongs to the sale, by the names that it has on the cashier screen. */
  [field: string]: unknown;
}

export const TemporaryData: KeptSale = { goodsSalesList: [] };
