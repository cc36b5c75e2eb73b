/*
 * Takes goods back through the whole checkout and checks the boxes shown, the money and the stored
 * documents. The steps build on each other: `beginReturn` loads the sale into the cart,
 * `setPicked` says how many units come back, `settleReturn` opens the refund and `settle` pays it
 * out. `answering` answers the boxes that appear meanwhile and gives the result together with
 * their texts. Amounts are in ten-thousandths of a yuan.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answering } from '@/core/screen/message-boxes-fixture';
import { askedProof, endProofQuestion } from '@/global/member-proof/ask-proof';
import { newView } from '@/view/collect/cashier';
import { openCheckout, payBy, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { settleReturn } from '@/view/collect/returns/sale-return';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { setPicked } from './return-lines';

interface Stored {
  salesNo: string;
  infoJson: string;
}

let shop: ReturnType<typeof openCheckout>;
beforeEach(() => {
  shop = openCheckout();
});
afterEach(() => {
  // The open refund is held outside the shop, so closing the shop alone could leave it to the next
  // test.
  closeRefund();
  shop.close();
  vi.unstubAllGlobals();
});

/** Goods for 20 and 10 yuan, of which a coupon has paid 5. */
test.each([
  [[1, 1], 25],
  [[1, 0], 20],
])('of a sale with a coupon %s come back', async (units, yuan) => {
  const { sale } = shop;
  await answering(beginReturn(sale, 'some', 'TH0018'));
  // Units that stay are set to 0 explicitly. Both goods bring 30 less the coupon's 5, so 25; the
  // first alone brings its full 20.
  for (const [place, count] of units.entries()) setPicked(sale.salesGoodsList[place]!, count);
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  const open = currentRefund()!;
  expect(open.state.total).toBe(yuan * 10_000);
  await answering(settle(open));
  expect([currentRefund(), sale.lastOrder]).toMatchObject([
    null,
    { name: '退款（cash）', money: yuan * 10_000 },
  ]);
});

// Rule "1" asks, and agreeing loads the goods. Rule "2" shows a box too, but confirming a refusal
// overrules nothing, so the cart stays empty.
test.each([
  ['', [], true],
  ['1', ['该销售单是参与游戏中奖的订单，请确认是否继续退货？'], true],
  ['2', ['该销售单是参与游戏中奖的订单，不允许退货！'], false],
])('a sale that has won a prize comes back as the shop’s rule "%s" has it', async (rule, told, begun) => {
  setParameters({ salesGameLotteryRefund: rule });
  const [, texts] = await answering(beginReturn(shop.sale, 'some', 'TH0030'));
  expect([texts, shop.sale.salesGoodsList.length > 0]).toEqual([told, begun]);
});

/** 26 apples at 3.98 were sold for 103 yuan. The first half came to 52, so the second brings what is left. */
test.each(['', 'true'])('what rounding has taken is no coupon, every way rounded: "%s"', async (everyWay) => {
  const { sale, putInCart, openDialog, read } = shop;
  setParameters({ 'syn.posqom.precisiontype': '5', isAllPayTypeGainLoss: everyWay });
  putInCart(39_800, 26);
  await answering(payBy(openDialog(), 'cash'));
  const documents = () =>
    read((db) => db.prepare('select salesNo, infoJson from sale order by rowid desc').all()) as Stored[];
  // Read before the loop, while the sale is still the newest document; afterwards the first row is
  // the latest return.
  const [{ salesNo }] = documents() as [Stored];
  // `gainsLoss` is `realPay` less `duePay`. Each half is worth 13 × 3.98 = 51.74. The first is
  // rounded to 52, a difference of -0.26; the second gets the remaining 103 - 52 = 51, a
  // difference of +0.74.
  for (const figures of [
    { duePay: -517_400, gainsLoss: -2600, realPay: -520_000 },
    { duePay: -517_400, gainsLoss: 7400, realPay: -510_000 },
  ]) {
    await answering(beginReturn(sale, 'some', salesNo));
    setPicked(sale.salesGoodsList[0]!, 13);
    await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
    await answering(settle(currentRefund()!));
    expect(JSON.parse(documents()[0]!.infoJson)).toMatchObject(figures);
  }
});

test('a sale that comes without its goods opens no return', async () => {
  const { sale, putInCart, openDialog, read } = shop;
  putInCart(39_800, 2);
  await answering(payBy(openDialog(), 'cash'));
  const { salesNo } = read((db) => db.prepare('select salesNo from sale').get()) as Stored;
  shop.faults.queryReturnGoodsSalesDetailBySalesNo = 'noLists';
  const [, told] = await answering(beginReturn(sale, 'all', salesNo));
  // The reply brings no refusal of its own, so the fallback text is shown, and the cart stays in
  // its ordinary mode.
  expect([told, sale.mode, sale.returned]).toEqual([['没有查找到数据'], 'goods', null]);
});

/** Two for 89.57 each. When the first came back, nothing was rounded yet. */
test('the last part of a sale isn’t rounded to more than is left of it', async () => {
  const { sale, putInCart, openDialog, read } = shop;
  putInCart(895_700, 2);
  await answering(payBy(openDialog(), 'unionpay'));
  const { salesNo } = read((db) => db.prepare('select salesNo from sale').get()) as Stored;
  const given = [];
  for (const everyWay of ['', 'true']) {
    // The first round leaves both settings empty; the second turns rounding on for every way.
    setParameters({ 'syn.posqom.precisiontype': everyWay && '5', isAllPayTypeGainLoss: everyWay });
    await answering(beginReturn(sale, 'some', salesNo));
    setPicked(sale.salesGoodsList[0]!, 1);
    await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
    given.push(currentRefund()!.state.total);
    await answering(settle(currentRefund()!));
  }
  // After the first return 89.57 is left. Rounding that to the nearest yuan would give 90, more
  // than remains, so 89.50 is expected.
  expect(given).toEqual([895_700, 895_000]);
});

/** The store was silent about the member when his sale was loaded. */
test.each([
  ['still', ['没有取到会员资料，无法验证会员，请稍后重试'], false],
  ['no more', [], true],
])(
  'where the shop wants a proof, his sale comes back only with him: %s silent',
  async (silence, told, isAsked) => {
    const { sale, silent } = shop;
    setParameters({ 'pos.use.goods.auth.returngoods': '2' });
    silent.add('queryMsMemberByMemberId');
    await answering(beginReturn(sale, 'all', 'TH0003'));
    if (silence === 'no more') silent.clear();
    // Not awaited yet: where the proof is asked for, settling waits until `endProofQuestion` ends
    // the question.
    const settled = answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
    await vi.waitFor(() => expect(askedProof.value !== null).toBe(isAsked));
    endProofQuestion('none');
    expect([(await settled)[1], currentRefund()]).toEqual([told, null]);
  },
);

test('the same goods once more are only asked about after the cashier has agreed to the first', async () => {
  const { sale, putInCart, openDialog, read } = shop;
  const kept: Record<string, string> = {};
  const setItem = (key: string, text: string) => Object.assign(kept, { [key]: text });
  vi.stubGlobal('localStorage', { setItem, getItem: (key: string) => kept[key] ?? null });
  setParameters({ posGoodsSalesReturnRepeat: 'true' });
  putInCart(39_800, 2);
  await answering(payBy(openDialog(), 'cash'));
  const { salesNo } = read((db) => db.prepare('select salesNo from sale').get()) as Stored;
  await answering(beginReturn(sale, 'all', salesNo));
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  const question = '是否确认退货';
  // The store's refusal keeps the refund open, so it can be settled again after the cashier has
  // confirmed.
  shop.faults.refundSettlementSales = 'refused';
  const told: string[][] = [];
  // The first cancel leaves nothing remembered, so the second try asks the plain question again.
  // Confirming that remembers the goods although the store then refuses, and the third try warns
  // of the repetition.
  for (const answer of ['cancel', 'confirm', 'cancel'] as const)
    told.push((await answering(settle(currentRefund()!), answer))[1]);
  const again = '当前销售单的退货商品信息和上一笔一致，请确认是否继续退货？';
  expect(told).toEqual([[question], [question], [again]]);
});

test('of goods without a sale the store hears where they come back when it looks for rebates', async () => {
  // The shop opened before each test has no `refundCash` handler, so it makes way for one that
  // records the headers.
  shop.close();
  const headers: string[] = [];
  const refundCash = (header: string) => {
    headers.push(header);
    return null;
  };
  shop = openCheckout({ refundCash });
  const { sale, putInCart } = shop;
  await answering(beginReturn(sale, 'none', ''));
  putInCart(39_800, 2);
  setPicked(sale.salesGoodsList[0]!, 2);
  await answering(settleReturn({ sale, screen: newView(), focusCode() {} }));
  const here = { salesdepartId: 's1', cashierId: '1', salesDate: expect.stringContaining(':') };
  // Exactly one call is expected. Two at 3.98 make 7.96, below zero as money going back.
  expect(headers.map((header) => JSON.parse(header))).toMatchObject([{ ...here, realPay: -79_600 }]);
});
