import { keyCapOf } from '@/core/screen/shortcuts';

export interface ShopFilter {
  finished: boolean;
  thisTill: boolean;
  begin: string;
}

/** A slip may be older, come from another till, or its payment be open. */
export const elsewhere = ({ finished, thisTill, begin }: ShopFilter, keySet: string): string =>
  [
    `${begin} 之前的请修改日期`,
    ...(thisTill ? [`${keyCapOf('switchSalesMachine', keySet)} 查全店`] : []),
    `${keyCapOf('switchSalesStatus', keySet)} 查${finished ? '未完成' : '已完成'}的单据`,
  ].join('，');
