import dayjs from 'dayjs';
import type { TicketKind } from '@/backend/contract/member-ticket';
import { type Db, insert } from '../database';
import { units } from '../money';

/** What a coupon takes off, and where. */
export interface TicketTerms {
  classifyMode: TicketKind;
  info: string;
  /** An amount, or a percentage. */
  money?: number;
  percent?: number;
  /** What the goods must come to. */
  from?: number;
  /** The beginning of the kind codes of the goods, or a part of the name of the service or membership; missing for all. */
  covers?: string;
  /** The goods count at their retail price. */
  atRetail?: true;
}

export const GIFT_CARD = '满额礼品卡';

/** By the name that all coupons of a kind bear. Others take off what they are worth, from any goods. */
export const TICKET_TERMS: Record<string, TicketTerms> = {
  满50减5元券: { classifyMode: 'goods', info: '商品满50元可用', money: units(5), from: units(50) },
  新会员满50减5元券: { classifyMode: 'goods', info: '商品满50元可用', money: units(5), from: units(50) },
  满100减10元券: { classifyMode: 'goods', info: '商品满100元可用', money: units(10), from: units(100) },
  母婴满100减10元券: {
    classifyMode: 'goods',
    info: '母婴商品满100元可用',
    covers: '03',
    money: units(10),
    from: units(100),
  },
  生日礼券: { classifyMode: 'goods', info: '任意商品可用', money: units(20) },
  洗护8折券: {
    classifyMode: 'goods',
    info: '洗护用品按零售价打8折',
    covers: '0202',
    percent: 20,
    atRetail: true,
  },
  周年庆满30减8元券: { classifyMode: 'goods', info: '商品满30元可用', money: units(8), from: units(30) },
  洗衣服务抵10元券: { classifyMode: 'service', info: '洗衣服务可用', money: units(10), covers: '洗衣' },
  悦享年卡抵20元券: {
    classifyMode: 'super',
    info: '购买或续费悦享年卡可用',
    covers: '悦享年卡',
    money: units(20),
  },
  超级会员抵60元券: { classifyMode: 'super', info: '购买或续费任意超级会员可用', money: units(60) },
  免运费券: { classifyMode: 'freight', info: '免一次配送运费' },
  运费抵5元券: { classifyMode: 'freight', info: '配送运费抵5元', money: units(5) },
  运费抵3元券: { classifyMode: 'freight', info: '配送运费抵3元', money: units(3) },
  到店礼品券: { classifyMode: 'giftCoupons', info: '凭券到服务台领取礼品' },
  [GIFT_CARD]: { classifyMode: 'giftCoupons', info: '可当现金使用' },
  邻里影院代金券: { classifyMode: 'merchant', info: '邻里影院会员专享', money: units(30) },
};

/** His coupons, with the days until they begin and end. */
const MEMBER = 'm80000002';
const tickets: { name: string; count?: number; begins?: number; ends: number }[] = [
  { name: '满50减5元券', count: 4, ends: 30 },
  { name: '满100减10元券', ends: 60 },
  { name: '生日礼券', ends: 15 },
  { name: '洗护8折券', ends: 90 },
  { name: '周年庆满30减8元券', begins: 7, ends: 21 },
  { name: '洗衣服务抵10元券', count: 2, ends: 180 },
  { name: '悦享年卡抵20元券', ends: 45 },
  { name: '免运费券', ends: 45 },
  { name: '到店礼品券', ends: 45 },
  { name: '邻里影院代金券', count: 2, ends: 45 },
  { name: '运费抵3元券', ends: 45 },
  { name: '运费抵5元券', count: 2, ends: 45 },
  { name: '运费抵5元券', begins: 7, ends: 45 },
  { name: '运费抵5元券', ends: -1 },
  { name: '超级会员抵60元券', ends: 45 },
];

/** Their numbers are the same on every day, so that they can be typed from a note. */
export function addTickets(db: Db): void {
  const each = tickets.flatMap(({ count = 1, ...ticket }) => Array<typeof ticket>(count).fill(ticket));
  each.forEach(({ name, begins = -30, ends }, place) => {
    insert(db, 'memberTicket', {
      no: `20260101${String(place + 1).padStart(12, '0')}`,
      memberId: MEMBER,
      name,
      money: TICKET_TERMS[name]?.money ?? 0,
      createDate: '2026-01-01 09:00:00',
      startTime: dayjs().add(begins, 'day').format('YYYY-MM-DD 00:00:00'),
      endTime: dayjs().add(ends, 'day').format('YYYY-MM-DD 23:59:59'),
    });
  });
}
