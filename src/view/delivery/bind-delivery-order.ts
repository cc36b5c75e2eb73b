/*
 * Offers the action that binds a delivery order to a sale, and carries it out with one call by the
 * sale's number. The cashier reads either the success or why it was refused.
 */
import { GOODS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { RecordAction } from '@/view/records/record-action';
import { tellRefusal } from './tell-refusal';

declare module '@/core/screen/operations' {
  interface Operations {
    /** The order by which a carrier brings what the chosen sale has sold. */
    bindDeliveryOrder(): void;
  }
}

/**
 * A function, so the setting is read at each call; when it is off, the list is empty.
 */
export const bindsDeliveryOrders = (): RecordAction[] =>
  setting('isDeliveryOrder') ? [{ name: 'bindDeliveryOrder', text: '绑定配送单' }] : [];

export function bindDeliveryOrder(salesNo: string): void {
  const answer = answerTo([GOODS, 'bindDeliveryOrder', salesNo]);
  if (answer.end === 'done') showBox({ text: '绑定成功！', kind: 'success' });
  else tellRefusal(refusalIn(answer), '操作提示');
}
