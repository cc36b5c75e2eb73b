/** Amounts count as they are typed. What follows from them waits until the cashier pauses or goes on. */
import { onBeforeUnmount } from 'vue';
import type { ShopPayWay } from '@/core/application';
import { agreesTo } from '@/core/screen/message-boxes';
import { warnInPassing } from '@/core/screen/passing-notice';
import { asksProof } from './account-proofs';
import type { PayDialog } from './pay-screen';
import { changeRefusal, toPay } from './received-money';
import { mostOfBooks, newSplit, type Split, takeSplit } from './ways/pay-from-books';
import { partsKind, sumOf } from './ways/pay-parts';
import { chosenWaysOf } from './ways/pay-way-choice';
import { changePoint, isUncounted } from './ways/points';

/**
 * Shares amounts among books and counts points, which may pay only what the books leave. False: the cashier has to see to
 * something first.
 */
export function finishTyping(pay: PayDialog): boolean {
  const { state } = pay;
  if (!chosenWaysOf(pay).every((way) => shareAmongBooks(pay, way))) return false;
  if (!isUncounted(state) || asksProof(pay, 'pointpay')) return true;
  const refusal = changePoint(pay);
  state.paymentMessage = refusal ?? '';
  return refusal === null;
}

function shareAmongBooks(pay: PayDialog, way: ShopPayWay): boolean {
  const { state } = pay;
  if (partsKind(way) !== 'books' || asksProof(pay, way.type)) return true;
  const split = newSplit(pay, way);
  if (split === null) return true;
  if (typeof split === 'string') state.paymentMessage = split;
  else if (split.money < (state.payMoney[way.type] ?? 0)) askForLess(pay, way, split);
  else takeSplit(pay, way, split);
  return typeof split !== 'string' && sumOf(state.parts[way.type]) === state.payMoney[way.type];
}

async function askForLess(pay: PayDialog, way: ShopPayWay, split: Split) {
  const takesLess = await agreesTo({
    title: '请确认是否使用已选卡进行支付?',
    text: mostOfBooks(split),
    kind: 'warning',
    confirm: '确认',
    cancel: '取消',
    noEscape: true,
  });
  if (takesLess) takeSplit(pay, way, split);
}

const isMoney = (field: EventTarget | null): field is HTMLInputElement =>
  field instanceof HTMLInputElement && field.classList.contains('money');

export function useTypingPause(pay: PayDialog) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => clearTimeout(timer);
  onBeforeUnmount(stop);

  /** An amount that could never be settled is emptied, and the cashier told why. */
  function paused(field: EventTarget | null) {
    const text = isMoney(field) ? changeRefusal(pay) : null;
    if (!isMoney(field) || text === null) {
      finishTyping(pay);
      return;
    }
    field.value = '';
    field.dispatchEvent(new Event('input'));
    if (toPay(pay) > 0) warnInPassing(text);
  }

  return {
    stop,
    typed({ target }: Event) {
      pay.state.paymentMessage = '';
      stop();
      timer = setTimeout(paused, 500, target);
    },
  };
}
