/*
 * Plays whole rounds of holding, listing, recalling, paying and deleting a sale against the till
 * that `openCheckout` gives, and checks the cart, the member and what the cashier is told. Before
 * each test a new sale, cashier and list are made, and the bridge is wrapped so that a prepared
 * answer can replace one reply. Disturbances come in two ways: `till.faults` makes a call go
 * wrong, `answers` sets the reply itself. The tests share module state such as `app`,
 * `messageBoxes` and `lateCodes`, so several empty the boxes before the step whose messages count.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GOODS, MEMBERS } from '@/backend/contract/classes';
import type { HeldSale } from '@/backend/contract/held-sale';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answering } from '@/core/screen/message-boxes-fixture';
import { passingNotice } from '@/core/screen/passing-notice';
import { lateCodes } from '@/core/screen/scans';
import { settlePayment } from '@/view/pay/settle-payment';
import { clearTr } from '../cart/cart-editing';
import { type Cashier, newView } from '../cashier';
import { type Fault, openCheckout } from '../checkout/checkout-fixture';
import { queryBase } from '../goods/goods-entry';
import type { Sale } from '../sale-state';
import { paymentBegun } from './held-sale';
import { useHeldSales } from './held-sales-list';
import { holdSale } from './hold-sale';
import { recallSale } from './recall-sale';

let till: ReturnType<typeof openCheckout>;
let sale: Sale;
let cashier: Cashier;
let heldSales: ReturnType<typeof useHeldSales>;
/** Answers that the example shop would not give, by method: once each. */
let answers: Record<string, unknown>;

const told = () => messageBoxes.map(({ title, text }) => title + text);

const memberId = 'm80000001';
const takeMember = () => {
  app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', memberId])!;
};

/** The first row of the list, as the cashier finds it. */
const row = () => {
  // Opening without `samePaging` asks the store anew, from page 1 and without a filter. With
  // nothing held `needSelectGoods` is null, so a sale of the current mode must be held before this
  // is called.
  heldSales.selectHideOrder();
  return heldSales.list.needSelectGoods![0]!;
};

const recall = async () => {
  // The row is fetched before the recall starts, so the list is always fresh. The texts are the
  // questions and messages that came up on the way.
  const [, texts] = await answering(recallSale(cashier, row(), () => {}));
  return texts;
};

beforeEach(() => {
  vi.stubGlobal('localStorage', { getItem: () => null, removeItem: () => {} });
  till = openCheckout();
  sale = till.sale;
  cashier = { sale, screen: newView(), focusCode: () => {} };
  // `sale` and `screen` are taken out of the cashier here, so both must exist by now, and tests
  // change them in place instead of replacing them.
  heldSales = useHeldSales(cashier);
  answers = {};
  // The connection is taken before it is wrapped: calls without a prepared answer go on to it.
  const connection = bridge();
  useBridge({
    ...connection,
    callSync(className, methodName, args) {
      const answer = answers[methodName];
      // Used up at once, so a test that needs the same reply twice has to set it twice.
      delete answers[methodName];
      return answer ? JSON.stringify(answer) : connection.callSync(className, methodName, args);
    },
  });
});

afterEach(() => {
  till.close();
  vi.unstubAllGlobals();
});

test('a held sale leaves room for the next customer, and comes back with member, prices, points and promotions', async () => {
  takeMember();
  till.putInCart(123400, 3);
  const [line] = sale.salesGoodsList;
  Object.assign(line!, { inPromotion: true, printPrice: 39800, salesPrice: 0 });
  sale.promotions.promotionshowList = [{ id: 'p1', realChecked: true, name: '满减' }];
  sale.promotions.usedPointAmount = 100;
  expect(holdSale(cashier)).toBe(true);
  // A successful hold ends by serving the next customer, which empties cart, member and points.
  expect([sale.salesGoodsList, app.msMember, sale.promotions.usedPointAmount]).toEqual([[], null, 0]);

  heldSales.selectHideOrderNum();
  expect(cashier.screen.hideSalesNum).toBe(1);
  // No question is asked, because `mayReplaceCart` agrees at once when the cart is empty.
  expect(await recall()).toEqual([]);
  // `salesPrice` was 0 when the sale was held and comes back as 39800, the number that stood in
  // `printPrice`.
  expect(sale.salesGoodsList).toMatchObject([
    { goodsId: line!.goodsId, salesNumber: 3, dealPrice: 123400, salesPrice: 39800, checked: true },
  ]);
  expect(app.msMember).toMatchObject({ id: memberId, name: '陈静' });
  expect(sale.promotions).toMatchObject({
    promotionshowList: [{ id: 'p1', realChecked: true, name: '满减' }],
    usedPointAmount: 100,
  });

  // Held once more it is still one sale.
  holdSale(cashier);
  // `row()` has to come first: it renews the list whose length is read after it. The count stays 1
  // because the recalled cart carries the number of its held sale in `tmpSalesId`.
  expect([row().memberName, heldSales.list.needSelectGoods!.length]).toEqual(['陈静', 1]);
});

test('what was chosen for a recalled sale leaves with its goods', async () => {
  till.putInCart();
  sale.promotions.usedPointAmount = 100;
  holdSale(cashier);
  await recall();
  clearTr(sale);
  till.putInCart();
  await settlePayment(till.openDialog());
  const [{ infoJson }] = till.read((db) => db.prepare('select infoJson from sale').all()) as [
    { infoJson: string },
  ];
  // The 100 points were chosen for goods that `clearTr` took away, so they must not reach the
  // record of the sale that was paid.
  expect(JSON.parse(infoJson).usedPointAmount).toBe('');
});

test('the next customer’s goods are given up only when the cashier says so; he buys a sale without a member at his own prices', async () => {
  till.putInCart(123400);
  holdSale(cashier);
  till.putInCart(5000);
  takeMember();
  // Not awaited yet: the recall waits for the cashier's answer, which the next line gives.
  const recalling = recallSale(cashier, row(), () => {});
  answerBox(messageBoxes.at(-1)!.id, 'cancel');
  await recalling;
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 5000 }]);
  expect(await recall()).toEqual(['购物车中现有的商品将被清除，需要保留时请先挂单。']);
  // The sale was held at 123400 without a member. Now the member at the till takes it over and
  // pays his own price, 36800.
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 36800 }]);
  expect(app.msMember?.id).toBe(memberId);
});

test('without its member a sale comes back only when the cashier says so, and without all that was his', async () => {
  takeMember();
  till.putInCart(30000);
  Object.assign(sale.salesGoodsList[0]!, { inPromotion: true, inTicketFlag: 'Y', oriDealPrice: 39800 });
  sale.promotions.usedPointAmount = 2000;
  holdSale(cashier);
  takeMember();
  till.faults.queryMsMemberByMemberId = 'unreachable';
  // The list is read after the awaited recall, so it shows the outcome. When the member can't be
  // asked for, `putInPlace` gives up and the cart stays empty.
  expect([await recall(), sale.salesGoodsList]).toEqual([['门店系统没有回应'], []]);

  const refused = { result: 'error', info: '系统繁忙' };
  // The `s` flag lets the dot match line breaks between the store's own words and the question.
  const asked = [expect.stringMatching(/^系统繁忙.*所有已选促销和优惠券取消/s)];
  // `answers` is looked at before the till, so this refusal counts whatever fault is set there.
  answers.queryMsMemberByMemberId = refused;
  const [, texts] = await answering(
    recallSale(cashier, row(), () => {}),
    'cancel',
  );
  // After a cancel nothing has moved: the cart is still empty and the member at the till is still
  // there.
  expect([texts, sale.salesGoodsList, app.msMember?.id]).toEqual([asked, [], memberId]);

  answers.queryMsMemberByMemberId = refused;
  expect([await recall(), app.msMember, sale.promotions.usedPointAmount]).toEqual([asked, null, 0]);
  // The promotion had brought the price from 39800 down to 30000; without it the line goes back to
  // `oriDealPrice`.
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 39800 }]);
  const [line] = sale.salesGoodsList;
  expect([line!.inPromotion, line!.inTicketFlag]).toEqual([undefined, undefined]);
});

test('a stock that the store leaves out is asked for, and isn’t 0 while nobody says', async () => {
  till.putInCart();
  holdSale(cashier);
  const held = ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', row().id])!;
  const goodssalesDetail = held.goodssalesDetail.map(({ quantity: _, ...line }) => line);
  const stocks = [];
  for (const fault of ['hollow', undefined] as const) {
    // Set in each round, since an answer serves once. The same sale can be recalled twice because
    // recalling leaves it among the held ones.
    answers.queryTempGoodsSalesDetailBySalesId = { result: 'success', data: { ...held, goodssalesDetail } };
    if (fault) till.faults.refreshStock = fault;
    await recall();
    stocks.push(sale.salesGoodsList[0]!.quantity);
  }
  // The first round gets no usable stock and ends with 1; the second gets the store's number, the
  // same as the held line had.
  expect(stocks).toEqual([1, held.goodssalesDetail[0]!.quantity]);
});

test.each([
  ['are another customer’s: what is held stays, with its member', 'cancel', 1, undefined, undefined],
  ['are his who was looked up since', 'cancel', 1, 'm80000002', 'm80000002'],
  ['belong to it: it is paid', 'confirm', 0, undefined, memberId],
] as const)('goods that come after those of a recalled sale were cleared %s', async (...row) => {
  // The parameter hides the helper `row` here. After the title come the cashier's answer, the held
  // sales left after paying, the member looked up meanwhile, and the member expected as buyer.
  const [, answer, left, next, buyer] = row;
  takeMember();
  till.putInCart();
  holdSale(cashier);
  await recall();
  clearTr(sale);
  if (next) app.msMember = ask([MEMBERS, 'queryMsMemberByMemberId', next])!;
  cashier.screen.barCode = '1184';
  const scanning = queryBase(cashier);
  // The question comes up only while the scan is under way, so the test waits for it before
  // answering.
  await vi.waitFor(() => expect(told()).toEqual([expect.stringContaining('挂单商品已清空')]));
  answerBox(messageBoxes[0]!.id, answer);
  await scanning;
  expect(app.msMember?.id).toBe(buyer);
  till.putInCart();
  await settlePayment(till.openDialog());
  heldSales.selectHideOrderNum();
  // After a cancel the new goods are paid as a sale of their own and the held one stays, 1; after
  // a confirm they are paid as the held sale, which leaves the list, 0.
  expect([sale.salesGoodsList, cashier.screen.hideSalesNum]).toEqual([[], left]);
});

test.each<[string, Fault, string[]]>([
  ['leaves the held sales', 'answerLost', []],
  [
    'may come among them later, which the cashier is told',
    'unreachable',
    [expect.stringContaining('请删除')],
  ],
])('a sale that is paid after a hold without an answer %s', async (_, fault, texts) => {
  app.currentUser!.id = '';
  till.putInCart();
  till.faults.salesPauseSave = fault;
  holdSale(cashier);
  // The failed hold has shown a box of its own; only what the payment tells is to be compared.
  messageBoxes.length = 0;
  await settlePayment(till.openDialog());
  heldSales.selectHideOrderNum();
  expect([sale.salesGoodsList, cashier.screen.hideSalesNum, told()]).toEqual([[], 0, texts]);
});

test('a hold that was only agreed to is known by its place among the others, with its promotions', async () => {
  app.currentUser!.id = '';
  till.putInCart();
  sale.salesGoodsList[0]!.inPromotion = true;
  sale.promotions.promotionshowList = [{ id: 'p1', realChecked: true, name: '满减' }];
  till.faults.salesPauseSave = 'hollow';
  expect([holdSale(cashier), sale.salesGoodsList.length]).toEqual([false, 1]);
  till.faults.salesPauseSave = 'bare';
  // Without a number in the reply, `holdSale` looks for the sale among the held ones with
  // `heldAs`. The number found there is also the key under which the promotions are stored, so the
  // recall below finds them.
  expect(holdSale(cashier)).toBe(true);
  messageBoxes.length = 0;
  expect(await recall()).toEqual([]);
  expect(sale.promotions.promotionshowList).toMatchObject([{ id: 'p1' }]);
});

test.each([
  ['without goods leaves the cart as it is', '', [5000, 1]],
  ['with goods in its place has them scanned anew', ['1184', '1184'], [39800, 2]],
])('a failed recall %s', async (_, data, [dealPrice, salesNumber]) => {
  till.putInCart(123400);
  holdSale(cashier);
  till.putInCart(5000);
  // `askFor` takes codes only from an array. With none the recall ends before `replaceCart`, and
  // the 5000 line stays; with `1184` twice the cart is emptied and gets one line of 2 at 39800.
  answers.queryTempGoodsSalesDetailBySalesId = { result: 'error', info: '商品已下架', data };
  expect(await recall()).toContain('商品已下架');
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice, salesNumber }]);
  // A failed recall doesn't use up the held sale: it is still listed at 123400.
  expect(row().realPay).toBe(123400);
});

test('promotions and coupons that no longer hold are taken off with the cashier’s knowledge', async () => {
  takeMember();
  till.putInCart(30000);
  Object.assign(sale.salesGoodsList[0]!, { inPromotion: true, oriDealPrice: 39800 });
  holdSale(cashier);
  const held = ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', row().id])!;
  const changed: HeldSale = {
    ...held,
    ticketCheckedNot: true,
    promotion_brand_new_cust: true,
    goodssales: { ...held.goodssales, exField6: '2' },
  };
  answers.queryTempGoodsSalesDetailBySalesId = { result: 'success', data: changed };
  // The cart was empty, so no question about replacing it precedes these three, and their order
  // counts.
  expect(await recall()).toEqual([
    '会员等级改变，将导致所有已选优惠促销取消',
    '当前解挂商品中有券无法使用，所有已选优惠券取消，请重新选择优惠券',
    '当前解挂商品中有品牌新客促销不再满足条件，将导致所有已选优惠促销取消',
  ]);
  // With the promotion gone the price isn't the held 30000 but the member's 36800.
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 36800 }]);
  expect(sale.salesGoodsList[0]!.inPromotion).toBeFalsy();
});

test('a recall that brings no goods leaves the cart as it is', async () => {
  till.putInCart(123400);
  holdSale(cashier);
  till.putInCart(5000);
  const held = ask([GOODS, 'queryTempGoodsSalesDetailBySalesId', row().id])!;
  answers.queryTempGoodsSalesDetailBySalesId = {
    result: 'success',
    data: { goodssales: held.goodssales, goodssalesDetail: null },
  };
  // A success without goods counts as a refusal; as the reply has no `info`, the general text is
  // shown. No codes come with it, so the cart isn't replaced.
  expect(await recall()).toContain('请求失败');
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 5000 }]);
});

test('a cart that the store may have saved is neither held nor replaced', async () => {
  till.putInCart(123400);
  holdSale(cashier);
  till.putInCart(5000);
  // `holdRefusal` and `mayReplaceCart` only look whether there is a stage, so its content hardly
  // matters here.
  sale.stage = { cart: '', saved: null, payment: {} } as unknown as Sale['stage'];
  expect(holdSale(cashier)).toBe(false);
  // The refused hold has just shown the same text; without this the recall's own message couldn't
  // be told apart.
  messageBoxes.length = 0;
  expect(await recall()).toEqual([paymentBegun]);
  expect(sale.salesGoodsList).toMatchObject([{ dealPrice: 5000 }]);
});

test.each<[Fault, string]>([
  ['refused', '库存服务忙'],
  ['answerLost', '没有收到挂单结果'],
  ['nothing', '没有收到挂单结果'],
])('a hold that is %s leaves the cart, and the next press holds it once', async (fault, text) => {
  // Nobody has logged in at this store; and the same goods were held for somebody else before.
  app.currentUser!.id = '';
  till.putInCart();
  holdSale(cashier);
  // Puts the number of the earlier hold into `screen.heldIds`. Both holds have the same goods and
  // price, and only this list keeps `heldAs` from taking the earlier one for the one without an
  // answer.
  heldSales.selectHideOrderNum();
  till.putInCart();
  till.faults.salesPauseSave = fault;
  expect(holdSale(cashier)).toBe(false);
  expect(sale.salesGoodsList).toHaveLength(1);
  expect(told()).toEqual([expect.stringContaining(text)]);
  // The next customer's goods were scanned while the store was asked.
  lateCodes.push('1184');
  answerBox(messageBoxes[0]!.id, 'confirm');
  // `notHeld` empties `lateCodes` and warns only after its box is answered, in a promise callback,
  // hence the waiting.
  await vi.waitFor(() => expect(told()).toEqual([expect.stringContaining('没有录入 1184')]));
  expect(lateCodes).toEqual([]);
  // This may add the unanswered hold itself to `heldIds`. The next press still recognises it,
  // because it compares with the list kept in `unansweredHold` from the first press.
  heldSales.selectHideOrderNum();
  expect(holdSale(cashier)).toBe(true);
  heldSales.selectHideOrderNum();
  // The earlier hold and this one: 3 would mean that the second press had held the cart twice.
  expect(cashier.screen.hideSalesNum).toBe(2);
});

test('each way of selling lists its own; what is deleted is gone', async () => {
  till.putInCart();
  holdSale(cashier);
  // Kept for the deletion below, as the list is null once the other mode has been opened.
  const listed = row();
  sale.mode = 'pre_goods';
  heldSales.selectHideOrder();
  expect([heldSales.list.needSelectGoods, cashier.screen.notice]).toEqual([null, '没有挂单']);

  sale.mode = 'goods';
  // Makes the cart one that was taken from this sale. `del_tmp_btn` compares with `salesNo`, so
  // the test counts on `id` and `salesNo` being equal in a listed row.
  sale.tmpSalesId = listed.id;
  const deleting = heldSales.del_tmp_btn(listed);
  answerBox(messageBoxes.at(-1)!.id, 'confirm');
  await deleting;
  // The list is opened again after the deletion, but finding nothing only sets the notice on the
  // screen and shows no box.
  expect([passingNotice.value, told()]).toEqual(['删除挂单历史成功', []]);
  heldSales.selectHideOrderNum();
  expect([cashier.screen.hideSalesNum, sale.tmpSalesId]).toEqual([0, '']);
});
