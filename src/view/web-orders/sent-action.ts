/**
 * What goes out under a request id hangs on its order's number until the store has answered: nothing else is done with
 * that order, and the next press sends exactly the same.
 */
import { shallowReactive } from 'vue';
import type { PickedOnline } from '@/backend/contract/o2o-pre-sales-utils';
import type { O2oOrderLine, O2oRefund, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';

interface Sent<Told> {
  /** What the cashier calls it: "备货". */
  name: string;
  /** As sent. */
  order: O2oSalesOrder;
  lines: O2oOrderLine[];
  send(): Answer<Told>;
}

/** The goods leave the shelf, `done` says how. */
export interface SentHandOut extends Sent<PickedOnline | boolean> {
  kind: 'handOut';
  done: string;
}

export interface SentRefund extends Sent<O2oRefund> {
  kind: 'refund';
}

/** Goods that were only put aside are for sale again; others came back. */
export const isStockUpCancelled = (told: O2oRefund | null): boolean => told?.salesFlag === 'READY';
export const refundText = (told: O2oRefund | null): string =>
  isStockUpCancelled(told) ? '取消备货成功' : '退货成功';

export type SentAction = SentHandOut | SentRefund;

export const unansweredActions = shallowReactive(new Map<string, SentAction>());

export const unansweredOf = (order: Pick<O2oSalesOrder, 'salesNo'> | undefined): SentAction | undefined =>
  order && unansweredActions.get(order.salesNo);

const unknown = (name: string) =>
  `没有收到门店系统的答复，可能已经${name}。请勿重复交付商品或退款，再次确认会核对同一次操作，不会重复办理。`;

type Told<Action> = Action extends Sent<infer Data> ? Data : never;

/** What the store says; undefined when it hasn't agreed, and the cashier has been told why. */
export function sendAction<Action extends SentAction>(
  action: Action,
): { told: Told<Action> | null } | undefined {
  const { salesNo } = action.order;
  unansweredActions.set(salesNo, action);
  const answer = action.send() as Answer<Told<Action>>;
  if (answer.end !== 'unknown') unansweredActions.delete(salesNo);
  if (answer.end === 'done') return { told: answer.data };
  const text = answer.end === 'unknown' ? unknown(action.name) : refusalIn(answer);
  showBox({ title: '操作提示', text, kind: answer.end === 'unknown' ? 'warning' : 'error' });
  return undefined;
}
