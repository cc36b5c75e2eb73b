// @vitest-environment happy-dom

import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import { PRE_SALES } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { ask } from '@/core/calls/backend';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { answering } from '@/core/screen/message-boxes-fixture';
import { offerOperations } from '@/core/screen/operations';
import { passingNotice } from '@/core/screen/passing-notice';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import { endedInRecords } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { clearTr } from '../cart/cart-editing';
import { choosePayWay, setParameters } from '../checkout/checkout-fixture';
import { useCoupon } from '../coupons/coupon-use';
import { type Discount, openDiscount } from '../discounts/open-discount';
import { holdSale } from '../held-sales/hold-sale';
import { leaveSale, restoreSale } from '../kept-sale';
import { openFollowedCart } from '../member/member-fixture';
import { acceptPromotions } from '../promotions/accepted-promotions';
import { addUnit, confirmed, newGiftChoice } from '../promotions/gift-choice';
import { newDraft, queried, toggled } from '../promotions/promotion-draft';
import { replaceSale, type Sale, type SellingMode } from '../sale-state';
import { soldList } from '../sold-lists';
import { enterMode } from './enter-mode';
import { releaseOrder } from './released-order';

// Vitest lifts this call above the imports, so the sales that are paid below run through without a
// printer.
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

/**
 * Amounts in the sale and in its stored document count ten-thousandths of a yuan: 25 yuan is
 * 250000.
 */
const YUAN = 10000;
const milkPowder = '6999030100016';
const water = '6999010100012';

/**
 * Both are new for each test. `sale` stays the same object throughout: replaceSale and restoreSale
 * change it in place, which is why the tests can go on reading it afterwards.
 */
let shop: ReturnType<typeof openFollowedCart>;
let sale: Sale;

beforeEach(() => {
  shop = openFollowedCart();
  sale = shop.sale;
});
afterEach(() => {
  // What one test leaves in the storage would otherwise still be there for the next.
  shop.close();
  localStorage.clear();
});

/** Enter in the entry field, whatever is sold. */
async function enter(...texts: string[]): Promise<void> {
  for (const text of texts) {
    shop.cashier.screen.barCode = text;
    // The list is looked up for each text, so it follows the mode that the sale has at that
    // moment. Each entry is awaited before the next text overwrites the field.
    await soldList(sale).enter(shop.cashier);
  }
  // Totals and prices that follow the sale through Vue's watchers are only up to date after a
  // tick.
  await nextTick();
}

/**
 * Questions on the way are agreed to, and `answering` gives the result together with their texts.
 * Only the result matters here: false means that the mode wasn't entered.
 */
async function go(mode: Exclude<SellingMode, 'return'>): Promise<boolean> {
  const [entered] = await answering(enterMode(shop.cashier, mode));
  await nextTick();
  return entered;
}

/** Takes the first activity of the list, as soon as it is open. Gives what was asked then. */
async function preSell(mode: 'pre_activity' | 'pre_goods'): Promise<string[]> {
  // Not awaited yet: beginPreSale only resolves once an activity is taken or the list is closed,
  // so waiting here would never end.
  const entered = enterMode(shop.cashier, mode);
  await vi.waitFor(() => expect(shop.cashier.screen.activityChoice).not.toBeNull());
  const { preActivityList } = ask([PRE_SALES, 'queryPreActivityList', '', mode, '1', '10'])!;
  // `take` asks its question only if something in the cart was priced for the old way of selling;
  // with plain goods the texts are empty. Its success also resolves `entered`.
  const [, texts] = await answering(shop.cashier.screen.activityChoice!.take(preActivityList[0]!));
  await entered;
  await nextTick();
  return texts;
}

/**
 * An empty result means that the payment went through and the dialog is gone. Otherwise it is the
 * dialog's message or, where no dialog opened at all, whatever the cashier was told instead.
 */
async function pay(way = 'cash', money: number | null = null, authcode = ''): Promise<string> {
  shop.settle();
  const dialog = currentPayDialog();
  if (!dialog) return shop.told().join();
  choosePayWay(dialog, way);
  // Null keeps the amount that the dialog proposes. Zero is an amount of its own, which a test
  // below needs, so the check is for null and not for falsehood.
  Object.assign(dialog.state, { authcode, ...(money !== null && { receivedMoney: money }) });
  await answering(settlePayment(dialog));
  await nextTick();
  app.canSales = true;
  return currentPayDialog()?.state.paymentMessage ?? '';
}

/**
 * One row for each stored sale, oldest first: its kind, its member, the amount in yuan and a label
 * for each line. A service has neither goods name nor card number, so its id stands there:
 * ['service', 'm80000002', 25, 'FW001'].
 */
const documents = () =>
  shop.read((db) =>
    (db.prepare('select * from sale order by rowid').all() as Record<string, string>[]).map((row) => {
      const { realPay } = JSON.parse(row.infoJson!);
      const lines = JSON.parse(row.linesJson!) as { id?: string; cardNo?: string; goodsName?: string }[];
      return [
        row.kind,
        row.memberId,
        realPay / YUAN,
        ...lines.map((line) => line.goodsName ?? line.cardNo ?? line.id),
      ];
    }),
  );

describe('goods that wait come back whole', () => {
  /** All that belongs to them, and whose they are. */
  const whole = () => {
    // Services, gift cards and what is reckoned from the lists may differ after a detour, so they
    // stay out of the comparison. The trip through JSON makes a snapshot that later changes to the
    // sale can't reach.
    const { totals: _, lastOrder: __, salesServiceList, cardGoodsList, servicesFor, ...goods } = sale;
    return JSON.parse(JSON.stringify({ ...goods, buyer: app.msMember?.id }));
  };
  const sellService = async () => {
    await go('service');
    // Another member than the one whose goods wait. The goods must come back with their own.
    shop.serve('80000002');
    await enter('FW001');
    expect(await pay()).toBe('');
  };

  // Each row has a name, a detour between leaving the goods and coming back to them, and the
  // documents that the detour should have stored.
  test.each<[string, () => Promise<unknown>, unknown[][]]>([
    ['through services', () => go('service'), []],
    ['through gift cards', () => go('card'), []],
    ['through one after the other', async () => [await go('service'), await go('card')], []],
    ['through a sale of services to somebody else', sellService, [['service', 'm80000002', 25, 'FW001']]],
    [
      'through a sale of a gift card to nobody, after one of services',
      async () => {
        await sellService();
        // Leaving the services puts the first member's goods back for a moment, and they are set
        // aside again for the cards. The customer at hand is remembered across that, and after the
        // payment it is nobody: hence the empty member in the card's document.
        await go('card');
        await enter('70000101');
        expect(await pay()).toBe('');
      },
      [
        ['service', 'm80000002', 25, 'FW001'],
        ['card', '', expect.any(Number), '70000101'],
      ],
    ],
    [
      'through another screen that was opened meanwhile',
      async () => {
        await go('service');
        shop.serve('80000002');
        await enter('FW001');
        // The sale is kept, emptied as for another screen, and fetched again. The waiting goods
        // have to survive inside the kept sale, along with the service.
        leaveSale(sale);
        replaceSale(sale);
        restoreSale(sale);
        expect(sale.salesServiceList).toHaveLength(1);
      },
      [],
    ],
  ])('%s', async (_, meanwhile, sold) => {
    shop.serve('80000001');
    await enter(milkPowder, 'PAK0001', '1184');
    // Guide and held number are set directly, because they too belong to the goods and have to
    // wait with them.
    Object.assign(sale.guide, { inputStaff: '[2001]孙丽', salesmanId: 'op-2001' });
    sale.tmpSalesId = 'h1';
    const before = whole();
    await meanwhile();
    await go('goods');
    expect(whole()).toEqual(before);
    expect(documents()).toEqual(sold);
  });

  test('what was sent is finished first, also after another screen', async () => {
    await go('service');
    shop.serve('80000002');
    await enter('FW001');
    // The sale is sent but no answer comes, so its stage stays set and mayBecomeAnother refuses
    // every other mode. The next payment gets its answer again.
    shop.faults.settlementService = 'answerLost';
    expect(await pay()).not.toBe('');
    expect(await go('goods')).toBe(false);
    leaveSale(sale);
    replaceSale(sale);
    restoreSale(sale);
    expect([sale.mode, sale.salesServiceList.length, sale.stage !== null]).toEqual(['service', 1, true]);
    expect(await pay()).toBe('');
    // A single document shows that the second attempt finished the sale that was sent and didn't
    // store another.
    expect(documents()).toEqual([['service', 'm80000002', 25, 'FW001']]);
  });

  test('who thinks better of a pre-sale is back among his services', async () => {
    await enter(milkPowder);
    await go('service');
    await enter('FW001');
    const entered = enterMode(shop.cashier, 'pre_goods');
    await vi.waitFor(() => expect(shop.cashier.screen.activityChoice).not.toBeNull());
    // By now the services have been left and the goods are back in the cart. Closing the list
    // makes the entry fail, and enterMode then restores the copy that it took before leaving.
    shop.cashier.screen.activityChoice!.close();
    expect(await entered).toBe(false);
    expect([sale.mode, sale.salesServiceList.length]).toEqual(['service', 1]);
    // The restored copy must hold the waiting goods too, or nothing would come back here.
    await go('goods');
    expect(sale.salesGoodsList).toHaveLength(1);
  });
});

// The member was served before the services were entered. With an empty list `enter` only waits a
// tick, so no goods wait and nobody comes back.
test.each([
  ['who has paid his services is gone when no goods wait', [], undefined],
  ['who has goods waiting comes back with them', [milkPowder], 'm80000002'],
])('%s', async (_, goods, served) => {
  shop.serve('80000002');
  await enter(...goods);
  await go('service');
  await enter('FW001');
  expect(await pay()).toBe('');
  await go('goods');
  expect([sale.mode, sale.waiting, app.msMember?.id]).toEqual(['goods', null, served]);
});

test.each(['goods', 'service', 'card'] as const)(
  'where only members buy, nothing takes the cursor from the member’s field: %s',
  async (mode) => {
    // The mode is entered before members become compulsory, as enterMode would otherwise turn to
    // the member's field itself.
    await go(mode);
    setParameters({ isMustMemberSales: 'true' });
    const resetAccount = vi.fn();
    const takeBack = offerOperations({ resetAccount });
    // The entry field has the cursor once more when its Enter is done with.
    await enter('FW001');
    // While the box is open the cursor hasn't moved yet; only the answer to it sends the cursor to
    // the member's field.
    expect([messageBoxes.at(-1)?.text, resetAccount.mock.calls.length]).toEqual(['请先输入会员', 0]);
    answerBox(messageBoxes.at(-1)!.id, 'confirm');
    await vi.waitFor(() => expect(resetAccount).toHaveBeenCalledOnce());
    takeBack();
  },
);

test('a service list costs what promotions, gifts, coupons, discounts and its member make of it', async () => {
  const costs = () => [sale.totals.totalPrice / YUAN, sale.totals.totalCount];
  await go('service');
  await enter('FW002', 'FW004', 'FW001');
  expect(costs()).toEqual([865, 3]);
  shop.serve('80000002');
  await nextTick();
  expect(costs()).toEqual([805, 3]);
  // Ten yuan off the laundry, by hand.
  const laundry = sale.salesServiceList[0]!;
  // The discount is the amount taken off and not the new price: 805 becomes 795.
  Object.assign(laundry, { discountPrice: 10 * YUAN, disFlag: 'DZ' });
  await nextTick();
  expect(costs()).toEqual([795, 3]);

  // The steps of the promotion dialog, without the dialog: query, tick the first offer, choose one
  // gift, confirm, submit, accept. The gift raises the count from 3 to 4 and leaves the price at
  // 795.
  const found = queried(newDraft(sale));
  const offered = found.end === 'done' ? found.data! : null;
  const { draft, step } = toggled(offered!, offered!.list[0]!);
  const gifts = newGiftChoice({ ...step!, draft });
  addUnit(gifts, gifts.gifts[0]!);
  const chosen = (await confirmed(gifts))!;
  const submitted = chosen.business.submit(chosen);
  acceptPromotions(sale, chosen, submitted.end === 'done' ? submitted.data! : ({} as never), []);
  await nextTick();
  expect(costs()).toEqual([795, 4]);
  const coupon = shop.read((db) =>
    db
      .prepare(`select no from memberTicket where memberId = 'm80000002' and name like '洗衣%'`)
      .pluck()
      .get(),
  ) as string;
  expect(useCoupon(sale, coupon)).toBeNull();
  await nextTick();
  expect(costs()).toEqual([785, 4]);
  // A discount for the whole bill lets them go, and begins with what is left to pay.
  app.userToken.billdiscBillTypeService = '0.5';
  const begun = new Promise<Discount>((open) => openDiscount(sale, 'billdiscBillType', open));
  // The promise resolves when the discount opens, after its question was agreed to. The coupon's
  // 10 yuan are back (785 becomes 795) and the gift is gone (4 becomes 3), but the discount by
  // hand remains, or it would be 805.
  const [{ now }, questions] = await answering(begun);
  expect([questions, now / YUAN]).toEqual([['服务整单折，将导致所有已选优惠促销取消'], 795]);
  expect(costs()).toEqual([795, 3]);
});

describe('goods ordered ahead', () => {
  /** What came in here; the example shop's own order was paid before. */
  const paid = () =>
    shop.read((db) =>
      db
        .prepare(
          `select payWay, payMoney / 10000.0 from payLine where salesNo not like 'YSD%' order by rowid`,
        )
        .raw()
        .all(),
    );

  test('who pays a part over his phone is charged that part, and pays the rest when he fetches them', async () => {
    shop.serve('80000002');
    await enter(milkPowder);
    await preSell('pre_goods');
    expect(await pay('wxpay', 0, '130000000000000000')).toBe('商品预售结算金额必须大于0');
    expect(await pay('wxpay', 50 * YUAN, '130000000000000000')).toBe('');
    // The next order would be an ordinary sale: its first article says so, once, and "收款成功" is read before.
    const told: string[] = [];
    for (let article = 0; article < 2; article++) {
      // Emptied before each article, so that neither the payment's notice nor that of the first
      // article is counted for the next one.
      passingNotice.value = '';
      await enter(milkPowder);
      told.push(passingNotice.value);
    }
    expect([sale.mode, told]).toEqual(['goods', ['已退出商品预售下单模式', '']]);
    // The two articles were only there for the notice, and mustn't be paid along with the order.
    replaceSale(sale);
    const [info] = shop.read((db) => db.prepare('select infoJson from sale').pluck().all()) as string[];
    expect(JSON.parse(info!)).toMatchObject({
      realPay: 218 * YUAN,
      payMoney: 50 * YUAN,
      receivedMoney: 50 * YUAN,
      returnChange: 0,
    });
    // The trade counts hundredths of a yuan: 5000 is the 50 that were paid, not the 218 that the
    // goods cost.
    expect(shop.read((db) => db.prepare('select amount from trade').pluck().all())).toEqual([5000]);

    const id = shop.read((db) => db.prepare('select salesNo from sale').pluck().get()) as string;
    await answering(releaseOrder(shop.cashier, id));
    await nextTick();
    expect(await pay()).toBe('');
    // The advance appears again as a way of paying: 168 in cash and 50 paid ahead make 218.
    expect(paid()).toEqual([
      ['wxpay', 50],
      ['cash', 168],
      ['pre_pay', 50],
    ]);
  });

  test('a coupon that a promotion has promised doesn’t go along into a pre-sale', async () => {
    shop.serve('80000002');
    await enter(milkPowder);
    // Set by hand, without changing a line: a promotion that only promises a coupon has to be
    // asked about as well.
    sale.promotions.gpRelations = [{ promotionId: 'p05' }];
    sale.promotions.tickClassMap = { 母婴返利券: { sendedNum: 1 } };
    expect(await preSell('pre_goods')).toEqual([expect.stringContaining('所有已选促销和优惠券将被删除')]);
    expect(sale.promotions).toMatchObject({ gpRelations: null, tickClassMap: null });

    sale.promotions.gpRelations = [{ promotionId: 'p05' }];
    // From one pre-sale to the other leavePreSale is skipped. A second question, about leaving the
    // first, would make this list longer.
    expect(await preSell('pre_activity')).toEqual([expect.stringMatching(/^进入活动提前享下单模式/)]);
    expect([sale.mode, sale.promotions.gpRelations, sale.salesGoodsList.length]).toEqual([
      'pre_activity',
      null,
      1,
    ]);
  });

  const release = async () => {
    await answering(releaseOrder(shop.cashier, 'YSD0001'));
    await nextTick();
  };

  test('goods that come into its emptied cart are asked for once: they belong to it, or it ends and they are another’s', async () => {
    // The order's price for the water is 1.8. Once the order has ended, its member is gone too and
    // the water costs 2.
    for (const [answer, ends] of [
      ['confirm', ['YSD0001', 'm80000002', 1.8]],
      ['cancel', [undefined, undefined, 2]],
    ] as const) {
      await release();
      clearTr(sale);
      // A code that finds nothing, or a query that fails, adds no goods, so the question about the
      // order mustn't appear yet: one box each time, and the cart stays empty.
      await shop.scan('nothing bears this code');
      expect(messageBoxes.splice(0).map(({ text }) => text)).toEqual([expect.stringContaining('没有查找到')]);
      shop.faults.queryGoodsByCondition = answer === 'confirm' ? 'refused' : 'unreachable';
      await shop.scan(water);
      expect([messageBoxes.splice(0).length, sale.salesGoodsList]).toEqual([1, []]);
      // The scan waits for the answer to the question, so it can only be awaited after the box was
      // answered.
      const scanning = shop.scan(water);
      await vi.waitFor(() => expect(messageBoxes[0]?.text).toContain('YSD0001的商品已清空'));
      answerBox(messageBoxes[0]!.id, answer);
      await scanning;
      // No second question: either the cart has goods again, or the order has left it.
      await shop.scan(water);
      expect(messageBoxes).toEqual([]);
      const [price, ...others] = shop.prices();
      expect([sale.preSalesOrder?.id, app.msMember?.id, price, others]).toEqual([...ends, []]);
    }
  });

  test('goods of it that another till has handed out since aren’t paid back', async () => {
    await release();
    await enter(water);
    const picked = asItCame([
      { ...sale.salesGoodsList[0]!, barcode: '', pickingNumber: 1, depositingNumber: 0 },
    ]);
    // The pick goes straight to the backend, as from another till, so the order in this cart knows
    // nothing of it. The payment has to be refused with the number already handed out.
    ask([PRE_SALES, 'submitPreSalesOrderPick', 'r1', 'YSD0001', '', picked]);
    sale.salesGoodsList.shift();
    await nextTick();
    expect(await pay()).toContain('客户已经提取数量为:1');
  });

  // Each row is something that happens to the order between an ordinary article and the payment.
  // The sums at the end are the same for all of them.
  test.each<[string, () => Promise<unknown>]>([
    [
      'is refused at first',
      async () => {
        shop.faults.queryGoodsPreSalesOrderInfo = 'refused';
        await release();
        // The refused release must leave the cart as it was, with just the article entered before.
        expect(sale.salesGoodsList.map(({ goodsName }) => goodsName)).toEqual(['红富士苹果（一级）']);
        await release();
      },
    ],
    [
      'waits for a sale of services',
      async () => {
        await release();
        await go('service');
        await enter('FW001');
        await go('goods');
      },
    ],
    [
      'outlives another screen, also when it was paid among the records',
      async () => {
        endedInRecords.set('YSD0001', 'paid');
        await release();
        leaveSale(sale);
        replaceSale(sale);
        restoreSale(sale);
      },
    ],
    [
      'can’t be held',
      async () => {
        await release();
        expect(holdSale(shop.cashier)).toBe(false);
      },
    ],
    [
      'would become another pre-sale',
      async () => {
        await release();
        // Cancelling means going back: the order stays in the cart and the pre-sale isn't entered.
        const [entered] = await answering(enterMode(shop.cashier, 'pre_goods'), 'cancel');
        expect(entered).toBe(false);
      },
    ],
    [
      'is paid for without an answer',
      async () => {
        await release();
        shop.faults.settlementSales = 'answerLost';
        expect(await pay()).not.toBe('');
      },
    ],
  ])('the advance of an order counts once: it %s', async (_, onTheWay) => {
    await enter('1184');
    await onTheWay();
    await nextTick();
    messageBoxes.length = 0;
    expect(await pay()).toBe('');
    // 218 in all, of which 100 were paid ahead. Losing the advance would raise the cash; counting
    // it twice would add a line.
    expect(paid()).toEqual([
      ['cash', 118],
      ['pre_pay', 100],
    ]);
    // An order that has been paid out can't come into the cart again.
    await release();
    expect(sale.preSalesOrder).toBeNull();
  });
});
