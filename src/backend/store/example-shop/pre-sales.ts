import dayjs from 'dayjs';
import type { PreSalesActivityType } from '@/backend/contract/pre-sales-order-utils';
import { type Db, insert } from '../database';
import { units } from '../money';
import { goodsById, goodsIdByName } from '../records/goods/catalogue';

interface Activity {
  name: string;
  types: PreSalesActivityType[];
  /** From today: the days on which its orders begin and end, and those on which its goods are handed out. */
  days: [number, number, number, number];
  promotions?: string[];
}

const activities: Record<string, Activity> = {
  YS01: { name: '年货节提前享', types: ['pre_activity'], days: [-7, 14, 15, 30], promotions: ['p01', 'p02'] },
  YS02: { name: '新品奶粉预售', types: ['pre_goods'], days: [-3, 10, 11, 40] },
  YS03: { name: '会员周双重礼', types: ['pre_activity', 'pre_goods'], days: [-1, 6, 7, 21] },
  YS04: { name: '夏日清凉提前享', types: ['pre_activity'], days: [30, 40, 41, 60] },
};

/** Name, units, and in yuan what one cost when it was ordered. */
type Ordered = [string, number, number];

interface Order {
  memberId: string;
  level: string;
  goods: Ordered[];
  paid: number;
  remarks?: string;
  /** Units fetched before, by name. */
  picked?: Record<string, number>;
}

/** Of the first a part is open, the second was dearer when it was paid, and of the third some has been fetched. */
const orders: Record<string, Order> = {
  YSD0001: {
    memberId: 'm80000002',
    level: '2',
    paid: 100,
    remarks: '周末来取',
    goods: [['暖阳贝贝婴儿奶粉1段800g', 1, 218]],
  },
  YSD0002: {
    memberId: 'm80000001',
    level: '1',
    paid: 300,
    goods: [['禾田压榨花生油5L', 2, 150]],
  },
  YSD0003: {
    memberId: 'm80000001',
    level: '1',
    paid: 76.5,
    picked: { 云朵卷纸10卷: 2 },
    goods: [['云朵卷纸10卷', 3, 25.5]],
  },
};

export function addPreSales(db: Db): void {
  const at = (day: number, time: string) => dayjs().add(day, 'day').format(`YYYY-MM-DD ${time}`);
  for (const [id, { name, types, days, promotions = [] }] of Object.entries(activities)) {
    const [begins, ends, handedOutFrom, handedOutTo] = days;
    insert(db, 'preSalesActivity', {
      id,
      name,
      activityType: types.join(','),
      startDate: at(begins, '00:00:00'),
      endDate: at(ends, '23:59:59'),
      salesStartDate: at(handedOutFrom, '00:00:00'),
      salesEndDate: at(handedOutTo, '23:59:59'),
    });
    for (const promotionId of promotions) insert(db, 'preSalesPromotion', { activityId: id, promotionId });
  }
  for (const [id, { memberId, level, goods, paid, remarks = '', picked = {} }] of Object.entries(orders)) {
    const lines = goods.map(([name, salesNumber, yuan], place) => {
      const dealPrice = units(yuan);
      const goodsRecord = goodsById(db, goodsIdByName(db, name));
      return { ...goodsRecord, id: `${id}-${place}`, salesNumber, dealPrice };
    });
    const pickedUnits = Object.entries(picked).map(([name, count]) => [goodsIdByName(db, name), count]);
    insert(db, 'preSalesOrder', {
      id,
      payMoney: units(paid),
      linesJson: JSON.stringify(lines),
      headerJson: JSON.stringify({
        memberId,
        exField6: level,
        exField11: 'POS',
        remarks,
        guideId: 'op-2001',
      }),
      pickedJson: JSON.stringify(Object.fromEntries(pickedUnits)),
    });
  }
}
