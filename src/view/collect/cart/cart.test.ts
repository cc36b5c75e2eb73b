/*
 * Runs the cart as a cashier would: codes are scanned, boxes answered, and lines edited, deleted
 * or left behind, while the real watchers of followCart keep the figures. Only the bridge to the
 * shop system is faked, answering from `shop` and `automatic`, which a test fills before it scans.
 * The watchers run in Vue's queue, so what they write can be read only after a tick. An action
 * that asks something stays pending until its box is answered; such a test keeps the promise,
 * answers, and awaits it afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type EffectScope, effectScope, nextTick, reactive } from 'vue';
import { app, newApplication } from '@/core/application';
import { type Bridge, bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { passingNotice } from '@/core/screen/passing-notice';
import { type Cashier, newView } from '../cashier';
import { queryBase, selectGoodsfunction } from '../goods/goods-entry';
import { showSelectGuide } from '../guides/guide-choice';
import { leaveSale, restoreSale } from '../kept-sale';
import {
  checkedLine,
  type Exchange,
  type GoodsBaseRecord,
  newReturn,
  newSale,
  type SalesGoodsLine,
} from '../sale-state';
import { choose } from './add-to-cart';
import { clearTr, delTr, eidtTr, hideinput, showinput } from './cart-editing';
import { followCart } from './cart-follow-up';
import { promotionRelease, release } from './releases';

/**
 * Stock of 100 keeps the stock rules out of tests that aren't about them, and the member price
 * differs from the sales price so that a result shows which one was taken.
 */
const goods = (barCode: string, more: Partial<SalesGoodsLine> = {}): GoodsBaseRecord => ({
  goodsId: barCode,
  id: barCode,
  no: barCode,
  barCode,
  goodsName: barCode,
  quantity: 100,
  salesPrice: 20000,
  memberPrice: 19000,
  ...more,
});

/** What the shop has, by code. */
let shop: Record<string, GoodsBaseRecord[]>;
/**
 * What the shop answers when asked for an automatic price. It is read at each call, so a test may
 * change it between two scans.
 */
let automatic: Partial<SalesGoodsLine>;
let cashier: Cashier;
let living: EffectScope;

/**
 * Replaces the whole group of parameters: what an earlier call in the same test has set is gone.
 */
const setParameters = (values: Record<string, string>) => {
  const items = Object.entries(values).map(([itemKey, itemValue]) => [
    itemKey,
    { itemKey, itemName: '', itemValue },
  ]);
  app.settingGroups = { 'qom-pos.properties': Object.fromEntries(items) };
};

// The application is reset before followCart starts, because its immediate watchers read the
// settings and write to `app` at once.
beforeEach(() => {
  // Timers stand still until a test moves them; promises, and with them Vue's nextTick, still go
  // on by themselves.
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  // The list is shared with the code that shows boxes, so it is emptied in place and not replaced.
  messageBoxes.length = 0;
  shop = { 1: [goods('1')], 2: [goods('2')] };
  automatic = {};
  Object.assign(app, newApplication(), { currentUser: { id: 'c', officeId: 's1' } });
  app.userToken = { singleDeposit: true };
  // Answers by the name of the bridge method. A method that isn't listed here throws when it is
  // called, so a test that reaches a new one needs an entry for it.
  const answers: Record<string, (...args: string[]) => unknown> = {
    queryGoodsByCondition: (code) => shop[code!] ?? [],
    autoGetPromotionPrice: () => ({ autoDiscountGoods: automatic }),
    checkSingleDeposit: () => true,
    queryGuider: () => [{ id: 'g1' }, { id: 'g2' }],
  };
  // The reply is a JSON string, so the cart gets copies: changing a line never changes the goods
  // in `shop`.
  useBridge({
    callSync: (_, method, args) =>
      JSON.stringify({ result: 'success', data: answers[method]!(...(args as string[])) }),
    callAsync: () => {},
  });
  // Without `reactive` the watchers would not notice a change of the sale, and totals would stay
  // as they were at the start.
  cashier = { sale: reactive(newSale()), screen: reactive(newView()), focusCode: () => {} };
  // The scope collects the watchers, which belong to no component here, so that they can be
  // stopped together.
  living = effectScope();
  living.run(() => followCart(cashier.sale));
});
afterEach(() => {
  // Watchers left running would belong to the sale of a finished test and could still write its
  // lines to the shared `app`.
  living.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Scans codes one after the other and lets everything follow that follows by itself. */
async function scan(...codes: string[]): Promise<void> {
  // Each scan is awaited before the next one, as all of them hand over their code in the same
  // field of the screen and a later one may join the line of an earlier one.
  for (const code of codes) {
    cashier.screen.barCode = code;
    await queryBase(cashier);
  }
  await nextTick();
}

/**
 * Barcode, units and price of each line, in the order of the cart.
 */
const cart = () =>
  cashier.sale.salesGoodsList.map((line) => [line.barCode, line.salesNumber, line.dealPrice]);
const boxes = () => messageBoxes.map(({ title, text }) => `${title}|${text}`);

/** Answers the box that is shown, and lets what waited for the answer go on. */
async function answer(how: 'confirm' | 'cancel'): Promise<void> {
  // The newest box is answered. There must be one, or this throws; so a test has to let its action
  // get as far as the question first.
  answerBox(messageBoxes.at(-1)!.id, how);
  await vi.advanceTimersByTimeAsync(1000);
}

describe('scanned goods', () => {
  test('merge with equal lines, stand apart at another price, and the newest is chosen', async () => {
    // In `3*1` the count stands before the code: three more of goods 1, which makes 1 + 3 = 4 on
    // the first line.
    await scan('1', '2', '3*1');
    expect(cart()).toEqual([
      ['1', 4, 20000],
      ['2', 1, 20000],
    ]);
    expect(checkedLine(cashier.sale)?.barCode).toBe('1');
    // The next scan brings the goods at 20000, which no longer equals the 15000 of this line, so
    // it gets a line of its own.
    cashier.sale.salesGoodsList[0]!.dealPrice = 15000;
    await scan('1');
    expect(cart()).toEqual([
      ['1', 4, 15000],
      ['2', 1, 20000],
      ['1', 1, 20000],
    ]);
    // 4 × 15000 + 20000 + 20000 = 100000. The old total goes by the sales price, 6 × 20000 =
    // 120000, and is divided by the moneyscale, which gives 12.
    expect(cashier.sale.totals).toEqual({ totalPrice: 100000, totalCount: 6, totalOldPrice: 12 });
    expect(cashier.sale.salesGoodsList.filter((line) => line.checked)).toHaveLength(1);
  });

  test('stay apart where only their ids differ, also when chosen promotions are let go', async () => {
    // Both nuts have an empty barcode and the same price, so only goodsId tells them apart. `old`
    // is the reverse case: it shares barcode 1 with other goods.
    const nuts = { barCode: '', salesPrice: 20000 };
    shop.almond = [goods('almond', nuts)];
    shop.walnut = [goods('walnut', nuts)];
    shop.old = [goods('old', { barCode: '1' })];
    await scan('almond', 'walnut', 'almond', '1', 'old');
    const units = () => cashier.sale.salesGoodsList.map(({ goodsId, salesNumber }) => [goodsId, salesNumber]);
    const apart = [
      ['almond', 2],
      ['walnut', 1],
      ['1', 1],
      ['old', 1],
    ];
    expect(units()).toEqual(apart);
    // The promotion lies on the walnuts. Scanning almonds must not ask about it, though their
    // barcode and price are equal.
    cashier.sale.salesGoodsList[1]!.inPromotion = true;
    await scan('almond');
    expect(boxes()).toEqual([]);
    // Letting promotions go also joins equal lines, by another comparison than a scan uses, so the
    // goods are checked once more for staying apart.
    const released = release(cashier.sale, promotionRelease, { reason: '' });
    await answer('confirm');
    await released;
    expect(units()).toEqual([['almond', 3], ...apart.slice(1)]);
  });

  test('a box brings its units, whatever count was typed; a shopping bag costs nothing', async () => {
    setParameters({ 'pos.gwd.barcode': '8,9' });
    shop.box = [goods('1', { barCodeType: 'boxbarcode', salesNumber: 12 })];
    shop[9] = [goods('9')];
    // The box holds 12 units; the typed 2 neither multiplies nor replaces them.
    await scan('2*box', '9', '9');
    expect(cart()).toEqual([
      ['1', 12, 20000],
      ['9', 2, 0],
    ]);
    expect(cashier.sale.salesGoodsList[1]).toMatchObject({ printPrice: 20000, totalPrice: 0 });
  });

  // Each scan adds a condition, and lines already in the cart keep their price: 19000 for the
  // member, then 0 from the paid membership, where zero is a price and not a missing one, then
  // 12000 from the automatic discount.
  test('the member, the paid membership and an automatic discount set the price', async () => {
    shop[2] = [goods('2', { superSalesPrice: 0 })];
    app.msMember = { id: 'm' };
    cashier.sale.isMemberKnown = true;
    await scan('1');
    app.superMemberId = 'S';
    await scan('2');
    automatic = { autoDiscount: true, dealPrice: 12000 };
    shop[3] = [goods('3')];
    await scan('3');
    expect(cart().map(([, , price]) => price)).toEqual([19000, 0, 12000]);
  });

  test('several hits are offered, and what is picked takes the count along; a case brings its units', async () => {
    const box = { barCodeType: 'casebarcode', salesNumber: 12 };
    shop.x = [goods('1', box), goods('2')];
    // Two hits put nothing into the cart yet. The typed 3 waits in goodsChoice and is passed on
    // with each pick; the case keeps its own 12, the other goods take the 3.
    await scan('3*x');
    expect(cart()).toEqual([]);
    const { goodsChoice } = cashier.screen;
    for (const hit of goodsChoice!.hits) await selectGoodsfunction(cashier, hit, goodsChoice?.count);
    expect(cart()).toEqual([
      ['1', 12, 20000],
      ['2', 3, 20000],
    ]);
  });

  test('a till for invoiced goods sells no others, unless they are free of the rule', async () => {
    setParameters({ isMustTaxSales: 'true', machineTax: 'tax' });
    // Of the two hits for `x` one may not be sold at this till, so the other goes in without a
    // choice and without a box. The only box comes from goods 4; goods 3 pass by their exField1.
    shop.x = [goods('1', { exField3: 'notax' }), goods('2', { exField3: 'tax' })];
    shop[3] = [goods('3', { exField3: 'notax', exField1: 'nomust' })];
    shop[4] = [goods('4', { exField3: 'notax' })];
    await scan('x', '3', '4');
    expect(cart().map(([code]) => code)).toEqual(['2', '3']);
    expect(boxes()).toEqual(['收银机与商品开票属性不一致,不可销售!|']);
  });

  test.each([
    ['nothing typed', '', '操作提示|数据不能为空'],
    ['no such goods', '404', '操作提示|没有查找到数据'],
    ['a quantity form gone wrong', '3x*1', '格式错误|'],
  ])('a refusal says why: %s', async (_, code, text) => {
    // An Enter right after a box was meant for the box.
    vi.advanceTimersByTime(60_000);
    await scan(code);
    vi.advanceTimersByTime(1000);
    expect(boxes()[0]).toContain(text);
    expect(cashier.screen.notice).not.toBe('');
    expect(cart()).toEqual([]);
  });

  // Two ways to get no price: the shop system refuses with a reason, or its reply is empty.
  test.each([
    ['{"result":"error","info":"库存服务忙"}', '操作提示|库存服务忙'],
    ['', '|门店系统没有回应'],
  ])(
    'goods without a price stay out, which is told at once and not over the payment: %s',
    async (reply, text) => {
      vi.spyOn(console, 'error').mockReturnValue();
      const { callSync, ...others } = bridge();
      // Only the question for the price fails; the goods themselves are still found through the
      // former bridge.
      const priceless: Bridge['callSync'] = (owner, method, args) =>
        method === 'autoGetPromotionPrice' ? reply : callSync(owner, method, args);
      useBridge({ ...others, callSync: priceless });
      // No timer is moved after this scan, so the box has to be there already.
      await scan('1');
      expect([cart(), boxes()]).toEqual([[], [text]]);
    },
  );
});

describe('stock', () => {
  beforeEach(() => {
    // Two pieces in stock. The kind 015 is matched by its beginning, so 01 in a list of kinds
    // covers it.
    shop[1] = [goods('1', { quantity: 2, kindCode: '015' })];
  });

  // An empty entry, as in `02,`, is the beginning of every kind and must still allow none. In the
  // last row the cart takes both pieces, and one more scan would make 3.
  test.each<[string, Record<string, string>, string, number]>([
    ['is refused by default', {}, '3*1', 0],
    ['may be allowed', { 'negative.stock.flag': 'true' }, '3*1', 3],
    ['may be allowed for a kind', { negativeSalesLimitByKind: '02,01' }, '3*1', 3],
    ['is refused when an empty kind stands in the list', { negativeSalesLimitByKind: '02,' }, '3*1', 0],
    ['counts what is in the cart', {}, '2*1', 2],
  ])('selling beyond it %s', async (_, parameters, code, units) => {
    setParameters(parameters);
    await scan(code);
    expect(cashier.sale.totals.totalCount).toBe(units);
    if (units === 2) {
      await scan('1');
      expect(cart()).toEqual([['1', 2, 20000]]);
      expect(boxes()[0]).toContain('库存不足! 当前数量：2');
    }
  });

  test('goods whose stock nobody manages always pass', async () => {
    shop[1] = [goods('1', { quantity: 0, manageMode: '2' })];
    await scan('5*1');
    expect(cart()).toEqual([['1', 5, 20000]]);
  });

  test('what is short may stay in the shop, when the member agrees', async () => {
    setParameters({ depositFuncOpenFlag: '1,3' });
    Object.assign(app, { msMember: { id: 'm' }, funConfig: { isDepositFunc: true } });
    // The first two use up the stock. With three more the line has 5 units for 2 in stock, so 3
    // are to be deposited.
    await scan('2*1');
    cashier.screen.barCode = '3*1';
    // Not awaited yet: the scan can't end before the member's answer.
    const added = queryBase(cashier);
    await nextTick();
    expect(boxes()[0]).toContain('库存数量为 2 ，销售数量为 5 ，是否寄存商品数量 3');
    await answer('confirm');
    await added;
    expect(cart()).toEqual([['1', 5, 19000]]);
    expect(cashier.sale.handOver.depositList).toMatchObject([
      { goodsId: '1', salesNumber: 5, depositNumber: 3 },
    ]);
    // Three steps down take the line from 5 to 2 units. The watcher then works out the deposits
    // anew, and the 3 deposited shrink to 2, no more than are sold.
    await eidtTr(cashier.sale, 'left');
    await eidtTr(cashier.sale, 'left');
    await eidtTr(cashier.sale, 'left');
    await nextTick();
    expect(cashier.sale.handOver.depositList).toMatchObject([{ salesNumber: 2, depositNumber: 2 }]);
  });

  test('a typed quantity is cut back to it; one more by key is refused', async () => {
    await scan('1');
    const line = cashier.sale.salesGoodsList[0]!;
    await showinput(cashier.sale);
    // Stands for the typing into the open field. Stock is looked at only when the field closes,
    // which cuts 7 back to 2 and shows the first box; the step by key shows the second.
    line.salesNumber = 7;
    await hideinput(cashier.sale, line);
    expect(line).toMatchObject({ salesNumber: 2, showinput: false });
    await eidtTr(cashier.sale, 'right');
    expect(line.salesNumber).toBe(2);
    expect(boxes()).toHaveLength(2);
  });

  test('a coupon is there once, whatever is typed, and lies on no shelf', async () => {
    // Stock of 0 would stop ordinary goods. A coupon must get past that check without a box.
    const coupon = { ...goods('', { quantity: 0 }), ticketFlag: true, dealPrice: -5000, salesNumber: 1 };
    cashier.sale.salesGoodsList = [{ ...coupon, totalPrice: -5000, checked: true }];
    const line = cashier.sale.salesGoodsList[0]!;
    await showinput(cashier.sale);
    line.salesNumber = 9;
    // The watcher sets the 9 back to 1 while the field is still open, so the total never goes
    // beyond one coupon.
    await nextTick();
    await hideinput(cashier.sale, line);
    expect([line.salesNumber, cashier.sale.totals.totalPrice, boxes()]).toEqual([1, -5000, []]);
  });
});

describe('guides', () => {
  const guide = { guideId: 'g1', guideNo: '7', guideName: '孙丽', exField2: 'counter' };

  test('new goods get the guide of the last line, when he may sell them', async () => {
    // Without shopContainer a new line takes no guide from the others.
    setParameters({ shopContainer: 'true' });
    await scan('1');
    Object.assign(cashier.sale.salesGoodsList[0]!, guide);
    await scan('2');
    expect(cashier.sale.salesGoodsList[1]).toMatchObject(guide);
  });

  test('where guides part equal lines, a scan without one makes its own line at the same counter', async () => {
    setParameters({ shopContainer: 'true', posIdenticalPriceGoodsSupportDifferentSalesGuid: 'true' });
    await scan('1');
    Object.assign(cashier.sale.salesGoodsList[0]!, guide);
    // The scanned goods have no guideNo and the line has 7, so they don't join. As the same goods
    // are in the cart already, the new line takes only exField2 and leaves the guide open.
    await scan('1');
    const [, line] = cashier.sale.salesGoodsList;
    expect([line?.guideId, line?.exField2]).toEqual([undefined, 'counter']);
  });
});

describe('a chosen guide', () => {
  // Her office s2 is not the s1 of the current user, which is what marks her name with 外.
  const lisa = { id: 'g9', no: '9', name: '吴倩', loginName: '9', officeId: 's2', containerId: 'c9' };
  const credited = () => cashier.sale.salesGoodsList.map(({ guideId, guideName }) => [guideId, guideName]);

  beforeEach(async () => {
    await scan('1', '2');
    // Only the id is set, so this line has a guide without a name; the tests tell by that whether
    // it was touched.
    cashier.sale.salesGoodsList[0]!.guideId = 'g1';
  });

  test('is credited with the whole sale; one of another shop is marked', () => {
    // The whole sale goes to her, including the first line, which had another guide.
    showSelectGuide(cashier.sale, { type: 'shop', lines: [], forAllWithout: true }, lisa);
    expect(cashier.sale.guide).toMatchObject({
      inputStaff: '[9]吴倩(外)',
      salesmanId: 'g9',
      staffName: '吴倩',
    });
    expect(credited()).toEqual([
      ['g9', '吴倩'],
      ['g9', '吴倩'],
    ]);
  });

  test('of a counter is credited with his lines, and from the guide field with those that have none', () => {
    const [first, second] = cashier.sale.salesGoodsList;
    // Only the line handed over changes, and the first keeps g1. In the second call the first line
    // is handed over, and forAllWithout adds the other one, whose guide was emptied just before.
    showSelectGuide(cashier.sale, { type: 'container', lines: [second!], forAllWithout: false }, lisa);
    expect(credited()).toEqual([
      ['g1', undefined],
      ['g9', '吴倩(外)'],
    ]);
    Object.assign(second!, { guideId: '', guideName: '' });
    showSelectGuide(cashier.sale, { type: 'container', lines: [first!], forAllWithout: true }, lisa);
    expect(credited().map(([id]) => id)).toEqual(['g9', 'g9']);
  });
});

describe('chosen promotions', () => {
  beforeEach(async () => {
    await scan('1', '2');
    const [promoted] = cashier.sale.salesGoodsList;
    // oriDealPrice holds the price from before the promotion, the one that comes back when it is
    // let go.
    Object.assign(promoted!, { inPromotion: true, dealPrice: 10000, oriDealPrice: 20000 });
  });

  test('a scan of the same goods asks first; refused, the cart stays as it was', async () => {
    cashier.screen.barCode = '1';
    const added = queryBase(cashier);
    // No tick comes before this: the question is there as soon as the scan starts, before the cart
    // changes.
    expect(boxes()[0]).toContain('修改促销商品数量，将导致所有已选优惠促销取消');
    await answer('cancel');
    await added;
    expect(cart()).toEqual([
      ['1', 1, 10000],
      ['2', 1, 20000],
    ]);
  });

  test('let go, they give the price back, take their gifts along, and equal lines join', async () => {
    // Adds a gift, which has to disappear, and an unpromoted line of goods 1. Once the promoted
    // line is back at 20000 the two are equal and join to 1 + 1 = 2 units.
    cashier.sale.salesGoodsList.push(
      { ...cashier.sale.salesGoodsList[1]!, ispromotion: '1', dealPrice: 0, checked: false },
      { ...cashier.sale.salesGoodsList[0]!, inPromotion: false, dealPrice: 20000, checked: false },
    );
    const released = release(cashier.sale, promotionRelease, { reason: '修改商品数量' });
    await answer('confirm');
    expect(await released).not.toBeNull();
    expect(cart()).toEqual([
      ['1', 2, 20000],
      ['2', 1, 20000],
    ]);
  });
});

describe('lines go', () => {
  test('promoted goods that are taken out leave their equals in the cart', async () => {
    await scan('3*1');
    // Deleting this line lets its promotion go, which puts it back to 20000 and makes it equal to
    // the first. If the two joined before the removal, the three ordinary units would be lost or
    // become four.
    cashier.sale.salesGoodsList.push({
      ...cashier.sale.salesGoodsList[0]!,
      salesNumber: 1,
      inPromotion: true,
      dealPrice: 10000,
      oriDealPrice: 20000,
    });
    choose(cashier.sale, cashier.sale.salesGoodsList[1]);
    const deleted = delTr(cashier.sale);
    await answer('confirm');
    await deleted;
    expect(cart()).toEqual([['1', 3, 20000]]);
  });

  test('the neighbour above is chosen, then the new first line, then none; promotions leave with the last', async () => {
    shop[3] = [goods('3')];
    await scan('1', '2', '3');
    cashier.sale.promotions.usedPointAmount = 100;
    cashier.sale.handOver.isDeposit = true;
    const chosen = [];
    for (let count = 0; count < 3; count++) {
      // With three lines the last is chosen at first. Removing it chooses the one above, then the
      // first of those left, and an empty list leaves none.
      await delTr(cashier.sale);
      chosen.push(checkedLine(cashier.sale)?.barCode);
    }
    expect(chosen).toEqual(['2', '1', undefined]);
    // The watcher ends the sale only after the list has become empty. It clears the promotions but
    // passes the hand-over on, so isDeposit stays.
    await nextTick();
    expect([cashier.sale.promotions.usedPointAmount, cashier.sale.handOver.isDeposit]).toEqual([0, true]);
  });

  test('clearing keeps the member, but not his coupons; while a payment starts it waits', async () => {
    app.msMember = { id: 'm' };
    await scan('1');
    cashier.sale.coupons.goodsTicketRelationList = { T: [] };
    // While canSales is false, clearing does nothing at all, and the same call works once it is
    // true again.
    app.canSales = false;
    clearTr(cashier.sale);
    expect(cart()).toHaveLength(1);
    app.canSales = true;
    clearTr(cashier.sale);
    expect(cart()).toEqual([]);
    expect(cashier.sale.coupons.goodsTicketRelationList).toEqual({});
    expect(app.msMember).toEqual({ id: 'm' });
  });
});

describe('another screen and back', () => {
  // Makes the change, leaves, and restores into a new sale, so whatever is found there was really
  // kept. Gives the number of lines, the name of the guide and the member's id.
  const comeBack = (change: () => void) => {
    change();
    leaveSale(cashier.sale);
    const sale = newSale();
    restoreSale(sale);
    return [sale.salesGoodsList.length, sale.guide.staffName, app.msMember?.id];
  };
  const sale = () => cashier.sale;

  test('finds the goods of a pre-sale at the prices of an ordinary one, without what was chosen for it', async () => {
    await scan('1', '2');
    const [first, second] = sale().salesGoodsList;
    // Two kinds of reduced price, one automatic and one from a promotion. Both have to return to
    // 20000.
    Object.assign(first!, { autoDiscount: true, dealPrice: 11000 });
    Object.assign(second!, { inPromotion: true, dealPrice: 12000, oriDealPrice: 20000 });
    Object.assign(sale(), { mode: 'pre_activity', preSalesActivity: { id: 'x' } });
    leaveSale(sale());
    const kept = newSale();
    restoreSale(kept);
    expect(kept.salesGoodsList.map(({ dealPrice }) => dealPrice)).toEqual([20000, 20000]);
    expect([kept.mode, kept.preSalesActivity]).toEqual(['goods', null]);
    expect(passingNotice.value).toBe('已退出活动提前享下单模式');
  });

  test.each<[string, unknown[], () => void]>([
    ['the same unfinished sale', [2, '孙丽', 'm'], () => {}],
    [
      'nothing after a logout',
      [0, '', undefined],
      () => {
        app.currentUser = null;
      },
    ],
    [
      'a return is dropped, its buyer stays',
      [0, '', 'm'],
      () => {
        sale().mode = 'return';
      },
    ],
    [
      'an exchange is dropped with its member',
      [0, '', undefined],
      () => {
        // The mode isn't changed here: `returned` with an exchange is enough for the sale to be
        // dropped, and unlike a plain return it takes the member along.
        sale().returned = newReturn({ scale: 'PART', exchange: {} as Exchange });
      },
    ],
  ])('finds %s', async (_, found, change) => {
    // Every row starts from the same two lines, member and guide, so a difference in what is found
    // comes from its change alone.
    await scan('1', '2');
    app.msMember = { id: 'm' };
    sale().guide.staffName = '孙丽';
    expect(comeBack(change)).toEqual(found);
  });
});
