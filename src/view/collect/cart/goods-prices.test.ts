/*
 * Pins down which of a line's many prices a buyer pays, with plain objects in and priced copies
 * out. Small builders supply a line, a buyer and grade prices, and each table row changes only
 * what its case turns on. The member rows run through pricedByLevel twice, the second time on its
 * own result, because a priced line carries its new prices into the next pricing. Automatic
 * discounts are checked apart, through automaticPrice, with and without a member.
 */
import { expect, test } from 'vitest';
import type { Member, SalesGoodsLine } from '../sale-state';
import { automaticPrice, type Buyer, pricedByLevel } from './goods-prices';

/**
 * Deal price 100 and member price 95 differ, so a result shows which of the two was taken.
 */
const goods = (more: Partial<SalesGoodsLine>): SalesGoodsLine => ({
  goodsId: 'g',
  id: 'g',
  no: 'g',
  barCode: 'g',
  goodsName: 'g',
  quantity: 9,
  salesPrice: 100,
  memberPrice: 95,
  dealPrice: 100,
  salesNumber: 1,
  totalPrice: 100,
  ...more,
});
/**
 * Without a second argument there is no paid membership, and pricedByLevel leaves the grade prices
 * unread.
 */
const buyer = (member: Partial<Member>, superMemberId = ''): Buyer & { member: Member } => ({
  member: { id: 'm', ...member },
  superMemberId,
  shopId: 's1',
  superMsLevelPriceOpen: false,
});
/**
 * An empty grade or shop makes a fallback entry. For G at s1 the search tries both together, the
 * shop alone, the grade alone, then neither, so 30 goes before 40, 50 and 60.
 */
const grades = (...prices: [string, string, number][]) => ({
  msSuperMemberGradeGoodsList: prices.map(([superMemberId, officeId, superSalesPrice]) => ({
    superMemberId,
    officeId,
    superSalesPrice,
  })),
});

// A grade price counts only below the member price just charged: 60 loses to 55, while 0 beats 95
// and takes the automatic discount off the line.
test.each<[string, Partial<SalesGoodsLine>, Buyer & { member: Member }, Partial<SalesGoodsLine>]>([
  [
    'the level by its digits',
    { memberPrice3: 80 },
    buyer({ levelId: 'V3' }),
    { dealPrice: 80, memberPrice: 80 },
  ],
  [
    'the multiple before the level',
    { memberPrice2: 85, memberPrice3: 80 },
    buyer({ levelId: '3', loyaltyMultiple: 2 }),
    { dealPrice: 85 },
  ],
  [
    'the special price before the ordinary one',
    { specialMsPriceFlag: true, specialMsPrice: 70, memberPrice1: 90 },
    buyer({ levelId: '1' }),
    { dealPrice: 70 },
  ],
  [
    'the special price where the level has none',
    { specialMsPrice: 80, memberPrice: 95, plainMemberPrice: 95 },
    buyer({ levelId: '1' }),
    { dealPrice: 80 },
  ],
  [
    'what any member does where no level has a price, whatever the one before him paid',
    { memberPrice: 70, plainMemberPrice: 95 },
    buyer({ levelId: '1' }),
    { dealPrice: 95, memberPrice: 95 },
  ],
  [
    'a level that cannot be read',
    { memberPrice1: 90, memberPrice3: 80 },
    buyer({ levelId: 'V-3' }),
    { dealPrice: 90 },
  ],
  [
    'the price of this grade at this shop',
    { memberPrice1: 90, ...grades(['', '', 60], ['G', '', 50], ['', 's1', 40], ['G', 's1', 30]) },
    buyer({ levelId: '1' }, 'G'),
    { dealPrice: 30, superSalesPrice: 30 },
  ],
  [
    'the member price where it is lower than that of the paid membership',
    { memberPrice: 55, memberPrice1: 90, ...grades(['', '', 60]) },
    buyer({ levelId: '1' }, 'G'),
    { dealPrice: 55 },
  ],
  [
    'a paid membership that gives the goods away',
    { autoDiscount: true, autoDisPromId: 'p', ...grades(['G', '', 0]) },
    buyer({}, 'G'),
    { dealPrice: 0, autoDiscount: undefined, autoDisPromId: undefined },
  ],
  [
    'back to the level price without the membership',
    { superSalesPrice: 30, dealPrice: 30, oriSLevelMmberPrice: 88 },
    buyer({ levelId: '4' }),
    { dealPrice: 88, memberPrice: 88 },
  ],
  [
    'a scan-to-buy price stays',
    { smgGoodsPrice: true, dealPrice: 12, memberPrice1: 90 },
    buyer({ levelId: '1' }),
    { dealPrice: 12, memberPrice: 90 },
  ],
  [
    'a gift given by hand stays',
    { ispromotion: '1', disFlag: 'SEND', dealPrice: 0, memberPrice1: 90 },
    buyer({ levelId: '1' }),
    { dealPrice: 0, memberPrice: 95 },
  ],
])('a member pays: %s', (_, line, who, priced) => {
  const once = pricedByLevel(goods(line), who);
  expect(once).toMatchObject(priced);
  expect(pricedByLevel(once, who), 'priced again').toMatchObject(priced);
});

test('a recalled sale keeps its prices, and so do goods that a promotion offers', () => {
  const line = goods({ dealPrice: 77, memberPrice3: 80, disFlag: 'SEND', ispromotion: '1' });
  const priced = (how: Parameters<typeof pricedByLevel>[2]) =>
    pricedByLevel(line, buyer({ levelId: '3' }), how);
  // Without apply the level price 80 is merely remembered, so memberPrice stays 95.
  expect(priced({ apply: false, offered: true })).toMatchObject({ dealPrice: 77, memberPrice: 95 });
  // Being offered lets this line past the early exit for gifts; memberPrice becomes 80, but the
  // deal price is not charged anew.
  expect(priced({ offered: true })).toMatchObject({ dealPrice: 77, memberPrice: 80, oriSMmberPrice: 80 });
});

// A price of 0 is passed over here, unlike in pricedByLevel. The nonMember price never reaches a
// member, so the last row falls back to the deal price 100.
test.each([
  [{ unlimited: 7, nonMember: 8 }, null, 7],
  [{ unlimited: 0, nonMember: 8 }, null, 8],
  [{ super: 6, 3: 9 }, '3', 6],
  [{ 3: 9 }, '3', 9],
  [{ nonMember: 8 }, '3', 100],
])('an automatic discount %o for a buyer of level %s', (memberLevelPriceMap, levelId, price) => {
  const member = levelId ? { id: 'm', levelId } : null;
  const line = goods({ autoDiscount: true, memberLevelPriceMap });
  expect(automaticPrice(line, { ...buyer({}), member })).toBe(price);
});
