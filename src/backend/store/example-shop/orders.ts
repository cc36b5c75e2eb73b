import { all, type Db, insert } from '../database';
import { units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';
import { SHOP } from './address';

/** Name, units, and in yuan the price that the customer was promised. */
type Goods = [string, number, number?];

interface Order {
  memberId?: string;
  shopId?: string;
  daysAgo?: number;
  guideId?: string;
  goods: Goods[];
}

const OTHER_SHOP = 'shop-1002';

/** Each is a road at the till: prices promised today count, those of another day or shop don't. */
const orders: Order[] = [
  {
    memberId: 'm80000001',
    guideId: 'op-2001',
    goods: [
      ['青柠家洗衣液3kg', 1, 35],
      ['云朵抽纸3层100抽', 3],
      ['晨溪酸奶原味100g（促销装）', 2],
    ],
  },
  {
    goods: [
      ['禾田五常大米5kg', 1],
      ['晨溪纯牛奶250ml', 12],
    ],
  },
  { memberId: 'm80000002', shopId: OTHER_SHOP, goods: [['青柠家洗发露500ml', 1]] },
  { memberId: 'm80000002', shopId: OTHER_SHOP, goods: [['青柠家沐浴露750ml', 2, 25]] },
  { memberId: 'm80000001', daysAgo: 1, goods: [['禾田压榨花生油5L', 1, 99]] },
  // One of these goods is out of stock, and one needs a code for each piece.
  {
    memberId: 'm80000001',
    daysAgo: 1,
    goods: [
      ['暖阳贝贝婴儿奶粉3段800g', 2],
      ['小象果园芒果干100g', 1],
      ['禾田生抽500ml', 1],
    ],
  },
];

/** A long basket, of goods that are there in numbers. */
function monthsShopping(db: Db): Goods[] {
  const names = all<{ goodsName: string }>(
    db,
    `select goodsName from goods where quantity >= 30 and securityCodeFlag = '' order by id limit 20`,
  );
  return names.map(({ goodsName }) => [goodsName, 1]);
}

export function addOrders(db: Db): void {
  [...orders, { goods: monthsShopping(db) }].forEach((order: Order, place) => {
    const { memberId = '', shopId = SHOP.officeId, daysAgo = 0, guideId = '', goods } = order;
    const id = `SMG${String(place + 1).padStart(4, '0')}`;
    insert(db, 'scanToBuyOrder', { id, memberId, shopId, daysAgo });
    for (const [name, count, yuan] of goods)
      insert(db, 'scanToBuyGoods', {
        orderId: id,
        goodsId: goodsIdByName(db, name),
        units: count,
        guideId,
        dealPrice: yuan === undefined ? null : units(yuan),
      });
  });
}
