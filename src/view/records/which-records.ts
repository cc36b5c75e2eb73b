import { keyCapOf } from '@/core/screen/shortcuts';

export interface ShopFilter {
  finished: boolean;
  thisTill: boolean;
}

/** A slip may come from another till, or its payment be open. */
export const elsewhere = ({ finished, thisTill }: ShopFilter, keySet: string): string =>
  [
    ...(thisTill ? [`${keyCapOf('switchSalesMachine', keySet)} 查全店`] : []),
    `${keyCapOf('switchSalesStatus', keySet)} 查${finished ? '未完成' : '已完成'}的单据`,
  ].join('，');
