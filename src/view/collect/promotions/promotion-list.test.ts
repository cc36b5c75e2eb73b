/*
 * Plays the cashier on the promotion list against a till from the member fixture: it opens the
 * list, ticks entries, answers boxes and questions, submits, and looks at the sale. Setup before
 * each test puts a served member and two goods lines in the cart, and gives the tests a new `till`
 * and `list`. A choice lives in `list.draft` until it is submitted, so many tests compare the sale
 * before and after. The list often stops to wait for the cashier, so the helpers let pending work
 * run before the next key is pressed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PromotionEntry } from '@/backend/contract/promotion';
import { app } from '@/core/application';
import { bridge, useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { offerOperations } from '@/core/screen/operations';
import { passingNotice } from '@/core/screen/passing-notice';
import { askedText, endTextQuestion } from '@/global/ask-text';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { setParameters } from '../checkout/checkout-fixture';
import { useCoupon } from '../coupons/coupon-use';
import { openMemberService } from '../member/member-fixture';
import { delService } from '../modes/service-sale';
import { addUnit, isOffered, searchGift } from './gift-choice';
import { usePromotionList } from './promotion-list';

const MEMBER = '80000002';
const [FORMULA, TEA, MANGO] = ['6999030100016', '6999010100036', '6999010200040'];
const TEN_OFF = '20260101000000000005';
const SERVICE_COUPON = '20260101000000000009';

// The wait for painting ends at once, so no test depends on a frame being drawn.
vi.mock('@/core/screen/painted', () => ({ painted: async () => {} }));

let till: ReturnType<typeof openMemberService>;
let list: ReturnType<typeof usePromotionList>;
const stored = new Map<string, string>();

beforeEach(async () => {
  // There is no `getItem` here: code that tried to read the snapshot back would throw.
  vi.stubGlobal('localStorage', {
    setItem: (key: string, text: string) => stored.set(key, text),
    removeItem: (key: string) => stored.delete(key),
  });
  till = openMemberService();
  till.serve(MEMBER);
  // Both scans of the formula land on one line, so the cart has two lines, with prices 218 and 3
  // in the tests below.
  await till.scan(FORMULA!, FORMULA!, `8*${TEA}`);
  list = usePromotionList(till.cashier);
});
afterEach(() => {
  till.close();
  vi.unstubAllGlobals();
});

/** All that a choice could have touched. The list that was shown is no choice. */
const sale = () => {
  const { promotions, salesGoodsList, coupons, handOver } = till.sale;
  // Text is a copy of this moment. Kept objects would change along with the sale, and the
  // comparison would prove nothing.
  return JSON.stringify({
    salesGoodsList,
    coupons,
    handOver,
    promotions: { ...promotions, promotionshowList: null },
  });
};
/**
 * A timer runs after the promise callbacks already queued, so the list gets as far as it can
 * without another key from the cashier.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
const total = () => list.draft.value!.business.total(list.draft.value!.lines);
/**
 * The order is that of the list, not of the ticking: p01, p05, p08, p07, p03 come back sorted.
 */
const ticked = () => list.draft.value!.list.flatMap(({ id, realChecked }) => (realChecked ? id : []));
/**
 * The entry is looked up anew because the draft may have been replaced. The selection itself isn't
 * awaited: it may stay open until a question is answered, and awaiting it would hang the test.
 */
const tick = async (id: string) => {
  list.selectPromotion(list.draft.value!.list.find((entry) => entry.id === id)!);
  await settled();
};
/**
 * Answers the newest box, so a box must be open by now.
 */
const answer = async (how: 'confirm' | 'cancel') => {
  answerBox(messageBoxes.at(-1)!.id, how);
  await settled();
};
/**
 * Null stands for leaving the question without a text.
 */
const type = async (text: string | null) => {
  await endTextQuestion(text);
  await settled();
};
/**
 * Needs an open gift choice. For a gift that is short this stays pending until its box is
 * answered, so such callers keep the promise and answer first.
 */
const chooseGift = async (barCode: string) => {
  const choice = list.gifts.value!;
  addUnit(choice, choice.gifts.find((gift) => gift.barCode === barCode)!);
  await list.submitGifts();
  await settled();
};

/** What the cashier does while the list is open. None of it may reach the sale. */
const attempts: Record<string, () => Promise<unknown>> = {
  'ticks and lets go': async () => {
    // p02 takes 250000 off the draft's total, and a second tick gives the same amount back.
    const plain = total();
    await tick('p02');
    expect([total(), ticked()]).toEqual([plain - 250000, ['p02']]);
    await tick('p02');
    expect([total(), ticked()]).toEqual([plain, []]);
  },
  'gives up gifts, points and a paper coupon, each on top of an earlier choice': async () => {
    await tick('p01');
    const before = list.draft.value;
    await tick('p03');
    list.leaveGifts();
    await settled();
    for (const id of ['p06', 'p07']) {
      await tick(id);
      expect(askedText.value).toBeTruthy();
      await type(null);
    }
    // `toBe` asks for the very same object: a step that is given up may not even put an equal
    // draft in its place.
    expect(list.draft.value).toBe(before);
  },
  'is refused at each step': async () => {
    await tick('p01');
    const before = list.draft.value;
    // The backend method that is to fail, the promotion whose tick leads to it, and the text that
    // its question needs.
    for (const [method, id, text] of [
      ['selectedPromotionProcess', 'p05', null],
      ['checkTicketNo', 'p06', 'ZQ100001'],
      ['checkMemberPoints', 'p07', '150'],
    ] as const)
      for (const fault of ['refused', 'unreachable', 'nothing', 'noLists'] as const) {
        till.faults[method] = fault;
        await tick(id);
        if (text) await type(text);
        // One box for each failure. It is answered right away, or the next round would count two.
        expect([messageBoxes.length, list.draft.value === before]).toEqual([1, true]);
        await answer('confirm');
      }
    // A refused submission leaves the list open with its draft, so the cashier can try again.
    for (const fault of ['refused', 'unreachable', 'noLists'] as const) {
      till.faults.submitPromotion = fault;
      await list.submitPromotion();
      expect([messageBoxes.length, list.draft.value === before]).toEqual([1, true]);
      await answer('confirm');
    }
  },
  'chooses a gift that is short, and doesn’t want it to wait here': async () => {
    await tick('p03');
    const chosen = chooseGift(MANGO!);
    await settled();
    await answer('confirm');
    await chosen;
    expect(ticked()).toEqual(['p03']);
    // Not awaited: the submission stops at the question whether the missing gift may wait in the
    // shop.
    const submitted = list.submitPromotion();
    await settled();
    expect(till.told()[0]).toContain('需要自动寄存：1');
    await answer('cancel');
    await submitted;
    // After the refusal the stock is told again without the deposit. Nobody waits for this box, so
    // the submission has ended while it is still open.
    expect(till.told()).toEqual([expect.stringMatching(/^\[.*\]当前库存：\d+，赠送：1；$/)]);
    await answer('confirm');
    // The choice begins anew.
    expect([ticked(), list.draft.value!.gifts]).toEqual([[], {}]);
  },
};

test.each(Object.keys(attempts))('a cashier who %s finds the sale as it was', async (name) => {
  const before = sale();
  await list.queryPromotion();
  // Opening the list has stored one snapshot; closing it must take that away again.
  expect(stored.size).toBe(1);
  await attempts[name]!();
  expect(sale()).toBe(before);
  list.close();
  expect([sale(), list.draft.value, stored.size]).toEqual([before, null, 0]);
});

test('coupons are given up with the choice that needs it, not with the question', async () => {
  expect(useCoupon(till.sale, TEN_OFF)).toBeNull();
  const before = sale();
  // The question must be there as soon as `queryPromotion` gives back its promise, since its text
  // is read before anything is awaited.
  const open = async (how: 'confirm' | 'cancel') => {
    const opened = list.queryPromotion();
    expect(till.told()).toEqual(['操作提示选择促销，将导致所有已选优惠券取消']);
    await answer(how);
    await opened;
  };
  await open('cancel');
  expect([list.draft.value, sale()]).toEqual([null, before]);
  // Agreeing only lets the list open on a cart without coupons. The sale keeps its own until a
  // choice is submitted, so closing the list brings nothing back: nothing was taken.
  await open('confirm');
  await tick('p01');
  list.close();
  expect(sale()).toBe(before);

  await open('confirm');
  await tick('p01');
  await list.submitPromotion();
  expect(till.prices()).toEqual([218, 3, -10]);
  expect(till.sale.coupons.goodsTicketRelationList).toEqual({});
});

test('an accepted choice changes the sale all at once, and can be changed again', async () => {
  await list.queryPromotion();
  for (const id of ['p01', 'p05', 'p08']) await tick(id);
  await tick('p07');
  await type('150');
  // Closes the box that reports the points as exchanged.
  await answer('confirm');
  await tick('p03');
  const chosen = chooseGift(MANGO!);
  await settled();
  await answer('confirm');
  await chosen;
  const submitted = list.submitPromotion();
  await settled();
  await answer('confirm');
  await submitted;

  expect(passingNotice.value).toContain('母婴返利券');
  const { promotions, handOver, salesGoodsList } = till.sale;
  // The 10 off comes from p01, the gift costs 0, and the 150 points take off 1.5. The two other
  // promotions add no line.
  expect(till.prices()).toEqual([218, 3, -10, 0, -1.5]);
  expect(salesGoodsList.map(({ goodsIndex }) => goodsIndex)).toEqual([0, 1, 2, 3, 4]);
  expect(promotions).toMatchObject({
    usedPointAmount: 150,
    tickClassMap: { 母婴返利券: { sendedNum: 2 } },
    showPromotionAcctBook: [{ name: '周年庆储值卡', giftAmount: 300000 }],
  });
  // One promotion id for each of the five that were ticked.
  expect(new Set(promotions.gpRelations!.map(({ promotionId }) => promotionId)).size).toBe(5);
  expect(handOver.depositList).toMatchObject([{ barCode: MANGO, depositNumber: 1 }]);

  await list.queryPromotion();
  expect(ticked()).toEqual(['p01', 'p03', 'p05', 'p07', 'p08']);
  // The ids are gathered once, before the first tick, so unticking doesn't shorten the loop.
  for (const id of ticked()) await tick(id);
  // With nothing ticked this must still reach the store, because the sale carries relations from
  // the first choice.
  await list.submitPromotion();
  expect(till.prices()).toEqual([218, 3]);
  expect(till.sale.promotions).toMatchObject({ usedPointAmount: 0, showPromotionAcctBook: [] });
});

test('the store hears again what it has said of a promotion, and that a gift was looked for', async () => {
  const { callSync, ...store } = bridge();
  const sent: unknown[] = [];
  useBridge({
    ...store,
    callSync(className, method, args) {
      // The place of the promotion list among the arguments, for the two methods that are listened
      // to. Other calls pass unread.
      const place = { checkRuleGiftGoodsNum: 1, submitPromotion: 1 }[method];
      const list: PromotionEntry[] = place ? JSON.parse(String(args[place])) : [];
      sent.push(...list.flatMap(({ id, dNum, realChecked }) => (id === 'p03' ? [[dNum, realChecked]] : [])));
      const answer = callSync(className, method, args);
      // The store's answer is made to name a `dNum` of 2, which must come back in both recorded
      // calls.
      return method === 'selectedPromotionProcess'
        ? answer!.replace('"id":"p03"', '"id":"p03","dNum":2')
        : answer;
    },
  });
  await list.queryPromotion();
  await tick('p03');
  expect(await searchGift(list.gifts.value!, '6999010200019')).toBe(true);
  await list.submitGifts();
  await settled();
  await list.submitPromotion();
  expect(sent).toEqual([
    [2, true],
    [2, true],
  ]);
});

test('a gift is credited to who sold the goods for which it is given', async () => {
  // Both settings are needed, or gifts keep no guide.
  setParameters({ shopContainer: 'true', isAllowPromotionGoodsGuide: 'true' });
  const [formula, tea] = till.sale.salesGoodsList;
  Object.assign(formula!, { guideId: 'g1', guideNo: '1', guideName: '甲' });
  Object.assign(tea!, { guideId: 'g2', guideNo: '2', guideName: '乙' });
  await list.queryPromotion();
  await tick('p03');
  await chooseGift('6999010200019');
  await list.submitPromotion();
  // The first guide in the cart is g1, so g2 shows that the credit went by the goods and not by
  // the fallback.
  expect(till.sale.salesGoodsList.at(-1)).toMatchObject({ ispromotion: '1', guideId: 'g2', guideName: '乙' });
});

test('services have promotions of their own, with services to choose from', async () => {
  const service = { price: 3000000, discountPrice: 0, transactionPrice: 3000000, cardNumber: 1 };
  // Only the mode and the services change. The goods stay in the sale, as the last line checks.
  Object.assign(till.sale, {
    mode: 'service',
    salesServiceList: [{ id: 's', cardName: '洗衣卡', ...service }],
  });
  expect(useCoupon(till.sale, SERVICE_COUPON)).toBeNull();
  const opened = list.queryPromotion();
  expect(till.told()).toEqual(['操作提示服务促销，将导致所有已选优惠券取消']);
  await answer('confirm');
  await opened;
  await tick('s01');
  const choice = list.gifts.value!;
  expect(choice.gifts.filter(isOffered).map(({ cardName }) => cardName)).toEqual([
    '婴儿抚触体验',
    '亲子泳池体验',
  ]);
  addUnit(choice, choice.gifts[1]!);
  // One gift is allowed, so this second unit is refused with a message and the first one stays
  // chosen.
  addUnit(choice, choice.gifts[0]!);
  expect(choice.message).toBe('赠品项数量不能大于1');
  await list.submitGifts();
  await settled();
  await list.submitPromotion();
  // The coupon on which the cashier stood has gone.
  expect(till.sale.salesServiceList).toMatchObject([
    { cardName: '洗衣卡', checked: true },
    { cardName: '亲子泳池体验', cardNumber: 1 },
  ]);
  const deleted = delService(till.sale);
  expect(till.told()).toEqual(['操作提示删除带促销的服务，将导致所有已选优惠促销取消']);
  await answer('confirm');
  await deleted;
  // The gift goes with the service for which it was given.
  expect(till.sale.salesServiceList).toEqual([]);
  expect(till.sale.salesGoodsList).toHaveLength(2);
});

test('before the payment a cart shows its promotions once, and may have to choose one', () => {
  const shown = vi.fn();
  const takeBack = offerOperations({ showPromotions: shown });
  // Counts how often one attempt to pay asks for the list; the clearing makes each count start at
  // 0.
  const settle = (skips?: boolean) => {
    till.settle(skips);
    const times = shown.mock.calls.length;
    shown.mockClear();
    return times;
  };
  setParameters({ isPromotionCheckFlag: 'true' });
  // Without the cashier's right to query promotions, the check alone shows nothing.
  expect(settle()).toBe(0);
  app.userToken.queryPromotion = true;
  expect([settle(false), settle(false)]).toEqual([1, 0]);
  setParameters({ isMustPromotionCheckFlag: '1' });
  // Now that a choice is a must, the list comes again although this cart has seen it, unless the
  // attempt says that it skips promotions.
  expect([settle(false), settle(true)]).toEqual([1, 0]);
  takeBack();
});

test('the payment goes on once a choice from its list is accepted, and not when the list is closed', async () => {
  setParameters({ isMustPromotionCheckFlag: '1' });
  app.userToken.queryPromotion = true;
  const takeBack = offerOperations({ showPromotions: list.showPromotions });
  till.settle();
  // Closing answers the waiting payment with false, so no pay dialog may follow.
  list.close();
  await settled();
  expect(currentPayDialog()).toBeNull();
  till.settle();
  await tick('p01');
  await list.submitPromotion();
  await settled();
  expect(currentPayDialog()).not.toBeNull();
  takeBack();
});

test('a promotion on the cart stays chosen where the store doesn’t say so', async () => {
  setParameters({ isMustPromotionCheckFlag: '1' });
  app.userToken.queryPromotion = true;
  const told = bridge();
  useBridge({
    ...told,
    callSync: (className, method, ...more) => {
      const text = told.callSync(className, method, ...more);
      // A key whose value becomes undefined is left out of the JSON, at whatever depth it stands.
      const withoutChoice = (name: string, value: unknown) => (name === 'realChecked' ? undefined : value);
      return method === 'selectPromotion' ? JSON.stringify(JSON.parse(text!), withoutChoice) : text;
    },
  });
  await list.queryPromotion();
  await tick('p01');
  await list.submitPromotion();
  const shown = vi.fn();
  const takeBack = offerOperations({ showPromotions: shown });
  // Paid for twice, with the dialog closed in between: the cart has its promotion, so neither
  // attempt may ask for one.
  till.settle(false);
  closePayDialog();
  till.settle(false);
  closePayDialog();
  await list.queryPromotion();
  expect([shown.mock.calls.length, ticked()]).toEqual([0, ['p01']]);
  takeBack();
});
