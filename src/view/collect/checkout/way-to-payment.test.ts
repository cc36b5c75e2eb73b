// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startKeys } from '@/core/screen/keys';
import { offerOperations } from '@/core/screen/operations';
import { askedGuide, endGuideQuestion } from '@/global/guide-picker';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { selectGoodsfunction } from '../goods/goods-entry';
import { selectStaff } from '../guides/guide-choice';
import { openMemberService } from '../member/member-fixture';
import { payBy, setParameters } from './checkout-fixture';

let till: ReturnType<typeof openMemberService>;
beforeEach(() => {
  till = openMemberService();
  till.putInCart();
});
afterEach(() => till.close());

const isOpen = () => currentPayDialog() !== null;

/** All that follows without a timer: nobody can press a key in between. */
async function thisTurn(): Promise<void> {
  // Awaiting resolved promises runs only the microtasks that are due, so a step that waits for a
  // timer would still be open afterwards. Fifty rounds leave room for long chains of promises.
  for (let step = 0; step < 50; step++) await Promise.resolve();
}

/** Something that F8 finds on its way, once. */
const once = (entry: () => Promise<boolean>) => {
  // The mark is set before the entry starts, so a second look finds null even while the first
  // answer is still awaited.
  let isOver = false;
  return () => {
    if (isOver) return null;
    isOver = true;
    return entry();
  };
};

startKeys(document);
const pressEscape = () =>
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

test.each<[string, boolean, () => unknown, boolean]>([
  ['was found', true, () => {}, true],
  ['was refused, or is one of several', false, () => {}, false],
  ['was found after the cashier has given up', true, pressEscape, false],
])('a text typed before F8 %s', async (_, isFound, meanwhile, opens) => {
  // The promise hands over its resolver at once, so this stand-by function is replaced before the
  // test calls it.
  let answer = (_found: boolean) => {};
  const found = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  till.screen.typedFields.push(once(() => found));
  till.settle();
  await thisTurn();
  // The answer is still open here, and the payment has to wait for it.
  expect(isOpen()).toBe(false);
  meanwhile();
  answer(isFound);
  await thisTurn();
  expect(isOpen()).toBe(opens);
});

test('goods that waited join first, and all is checked anew; what was sent before doesn’t wait for them', async () => {
  const pay = till.openDialog();
  await payBy(pay, 'wxpay', '130000000000000091');
  closePayDialog();
  till.screen.joining = once(async () => {
    till.putInCart(123400, 5000);
    return true;
  });
  // The same request id shows that the payment already sent is taken up again. The waiting goods
  // are still untouched, for the entry can be used only once and the settlement below needs it.
  expect(till.openDialog().state.requestId).toBe(pay.state.requestId);
  closePayDialog();

  // With no stage left the sale is settled from the start: the goods join, the stock is checked
  // with them, and the shortage keeps the dialog closed.
  till.sale.stage = null;
  till.settle();
  await thisTurn();
  expect([isOpen(), till.told()]).toEqual([false, [expect.stringContaining('库存不足')]]);
});

/** The list of guides opens, and is left again. */
async function leaveGuides(): Promise<void> {
  till.settle();
  await thisTurn();
  expect(askedGuide.value?.guides).toHaveLength(3);
  await endGuideQuestion();
  await thisTurn();
}

test.each<[string, () => unknown, boolean]>([
  ['still', () => {}, true],
  ['no longer after another member has come', () => till.serve('80000002'), false],
  [
    'no longer after further goods',
    () => selectGoodsfunction(till.cashier, till.sale.salesGoodsList[0]),
    false,
  ],
])('a guide who is named after his list was left leads to the payment: %s', async (_, meanwhile, leads) => {
  setParameters({ 'pos.need.seller.busitype': 'goods' });
  // The operations are offered by name for the length of this test and withdrawn at its end.
  const takeBack = offerOperations({
    selectStaff: () => selectStaff(till.cashier),
    settlementModal: till.settle,
  });
  await leaveGuides();
  await meanwhile();
  // Naming the guide directly opens no list. He is noted on the sale in all three cases; only
  // whether the payment follows depends on what happened since the list was left.
  await selectStaff(till.cashier, { text: '2001' });
  await thisTurn();
  expect([isOpen(), till.sale.guide.staffNo]).toEqual([leads, '2001']);
  takeBack();
});
