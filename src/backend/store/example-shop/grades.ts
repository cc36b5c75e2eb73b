/** A paid membership that is for sale. */
export interface Grade {
  gradeName: string;
  superMemberLevel: string;
  /** In yuan. */
  price: number;
  consumeLimit: number;
  months: number;
  /** Otherwise it begins with its first use. */
  atOnce: boolean;
  description?: string;
  rewards: string[];
  /** Only for somebody who has been a member before. */
  renewsOnly?: true;
}

export const GRADES: Record<string, Grade> = {
  'grade-1': {
    gradeName: '悦享年卡',
    superMemberLevel: '1',
    price: 298,
    consumeLimit: 10000,
    months: 12,
    atOnce: true,
    description: '全年享受超级会员价。\n额度用完后恢复普通会员价。',
    rewards: ['每月一张满100减10元券', '生日当月双倍积分'],
  },
  'grade-2': {
    gradeName: '尊享年卡',
    superMemberLevel: '2',
    price: 598,
    consumeLimit: 30000,
    months: 12,
    atOnce: false,
    description: '第一次使用时开始计算有效期，适合送给家人。',
    rewards: ['每月两张免运费券', '亲子乐园全年9折', ''],
  },
  'grade-3': {
    gradeName: '体验季卡',
    superMemberLevel: '1',
    price: 58,
    consumeLimit: 2000,
    months: 3,
    atOnce: true,
    rewards: [],
  },
  'grade-4': {
    gradeName: '悦享年卡老会员价',
    superMemberLevel: '1',
    price: 258,
    consumeLimit: 10000,
    months: 12,
    atOnce: true,
    description: '老会员续费专享。',
    rewards: ['续费赠送生日礼券一张'],
    renewsOnly: true,
  },
};
