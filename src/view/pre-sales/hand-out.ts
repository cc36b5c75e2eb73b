/**
 * Goods of an order change hands, or it becomes a sale. What was sent hangs on the order's number: while nobody has
 * answered, whoever comes back to the order finds it as it was, and the next press sends exactly that again.
 */
import { shallowReactive } from 'vue';
import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import type { HandedOutLine, PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { type Answer, answerLater, type BackendCall, refusalIn } from '@/core/calls/backend';
import { behind } from '@/core/screen/busy-overlay';
import { setting } from '@/core/settings';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { GuideRecord } from '@/services/people/guides';
import type { PickUp } from '@/services/places/pick-up-shops';
import { newRequestId } from '@/services/request-id';
import { inBox, inLine, type Refusal } from '@/view/pay/pay-screen';
import { type RunState, settleRun } from '@/view/pay/settle-run';
import { unitsOf } from './order-figures';
import type { StoredOrder } from './order-records';

export interface HandOut extends RunState {
  readonly kind: 'issue' | 'stay' | 'pickUp';
  readonly model: PreSaleModel;
  readonly order: PreSalesOrder;
  /** With the units that are fetched, and those that are left in the shop, now. */
  readonly lines: HandedOutLine[];
  /** Where and how these are handed out later. */
  pickUp: PickUp;
  /** All goods are fetched, or left in the shop, as the dialog has it. */
  takesAll: boolean;
  /** Whatever isn't fetched now is left in the shop. */
  restStays: boolean;
  guide: GuideRecord | null;
  /** The receipt or the slip of the pick-up, and that of what stays. */
  isEnterPrinter: boolean;
  printNum: number;
  isEnterPrinterDeposit: boolean;
  /** What has gone out, for as long as nobody has answered it. */
  sent: (() => Promise<Answer<unknown>>) | null;
}

/** On copies of the lines: the order stays as the store has it. */
export const newHandOut = (
  kind: HandOut['kind'],
  model: PreSaleModel,
  { order, lines }: StoredOrder,
  pickUp: PickUp,
): HandOut => ({
  kind,
  model,
  order,
  lines: lines.map((line) => ({ ...line, pickingNumber: 0, depositingNumber: 0 })),
  pickUp,
  takesAll: false,
  restStays: false,
  guide: null,
  isEnterPrinter: true,
  printNum: setting('posPrintNum'),
  isEnterPrinterDeposit: true,
  sent: null,
  isEnterAccount: true,
  isUseEsc: true,
  paymentMessage: '',
});

/** What is counted of each line: units that the customer takes along, or those that he leaves in the shop. */
export type Counted = 'pickingNumber' | 'depositingNumber';

/** One more of what lies on the counter, on a line that has some left. Null: it counts. */
export function countScan(
  lines: HandedOutLine[],
  code: string,
  counted: Counted,
): { at: number; refusal: string | null } {
  const alike = lines.filter((line) => line.barcode === code);
  const line = alike.find((each) => each[counted] < unitsOf(each).open);
  if (line) line[counted] += 1;
  const refusal = alike.length === 0 ? `没有录入 ${code}，订单中没有该商品` : '该商品没有更多未取的数量';
  return { at: lines.indexOf(line ?? alike[0]!), refusal: line ? null : refusal };
}

/** By the number of the order. */
export const unansweredHandOuts = shallowReactive(new Map<string, HandOut>());

interface Step<C extends ClassName, M extends MethodName<C>> {
  /** In this order; the first refusal ends the walk. */
  checks: (() => Refusal | null | Promise<Refusal | null>)[];
  /** What the store is told, under this request id. */
  call(requestId: string): BackendCall<C, M>;
  busy: string;
}

const unknown =
  '没有收到门店系统的答复，可能已经办理，请勿重复交付商品。再次确认会核对同一次操作，不会重复办理。';

/** Null: it isn't done, and the dialog has said why not. */
export async function handOut<C extends ClassName, M extends MethodName<C>>(
  state: HandOut,
  { checks, call, busy }: Step<C, M>,
): Promise<{ told: MethodData<C, M> | null } | null> {
  let told: MethodData<C, M> | null = null;
  const isDone = await settleRun(state, {
    waits: busy,
    confirm: () => true,
    checks: state.sent ? [] : checks,
    async send() {
      if (!state.sent) {
        const begun = call(newRequestId());
        state.sent = () => answerLater(begun);
        unansweredHandOuts.set(state.order.id, state);
      }
      const answer = (await behind(busy, state.sent())) as Answer<MethodData<C, M>>;
      if (answer.end === 'unknown') return { ...inLine(unknown), unknown: true };
      unansweredHandOuts.delete(state.order.id);
      state.sent = null;
      if (answer.end === 'refused') return inBox(refusalIn(answer), 'error', '');
      told = answer.data;
      return null;
    },
  });
  return isDone ? { told } : null;
}
