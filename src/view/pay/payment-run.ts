/** How a dialog or a page takes a payment: from the customer's code, or the press that confirms, to the end of the run. */
import { computed, onScopeDispose, ref, watch } from 'vue';
import { busyOverlay } from '@/core/screen/busy-overlay';
import { keyName } from '@/core/screen/key-names';
import { messageBoxes } from '@/core/screen/message-boxes';
import { isWithinScan, untypeScan } from '@/core/screen/scans';
import { knownPayment, knownTexts } from './online/known-payment';
import { codeRefusal, asksForCode as codeWords, mayBePaymentCode } from './online/payment-code';
import { leavePayDialog } from './open-pay-dialog';
import type { PayDialog } from './pay-screen';
import { receivedRefusal } from './received-money';
import { useScannedCodes } from './scanned-codes';
import { severalWays } from './settle-checks';
import { settlePayment } from './settle-payment';
import { useTypingPause } from './typing';
import type PayWays from './ways/PayWays.vue';
import {
  changePayType,
  chosenOnlineWay,
  chosenWaysOf,
  isOnline,
  otherWayText,
  wayOfKey,
  waysOf,
  whyFixed,
} from './ways/pay-way-choice';

/** The dialog or page that shows the payment. */
interface PaymentPlace {
  ways(): InstanceType<typeof PayWays> | null | undefined;
  /** Typing and scanning go on where they are expected. */
  focusInput(): unknown;
  /** It still shows this payment. */
  isOpen(): boolean;
  /** The cashier is asked before each charge, and reads its way: a slip of the finger is seen before it counts. */
  asksFirst?: boolean;
}

export function usePaymentRun(pay: PayDialog, { ways, focusInput, isOpen, asksFirst }: PaymentPlace) {
  const { state, screen } = pay;

  /** What is known of the payment, as the last run has left it. */
  const known = ref(knownPayment(pay.holder));
  watch(
    () => state.isEnterAccount,
    (runIsOver) => {
      if (runIsOver) known.value = knownPayment(pay.holder);
    },
  );
  /** Nothing may be entered any more: the next confirmation finishes what was sent. */
  const locked = computed(() => known.value !== null && known.value !== 'notTaken');
  const phoneWay = computed(() =>
    locked.value && known.value !== 'unknown' ? undefined : chosenOnlineWay(pay),
  );
  /** Amounts are entered before the customer shows his phone. */
  const entersAmounts = computed(() => state.combinationPay || screen.takesLess !== undefined);
  /** The amounts stand, and only the code on the customer's phone is missing. */
  const asksForCode = ref(false);
  /** The code takes the place of the money handed over. */
  const scansCode = computed(
    () => phoneWay.value !== undefined && (asksForCode.value || !entersAmounts.value),
  );

  /** What the next confirmation does. */
  const act = computed(() =>
    known.value && (locked.value || phoneWay.value) ? knownTexts[known.value].act : '确认收款',
  );

  const typing = useTypingPause(pay);

  const amountsStand = () =>
    !entersAmounts.value || (receivedRefusal(pay) === null && severalWays(pay) === null);

  /** A payment that may have gone through is only asked about, which needs no code. */
  const lacksCode = () =>
    phoneWay.value !== undefined && !state.authcode && known.value !== 'unknown' && amountsStand();

  function askForCode() {
    asksForCode.value = true;
    state.paymentMessage = codeWords(pay);
    focusInput();
  }

  /** False: the ways still need something, and have asked for it. */
  const isEntered = (target?: EventTarget | null) => locked.value || ways()?.ready(target) !== false;

  async function confirm(pressedAt = performance.now(), target?: EventTarget | null) {
    if (await isWithinScan()) return;
    if (isSettling.value || pressedAt < runEnded) return;
    if (!isEntered(target)) runEnded = performance.now();
    else if (lacksCode()) askForCode();
    else settle(pressedAt);
  }

  /** From the confirmation to its end nothing changes any more. */
  const isSettling = ref(false);
  let runEnded = 0;

  const scanned = useScannedCodes({
    state,
    holder: pay.holder,
    isAtWork: () => isSettling.value,
    isOpen,
    leave: leavePayDialog,
    advice: () => '商品请在收款后扫描',
  });

  /** A press under the busy overlay does nothing, and the cashier reads why. */
  function tellTooSoon({ key }: KeyboardEvent) {
    const { tooSoon } = screen;
    if (tooSoon && key === 'Enter' && isSettling.value && busyOverlay.shown) state.paymentMessage = tooSoon;
  }
  window.addEventListener('keydown', tellTooSoon, { capture: true });
  onScopeDispose(() => window.removeEventListener('keydown', tellTooSoon, { capture: true }));

  /** Presses made while the store was still working are not presses for what is shown now. */
  async function settle(pressedAt: number) {
    if (!isOpen() || isSettling.value || pressedAt < runEnded) return;
    typing.stop();
    isSettling.value = true;
    await settlePayment(pay).finally(() => {
      isSettling.value = false;
      runEnded = performance.now();
    });
    scanned.runOver();
    if (isOpen()) focusInput();
  }

  function whyMissed(code: string): string | undefined {
    if (!mayBePaymentCode(code)) return undefined;
    if (!phoneWay.value) {
      // A phone is to pay, but has no amount yet.
      const lacking = chosenWaysOf(pay).some(isOnline) && screen.takesLess?.nothing;
      return screen.ways.tooEarly?.() ?? (lacking || '付款码请先选择在线支付方式');
    }
    const again = amountsStand() ? '请重新扫描付款码' : '请先输入各支付方式的金额';
    return codeRefusal(pay, phoneWay.value, code) ?? again;
  }

  /** Where one way pays all, the code itself may say which, unless the cashier has chosen a way for phones already. */
  function chooseByCode(code: string) {
    const { byCode, tooEarly } = screen.ways;
    if (!byCode || state.combinationPay || phoneWay.value || !mayBePaymentCode(code) || tooEarly?.()) return;
    const way = waysOf(pay).find((each) => isOnline(each) && codeRefusal(pay, each, code) === null);
    if (way) changePayType(pay, way);
  }

  /** A scanned code is the customer's phone, or belongs to a cart. */
  function scan(code: string, pressedAt: number) {
    if (!isSettling.value) {
      // The scanner has typed over the amount: it stands again as before.
      untypeScan();
      chooseByCode(code);
    }
    const pays = phoneWay.value !== undefined && codeRefusal(pay, phoneWay.value, code) === null;
    // A phone that is scanned twice pays once.
    if (pays && isSettling.value) return;
    const isReady = amountsStand();
    // Where each charge is asked about, the checks before it say what is wrong with the amounts.
    if (pays && (isReady || asksFirst) && messageBoxes.length === 0) {
      state.paymentMessage = '';
      asksForCode.value = isReady;
      state.authcode = code;
      settle(pressedAt).then(() => {
        if (!isReady) state.authcode = '';
      });
    } else {
      scanned.take(code, pressedAt, whyMissed(code));
      if (!isSettling.value) focusInput();
    }
  }

  /** After a failed online payment a slip of the finger must not change the pay way. */
  const keepsWay = () => locked.value || (state.isPayError && !asksFirst);

  function otherKeys(event: KeyboardEvent): boolean {
    if (isSettling.value) return true;
    if (!keepsWay()) return ways()?.otherKeys(event) === true;
    const way = wayOfKey(waysOf(pay), keyName(event));
    if (way && !locked.value)
      state.paymentMessage = whyFixed(pay, way) ?? otherWayText.replace('请', '请点击所需方式，或');
    return way !== undefined;
  }

  return {
    known,
    locked,
    scansCode,
    act,
    typing,
    asksForCode,
    isSettling,
    isEntered,
    lacksCode,
    confirm,
    scan,
    keepsWay,
    otherKeys,
    /** A press made before the last run was over wasn't meant for what is shown now. */
    isLate: (pressedAt: number) => pressedAt <= runEnded,
    /** What is shown has changed under the cashier's hand. */
    changed() {
      runEnded = performance.now();
      focusInput();
    },
  };
}
