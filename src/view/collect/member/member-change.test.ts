// @vitest-environment happy-dom
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openSqlite } from '@/backend/store/sqlite.mjs';
import { app } from '@/core/application';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { shownKeySet } from '@/core/screen/shortcuts';
import { checkProof } from '@/global/member-proof/check-proof';
import { forgetProof, needsProof } from '@/global/member-proof/proofs';
import { refreshMsMember, renewMsMember } from '@/services/people/current-member';
import { useHeldSales } from '../held-sales/held-sales-list';
import { holdSale } from '../held-sales/hold-sale';
import { recallSale } from '../held-sales/recall-sale';
import { serveNextCustomer } from '../sale-endings';
import type { SalesGoodsLine } from '../sale-state';
import { openMemberService } from './member-fixture';

let shop: ReturnType<typeof openMemberService>;
beforeEach(() => {
  shop = openMemberService();
});
afterEach(() => shop.close());

/** Water, tea with a discount for all, washing liquid with one for each level, milk and oil for paid members. */
const goods = ['6999010100012', '6999010100036', '6999020300020', '6999010100043', '6999010300023'];
/** What members pay less for this month, and what each grade of paid membership buys at a price of its own. */
const special = ['6999030300027', '6999030300010'];
/**
 * null is a cart without a member. The order also fixes the rows of the expected prices below.
 */
const buyers = [null, '80000001', '80000002', '80000007', '80000006', '80000022', '80000024'];

test('whoever comes, goes or takes another’s place: the cart costs what it costs when he comes first', async () => {
  const scanned = new Map<string | null, number[]>();
  for (const buyer of buyers) {
    // The cart is emptied before the buyer comes, so these prices arise from scanning for him and
    // not from repricing. They are the measure for every change below.
    shop.sale.salesGoodsList = [];
    shop.serve(buyer);
    await shop.scan(...goods, ...special);
    scanned.set(buyer, shop.prices());
  }
  // If two buyers paid the same for the whole cart, a change between them that repriced nothing
  // would pass unnoticed.
  expect(new Set([...scanned.values()].map(String)).size).toBe(buyers.length);
  // Forwards and then backwards, so each neighbouring pair is changed in both directions. At the
  // turn and at the end the same buyer is served twice in a row, which must change nothing.
  for (const buyer of [...buyers, ...buyers.toReversed(), null]) {
    shop.serve(buyer);
    expect(shop.prices(), `for ${buyer}`).toEqual(scanned.get(buyer));
  }
  // Only the last two prices of each row, those of the special goods, in the order of buyers:
  // without a member they cost 25.9 and 68.5.
  expect([...scanned.values()].map((prices) => prices.slice(-2))).toEqual([
    [25.9, 68.5],
    [21.9, 65],
    [19.9, 61.5],
    [18.9, 58.43],
    [21.9, 59],
    [21.9, 55],
    [18.9, 58.43],
  ]);
  expect(messageBoxes).toEqual([]);
});

/**
 * Changes a line of the cart in place. Its prices count in ten-thousandths: a dealPrice of 15000
 * is the 1.5 that shop.prices() gives.
 */
const line = (place: number, more: Partial<SalesGoodsLine>) =>
  Object.assign(shop.sale.salesGoodsList[place]!, more);

test('a member who comes ends a manual discount, one who leaves also a scan-to-buy price; equal lines join', async () => {
  await shop.scan('6999010100012', '6999010100029');
  // Copied before the discount, so this is water at its ordinary price. One copy can join the
  // first line once the discount is gone; the other belongs to a package and must stay apart.
  const loose = { ...shop.sale.salesGoodsList[0]! };
  line(0, { manualDiscount: 'DZ', dealPrice: 15000, oriDealPrice: 20000 });
  line(1, { smgGoodsPrice: true, dealPrice: 30000, oriDealPrice: 30000, remarks: '扫码购折扣价' });
  shop.sale.salesGoodsList.push({ ...loose }, { ...loose, goodsPackageId: 'p1' });
  shop.sale.handOver.isDeposit = true;

  shop.serve('80000001');
  // The manual 1.5 gives way to the member's 1.9, and the line joins its equal, which makes two
  // pieces. The scan-to-buy price of 3 stays while a member comes.
  expect(shop.prices()).toEqual([1.9, 3, 1.9]);
  expect(shop.sale.salesGoodsList.map(({ salesNumber }) => salesNumber)).toEqual([2, 1, 1]);
  expect(shop.sale.handOver.isDeposit).toBe(true);

  shop.serve(null);
  // With the member gone, the scan-to-buy price ends too: the big water goes from 3 to 4.5 and
  // loses its remark. The deposit mark, which outlived his coming, goes as well.
  expect(shop.prices()).toEqual([2, 4.5, 2]);
  expect(shop.sale.salesGoodsList[1]).toMatchObject({ smgGoodsPrice: undefined, remarks: undefined });
  expect(shop.sale.handOver.isDeposit).toBe(false);
});

test('a store that falls silent in the middle is asked no more: all lines have the new customer’s prices, and one box says so', async () => {
  await shop.scan(...goods);
  shop.serve('80000002');
  const expected = shop.prices();
  // Another member comes in between, so that serving 80000002 again really has to change the
  // prices.
  shop.serve('80000001');
  const asked = vi.spyOn(console, 'error');
  shop.faults.autoGetPromotionPrice = 'unreachable';
  // Emptied in place, because serving the members before has filled the list.
  shop.calls.length = 0;
  shop.serve('80000002');
  expect(shop.prices()).toEqual(expected);
  expect(shop.calls).not.toContain('autoGetPromotionPrice');
  // One error for five lines: after the first failure the other lines are not tried. The prices
  // are right all the same, and the cashier hears of it in a single box.
  expect([asked.mock.calls.length, shop.told()]).toEqual([1, [expect.stringContaining('未能核对自动促销')]]);
});

test('promotions that have lost their ground go after one question; a silent store takes nobody’s membership', async () => {
  await shop.scan(...goods);
  shop.serve('80000006');
  await shop.followed();
  // The refresh fails. The paid membership must remain, while the balance reads 0 and the points
  // are unknown.
  shop.faults.queryMemberTicketCount = 'unreachable';
  refreshMsMember();
  expect(app.msMember).toMatchObject({ superMemberId: 'grade-1', balance: 0, remainPointAmount: undefined });

  line(3, { inPromotion: true, dealPrice: 10000, oriDealPrice: 35000 });
  // A free piece of water, as a promotion would add it. It has to leave the cart together with the
  // promotion.
  shop.sale.salesGoodsList.push({ ...shop.sale.salesGoodsList[0]!, ispromotion: '1', dealPrice: 0 });
  shop.serve(null);
  // The box comes up some time after serve returns, so it is waited for; the promotions go once it
  // is confirmed.
  await vi.waitFor(() =>
    expect(shop.told()).toEqual(['操作提示删除会员信息，将导致所有已选促销和优惠券取消']),
  );
  answerBox(messageBoxes[0]!.id, 'confirm');
  await shop.followed();
  // Five prices and not six: the free water is gone, and the milk is back from 1 to 3.5.
  expect(shop.prices()).toEqual([2, 3, 42.8, 3.5, 129]);
  expect(messageBoxes).toEqual([]);
});

test('with another level he keeps his promotions, and loses them with his paid membership', async () => {
  await shop.scan(...goods);
  shop.serve('80000006');
  await shop.followed();
  line(3, { inPromotion: true, dealPrice: 10000, oriDealPrice: 35000 });
  shop.sale.promotions.usedPointAmount = 100;
  // The store knows nothing of his new level yet.
  shop.silent.add('queryMemberTicketCount');
  const member = app.msMember!;
  // Only the level changes. The milk keeps its promotion price of 1 and the points stay used,
  // without a question.
  renewMsMember({ ...member, levelId: '2' });
  await shop.followed();
  // The oil costs what holders of the membership pay, the others cost what his level does.
  expect([shop.prices(), shop.told()]).toEqual([[1.8, 3, 35.9, 1, 109], []]);
  expect(shop.sale.promotions.usedPointAmount).toBe(100);

  // member was read before the first renewal, so this also gives him his old level back. What
  // costs him the promotions is the lost membership: after the confirmation the milk rises from 1
  // to 3.3 and the used points fall to 0.
  renewMsMember({ ...member, superMemberId: undefined, superInstanceId: undefined });
  await vi.waitFor(() => expect(shop.told()).toEqual(['操作提示修改会员信息时，将导致所有已选优惠促销取消']));
  answerBox(messageBoxes[0]!.id, 'confirm');
  await shop.followed();
  expect([shop.prices()[3], shop.sale.promotions.usedPointAmount]).toEqual([3.3, 0]);
});

test('a sale that was held for nobody costs what the member who stands there pays, but for what was agreed on', async () => {
  await shop.scan(...goods);
  shop.serve('80000001');
  // These are the prices of an ordinary member, against which the recalled cart is measured.
  const ordinary = shop.prices();
  // He has left, and his prices with him.
  shop.serve(null);
  line(0, { manualDiscount: 'DZ', dealPrice: 15000, oriDealPrice: 20000 });
  line(3, { inPromotion: true, dealPrice: 10000, oriDealPrice: 35000 });
  holdSale(shop.cashier);
  shop.serve('80000006');
  const { list, selectHideOrder } = useHeldSales(shop.cashier);
  selectHideOrder();
  await recallSale(shop.cashier, list.needSelectGoods![0]!, () => {});
  await shop.followed();
  // The manual 1.5 and the promotion price of 1 were agreed on and stay. The other three lines
  // cost what the ordinary member pays: 80000006 stands there, but his paid membership is not in
  // force for this sale.
  expect(shop.prices()).toEqual([1.5, ...ordinary.slice(1, 3), 1, ordinary[4]]);
  expect([app.msMember?.id, app.superMemberId]).toEqual(['m80000006', '']);
});

test('who has risen since his sale was held keeps its promotions no longer, and pays the price of his new level', async () => {
  shop.serve('80000001');
  await shop.scan(goods[0]!);
  line(0, { inPromotion: true, dealPrice: 10000 });
  holdSale(shop.cashier);
  // The level is raised directly in the store's database while the sale is held, so the recall
  // finds another level than the one the sale was held with.
  const db = openSqlite(join(shop.folder, 'store.db'));
  db.exec("update member set levelId = '2' where id = 'm80000001'");
  db.close();
  const { list, selectHideOrder } = useHeldSales(shop.cashier);
  selectHideOrder();
  // Awaited only after its box was answered.
  const recalling = recallSale(shop.cashier, list.needSelectGoods![0]!, () => {});
  await vi.waitFor(() => expect(shop.told()[0]).toContain('会员等级改变'));
  answerBox(messageBoxes[0]!.id, 'confirm');
  await recalling;
  // The promotion price of 1 is gone, and water costs 1.8 as on the new level.
  expect(shop.prices()).toEqual([1.8]);
});

test.each([
  ['membership', '80000006', '1', 'grade-1'],
  ['level', '80000007', '3', ''],
])(
  'a held sale comes back with the prices and the %s that it had, though nobody proves himself again',
  async (_, no, levelId, superMemberId) => {
    await shop.scan(...goods);
    shop.serve('80000001');
    const ordinary = shop.prices();
    shop.serve(no);
    const held = shop.prices();
    Object.assign(shop.sale.handOver, { isDeposit: true });
    holdSale(shop.cashier);
    // Another member stands there at the recall, so prices and membership can only come from the
    // held sale.
    shop.serve('80000002');

    const { list, selectHideOrder } = useHeldSales(shop.cashier);
    selectHideOrder();
    // From here on the list holds only what the recall asks, and automatic promotions must not be
    // among it.
    shop.calls.length = 0;
    await recallSale(shop.cashier, list.needSelectGoods![0]!, () => {});
    await shop.followed();
    const standing = [app.msMember?.levelId, app.superMemberId, app.isCheckedByQryMode];
    expect([shop.prices(), standing]).toEqual([held, [levelId, superMemberId, false]]);
    expect(shop.sale.handOver.isDeposit).toBe(true);
    expect(shop.calls).not.toContain('autoGetPromotionPrice');
    expect(messageBoxes).toEqual([]);

    // The level or membership that came back with the sale must not stick: once others are served,
    // the first member pays his ordinary prices again.
    for (const next of ['80000002', '80000001']) shop.serve(next);
    expect(shop.prices()).toEqual(ordinary);
  },
);

test.each([
  ['hold', 'hideOrder', true],
  ['hold', 'sales', false],
  ['paid', 'sales,hideOrder', true],
] as const)(
  'after a sale that ended as %s, a shop with "%s" asks its member anew: %s',
  (ending, itemValue, asks) => {
    shop.serve('80000006');
    const member = app.msMember!;
    // The member is proved beforehand. needsProof can then be true only because the end of the
    // sale has dropped the proof.
    checkProof('qryMember', member, { way: 'memberPayCheckPwd', text: '123456' });
    (app.settingGroups['qom-pos.properties'] as Record<string, object>).posSalesMemberCancel = { itemValue };
    serveNextCustomer(shop.sale, ending);
    // In each case the member leaves the screen; the setting decides only about his proof. After
    // holding, 'sales' alone keeps it, while a value with hideOrder drops it.
    expect([app.msMember, needsProof('qryMember', member)]).toEqual([null, asks]);
    // Where the proof was kept, it would otherwise still count in the next case.
    forgetProof(member);
  },
);

test('of a member who owes the cashier reads on his own screen, and nowhere else', async () => {
  shop.serve('80000023');
  // Set right after serving, before the store's answer about the member can lead to a box.
  shownKeySet.value = 'paySaleData';
  await vi.waitFor(() => expect(shop.calls).toContain('queryMemberTicketCount'));
  // That no box comes can't be waited for, so the test gives it 100 ms after the store was asked.
  // Back on the collect screen the same debt has to show up.
  await new Promise((passed) => setTimeout(passed, 100));
  expect(shop.told()).toEqual([]);
  shownKeySet.value = 'collect';
  await vi.waitFor(() => expect(shop.told()[0]).toContain('未还款'));
  answerBox(messageBoxes[0]!.id, 'cancel');
  await shop.followed();
});
