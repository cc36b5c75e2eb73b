/** Goods are to be shared among several senders, or their shares are looked at again. */

import { SEND_HOME } from '@/backend/contract/classes';
import type { DeliveredLine } from '@/backend/contract/send-home';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { Delivery } from './delivery';
import type { DeliveryScreen } from './delivery-screen';
import { newSplit } from './delivery-split';
import { deliverySubjects } from './senders';

/** Without an answer the warehouse has nothing, so that each unit is asked about. */
function warehouseStock(shopId: string, { lines }: DeliveryScreen): Map<string, number> {
  const asked = asItCame(lines() as object[] as DeliveredLine[]);
  const answer = answerTo([SEND_HOME, 'queryOfficeStockList', shopId, asked]);
  const found = answer.end === 'done' ? (answer.data?.goodsStockNumberList ?? []) : [];
  return new Map(found.map(({ goodsId, valStockNumber }) => [goodsId, Number(valStockNumber)]));
}

/** The delivery with its goods shared out as they were, or to be shared anew; otherwise why it can't be. */
export function withSplit(delivery: Delivery, screen: DeliveryScreen): Delivery | string {
  const subjects = deliverySubjects();
  if (subjects.length === 0) return '没有配送主体信息，请先去ERP后台设置';
  if (delivery.split) return delivery;
  const usesWarehouse = subjects.some(({ value }) => value === 'wms');
  const rule = setting('coordinationSalesDefaultwms');
  const stock = screen.stockFor === null ? null : new Map<string, number>();
  const split = newSplit(screen.lines(), {
    stock: stock && usesWarehouse ? warehouseStock(screen.stockFor!, screen) : stock,
    subjects,
    rule: rule && screen.presetsWarehouse(rule) ? rule : null,
    isTaday: screen.sendersDay ?? delivery.sender.isTaday,
  });
  return { ...delivery, split };
}
