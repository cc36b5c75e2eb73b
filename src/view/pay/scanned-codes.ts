/**
 * Codes that are scanned in a dialog in which money moves, and don't pay. As long as nothing was sent they belong to the
 * cart beneath; where there is none, or once it is too late for that, the cashier reads what became of them.
 */
import { watch } from 'vue';
import { openDialogs } from '@/core/screen/dialogs';
import { askAgainOnceJoined } from '@/core/screen/late-codes';
import { messageBoxes, refuseQuestion } from '@/core/screen/message-boxes';
import { hasOperation, runIfOffered } from '@/core/screen/operations';
import { keepForCart, lateCodes, untypeScan } from '@/core/screen/scans';
import { noteUntaken } from '@/core/screen/untaken';
import { mayBePaymentCode } from './online/payment-code';
import type { RunState } from './settle-run';

interface MoneyDialog {
  state: RunState;
  holder: { sent: unknown };
  /** From the confirmation to its end. */
  isAtWork(): boolean;
  isOpen(): boolean;
  leave(): unknown;
  /** Where the code should have been scanned. */
  advice(): string;
}

export function useScannedCodes({ state, holder, isAtWork, isOpen, leave, advice }: MoneyDialog) {
  interface Scanned {
    code: string;
    /** What the cashier has to do about it, where that isn't the usual. */
    reason?: string;
  }
  /** Since he has confirmed: they are the next customer's. */
  let next: Scanned[] = [];
  /** When the last run was over, and what he reads of its end. */
  let end = { at: Number.NEGATIVE_INFINITY, text: '' };
  /** Those that he reads of, until he confirms. */
  let missed: string[] = [];

  const isOverCart = () => hasOperation('isForCart') && !holder.sent;
  const isOnTop = () => openDialogs.length === 1 && messageBoxes.length === 0;

  // What was scanned in a dialog on top of this one waits for the cart too.
  watch(
    () => lateCodes.length > 0 && isOverCart() && isOnTop() && !isAtWork(),
    (comesFirst) => {
      if (!comesFirst) return;
      leave();
      askAgainOnceJoined();
    },
  );

  function tell(scanned: Scanned[]): void {
    missed.push(...scanned.map(({ code }) => code));
    const text = `没有录入 ${missed.join('、')}，${scanned.at(-1)?.reason ?? advice()}`;
    state.paymentMessage = [state.paymentMessage, text].filter(Boolean).join('\n');
    noteUntaken();
  }

  /** A question that the scan interrupts is not answered by yes. */
  const answersNo = () => !holder.sent && refuseQuestion();

  const isForCart = (code: string) =>
    isOverCart() && (!mayBePaymentCode(code) || runIfOffered('isForCart', code));

  return {
    /** `scannedAt`: the page stands still while the store is at work, and what was scanned then comes afterwards. */
    take(code: string, scannedAt: number, reason?: string): void {
      const isForNext = scannedAt < end.at;
      const isFree = !isForNext && (answersNo() || !isAtWork());
      if (isFree && isForCart(code)) keepForCart(code);
      else if (isAtWork()) next.push({ code, reason });
      else {
        untypeScan();
        state.paymentMessage = isForNext ? end.text : '';
        tell([{ code, reason }]);
      }
    },
    /** Where the payment is still open after its run, there is no next customer yet. */
    runOver(): void {
      const codes = next;
      next = [];
      missed = [];
      end = { at: performance.now(), text: state.paymentMessage };
      if (!isOpen()) for (const { code } of codes) keepForCart(code);
      else if (codes.length > 0) tell(codes);
    },
  };
}
