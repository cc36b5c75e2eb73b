/*
 * Checks where a scanned code goes when it doesn't pay: on to the cart, with the dialog left, or
 * into a message that names it while the dialog stays open. Each test opens a dialog in an effect
 * scope of its own, hands codes to take, and reads the outcome through end as three values: open
 * or left, the codes waiting for the cart, and the message. Message boxes, late codes and notices
 * are shared by the whole module, so they are cleared around the tests.
 */
import { afterEach, expect, test } from 'vitest';
import { effectScope, nextTick, reactive } from 'vue';
import { registerDialog } from '@/core/screen/dialogs';
import { agreesTo, messageBoxes, warn } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { passingNotice } from '@/core/screen/passing-notice';
import { awaitLateCodes, lateCodes } from '@/core/screen/scans';
import { forgetUntaken, isMisled } from '@/core/screen/untaken';
import { useScannedCodes } from './scanned-codes';
import { newRunState } from './settle-run';

const goods = '6999010100012';
/**
 * Has 18 digits like phone, so length can't tell the two apart; isForCart in openDialog claims
 * this one for the cart.
 */
const piece = '990000000000000017';
const phone = '130000000000000000';
const coupon = '202401011234567890123';

let close = () => {};
afterEach(() => {
  close();
  messageBoxes.length = 0;
});

/** A dialog in which money moves, over a cart or over records. */
function openDialog({ overCart = true, sent = false } = {}) {
  const state = newRunState();
  // Any object in sent, even an empty one, means that the sale has gone out.
  const dialog = reactive({ isOpen: true, holder: { sent: sent ? {} : null } });
  const scope = effectScope();
  close = () => scope.stop();
  forgetUntaken();
  passingNotice.value = '';
  const codes = scope.run(() => {
    if (overCart) {
      awaitLateCodes();
      offerOperations({ isForCart: (code) => code === piece });
    }
    registerDialog({ name: 'pay' });
    return useScannedCodes({
      state,
      holder: dialog.holder,
      // A test starts a run by setting isEnterAccount to false, and ends it by setting true and
      // then calling runOver.
      isAtWork: () => !state.isEnterAccount,
      isOpen: () => dialog.isOpen,
      leave: () => {
        dialog.isOpen = false;
      },
      advice: () => '请稍后',
    });
  })!;
  const end = async () => {
    // Leaving can come from a Vue watcher, which needs a tick to run.
    await nextTick();
    return [dialog.isOpen ? 'open' : 'left', [...lateCodes], state.paymentMessage];
  };
  return { state, dialog, take: (code: string) => codes.take(code, performance.now()), codes, end };
}

const named = (code: string) => `没有录入 ${code}，请稍后`;

test.each([
  ['goods', {}, goods, 'left', [goods], ''],
  ['a piece with a long code', {}, piece, 'left', [piece], ''],
  ['a coupon', {}, coupon, 'left', [coupon], ''],
  ['a phone', {}, phone, 'open', [], named(phone)],
  ['goods once the sale was sent', { sent: true }, goods, 'open', [], named(goods)],
  ['goods where there is no cart', { overCart: false }, goods, 'open', [], named(goods)],
])('%s: joins the cart, or stays and makes the next Enter harmless', async (_, where, code, ...expected) => {
  const { take, end } = openDialog(where);
  take(code);
  expect(await end()).toEqual(expected);
  expect(isMisled()).toBe(expected[0] === 'open');
});

test('a question that goods interrupt is answered by no; what only tells something is read first', async () => {
  const { state, take, codes, end } = openDialog();
  state.isEnterAccount = false;
  const agrees = agreesTo({ text: '确定？', cancel: '取消' });
  take(goods);
  expect(await agrees).toBe(false);
  expect(await end()).toEqual(['open', [goods], '']);
  warn('系统繁忙');
  state.isEnterAccount = true;
  codes.runOver();
  expect(await end()).toEqual(['open', [goods], '']);
  // No call on codes follows: emptying the boxes must be enough to let the dialog go.
  messageBoxes.length = 0;
  expect(await end()).toEqual(['left', [goods], '']);
});

test('goods scanned while the payment is at work are the next customer’s, and named where it is refused', async () => {
  const { state, dialog, take, codes, end } = openDialog();
  const run = (outcome: () => void) => {
    state.isEnterAccount = false;
    take(goods);
    outcome();
    state.isEnterAccount = true;
    codes.runOver();
  };
  // Taken before the run, so that 1184 below counts as scanned before the run ended, though it is
  // handed over afterwards.
  const scannedAt = performance.now();
  run(() => {
    state.paymentMessage = '系统繁忙';
  });
  expect(await end()).toEqual(['open', [], `系统繁忙\n${named(goods)}`]);
  // The page had stood still; the characters of the code have emptied the line since.
  state.paymentMessage = '';
  codes.take('1184', scannedAt);
  // The refusal is back although the line was emptied, and both codes share one sentence.
  expect(await end()).toEqual(['open', [], `系统繁忙\n${named(`${goods}、1184`)}`]);
  run(() => {
    Object.assign(state, { paymentMessage: '' });
    // This run ends with the dialog closed, as after a payment that went through: the goods wait
    // for the next cart, and no message names them.
    dialog.isOpen = false;
  });
  expect(await end()).toEqual(['left', [goods], '']);
});
