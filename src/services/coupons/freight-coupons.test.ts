/*
 * Runs coupons through coverFreight and compares what each one takes with the expected amounts.
 * Every case also checks that the discount summed by freightDiscount stays within the freight.
 */
import { expect, test } from 'vitest';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import { coverFreight, freightDiscount } from './freight-coupons';

const worth = (money: number): MemberTicket => ({ money }) as MemberTicket;
/**
 * Its own worth is 0, so it covers 800 of 800 when chosen first, but nothing when it comes second.
 */
const whole: MemberTicket = { ...worth(0), moneyMode: '-1' };

// For a freight of 1000 and two coupons of 800, the first takes 800 and the second the remaining
// 200.
test.each<[string, number, MemberTicket[], number[]]>([
  ['no coupon', 800, [], []],
  ['one that is worth more', 800, [worth(1000)], [800]],
  ['a second one takes what the first has left', 800, [worth(500), worth(500)], [500, 300]],
  ['a third one finds nothing', 800, [worth(500), worth(500), worth(200)], [500, 300, 0]],
  ['the whole freight', 800, [whole, worth(500)], [800, 0]],
  ['the whole freight, chosen after another, counts by its worth', 800, [worth(500), whole], [500, 0]],
  ['the first of three was taken off', 1000, [worth(800), worth(800)], [800, 200]],
  ['the freight costs nothing', 0, [worth(500)], [0]],
])('coupons cover a freight in the order of their choice: %s', (_, freight, chosen, covered) => {
  const used = coverFreight(freight, chosen);
  expect(used.map(({ useMoney }) => useMoney)).toEqual(covered);
  expect(freightDiscount(used)).toBeLessThanOrEqual(freight);
});
