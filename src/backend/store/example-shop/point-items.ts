/** What members can have for their points. */
import type { PointExchangeItem, PointsKind } from '@/backend/contract/member-points';

export interface ShopItem extends Omit<PointExchangeItem, 'quantity' | 'useSuperMemberPoints'> {
  /** By the name of the goods or coupon, or the number of the service. */
  gives: string;
  /** For each member altogether. */
  most?: number;
}

const item = (
  entityType: PointsKind,
  gives: string,
  points: number,
  more: Partial<ShopItem> = {},
): ShopItem => ({
  entityType,
  gives,
  points,
  ext2: gives,
  memberType: 'normal,super',
  ruleTime: 'all',
  ...more,
});

/** By the id of the package, its coupons with their numbers. */
export const TICKET_PACKAGES: Record<string, Record<string, number>> = {
  P1: { 满50减5元券: 2, 生日礼券: 1 },
};

export const POINT_ITEMS: ShopItem[] = [
  item('G', '青柠家软毛牙刷2支装', 200),
  item('G', '青柠家洗发露500ml', 800, { superPoints: 600 }),
  item('G', '禾田五常大米5kg', 1200, { maxMsSum: 2, most: 3 }),
  item('G', '暖阳贝贝婴儿柔湿巾80抽', 300, { memberLevel: '2,3', ruleTime: 'w6,w7' }),
  item('S', 'FW001', 500, { ext2: '洗衣服务单次卡' }),
  item('S', 'FW002', 5000, { ext2: '洗衣服务季卡', memberType: 'super' }),
  item('T', '满100减10元券', 200),
  item('T', '优惠券包', 600, { entitySubType: 'P', ticketPackageId: 'P1' }),
];
