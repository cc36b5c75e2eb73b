/** The search for goods by name, codes, brand and kind: its conditions and its questions to the store. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsPageCondition } from '@/backend/contract/goods-base-utils';
import { ask } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { type Picked, toldFailures } from '@/services/goods/kinds-and-brands';
import type { GoodsBaseRecord } from '../sale-state';

interface SearchConditions {
  goodsName: string;
  barCode: string;
  articleNo: string;
  brands: Picked[];
  kinds: Picked[];
}

export type SortOrder = { column: keyof GoodsBaseRecord & string; asc: 'asc' | 'desc' };

/** A text with Chinese or full-width characters is a name, any other a barcode. */
export function conditionsFrom(text: string): SearchConditions {
  const isName = /[\u4e00-\u9fa5\uff00-\uffff]/.test(text);
  return {
    goodsName: isName ? text : '',
    barCode: isName ? '' : text,
    articleNo: '',
    brands: [],
    kinds: [],
  };
}

export function pageCondition(conditions: SearchConditions, order: SortOrder | null): GoodsPageCondition {
  const { goodsName, barCode, articleNo, brands, kinds } = conditions;
  const ids = (picked: Picked[]) => picked.map(({ id }) => id);
  return {
    goodsName,
    barCode,
    articleNo,
    brandIds: ids(brands),
    kindIds: ids(kinds),
    ...(order && { orders: [order] }),
  };
}

/** From here on a search takes long enough to be noticed, in milliseconds. */
const noticeable = 300;
let lastTook = 0;

/** Runs a search. Where the last one took its time, the cashier is told to wait, and when it is done. */
export async function announced<T>(search: () => T): Promise<T> {
  const wait =
    lastTook > noticeable
      ? showBox({ title: '查询提示', text: '数据查询中，请稍候....', confirm: null, noEscape: true })
      : null;
  // The page stands still during the search: the box has to be painted before.
  if (wait) await new Promise((painted) => setTimeout(painted, 100));
  const begun = performance.now();
  try {
    const answer = search();
    if (wait && answer) tellInPassing('查询成功');
    return answer;
  } finally {
    wait?.close();
    lastTook = performance.now() - begun;
  }
}

/** Pages count from 1. */
export const queryGoodsPage = (condition: GoodsPageCondition, page: number, size: number) =>
  ask([GOODS, 'queryGoodsPage', toJson(condition), page - 1, size], toldFailures);
