/** All promotions of the shop, and which of them hold a certain goods. */

import { shallowRef } from 'vue';
import { toJson } from '@/backend/contract';
import { PROMOTIONS } from '@/backend/contract/classes';
import type { GoodsBaseRecord } from '@/backend/contract/goods-record';
import type { ShopPromotion } from '@/backend/contract/goods-sales-controller';
import { type Answer, answerLater, answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import type { Cashier } from '../cashier';
import { saleInfo } from '../sale-info';
import { checkedLine } from '../sale-state';

export interface FoundPromotions {
  /** The barcode that was looked for; empty for all promotions. */
  text: string;
  promotions: ShopPromotion[];
  goods: GoodsBaseRecord[];
}

export function useAllPromotions({ sale }: Cashier) {
  /** The browser is open while there is something to show. */
  const shown = shallowRef<FoundPromotions | null>(null);
  let all: ShopPromotion[] = [];

  /** Opens on the chosen goods, or on all promotions. */
  function open(): void {
    const answer = answerTo([PROMOTIONS, 'findAllPromotionList', saleInfo(sale).salesdepartId]);
    if (!answered(answer)) return;
    all = (answer.end === 'done' && answer.data?.AllpromotionList) || [];
    search(checkedLine(sale)?.barCode ?? '');
  }

  /** Without a text all are shown. */
  function search(text: string): void {
    if (!text) {
      shown.value = { text, promotions: all, goods: [] };
      return;
    }
    const answer = answerTo([PROMOTIONS, 'checkPromotionsByGoods', toJson(all), text]);
    if (!answered(answer)) {
      shown.value = { text, promotions: [], goods: [] };
      return;
    }
    const { promotionListCheckByGoods = [], goods = [] } = (answer.end === 'done' && answer.data) || {};
    shown.value = { text, promotions: promotionListCheckByGoods, goods };
  }

  function close(): void {
    shown.value = null;
  }

  /** Tells the store of the cart; whatever it answers changes nothing here. */
  const getPromotion = () =>
    answerLater([PROMOTIONS, 'dealSalesPromotion', toJson(saleInfo(sale)), toJson(sale.salesGoodsList)]);

  return { shown, open, search, close, getPromotion };
}

function answered(answer: Answer<unknown>): boolean {
  const refusal = refusalIn(answer);
  if (refusal) showBox({ title: '查询提示', text: refusal, kind: 'error' });
  return refusal === null;
}
