/*
 * Runs releases on a small cart and compares what is left, mostly as triples of bar code, number
 * and deal price. The store is a bridge that answers at once, so a release without a question is
 * complete when its call returns, and some tests don't await it. A release with a question stops
 * at a message box, which the test has to answer before it awaits the result. The sale, the bar
 * codes asked about, the coupon answer, the app and the message boxes are shared, so they are set
 * anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { reactive } from 'vue';
import { app, newApplication } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { isPreSale, newSale, replaceSale, type Sale, type SalesGoodsLine } from '../sale-state';
import {
  beforeDiscount,
  combinedRelease,
  couponRelease,
  giveCouponBack,
  packageRemoval,
  promotionRelease,
  type ReleaseRules,
  release,
  releaseChosen,
  releasedText,
} from './releases';

/** Goods for 20.00, to members 19.00, holders of the paid membership 17.00. */
const line = (barCode: string, more: Partial<SalesGoodsLine> = {}): SalesGoodsLine => ({
  goodsId: barCode,
  id: barCode,
  no: barCode,
  barCode,
  goodsName: barCode,
  quantity: 100,
  salesPrice: 20000,
  memberPrice: 19000,
  oriSalesPrice: 20000,
  oriSMmberPrice: 19000,
  superSalesPrice: 17000,
  salesNumber: 1,
  dealPrice: 20000,
  totalPrice: 20000,
  ...more,
});

/**
 * No price is agreed on here, so a release doesn't go back to `oriDealPrice`: it works the price
 * out from the goods' own prices and clears that field.
 */
const promoted = { inPromotion: true, inPromotionId: 'p', dealPrice: 15000, oriDealPrice: 20000 };
const gift = { ispromotion: '1', dealPrice: 0 };
/**
 * The share is negative while `shareTicketMoney` on the line is positive. `withoutCoupon` takes
 * the absolute value, so that 2000 less a share of -1000 leaves 1000, not 3000.
 */
const share = (ticketNo: string) => ({ ticketNo, ticketId: `id-${ticketNo}`, ticketShareMoney: -1000 });
const withCoupon = { inTicketFlag: true, shareTicketMoney: 1000, ticketPojoList: [share('T1')] };
/**
 * A coupon is a line of the cart too. Its number and id must match those of `share`, because
 * giving a coupon back finds the line by either of them.
 */
const coupon = (ticketNo = 'T1') =>
  line('券', { ticketFlag: true, ticketNo, ticketId: `id-${ticketNo}`, dealPrice: -1000, checked: false });
/**
 * Spread this after `promoted`: its `oriDealPrice` of 16000 has to win over 20000, since that is
 * the price an agreed line returns to.
 */
const agreed = { smgGoodsPrice: true, manualDiscount: 'DZ', oriDealPrice: 16000 };

let sale: Sale;
let asked: string[];
/** What the store says of the coupons: the lines as they are, unless a test knows better. */
let recheck: (lines: SalesGoodsLine[]) => object;

/** Tea has a discount for everybody, and another one in a pre-sale. */
function automaticDiscount({ barCode }: SalesGoodsLine, activity: string) {
  asked.push(barCode);
  // The activity has passed through `String`, so outside a pre-sale it must arrive as an empty
  // string; an undefined one would become a word and give 11000 instead of 18000. An empty answer
  // means no automatic discount.
  return barCode === 'tea' ? { autoDiscount: true, dealPrice: activity ? 11000 : 18000 } : {};
}

beforeEach(() => {
  // The array is emptied in place because the module that shows the boxes holds the same one.
  messageBoxes.length = 0;
  asked = [];
  recheck = (lines) => ({ result: 'success', data: lines });
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  Object.assign(app, newApplication(), { currentUser: { id: 'c', officeId: 's1' } });
  useBridge({
    callSync: (_, method, args) => {
      // The goods come first in the question for an automatic discount, but second in the one for
      // coupons, where the member's id precedes them.
      const lines = JSON.parse(String(args[method === 'validateTicketsByGoods' ? 1 : 0]));
      const data = { autoDiscountGoods: automaticDiscount(lines, String(args[4])) };
      return JSON.stringify(
        method === 'validateTicketsByGoods' ? recheck(lines) : { result: 'success', data },
      );
    },
    callAsync: () => {},
  });
  // Lines read from a reactive sale are proxies, which is why `lineFor` compares them by their raw
  // records.
  sale = reactive(newSale());
});
afterEach(() => vi.restoreAllMocks());

const put = (lines: SalesGoodsLine[]) => replaceSale(sale, { salesGoodsList: lines });
const cart = () =>
  sale.salesGoodsList.map(({ barCode, salesNumber, dealPrice }) => [barCode, salesNumber, dealPrice]);

test('the payment names what has made way for a change, and nothing that stayed or was never chosen', () => {
  // `noteReleased` keeps a flag once it is set, so each call needs the cleared `released` that
  // `put` brings. Otherwise the second text would still name both kinds, and the last would not be
  // null.
  const told = (lines: SalesGoodsLine[], rules: ReleaseRules) => {
    put(lines);
    release(sale, rules, null);
    return releasedText(sale);
  };
  const both = () => [line('a', { ...promoted, ...withCoupon }), coupon()];
  expect([
    told(both(), combinedRelease),
    told(both(), promotionRelease),
    told(both(), couponRelease),
    told([line('tea', { inPromotion: true, autoDiscount: true })], combinedRelease),
  ]).toEqual([
    '所有已选促销和优惠券已取消，可重新选择',
    '所有已选优惠促销已取消，可重新选择',
    '所有已选优惠券已取消，可重新选择',
    null,
  ]);
});

/**
 * The rules depend on what is in the cart, so they are made only after the lines have been put
 * there.
 */
const forPackage = (id: string) => (current: Sale) => packageRemoval(current, id);

// Each row has a name, the lines, the rules and the cart that is left. In the row with an agreed
// price, the first line returns to its 16000. The other also costs 16000, but `readyToPrice` takes
// it back to 20000 before lines are joined, so the two differ and stay apart.
test.each<[string, SalesGoodsLine[], ReleaseRules | ((current: Sale) => ReleaseRules), unknown[][]]>([
  [
    'promoted goods join their equals and cost what they cost',
    [line('a', promoted), line('b'), line('a')],
    promotionRelease,
    [
      ['a', 2, 20000],
      ['b', 1, 20000],
    ],
  ],
  [
    'gifts go, unless they may stay as sold goods; a gift given by hand stays',
    [
      line('a', promoted),
      line('b', gift),
      line('c', { ...gift, recoveryFlag: true }),
      line('d', { ...gift, disFlag: 'SEND' }),
    ],
    promotionRelease,
    [
      ['a', 1, 20000],
      ['c', 1, 20000],
      ['d', 1, 0],
    ],
  ],
  [
    'a price agreed on in an order stays, and joins no other that is equal by chance',
    [line('a', { ...promoted, ...agreed }), line('a', { dealPrice: 16000 })],
    combinedRelease,
    [
      ['a', 1, 16000],
      ['a', 1, 20000],
    ],
  ],
  [
    'the store takes off by itself what it takes off any buyer',
    [line('tea', { ...promoted, autoDiscount: true }), line('tea', { dealPrice: 18000, autoDiscount: true })],
    promotionRelease,
    [['tea', 2, 18000]],
  ],
  [
    'a discount by hand goes with the promotion of its goods',
    [
      line('a', { ...promoted, manualDiscount: 'DZ', oriDealPrice: 12000 }),
      line('b', { manualDiscount: 'DZ', dealPrice: 12000 }),
    ],
    promotionRelease,
    [
      ['a', 1, 20000],
      ['b', 1, 12000],
    ],
  ],
  [
    'beside coupons it stays',
    [line('a', { ...promoted, manualDiscount: 'DZ', oriDealPrice: 12000 }), coupon()],
    combinedRelease,
    [['a', 1, 12000]],
  ],
  [
    'goods that get a discount by hand get no other',
    [line('tea', { dealPrice: 18000, autoDiscount: true })],
    beforeDiscount(combinedRelease),
    [['tea', 1, 20000]],
  ],
  [
    'coupons outlive the promotions, and neither join each other nor their goods',
    [line('a', { ...promoted, ...withCoupon }), line('a'), coupon('T1'), coupon('T2')],
    promotionRelease,
    [
      ['a', 1, 20000],
      ['a', 1, 20000],
      ['券', 1, -1000],
      ['券', 1, -1000],
    ],
  ],
  [
    'without coupons, what they had kept at the regular price has its own again; a package keeps its price',
    [
      line('a', { ...withCoupon, normalPrice: true, ticketNormalPrice: 1, dealPrice: 25000 }),
      line('b', { ...withCoupon, goodsPackageId: 'P', promotionShare: '1', dealPrice: 9000 }),
      line('c', { ...withCoupon, ...promoted }),
      coupon(),
    ],
    couponRelease,
    [
      ['a', 1, 20000],
      ['b', 1, 9000],
      ['c', 1, 15000],
    ],
  ],
  [
    'a package leaves alone while nothing else was chosen',
    [
      line('a', { goodsPackageId: 'P' }),
      line('a', { goodsPackageId: 'Q', dealPrice: 9000 }),
      line('b', { dealPrice: 9000 }),
    ],
    forPackage('P'),
    [
      ['a', 1, 9000],
      ['b', 1, 9000],
    ],
  ],
  [
    'coupons and what they cover stay as they are beside it',
    [
      line('a', { goodsPackageId: 'P' }),
      line('b', { ...withCoupon, normalPrice: true, dealPrice: 25000 }),
      coupon(),
    ],
    forPackage('P'),
    [
      ['b', 1, 25000],
      ['券', 1, -1000],
    ],
  ],
  ['but not alone', [line('a', { ...withCoupon, goodsPackageId: 'P' }), coupon()], forPackage('P'), []],
  [
    'and takes the promotions along',
    [line('a', { goodsPackageId: 'P' }), line('b', promoted), line('b')],
    forPackage('P'),
    [['b', 2, 20000]],
  ],
])('%s', async (_, lines, rules, left) => {
  put(lines);
  await release(sale, typeof rules === 'function' ? rules(sale) : rules, null);
  expect(cart()).toEqual(left);
  // Nobody is asked without a question, and a coupon check that succeeds warns of nothing.
  expect(messageBoxes).toEqual([]);
});

test('the cashier is asked once, and told what goes; what he keeps is as it was', async () => {
  put([line('a', promoted), line('a', { checked: true })]);
  sale.promotions.usedPointAmount = 100;
  sale.handOver.depositList = [
    { goodsId: 'a', barCode: 'a', goodsName: 'a', salesNumber: 1, depositNumber: 1 },
  ];
  const before = JSON.stringify(sale);
  const answered = async (answer: 'cancel' | 'confirm') => {
    // Not awaited here: the box is already open when the call returns, and the promise would never
    // settle before `answerBox` is called.
    const released = release(sale, promotionRelease, { reason: '变更数量' });
    expect(messageBoxes.map(({ text }) => text)).toEqual([
      '变更数量，将导致所有已选优惠促销取消，且将会清空单品寄存数量',
    ]);
    answerBox(messageBoxes[0]!.id, answer);
    return released;
  };
  expect(await answered('cancel')).toBeNull();
  expect(JSON.stringify(sale)).toBe(before);

  // Taken before the release, because this line is merged into the first one and is no longer in
  // the cart afterwards.
  const [, second] = sale.salesGoodsList;
  const released = await answered('confirm');
  expect(released?.lineFor(second!)).toMatchObject({ salesNumber: 2, checked: true });
  // The store is asked once for two lines, since they join before they are priced.
  expect([sale.promotions.usedPointAmount, sale.handOver.depositList, asked]).toEqual([0, [], ['a']]);
});

test('lines that join keep the scan-to-buy orders of both', async () => {
  // Both lines name `o1_1,`, which must appear once after the merge. The orders are united, not
  // strung together, so their number is 2, while the goods add up to 3.
  put([
    line('a', { ...promoted, smgInfoStr: 'o1_1,', smgInfoNumber: 1 }),
    line('a', { salesNumber: 2, smgInfoStr: 'o1_1,o2_1,', smgInfoNumber: 2 }),
  ]);
  await release(sale, promotionRelease, null);
  expect(sale.salesGoodsList).toMatchObject([{ salesNumber: 3, smgInfoStr: 'o1_1,o2_1,', smgInfoNumber: 2 }]);
});

test('after a change of mode the lines have the prices of the new one', async () => {
  put([line('tea', { autoDiscount: true, dealPrice: 11000 }), line('a', promoted), coupon()]);
  expect(isPreSale(sale)).toBe(false);
  release(sale, combinedRelease, null);
  expect(cart()).toEqual([
    ['tea', 1, 18000],
    ['a', 1, 20000],
  ]);
  // The mode changes first and the release follows, since the store is asked for the mode that the
  // sale has at that moment. Tea goes back to 20000 and then gets 11000.
  Object.assign(sale, { mode: 'pre_activity', preSalesActivity: { id: 'x' } });
  release(sale, combinedRelease, null);
  expect(cart()).toEqual([
    ['tea', 1, 11000],
    ['a', 1, 20000],
  ]);
});

// An empty success keeps the coupon and only logs an error; a refusal lets the coupons go and
// warns the cashier. The goods cost 20000 in both cases, because the promotion is gone before the
// coupons are checked.
test.each<[string, object, unknown[][], string[]]>([
  [
    'no lines',
    { result: 'success', data: [] },
    [
      ['a', 1, 20000],
      ['券', 1, -1000],
    ],
    [],
  ],
  [
    'a refusal',
    { result: 'error', info: '券已过期' },
    [['a', 1, 20000]],
    ['券已过期，已选优惠券已取消，可重新选择'],
  ],
])('the store answers the question for the coupons with %s', async (_, answer, left, told) => {
  put([line('a', { ...promoted, ...withCoupon }), coupon()]);
  recheck = () => answer;
  await release(sale, promotionRelease, null);
  expect(cart()).toEqual(left);
  expect(messageBoxes.map(({ text }) => text)).toEqual(told);
});

// The first line keeps T2, so its share falls from 2000 to 1000 and its price stays 25000. The
// second has no coupon left, loses the regular price that came with it and costs 20000 again.
test('a coupon that is given back leaves its share, and the last one also the price', () => {
  const shares = [share('T1'), share('T2')];
  const held = { normalPrice: true, ticketNormalPrice: 1, dealPrice: 25000 };
  put([
    line('a', { ...held, inTicketFlag: true, shareTicketMoney: 2000, ticketPojoList: shares }),
    line('b', { ...held, ...withCoupon }),
    coupon('T1'),
    coupon('T2'),
  ]);
  giveCouponBack(sale, 'T1');
  expect(cart()).toEqual([
    ['a', 1, 25000],
    ['b', 1, 20000],
    ['券', 1, -1000],
  ]);
  expect(sale.salesGoodsList[0]).toMatchObject({ shareTicketMoney: 1000, ticketPojoList: [share('T2')] });
  // The result is assigned onto the old record, so a field disappears only because
  // `withoutCoupons` names it as undefined; leaving it out would keep the old value.
  expect(sale.salesGoodsList[1]!.inTicketFlag).toBeUndefined();
});

test('a promotion that only gives something is let go too, for whatever takes the ground from all of them', async () => {
  put([line('tea', { autoDiscount: true, inPromotion: true, dealPrice: 18000 })]);
  // The only trace of a chosen promotion: the line doesn't count, as its discount is automatic.
  // Without these relations nothing would be released and no box would open.
  sale.promotions.gpRelations = [{ promotionId: 'p' }];
  const released = releaseChosen(sale, { reason: '修改会员信息' });
  answerBox(messageBoxes[0]!.id, 'confirm');
  await released;
  expect([sale.promotions.gpRelations, cart()]).toEqual([null, [['tea', 1, 18000]]]);
});

test('a copy of the sale is released without the sale itself', async () => {
  put([line('a', promoted), line('a'), coupon()]);
  sale.handOver.depositList = [
    { goodsId: 'a', barCode: 'a', goodsName: 'a', salesNumber: 2, depositNumber: 1 },
  ];
  const before = JSON.stringify(sale);
  // The lines must be copied too, because a release writes into the records it is given.
  // `handOver` may be shared, since it is replaced as a whole and not changed.
  const copy = { ...sale, salesGoodsList: sale.salesGoodsList.map((each) => ({ ...each })) };
  await release(copy, promotionRelease, null);
  expect([copy.salesGoodsList.length, copy.handOver.depositList]).toEqual([2, []]);
  expect(JSON.stringify(sale)).toBe(before);
});
