// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { PRE_SALES } from '@/backend/contract/classes';
import type { GrantPermissionRecord } from '@/backend/contract/sales-record-utils';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { answering } from '@/core/screen/message-boxes-fixture';
import { passingNotice } from '@/core/screen/passing-notice';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { endedInRecords } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { clearTr, delTr } from './cart/cart-editing';
import { choosePayWay } from './checkout/checkout-fixture';
import { useHeldSales } from './held-sales/held-sales-list';
import { holdSale } from './held-sales/hold-sale';
import { recallSale } from './held-sales/recall-sale';
import { leaveSale, restoreSale } from './kept-sale';
import { openFollowedCart } from './member/member-fixture';
import { enterMode } from './modes/enter-mode';
import { replaceSale, type Sale } from './sale-state';

// printerPos is replaced by a function that does nothing, so whatever these sales send to it is
// never printed.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

/**
 * Water costs 2 without a member and 1.8 for member 80000002, so the prices in the assertions also
 * tell whose cart is at hand.
 */
const water = '6999010100012';
const bigWater = '6999010100029';
const milkPowder = '6999030100016';

let shop: ReturnType<typeof openFollowedCart>;
let sale: Sale;

// The sale is taken once for each test. The tests go on reading it after replaceSale and recall,
// so they count on the same object being refilled in place.
beforeEach(() => {
  shop = openFollowedCart();
  sale = shop.sale;
});
// localStorage and endedInRecords outlive a single test. Left as they are, a kept sale or an ended
// sales number could reach the next one.
afterEach(() => {
  shop.close();
  localStorage.clear();
  endedInRecords.clear();
});

/** Another operator has let something through. */
const lend = (grantType: string) => sale.grants.push({ grantType } as GrantPermissionRecord);

/**
 * Takes the cart at hand through the pay dialog, with message boxes answered on the way. canSales
 * is set on both sides, so neither this payment nor the sale after it depends on what was left
 * there. The dialog must be open as soon as settle returns; where something may be asked first,
 * the caller has to wait for it beforehand.
 */
async function pay(way = 'cash', authcode = ''): Promise<void> {
  app.canSales = true;
  shop.settle();
  const dialog = currentPayDialog()!;
  choosePayWay(dialog, way);
  dialog.state.authcode = authcode;
  await answering(settlePayment(dialog));
  await nextTick();
  app.canSales = true;
}

/** The sales in the store, as they were saved: each with the rights that are filed with it. */
const filed = () =>
  shop.read((db) =>
    db
      .prepare(
        `select (select group_concat(lent.value ->> '$.grantType') from filedRecord, json_each(recordJson, '$.recordList') lent
           where filedRecord.kind = 'grant' and recordJson ->> '$.businessNo' = salesNo) from sale order by sale.rowid`,
      )
      .pluck()
      .all(),
  );

/** Those that belong to no sale. */
const filedAlone = () =>
  shop.read((db) =>
    db
      .prepare(
        `select recordJson ->> '$.businessType' from filedRecord
           where kind = 'grant' and recordJson ->> '$.businessNo' is null order by rowid`,
      )
      .pluck()
      .all(),
  );

/**
 * holdSale answers at once whether it held the sale; the tick lets everything that watches the
 * sale follow before the next step.
 */
async function hold(): Promise<void> {
  expect(holdSale(shop.cashier)).toBe(true);
  await nextTick();
}

/** The held sale of this member, or of nobody. */
async function recall(memberId = ''): Promise<void> {
  const { list, selectHideOrder } = useHeldSales(shop.cashier);
  selectHideOrder();
  // selectHideOrder has to fill the list first. The first row that fits is taken, so a test should
  // hold at most one sale for a member and one for nobody.
  const row = list.needSelectGoods!.find((held) => (held.memberId || '') === memberId)!;
  await answering(recallSale(shop.cashier, row, () => {}));
  await nextTick();
}

const customer = 'm80000002';

/**
 * The right is lent before the sale is held, so it belongs to what is held.
 */
async function holdHisDiscounted(): Promise<void> {
  shop.serve('80000002');
  await shop.scan(water);
  lend('billdiscGoodsType');
  await hold();
}

// Each case puts another sale between holding and recalling. It is paid first, and must neither
// take the lent right along nor lose it for the held sale.
test.each<[string, () => Promise<unknown>]>([
  ['the next customer pays', () => shop.scan(bigWater)],
  [
    'another held sale takes its place',
    async () => {
      await shop.scan(bigWater);
      await hold();
      await recall(customer);
      // Lent after the recall and never held with the sale. When the other held sale takes over,
      // this right goes: the customer's sale is later filed with billdiscGoodsType alone.
      lend('giveAway');
      await recall();
    },
  ],
  [
    'its cart is emptied for other goods',
    async () => {
      await recall(customer);
      clearTr(sale);
      await nextTick();
      // After the cart of a recalled sale was emptied, a scan asks whether the new goods belong to
      // that sale. Cancel says no, so the held sale stays in the list and can be recalled again.
      await answering(shop.scan(bigWater), 'cancel');
    },
  ],
])('a held sale keeps the rights that were lent for it while %s', async (_, serveNext) => {
  await holdHisDiscounted();
  await serveNext();
  await pay();
  await recall(customer);
  await pay();
  // The rows come in the order of payment. The sale in between has no grant record, for which
  // group_concat gives null; the held one has its single right.
  expect(filed()).toEqual([null, 'billdiscGoodsType']);
});

test.each([false, true])(
  'member and guide leave with the held sale that they came with; emptied before: %s',
  async (empties) => {
    await shop.scan(water);
    await hold();
    // The guide is set after the first sale was held, so only the member's sale carries op-1002
    // and the first must come back with an empty guide.
    sale.guide = { ...sale.guide, salesmanId: 'op-1002' };
    await holdHisDiscounted();
    await recall(customer);
    expect([app.msMember?.id, sale.guide.salesmanId, shop.prices()]).toEqual([customer, 'op-1002', [1.8]]);
    // An emptied cart must not leave its member or guide behind for the sale that is recalled
    // next.
    if (empties) clearTr(sale);
    await nextTick();
    await recall();
    expect([app.msMember, sale.guide.salesmanId, shop.prices()]).toEqual([null, '', [2]]);
  },
);

test('the last line of a held sale was a slip: the next goods are its own, and its member is named once', async () => {
  // Joins the texts of the boxes and the passing notice with commas. Neither gives '', a notice
  // alone gives just its text, and one box without a notice gives its text with a comma at the
  // end.
  const scanned = async (code: string) => {
    passingNotice.value = '';
    const [, asked] = await answering(shop.scan(code));
    return [...asked, passingNotice.value].join();
  };
  const named = '会员仍是 刘洋 13900000002，其他顾客请按 F4';
  await holdHisDiscounted();
  await recall(customer);
  // Deleting the last line, unlike clearing the cart below, leads to no question: the next scan
  // only names the member in passing, the one after says nothing, and tmpSalesId still ties the
  // cart to the held sale.
  delTr(sale);
  await nextTick();
  expect([await scanned(bigWater), await scanned(water), sale.tmpSalesId !== '']).toEqual([named, '', true]);

  clearTr(sale);
  await nextTick();
  expect(await scanned(water)).toBe('取出的挂单商品已清空。新录入的商品属于该挂单吗？,');

  // In a fresh sale the same member is served anew. Nothing ties it to the held one, so neither
  // the question nor the notice may appear.
  replaceSale(sale);
  await nextTick();
  shop.serve(null);
  shop.serve('80000002');
  expect(await scanned(water)).toBe('');
});

test('a right that was lent in a pre-sale goes on with its goods when another screen makes an ordinary sale of them', async () => {
  await shop.scan(milkPowder);
  // Entering the mode waits for an activity to be chosen, so its promise is awaited only after the
  // choice was made; awaiting it here would never end.
  const entered = enterMode(shop.cashier, 'pre_goods');
  await vi.waitFor(() => expect(shop.cashier.screen.activityChoice).not.toBeNull());
  const { preActivityList } = ask([PRE_SALES, 'queryPreActivityList', '', 'pre_goods', '1', '10'])!;
  await answering(shop.cashier.screen.activityChoice!.take(preActivityList[0]!));
  await entered;
  lend('billdiscGoodsType');
  // The order matters: the sale is put away before replaceSale empties it, and brought back
  // afterwards, with the right that was lent in it.
  leaveSale(sale);
  replaceSale(sale);
  restoreSale(sale);
  await pay();
  expect([sale.mode, filed()]).toEqual(['goods', ['billdiscGoodsType']]);
});

// The last column lists the rights of the sale that was sent first, then those of the sale paid
// after it. Only the cart that goes on with more goods passes its earlier right to the second sale
// too.
test.each<[string, () => unknown, unknown[]]>([
  ['cleared', () => clearTr(sale), ['billdiscGoodsType', null]],
  [
    'sold anew with other goods',
    async () => {
      await shop.scan(bigWater);
      lend('giveAway');
    },
    ['billdiscGoodsType', 'billdiscGoodsType,giveAway'],
  ],
  [
    'paid among the records',
    () => {
      leaveSale(sale);
      // The number is marked as paid while the sale is away, so restoreSale meets a sale that has
      // already ended.
      endedInRecords.set(sale.stage!.document.saved!.salesNo, 'paid');
      replaceSale(sale);
      restoreSale(sale);
    },
    ['billdiscGoodsType', null],
  ],
  [
    'left by its cashier, who logs out',
    () => {
      const { currentUser } = app;
      // leaveSale runs while nobody is logged in, and the cashier is back before the sale is
      // restored. The right must end up with the sent sale and not with the next one.
      app.currentUser = null;
      leaveSale(sale);
      app.currentUser = currentUser;
      replaceSale(sale);
      restoreSale(sale);
    },
    ['billdiscGoodsType', null],
  ],
])('a sale that was sent and not paid has its rights in the store when it is %s', async (_, leave, ends) => {
  await shop.scan(water);
  lend('billdiscGoodsType');
  await pay('wxpay', '130000000000000091');
  closePayDialog();
  // The sent sale already has its row, but its right is not filed while the cart can still go on.
  expect(filed()).toEqual([null]);
  await leave();
  await nextTick();
  if (sale.salesGoodsList.length === 0) await shop.scan(bigWater);
  app.canSales = true;
  await answering(Promise.resolve(shop.settle()));
  // Questions may come before the dialog opens, so it is awaited here; pay itself reads
  // currentPayDialog without waiting.
  await vi.waitFor(() => expect(currentPayDialog()).not.toBeNull());
  await pay();
  expect(filed()).toEqual(ends);
});

test('who let goods be taken out of a cart is filed once: when it is empty, or with the sale', async () => {
  const empty = async (right: string, take: () => unknown) => {
    lend(right);
    lend('giveAway');
    await take();
    await nextTick();
  };
  await shop.scan(water);
  lend('delGoodsList');
  await hold();
  await recall();
  await empty('clearGoodsList', () => clearTr(sale));
  // The right that was lent before holding has survived the recall. giveAway has nothing to do
  // with taking goods out, so it is not filed alone.
  expect(filedAlone()).toEqual(['delGoodsList', 'clearGoodsList']);
  await recall();
  await pay();
  // The recalled sale had delGoodsList when it was held, but that right is in the store already
  // and must not be filed a second time.
  expect(filed()).toEqual([null]);

  await shop.scan(water);
  await empty('delGoodsList', () => delTr(sale));
  await shop.scan(water);
  lend('delGoodsList');
  await pay('wxpay', '130000000000000091');
  closePayDialog();
  await empty('clearGoodsList', () => clearTr(sale));
  // The first two entries stem from the steps above. The deletion that emptied the cart is filed
  // alone; the right lent before sending goes with the sent sale, and clearGoodsList, lent after
  // it, again alone.
  expect([filedAlone().slice(2), filed()]).toEqual([
    ['delGoodsList', 'clearGoodsList'],
    [null, 'delGoodsList'],
  ]);
});
