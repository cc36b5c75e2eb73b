/** Codes that were scanned during a payment and didn't count: the cashier reads which, and what to do about them. */
import { keepForCart, lateCodes } from '@/core/screen/scans';
import type { PayDialogState } from './pay-dialog-state';

/** In milliseconds. A press that follows sooner was on its way already. */
const readingTime = 1000;

export function missedCodes(state: PayDialogState) {
  let codes: string[] = [];
  let toldAt = Number.NEGATIVE_INFINITY;

  const isUnread = (now: number) => now - toldAt < readingTime;

  function tell(missed: string[], reason = '商品请在收款后扫描'): void {
    const now = performance.now();
    codes = isUnread(now) ? [...codes, ...missed] : missed;
    toldAt = now;
    const text = `没有录入 ${codes.join('、')}，${reason}`;
    state.paymentMessage = [state.paymentMessage, text].filter(Boolean).join('\n');
  }

  return {
    tell,
    /** The goods join the next cart, or this one when the payment is left. */
    keep(code: string): void {
      keepForCart(code);
      if (lateCodes.length > 0) state.paymentMessage = `收款后录入 ${lateCodes.join('、')}`;
    },
    /** Goods scanned just before the confirmation are the next customer's: nobody has read yet that they didn't count. */
    keepUnread(confirmedAt: number): void {
      if (isUnread(confirmedAt)) lateCodes.push(...codes.splice(0));
    },
    /** The payment was refused, so there is no next customer yet. */
    tellKept(): void {
      if (lateCodes.length > 0) tell(lateCodes.splice(0));
    },
  };
}
