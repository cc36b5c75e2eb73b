/** What stands against an exchange, and how its rules read. */
import type { Member } from '@/backend/contract/member';
import type { PointExchangeItem, PointsKind } from '@/backend/contract/member-points';
import { readStoredJson } from '@/core/stored-json';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { goodsUnder } from './exchange-guide';

export const kindNames: Record<PointsKind | '', string> = { G: '商品', S: '服务卡', T: '优惠券', '': '' };

/** The points for one piece. Paid members may have a price of their own. */
export const unitPoints = ({ useSuperMemberPoints, superPoints, points }: PointExchangeItem): number =>
  Number(useSuperMemberPoints ? superPoints : points);

type Rule = (item: PointExchangeItem, units: number, member: Member) => string | null;

const overLimit: Rule = ({ quantity, maxMsSum }, units) => {
  if (!units) return '请输入兑换数量!';
  if (Number(quantity) > 0 && Number(quantity) < units) return '兑换数量大于会员剩余兑换数量!';
  if (Number(maxMsSum) > 0 && Number(maxMsSum) < units) return `兑换数量大于单次允许兑换数量:${maxMsSum}`;
  return null;
};

/** Where a paid member's own points count, his level doesn't. */
const wrongLevel: Rule = ({ useSuperMemberPoints, memberLevel, entityType }, _, { levelId }) => {
  const fits = useSuperMemberPoints || !memberLevel || memberLevel.split(',').includes(levelId ?? '');
  const named = entityType && `此${kindNames[entityType]}`;
  return fits ? null : `当前会员等级不能兑换${named}!`;
};

const unknownGoods: Rule = ({ entityType, barCode }) =>
  entityType === 'G' ? goodsUnder(barCode ?? '').refusal : null;

const lackingPoints: Rule = (item, units, { remainPointAmount = 0 }) =>
  Number(remainPointAmount) < unitPoints(item) * units ? '会员积分不足!' : null;

type When = 'beforeProof' | 'afterProof';

/** All that bars an exchange, in this order. The list doesn't ask the store about each item. */
const rules: { when: When; bars: Rule; asksStore?: true }[] = [
  { when: 'beforeProof', bars: overLimit },
  { when: 'afterProof', bars: wrongLevel },
  { when: 'afterProof', bars: unknownGoods, asksStore: true },
  { when: 'afterProof', bars: lackingPoints },
];

export const exchangeChecks = (now: When, ...exchange: Parameters<Rule>): (() => Refusal | null)[] =>
  rules
    .filter(({ when }) => when === now)
    .map(({ bars, asksStore }) => () => {
      const text = bars(...exchange);
      return text === null ? null : inBox(text, 'warning', asksStore ? undefined : '');
    });

/** Why the member can't have even one piece; null when he can. */
export const against = (item: PointExchangeItem, member: Member): string | null =>
  rules.map(({ bars, asksStore }) => (asksStore ? null : bars(item, 1, member))).find(Boolean) ?? null;

const unknownKey = '字典数据未同步';
const barred = '不可兑换';

/** For whom and when an item can be had, as the shop's dictionaries name it. */
export function rulesOf(item: PointExchangeItem): { level: string; superLevel: string; days: string } {
  const levels = readStoredJson<Record<string, { name: string }>>(localStorage, 'base_msLevl') ?? {};
  const names = readStoredJson<Record<string, Record<string, string>>>(localStorage, 'base_dict') ?? {};
  const levelNames = (ids?: string | null) =>
    ids
      ? ids
          .split(',')
          .flatMap((id) => levels[id]?.name ?? [])
          .join()
      : '全部等级';
  const types = item.memberType?.split(',') ?? [];
  const dayName = (rule: string): string => {
    if (rule === 'all') return '每天';
    if (!/^[wd]/.test(rule)) return '';
    return names[rule.startsWith('w') ? 'rule_week' : 'rule_day']?.[rule] ?? unknownKey;
  };
  return {
    level: types.includes('normal') ? levelNames(item.memberLevel) : barred,
    superLevel: types.includes('super') ? levelNames(item.superMemberLevel) : barred,
    days: item.ruleTime ? item.ruleTime.split(',').map(dayName).join() : '',
  };
}
