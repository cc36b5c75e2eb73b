/*
 * Writes the example shop's promotions into the database, from a table that is kept in yuan and by
 * names. `addPromotions` takes each entry apart: the plain fields become one row of `promotion`,
 * while gifts, services, books and paper coupons become rows of their own tables that point back
 * to it by `promotionId`. Amounts pass through `units` on the way. Gifts are looked up by name, so
 * their goods are expected in the catalogue before this runs.
 */
import dayjs from 'dayjs';
import { type Db, insert } from '../database';
import { units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';

interface Promotion {
  name: string;
  remarks: string;
  fromAmount: number;
  scope?: string;
  forMembers?: 1;
  excludes?: string;
  /**
   * Left out, it never reaches the row, which isn't the same as 0: `p09` is used up, `p10` can be
   * had once more.
   */
  usesLeft?: number;
  cut?: number;
  needsPaper?: 1;
  pointRatio?: number;
  giftsNum?: number;
  giftScope?: string;
  ticketName?: string;
  ticketMoney?: number;
  tickets?: number;
  /** What each gift costs, in yuan, by its name. */
  gifts?: Record<string, number>;
  services?: { cardName: string; price: number; cardSalesType: string }[];
  books?: { name: string; amount: number; opensHere: 0 | 1 }[];
  paper?: string[];
}

/** Each does something else, so that every road at the till can be walked. Of the first two only one can be chosen. */
const promotions: Record<string, Promotion> = {
  p01: {
    name: '全场满100减10',
    remarks: '全场商品满100元立减10元',
    fromAmount: 100,
    cut: 10,
    excludes: '满减',
  },
  p02: {
    name: '全场满200减25',
    remarks: '全场商品满200元立减25元',
    fromAmount: 200,
    cut: 25,
    excludes: '满减',
  },
  p03: {
    name: '饮料满20元任选2件零食',
    remarks: '赠品2件，可另扫零食条码',
    fromAmount: 20,
    scope: '0101',
    giftsNum: 2,
    giftScope: '0102',
    gifts: { 禾田苏打饼干200g: 0, 小象果园芒果干100g: 0 },
  },
  p04: {
    name: '洗护满50元加1元换购牙刷',
    remarks: '限换购1件',
    fromAmount: 50,
    scope: '0202',
    giftsNum: 1,
    gifts: { 青柠家软毛牙刷2支装: 1 },
  },
  p05: {
    name: '母婴满200元返券',
    remarks: '返母婴券2张，下次使用',
    fromAmount: 200,
    scope: '03',
    forMembers: 1,
    ticketName: '母婴返利券',
    ticketMoney: 15,
    tickets: 2,
  },
  p06: {
    name: '凭报纸券减5元',
    remarks: '满30元可用，收回纸质券',
    fromAmount: 30,
    cut: 5,
    needsPaper: 1,
    paper: ['ZQ100001', 'ZQ100002', 'ZQ100003'],
  },
  p07: {
    name: '积分抵现',
    remarks: '1积分抵0.01元',
    fromAmount: 10,
    forMembers: 1,
    pointRatio: 0.01,
  },
  p08: {
    name: '周年庆满300元赠储值',
    remarks: '赠30元储值',
    fromAmount: 300,
    forMembers: 1,
    books: [
      { name: '周年庆储值卡', amount: 30, opensHere: 1 },
      { name: '旗舰店储值卡', amount: 50, opensHere: 0 },
    ],
  },
  p09: {
    name: '开业福利满30减8',
    remarks: '每店限100份',
    fromAmount: 30,
    cut: 8,
    usesLeft: 0,
  },
  p10: {
    name: '限量满80减12',
    remarks: '本店仅剩1份',
    fromAmount: 80,
    cut: 12,
    usesLeft: 1,
  },
  s01: {
    name: '护理满200元赠体验',
    remarks: '任选1次',
    fromAmount: 200,
    scope: 'service',
    giftsNum: 1,
    services: [
      { cardName: '婴儿抚触体验', price: 68, cardSalesType: 'C' },
      { cardName: '亲子泳池体验', price: 88, cardSalesType: 'C' },
      { cardName: '电子体验券', price: 20, cardSalesType: 'T' },
    ],
  },
};

/**
 * Counted from the moment of writing, so `day(-1)` and `day(1)` put today in the middle of a
 * two-year span.
 */
const day = (years: number) => dayjs().add(years, 'year').format('YYYY-MM-DD');

export function addPromotions(db: Db): void {
  for (const [id, promotion] of Object.entries(promotions)) {
    // What is named here stays out of `row`, which is spread into the insert below. A new field
    // with a list of its own has to be taken out here too.
    const { gifts = {}, services = [], books = [], paper = [], fromAmount, cut = 0, ...row } = promotion;
    // The converted `ticketMoney` has to follow `...row`, or the plain yuan would replace it: the
    // 15 of `p05` is stored as `units(15)`. Without a coupon it is null, whereas a missing `cut`
    // becomes 0.
    insert(db, 'promotion', {
      id,
      startDate: day(-1),
      endDate: day(1),
      ...row,
      fromAmount: units(fromAmount),
      cut: units(cut),
      ticketMoney: row.ticketMoney === undefined ? null : units(row.ticketMoney),
    });
    const promotionId = id;
    for (const [name, price] of Object.entries(gifts))
      insert(db, 'promotionGift', { promotionId, goodsId: goodsIdByName(db, name), dealPrice: units(price) });
    // `price` is taken out first, so that spreading the rest can't bring the yuan back. The ids
    // run from `s01-1` to `s01-3`.
    services.forEach(({ price, ...service }, place) => {
      insert(db, 'promotionService', {
        promotionId,
        id: `${id}-${place + 1}`,
        price: units(price),
        ...service,
      });
    });
    for (const { amount, ...book } of books)
      insert(db, 'promotionBook', { promotionId, amount: units(amount), ...book });
    for (const no of paper) insert(db, 'paperCoupon', { promotionId, no });
  }
}
