/** Goods of an order change hands, or it becomes a sale: what the cashier counts and chooses, and his press. */
import type { HandedOutLine, PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { setting } from '@/core/settings';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { GuideRecord } from '@/services/people/guides';
import type { PickUp } from '@/services/places/pick-up-shops';
import type { Refusal } from '@/view/pay/pay-screen';
import type { RunState } from '@/view/pay/settle-run';
import { settleOnce } from '@/view/submissions/settle-once';
import { unitsOf } from './order-figures';
import type { StoredOrder } from './order-records';
import { handOutOnce, type SentHandOut, type Slips } from './sent-hand-out';

export interface HandOut extends RunState, Slips {
  readonly kind: 'issue' | 'stay' | 'pickUp';
  readonly model: PreSaleModel;
  readonly order: PreSalesOrder;
  /** Each line with the units that are fetched now, and those that are left in the shop. */
  readonly lines: HandedOutLine[];
  /** Where and how goods that stay are handed out later. */
  pickUp: PickUp;
  /** All goods are fetched, or left in the shop, as the dialog has it. */
  takesAll: boolean;
  /** Whatever isn't fetched now is left in the shop. */
  restStays: boolean;
  guide: GuideRecord | null;
  /** Scanned while the cashier was asked, or the store was at work. */
  late: string[];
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
  late: [],
  isEnterPrinter: true,
  printNum: setting('posPrintNum'),
  isEnterPrinterDeposit: true,
  printNumDeposit: setting('posPrintNum'),
  isEnterAccount: true,
  isUseEsc: true,
  paymentMessage: '',
});

/** What is counted of each line: units that the customer takes along, or those that he leaves in the shop. */
export type Counted = 'pickingNumber' | 'depositingNumber';

/** Counts one more of the scanned goods, on a line that has some left. Null: it counts. */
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

interface Step {
  /** In this order; the first refusal ends the walk. */
  checks: (() => Refusal | null | Promise<Refusal | null>)[];
  name: string;
  busy: string;
  /** The order, with how and where goods that stay are handed out. */
  order?: PreSalesOrder;
  leavesRest?: boolean;
}

/** False: it isn't done, and the cashier knows why not. */
export function handOut(
  state: HandOut,
  { checks, name, busy, order = state.order, leavesRest = false }: Step,
): Promise<boolean> {
  const { kind, model, lines, guide, takesAll } = state;
  const { isEnterPrinter, printNum, isEnterPrinterDeposit, printNumDeposit } = state;
  const { activityType } = model;
  const sent: SentHandOut = {
    name,
    kind,
    activityType,
    order,
    lines,
    guideId: guide?.id ?? null,
    takesAll,
    leavesRest,
    busy,
    isEnterPrinter,
    printNum,
    isEnterPrinterDeposit,
    printNumDeposit,
  };
  return settleOnce(state, handOutOnce[activityType], { waits: busy, checks, sent: () => sent, ended() {} });
}
