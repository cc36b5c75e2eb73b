import dayjs from 'dayjs';
import { type Db, insert } from '../database';
import { units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';
import { OTHER_SHOP } from './address';

interface Service {
  cardName: string;
  /** A key of the dictionary `CARDSTYPE`. */
  cardTypeNo: string;
  /** In yuan; a card holds times or money, or is good for some days. */
  price: number;
  memberPrice?: number;
  times?: number;
  money?: number;
  given?: number;
  memberLimitNum?: number;
  memberTotal?: number;
  officeTotal?: number;
  limitMemberPurchase?: 'true';
  cardSalesType?: 'E';
  /** By id, the kinds that it is good for, with the yuan of one use of a card with money. */
  types?: Record<string, [string, number?]>;
  validDays?: number;
  dayLimit?: number;
  /** It can be used there alone, and is sold there. */
  shopId?: string;
  /** In days: it begins to be served then. */
  usableIn?: number;
}

const laundry: Service['types'] = { wash: ['水洗', 25], dry: ['干洗', 45] };
const touch: Service['types'] = { touch: ['抚触'], bath: ['药浴抚触'] };

/** By number. Each is sold under other conditions, so that every refusal can be seen. */
const services: Record<string, Service> = {
  FW001: { cardName: '洗衣服务单次卡', cardTypeNo: '1', price: 25, times: 1, types: laundry },
  FW002: {
    cardName: '洗衣服务季卡',
    cardTypeNo: '1',
    price: 260,
    times: 12,
    given: 1,
    types: laundry,
    validDays: 90,
  },
  FW003: { cardName: '洗衣服务储值卡', cardTypeNo: '1', price: 500, money: 500, given: 50, types: laundry },
  FW004: {
    cardName: '婴儿抚触十次卡',
    cardTypeNo: '2',
    price: 580,
    times: 10,
    memberPrice: 520,
    types: touch,
  },
  FW005: {
    cardName: '婴儿游泳体验',
    cardTypeNo: '2',
    price: 9.9,
    times: 1,
    memberTotal: 1,
    cardSalesType: 'E',
  },
  FW006: {
    cardName: '亲子泳池年卡',
    cardTypeNo: '2',
    price: 980,
    times: 52,
    memberPrice: 880,
    memberLimitNum: 3,
    officeTotal: 2,
  },
  FW007: { cardName: '产后修复疗程', cardTypeNo: '3', price: 1280, times: 6, limitMemberPurchase: 'true' },
  FW008: { cardName: '宝宝成长礼盒', cardTypeNo: '4', price: 399, times: 3 },
  FW009: { cardName: '亲子乐园年卡', cardTypeNo: '2', price: 680, validDays: 365, dayLimit: 1 },
  FW010: { cardName: '西湖店理发次卡', cardTypeNo: '2', price: 120, times: 5, shopId: OTHER_SHOP.officeId },
  FW011: { cardName: '宝宝摄影次卡', cardTypeNo: '2', price: 199, times: 2, usableIn: 30 },
};

/** Name, units bought, and the units of one use, or how many of the group can be had. */
const boxes: Record<string, Record<string, [string, number, number?][]>> = {
  FW008: {
    require: [['暖阳贝贝婴儿柔湿巾80抽', 6, 2]],
    option: [
      ['暖阳贝贝高铁米粉225g', 3],
      ['暖阳贝贝硅胶奶嘴2只装', 2],
    ],
    纸尿裤任选一款: [
      ['暖阳贝贝纸尿裤M码44片', 3, 1],
      ['暖阳贝贝纸尿裤L码40片', 3],
    ],
  },
};

function holds({ times, money, given = 0 }: Pick<Service, 'times' | 'money' | 'given'>) {
  if (times) return { cardPayType: 'T', amount: times, giftAmount: given };
  if (money) return { cardPayType: 'M', amount: units(money), giftAmount: units(given) };
  return { cardPayType: 'Y', amount: 0, giftAmount: 0 };
}

export function addServices(db: Db): void {
  for (const [id, service] of Object.entries(services)) {
    const { price, memberPrice, times, money, given = 0, types = {}, usableIn, ...conditions } = service;
    insert(db, 'service', {
      id,
      ...conditions,
      type: id in boxes ? 'box' : '',
      usableFrom: usableIn ? dayjs().add(usableIn, 'day').format('YYYY-MM-DD 00:00:00') : '',
      price: units(price),
      memberPrice: memberPrice === undefined ? null : units(memberPrice),
      typesJson: JSON.stringify(
        Object.entries(types).map(([typeId, [serviceTypeName, yuan]]) => ({
          id: typeId,
          serviceTypeName,
          ...(money && yuan && { onceAmount: units(yuan) }),
        })),
      ),
      ...holds({ times, money, given }),
    });
  }
  for (const [serviceId, parts] of Object.entries(boxes))
    for (const [part, goods] of Object.entries(parts))
      for (const [name, totalAmount, figure = null] of goods)
        insert(db, 'serviceBoxGoods', {
          serviceId,
          part,
          totalAmount,
          goodsId: goodsIdByName(db, name),
          [part === 'require' ? 'onceAmount' : 'mustUse']: figure,
        });
}
