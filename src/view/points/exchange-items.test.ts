/*
 * Checks that `against`, which judges one piece for the list, and `exchangeChecks`, which judge
 * the wanted number, bar the same exchanges for the right reasons. Each row changes a shared item,
 * and the checks before and after the proof are joined in that order.
 */
import { expect, test } from 'vitest';
import type { Member } from '@/backend/contract/member';
import type { PointExchangeItem } from '@/backend/contract/member-points';
import { against, exchangeChecks } from './exchange-items';

const item = { entityType: 'S', points: 100, ext2: '洗衣卡' } as PointExchangeItem;
const member = { id: 'M1', levelId: 'L1', remainPointAmount: 250 } as Member;

// With 250 points, two pieces at 100 pass. Three need 300, so the press is barred while the list,
// asking for one, shows nothing.
test.each<[string, Partial<PointExchangeItem>, units: number, [list: string | null, press: string[]]]>([
  ['he has the points', {}, 2, [null, []]],
  ['for one only', {}, 3, [null, ['会员积分不足!']]],
  ['for none', { points: 300 }, 1, ['会员积分不足!', ['会员积分不足!']]],
  [
    'a paid member’s points are less',
    { points: 300, superPoints: 50, useSuperMemberPoints: true },
    1,
    [null, []],
  ],
  ['he has one left', { quantity: 1 }, 2, [null, ['兑换数量大于会员剩余兑换数量!']]],
  ['two at once are too many', { maxMsSum: 1 }, 2, [null, ['兑换数量大于单次允许兑换数量:1']]],
  [
    'it is for others',
    { memberLevel: 'L2,L3' },
    1,
    ['当前会员等级不能兑换此服务卡!', ['当前会员等级不能兑换此服务卡!']],
  ],
])('what bars an exchange is shown and kept: %s', (_, changes, units, told) => {
  const wanted = { ...item, ...changes };
  const checks = (['beforeProof', 'afterProof'] as const).flatMap((when) =>
    exchangeChecks(when, wanted, units, member),
  );
  expect([against(wanted, member), checks.flatMap((check) => check()?.text ?? [])]).toEqual(told);
});
