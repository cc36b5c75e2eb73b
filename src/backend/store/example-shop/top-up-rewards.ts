/** Which books members can open, and what money that comes onto them earns. */
import { type Db, insert } from '../database';
import { FEN, units, YUAN } from '../money';

const bookKinds = [
  { id: '1', name: '会员卡', entityType: '' },
  { id: '2', name: '返利', entityType: '' },
  { id: '3', name: '通用储值卡', entityType: 'ALL' },
  { id: '4', name: '商品储值卡', entityType: 'GDL' },
  { id: '5', name: '服务储值卡', entityType: 'SDL' },
  { id: '6', name: '通用信用卡', entityType: 'GDL', acctType: 'credit', creditLimit: 500 },
  { id: '7', name: '服务信用卡', entityType: 'SDL', acctType: 'credit', creditLimit: 200 },
];

/** Book, yuan, and what is given for them: money in yuan, or a coupon, how many, and how many are left. */
const rewards: [string, number, number | string, number?, number?][] = [
  ['1', 200, 10],
  ['1', 500, 50],
  ['1', 500, '满100减10元券', 2],
  ['1', 1000, 120],
  ['1', 1000, '生日礼券', 2, 3],
  ['3', 300, 20],
  ['4', 100, '满50减5元券', 1],
  ['4', 500, 30],
];

export function addTopUpRewards(db: Db): void {
  for (const { creditLimit = 0, ...kind } of bookKinds)
    insert(db, 'bookKind', { acctType: 'recharge', ...kind, creditLimit: units(creditLimit) });
  for (const [bookKindId, yuan, value, rewardNum = 0, left] of rewards)
    insert(db, 'topUpReward', {
      bookKindId,
      baseValue: units(yuan),
      rewardNum,
      canSendTiketNum: left ?? null,
      ...(typeof value === 'number'
        ? { rewardType: 'M', rewardValue: String(units(value)) }
        : { rewardType: 'T', rewardValue: value }),
    });
}

/** Any other amount on a member's card earns two of a hundred, from 100 yuan on. */
export const rewardFor = (money: number): number =>
  money < 100 * YUAN ? 0 : Math.floor((money * 2) / 100 / FEN) * FEN;
