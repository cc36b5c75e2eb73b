/** From the confirm button to the paid document: check, freeze, save, pay, hand over. */
import { showBox } from '@/core/screen/message-boxes';
import { moneyToCard } from './change-to-member-card';
import { closePayDialog } from './open-pay-dialog';
import { payMap } from './pay-map';
import { inLine, type PayDialog, type ReadyPayment, type Refusal } from './pay-screen';
import { dueNow, receivedMoney } from './received-money';

/** Long enough for the message line to be painted before the page waits for the store. */
const painted = 20;

/**
 * The cashier confirms. From here to the end of the run the dialog takes neither a second confirmation nor
 * Escape, so an impatient cashier never saves twice. Resolves when the run is over.
 */
export async function settlePayment(pay: PayDialog): Promise<void> {
  const { state, screen } = pay;
  if (!state.isEnterAccount) return;
  if (!hasPayWay(pay)) {
    showBox({ title: '操作提示', text: '请选择支付方式', kind: 'error' });
    return;
  }
  lock(pay);
  if (!(await screen.settle.confirm(pay))) {
    unlock(pay);
    return;
  }
  state.paymentMessage = '正在结算...... 请稍候';
  await new Promise((resolve) => setTimeout(resolve, painted));
  const refusal = firstRefusal(pay);
  if (refusal) refuse(pay, refusal);
  else await settleDocument(pay);
}

const hasPayWay = ({ state }: PayDialog) =>
  state.combinationPay ? Object.keys(state.payMoney).length > 0 : state.paytype !== '';

function lock({ state }: PayDialog) {
  state.isEnterAccount = false;
  state.isUseEsc = false;
}

function unlock({ state }: PayDialog) {
  state.isEnterAccount = true;
  state.isUseEsc = true;
}

/** Nothing has been sent yet, so a check that breaks is a refusal too: the dialog must not stay locked. */
function firstRefusal(pay: PayDialog): Refusal | null {
  try {
    for (const check of pay.screen.settle.checks) {
      const refusal = check(pay);
      if (refusal) return refusal;
    }
    return null;
  } catch (failure) {
    console.error(failure);
    return inLine('结算检查没有完成，请重试');
  }
}

function refuse({ state }: PayDialog, { text, box, locksEscape, mayExist }: Refusal): void {
  state.isEnterAccount = !mayExist;
  state.isUseEsc = !locksEscape;
  const wayOut = mayExist ? '请按 Esc 返回，再次收款时接着完成该单。' : '';
  state.paymentMessage = box ? wayOut : text;
  if (box) showBox({ ...box, text });
}

async function settleDocument(pay: PayDialog): Promise<void> {
  const refusal = await firstTrouble(pay);
  if (refusal) {
    refuse(pay, refusal);
    return;
  }
  closePayDialog();
  pay.events.paid();
}

/** From here on the store may have the document, whatever breaks. */
async function firstTrouble(pay: PayDialog): Promise<Refusal | null> {
  try {
    const payment = readyPayment(pay);
    for (const { run, online } of pay.screen.road) {
      const refusal = await run(payment);
      // Another attempt needs a new code: the customer's phone shows each only once.
      if (refusal && online) Object.assign(pay.state, { isPayError: true, authcode: '' });
      if (refusal) return refusal;
    }
    return null;
  } catch (failure) {
    console.error(failure);
    return { text: '结算没有完成，请按 Esc 返回后再次收款', mayExist: true };
  }
}

function readyPayment(pay: PayDialog): ReadyPayment {
  const { freight, freightDiscount, credit } = pay.payable.due();
  return {
    entered: JSON.parse(JSON.stringify(pay.state)),
    paytype: payMap(pay.state),
    ...{ freight, freightDiscount, credit, ...dueNow(pay) },
    receivedMoney: receivedMoney(pay),
    returnMemberMoney: moneyToCard(pay),
  };
}
