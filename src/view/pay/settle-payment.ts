/** From the confirm button to the paid document: check, freeze, save, pay, hand over. */
import { showBox } from '@/core/message-boxes';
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
export async function settlementSales(pay: PayDialog): Promise<void> {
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
  else save(pay);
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

function refuse(pay: PayDialog, refusal: Refusal): void {
  unlock(pay);
  pay.state.isUseEsc = !refusal.locksEscape;
  tell(pay, refusal);
}

function tell({ state }: PayDialog, { text, box }: Refusal): void {
  state.paymentMessage = box ? '' : text;
  if (box) showBox({ ...box, text });
}

function save(pay: PayDialog): void {
  const { road } = pay.screen;
  const payment = readyPayment(pay);
  const outcome = road.save(payment);
  if ('refused' in outcome) {
    refuse(pay, inLine(outcome.refused));
    return;
  }
  const trouble = 'unclear' in outcome ? outcome.unclear : road.confirmPaid(outcome.saved);
  if (trouble) leaveOnly(pay, trouble);
  else if ('saved' in outcome) {
    closePayDialog();
    pay.events.paid(payment, outcome.saved);
  }
}

/** The document may exist already: only Escape is left in this dialog. */
function leaveOnly(pay: PayDialog, refusal: Refusal): void {
  pay.state.isUseEsc = true;
  tell(pay, refusal);
}

function readyPayment(pay: PayDialog): ReadyPayment {
  const { requestId, combinationPay, remarks, isEnterPrinter, printNum } = pay.state;
  const { freight, freightDiscount, credit } = pay.payable.due();
  const { total, gainsLoss } = dueNow(pay);
  const returnMemberMoney = moneyToCard(pay);
  return {
    ...{ requestId, combinationPay, remarks, isEnterPrinter, printNum },
    ...{ total, gainsLoss, freight, freightDiscount, credit, returnMemberMoney },
    paytype: payMap(pay.state),
    receivedMoney: receivedMoney(pay),
    isReturnMemberCard: returnMemberMoney > 0,
  };
}
