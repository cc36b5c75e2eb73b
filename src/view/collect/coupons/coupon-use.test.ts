/*
 * Uses coupons on a member's sale and gives them back, with a fixture answering the store calls.
 * Before each test a new till serves the member and scans the same three goods. An entry in
 * till.faults spoils one call of the named store method and is then used up, so a test can show
 * both that a refusal leaves the cart as it was and that the next try goes through.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import { bridge, useBridge } from '@/core/calls/bridge';
import { inUseOf, newestFirst, queryCoupons } from '@/view/coupons/member-coupons';
import { openMemberService } from '../member/member-fixture';
import { couponRelations, couponsInUse, ticketIdList } from './coupon-lines';
import { giveBack, useCoupon, useFewer, useMore } from './coupon-use';

const MEMBER = '80000002';
const [RICE, SHAMPOO] = ['6999010300016', '6999020200030'];
const number = (place: number) => `20260101${String(place).padStart(12, '0')}`;
const [TEN_OFF, GIFT, AT_RETAIL, NOT_YET] = [5, 6, 7, 8].map(number) as [string, string, string, string];

// Waiting for the screen ends at once here. Vitest moves this call above the imports, so the
// modules under test already load the replacement.
vi.mock('@/core/screen/painted', () => ({ painted: async () => {} }));

let till: ReturnType<typeof openMemberService>;
beforeEach(async () => {
  till = openMemberService();
  till.serve(MEMBER);
  await till.scan(RICE!, RICE!, SHAMPOO!);
});
afterEach(() => till.close());

/**
 * A list entry may bundle several alike in its ticketList, so the number is looked for there too,
 * and what comes back is the whole entry.
 */
const entryOf = (no: string): MemberTicket => {
  const lists = queryCoupons(`m${MEMBER}`, null) as { goods: MemberTicket[] };
  return lists.goods.find((entry) => [entry, ...(entry.ticketList ?? [])].some((each) => each.no === no))!;
};
const cart = () => JSON.stringify(till.sale.salesGoodsList);
/**
 * Coupons stand in the goods list as lines with a negative price, so this sum falls by what they
 * take off.
 */
const total = () =>
  till.sale.salesGoodsList.reduce((sum, { dealPrice, salesNumber }) => sum + dealPrice * salesNumber, 0);

test('a coupon lowers the total, is used once, and gives the goods their former prices back', () => {
  const before = [till.prices(), total()];
  expect(useCoupon(till.sale, AT_RETAIL)).toBeNull();
  expect(useCoupon(till.sale, TEN_OFF)).toBeNull();
  // Shampoo costs 35.90 at retail, of which the first coupon takes a fifth.
  expect(till.prices()).toEqual([53.9, 35.9, -7.18, -10]);
  expect(useCoupon(till.sale, TEN_OFF)).toBe('该优惠券已选择，请勿重复添加！');
  expect(ticketIdList(till.sale)).toBe(`${AT_RETAIL},${TEN_OFF},`);

  giveBack(till.sale, [entryOf(TEN_OFF)]);
  expect([till.prices(), ticketIdList(till.sale)]).toEqual([[53.9, 35.9, -7.18], `${AT_RETAIL},`]);
  giveBack(till.sale, [entryOf(AT_RETAIL)]);
  expect([till.prices(), total()]).toEqual(before);
  // Equal prices alone wouldn't show a mark left behind: a line that still counted as held by a
  // coupon would be priced anew at the next giveBack.
  expect(till.sale.salesGoodsList.filter((line) => line.inTicketFlag || line.normalPrice)).toEqual([]);

  // The regular price goes with the coupon that asks for it, also where another one stays on the goods.
  for (const no of [AT_RETAIL, TEN_OFF]) useCoupon(till.sale, no);
  const both = cart();
  // The shampoo stays marked by the regular price, so giveBack has to ask the store. It works on a
  // copy of the lines, and without an answer the cart keeps both coupons. The second try brings
  // the shampoo from 35.90 down to 31.50, while the other coupon still takes its 10 off.
  till.faults.validateTicketsByGoods = 'unreachable';
  expect(giveBack(till.sale, [entryOf(AT_RETAIL)])).toBe('门店系统没有回应，未取消优惠券');
  expect(cart()).toBe(both);
  expect(giveBack(till.sale, [entryOf(AT_RETAIL)])).toBeNull();
  expect(till.prices()).toEqual([53.9, 31.5, -10]);
});

test('the store reckons with the coupons that packages earn too', () => {
  till.sale.promotions.gpRelations = [{ promotionId: 'chosen' }];
  till.sale.packageGifts.combinationPackageRelations = [{ promotionId: 'of a package' }];
  // The spy hands calls on to the fixture's own callSync, so the store still answers while the
  // arguments are recorded. It has to be in place before the coupon is used.
  const { callSync, ...store } = bridge();
  const sent = vi.fn(callSync);
  useBridge({ ...store, callSync: sent });
  useCoupon(till.sale, TEN_OFF);
  const [, , args] = sent.mock.calls.find(([, method]) => method === 'useTicketsByGoods')!;
  expect(args).toContain('[{"promotionId":"chosen"},{"promotionId":"of a package"}]');
});

test('several alike are used by their count; fewer give the last ones back', () => {
  const entry = entryOf(number(1));
  const used = () => inUseOf(entry, couponsInUse(till.sale)).map(({ no }) => Number(no.slice(-2)));
  const plain = total();
  expect(useMore(till.sale, entry, 3)).toMatchObject({ end: 'done' });
  expect([used(), total()]).toEqual([[1, 2, 3], plain - 150000]);
  // The count is the number wanted in the end, not an addition. The three in use are taken off a
  // copy and all four sent anew, so the total falls by 4 × 50000, not by 7 × 50000.
  useMore(till.sale, entry, 4);
  expect([used(), total()]).toEqual([[1, 2, 3, 4], plain - 200000]);
  useFewer(till.sale, entry, 1);
  expect([used(), total()]).toEqual([[1], plain - 50000]);
});

test.each(['refused', 'unreachable', 'nothing', 'noLists'] as const)(
  'a call that ends with %s changes nothing',
  (fault) => {
    const entry = entryOf(number(1));
    // Two are in use beforehand, because useMore takes them off its copy before it asks; a refusal
    // must not lose them.
    useMore(till.sale, entry, 2);
    const before = cart();
    till.faults.useTicketsByGoods = fault;
    expect(useCoupon(till.sale, GIFT)).toBeTruthy();
    till.faults.batchUseTicketsByGoods = fault;
    expect(useMore(till.sale, entry, 4).end).toBe('refused');
    // The fault was spent on the gift coupon, so this refusal is the store's own answer about the
    // coupon.
    expect(useCoupon(till.sale, NOT_YET)).toBe('该优惠券还未生效');
    expect(cart()).toBe(before);
  },
);

test('a service sale has coupons of its own', () => {
  const washing = { id: 's1', cardName: '洗衣卡', price: 500000, discountPrice: 0, transactionPrice: 500000 };
  Object.assign(till.sale, { mode: 'service', salesServiceList: [{ ...washing, cardNumber: 1 }] });
  expect(useCoupon(till.sale, GIFT)).toBe('该优惠券不能用于服务');
  // An answer without lists carries no refusal text, so the general text for missing data is told.
  till.faults.useTicketsByService = 'noLists';
  expect(useCoupon(till.sale, number(9))).toBe('没有查找到数据');
  expect(useCoupon(till.sale, number(9))).toBeNull();
  expect(till.sale.salesServiceList.map(({ price }) => price)).toEqual([500000, -100000]);
  const id = `T${number(9)}`;
  expect([ticketIdList(till.sale), Object.keys(couponRelations(till.sale))]).toEqual([`${id},`, [id]]);
  // The relations of goods and services share one record, yet a goods sale must not count the
  // coupon of a service.
  expect(couponRelations({ ...till.sale, mode: 'goods' })).toEqual({});

  till.calls.length = 0;
  expect(useCoupon(till.sale, number(9))).toBe('该优惠券已选择，请勿重复添加！');
  expect(till.calls).toEqual([]);
  // The coupon's line is the last one. Once it is gone the coupon may be used again, though its
  // number is still noted in sale.coupons.numbers: the lines decide what is in use.
  till.sale.salesServiceList.pop();
  expect(useCoupon(till.sale, number(9))).toBeNull();
});

// The 9 is among the new numbers but not in the list, and is passed over.
test('coupons that have just come stand first, the last of them on top', () => {
  const entries = ['1', '2', '3', '4'].map((no) => ({ no }) as MemberTicket);
  expect(newestFirst(entries, ['2', '9', '4']).map(({ no }) => no)).toEqual(['4', '2', '1', '3']);
});
