/**
 * One press in a dialog that moves money: question, checks, steps. From the press to the end of the run the dialog
 * takes neither a second one nor Escape, so an impatient cashier never pays twice.
 */
import { reactive, watch } from 'vue';
import type { ToldException } from '@/core/screen/exceptions';
import { agreesTo, type BoxOptions, messageBoxes, showBox } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import { inBox, inLine, type Refusal } from './pay-screen';

/** What every such dialog shows, and how it is locked. */
export interface RunState {
  /** The payment may be confirmed. */
  isEnterAccount: boolean;
  /** The dialog may be closed. */
  isUseEsc: boolean;
  paymentMessage: string;
}

export const newRunState = (): RunState =>
  reactive({ isEnterAccount: true, isUseEsc: true, paymentMessage: '' });

export interface Run {
  /** What the cashier reads until it is over. */
  waits?: string;
  /** Asks the cashier, where the shop wants that, before anything is checked. */
  confirm(): boolean | Promise<boolean>;
  /** Run in this order; the first refusal ends the walk. */
  checks: (() => Refusal | null | Promise<Refusal | null>)[];
  /** Freezes what was checked, and takes the steps. */
  send(): Promise<Refusal | null>;
}

/** The cashier has said no, or has read already why it doesn't go on. */
export const givenUp: Refusal = inLine('');

/** Null: the cashier goes on. */
export async function ask(question: BoxOptions): Promise<Refusal | null> {
  const goesOn = await agreesTo({ title: '操作提示', kind: 'warning', cancel: '取消', ...question });
  return goesOn ? null : givenUp;
}

/** Long enough for the message line to be painted before the page waits for the store. */
const painted = 20;

/** True: all is done. Otherwise the dialog is free again, and has said why. */
export async function settleRun(state: RunState, run: Run): Promise<boolean> {
  if (!state.isEnterAccount) return false;
  Object.assign(state, { isEnterAccount: false, isUseEsc: false });
  const refusal = await refusalOf(state, run).catch((failure) => {
    console.error(failure);
    const { message, type } = failure as Partial<ToldException>;
    return type && message ? inBox(message, type) : inLine('结算检查没有完成，请重试');
  });
  Object.assign(state, { isEnterAccount: true, isUseEsc: true });
  if (refusal) tell(state, refusal);
  else state.paymentMessage = '';
  return refusal === null;
}

async function refusalOf(state: RunState, run: Run): Promise<Refusal | null> {
  if (!(await run.confirm())) return givenUp;
  const text = run.waits ?? '正在结算...... 请稍候';
  state.paymentMessage = text;
  // The notice that the payment before is done would stand there while the store is at work.
  passingNotice.value = '';
  let wasAsked = false;
  // While a question waits for its answer, nobody is at work.
  const end = watch(
    () => messageBoxes.length > 0,
    (asks) => {
      state.paymentMessage = asks ? '' : text;
      wasAsked = true;
    },
    { flush: 'sync' },
  );
  try {
    await paint();
    for (const check of run.checks) {
      const refusal = await check();
      if (refusal) return refusal;
      if (wasAsked) await paint();
      wasAsked = false;
    }
    return await run.send();
  } finally {
    end();
  }
}

const paint = () => new Promise((resolve) => setTimeout(resolve, painted));

function tell(state: RunState, { text, box, opens, leadsOn }: Refusal): void {
  opens?.();
  state.paymentMessage = box ? '' : text;
  if (box) showBox({ ...box, text }).answer.then(leadsOn);
}

/** The first refusal of the steps ends the walk. A step that breaks may have been done all the same. */
export async function takeSteps<Sent>(
  steps: { run(sent: Sent): Refusal | null | Promise<Refusal | null> }[],
  sent: Sent,
): Promise<Refusal | null> {
  try {
    for (const { run } of steps) {
      const refusal = await run(sent);
      if (refusal) return refusal;
    }
    return null;
  } catch (failure) {
    console.error(failure);
    return { text: '结算没有完成，请再次确认', unknown: true };
  }
}
