/*
 * Feeds small fixed goods to the functions that print a slip's goods and compares the result with
 * what should stand on paper. Most cases build a context with slip(), pass it on with plain data,
 * and let onPaper split the joined texts at their line breaks, so the blanks in an expected row
 * are part of the check. Amounts are whole numbers of which 10000 make 1.00 on paper. The cases
 * share milk and apples and spread them into copies, so no case changes what another one sees.
 */
import { expect, test } from 'vitest';
import {
  depositedGoods,
  goodsCount,
  pickedGoods,
  type SlipContext,
  sentGoods,
  soldGoods,
} from './goods-lines';
import type { PrintGoodsLine } from './print-data';
import type { SlipType } from './slip-kinds';
import { readSlipSettings, type SlipSettings } from './slip-settings';

/**
 * Settings given here win over the defaults, so a case names only what it is about.
 */
const slip = (
  tplType: SlipType = 'sales',
  settings: Partial<SlipSettings> = {},
  retail = false,
): SlipContext => ({
  tplType,
  settings: { ...readSlipSettings(), ...settings },
  retail,
});

/** As it stands on paper, with the blanks at its left. */
const onPaper = (texts: string[]) => texts.join('').replaceAll('\\n', '\n').split('\n');

/**
 * The dealPrice lies 100000 below the salesPrice, which brings out the discount note of 10.00.
 */
const milk: PrintGoodsLine = {
  goodsCode: 'A123',
  goodsName: '有机高钙低脂纯牛奶礼',
  salesNumber: 2,
  salesPrice: 599000,
  dealPrice: 499000,
  totalPrice: 998000,
};
/**
 * Both prices are equal, so no discount note may follow. The broken quantity makes 1.25 × 88.00 =
 * 110.00, long enough to push the row to the left.
 */
const apples = {
  ...milk,
  goodsName: '苹果',
  salesNumber: 1.25,
  salesPrice: 880000,
  dealPrice: 880000,
  totalPrice: 1100000,
};

test('goods stand in columns on both papers', () => {
  // Milk has 11 characters of values and keeps the fixed column: 32 - 17 = 15 blanks. Apples have
  // 15, more than 12, so their row starts after 32 - (15 + 5) = 12 blanks.
  expect(onPaper(soldGoods({ goodsList: [milk, apples] }, slip()))).toEqual([
    '',
    '--------------------------------',
    'A123  有机高钙低脂纯牛奶礼',
    '               2  49.90  99.80',
    '零售价:59.90 优惠:10.00',
    '--------------------------------',
    'A123  苹果',
    '            1.25  88.00  110.00',
  ]);
  // Only the line length moves the column: 44 - 17 = 27 blanks.
  expect(onPaper(soldGoods({ goodsList: [milk] }, slip('sales', { wide: true, printLength: 44 })))).toEqual([
    '',
    '--------------------------------------------',
    'A123  有机高钙低脂纯牛奶礼',
    '                           2  49.90  99.80',
    '零售价:59.90 优惠:10.00',
  ]);
});

const guides = { shopContainer: true, printGuideName: true };

// A bare name keeps 12 characters; with a mark or a guide it keeps 8, and the addition itself is
// never cut.
test.each<[string, Partial<PrintGoodsLine>, Partial<SlipSettings>, string]>([
  ['a long name is cut', {}, {}, '一二三四五六七八九十甲乙'],
  ['a gift keeps its mark', { ispromotion: '1' }, {}, '一二三四五六七八(赠品)'],
  [
    'a gift from the cashier',
    { ispromotion: 1, disFlag: 'SEND' },
    { promotionGoodsName: '(送)' },
    '一二三四五六七八(赠送)',
  ],
  ['a promotion price', { inPromotion: true }, {}, '一二三四五六七八(促销)'],
  ['a coupon', { ticketFlag: true }, guides, '一二三四五六七八(券)'],
  ['with its guide', { guideNo: '07', guideName: '小李' }, guides, '一二三四五六七八 (导:[07]小李)'],
  ['without a guide', {}, { shopContainer: true }, '一二三四五六七八 (导:[----])'],
  ['characters that would hurt', { goodsName: '5" 管\\子' }, {}, '5管子'],
  ['characters of two units stay whole', { goodsName: '𠮷'.repeat(20) }, {}, '𠮷'.repeat(12)],
])('names: %s', (_, line, settings, expected) => {
  // The case is spread last so that it can replace the long name too.
  const goods = { ...milk, goodsName: '一二三四五六七八九十甲乙丙丁', ...line };
  // Index 2 is the name: the rule before the goods starts with a line break, which leaves an empty
  // first line.
  expect(onPaper(soldGoods({ goodsList: [goods] }, slip('sales', settings)))[2]).toBe(`A123  ${expected}`);
});

test('coupons that share a line come to what they are worth together', () => {
  // The line's own amount must win: 2 × -5.00 would give -10.00, but -8.00 is expected.
  const coupons = { ...milk, salesNumber: 2, salesPrice: 0, dealPrice: -50000, amount: -80000 };
  expect(onPaper(soldGoods({ goodsList: [coupons] }, slip())).slice(3)).toEqual([
    '               2  -5.00  -8.00',
  ]);
});

test('retail prices replace the discount note', () => {
  // The amount is worked out anew from the retail price, 2 × 59.90 = 119.80, instead of taken from
  // totalPrice.
  expect(onPaper(soldGoods({ goodsList: [milk] }, slip('sales', {}, true))).slice(3)).toEqual([
    '               2  59.90  119.80',
  ]);
});

test('freight and given coupons follow the goods', () => {
  // The goods list is empty but present; without any list soldGoods returns nothing at all, not
  // even the freight.
  const data = {
    goodsList: [],
    freightPrice: 100000,
    freightDiscount: 50000,
    ticketTotalNumber: 2,
    giftCouponsCount: 1,
  };
  expect(onPaper(soldGoods(data, slip('sales', { printTicketNumber: true })))).toEqual([
    '',
    '--------------------------------',
    '运费           10.00',
    '运费券抵扣     -5.00',
    '',
    '赠券信息：优惠券2张、礼品卡1张',
  ]);
});

test('grouped by guide, with the coupons that lowered the goods of each', () => {
  // The quotes in the name must be gone on paper.
  const share = {
    ticketId: 'T1',
    ticketName: '满减"券"',
    ticketShareMoney: 30000,
    salesNumber: 1,
    dealPrice: -50000,
  };
  // Guide 20 comes before guide 3 here and must print after it. The line with ticketFlag belongs
  // to no group and isn't printed, but it still counts as a piece.
  const goodsList = [
    { ...milk, guideNo: '20', guideName: '小王', ticketPojoList: [share] },
    { ...apples, guideNo: '3', guideName: '小李' },
    { ...milk, ticketFlag: true, salesNumber: 1 },
    { ...apples, guideNo: '20', guideName: '小王', ticketPojoList: [{ ...share, ticketShareMoney: 20000 }] },
  ];
  const grouped = slip('sales', { posSaleGuidGroupPrint: true });
  // The two shares of T1 lie on different goods of one guide and print once: 30000 + 20000 =
  // 50000, so -5.00.
  expect(onPaper(soldGoods({ goodsList }, grouped))).toEqual([
    '',
    'A123  苹果',
    '            1.25  88.00  110.00',
    '销售导购员：小李',
    '--------------------------------',
    '',
    'A123  有机高钙低脂纯牛奶礼',
    '               2  49.90  99.80',
    'A123  苹果',
    '            1.25  88.00  110.00',
    '满减券',
    '               1  -5.00  -5.00',
    '销售导购员：小王',
  ]);
  // 2 + 1.25 + 1 + 1.25, the unprinted coupon line included.
  expect(goodsCount({ goodsList }, grouped.settings)).toBe(5.5);
});

test('an exchange shows first what came back', () => {
  // The line with quantity 0 is neither returned nor sold and must not show up in either part.
  const goodsList = [milk, { ...milk, salesNumber: -1 }, { ...milk, salesNumber: 0 }];
  expect(onPaper(soldGoods({ goodsList }, slip('goodsExchange', { posSaleGuidGroupPrint: true })))).toEqual([
    '',
    'A123  有机高钙低脂纯牛奶礼',
    '               -1  49.90  -49.90',
    '销售导购员：----',
    '--------------------------------',
    '',
    'A123  有机高钙低脂纯牛奶礼',
    '               2  49.90  99.80',
    '销售导购员：----',
  ]);
});

test('coupons and discounts count as pieces unless the shop says no', () => {
  // Three lines of 2 pieces each: the second is a coupon by its ticketId, the third a discount by
  // its negative price. Only the first is left when the shop doesn't count them.
  const goodsList = [milk, { ...milk, ticketId: 'T1' }, { ...milk, dealPrice: -100 }];
  expect(goodsCount({ goodsList }, slip().settings)).toBe(6);
  expect(goodsCount({ goodsList }, slip('sales', { countPromotionTicket: false }).settings)).toBe(2);
});

test('a cancelled take-out turns the signs', () => {
  // The freight turns negative and its discount positive, for both go back.
  const data = { sendGoodsList: [apples], freightPrice: 100000, freightDiscount: 50000 };
  expect(onPaper(sentGoods(data, slip('takeout_cancel')))).toEqual([
    '',
    'A123  苹果  -1.25',
    '--------------------------------',
    '运费           -10.00',
    '运费券抵扣     5.00',
  ]);
  // Without a freightPrice in the record the whole freight block stays away, its rule included.
  expect(onPaper(sentGoods({ sendGoodsList: [apples] }, slip('takeout')))).toEqual(['', 'A123  苹果  1.25']);
});

test('what stays in the shop, and what leaves it', () => {
  // The second line carries a ticketId and must not print as deposited goods.
  const goodsNumberList = [
    { ...apples, salesNumber: 5, pickNumber: 2, pickInNumber: 1, depositNumber: 3 },
    { ...apples, ticketId: 'T1' },
  ];
  // Bought 5, fetched now 1, left 5 - 2 - 1 = 2.
  const left = '              5     1    2';
  expect(onPaper(depositedGoods({ goodsNumberList }, slip('depositPick')))).toEqual(['A123 苹果', left, '']);
  // A reprint doesn't subtract the pickInNumber again: 5 - 2 = 3.
  expect(onPaper(depositedGoods({ goodsNumberList, type: 'reprint' }, slip('depositPick')))[1]).toMatch(/3$/);
  expect(onPaper(depositedGoods({ goodsNumberList }, slip('deposit')))[1]).toBe('              3     5');

  // Left are 5 - 1 - 2 = 2. The row takes 16 characters, so its indent of 18 blanks shrinks to 16
  // to stay within 32.
  const pickGoodsList = [{ ...apples, salesNumber: 5, pickedNumber: 1, pickingNumber: 2 }];
  expect(onPaper(pickedGoods({ pickGoodsList }, slip('prepick', { printDisableLine: true })))).toEqual([
    '',
    'A123 苹果',
    '                5       2      2',
  ]);
});
