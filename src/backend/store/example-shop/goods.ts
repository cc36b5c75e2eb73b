/*
 * Turns short tables of goods, written in yuan and keyed by barcode, into the store's rows. The
 * main table gives what all goods have; the smaller ones beside it hold exceptions such as lowest
 * prices, codes for single pieces or goods without stock, and are looked up while each row is
 * written. Box codes, automatic discounts and joint activities come last, because they need the
 * ids that the goods got on the way. A barcode in a side table must match one in the main table
 * exactly, or its exception has no effect or its link finds no goods.
 */
import dayjs from 'dayjs';
import { type Db, insert } from '../database';
import { units } from '../money';

/**
 * The first two digits of a longer code are the main kind, so 0101 belongs to 01. Goods carry the
 * four-digit codes, and the lists of kinds further down are compared with those in full.
 */
const kinds = {
  '01': '食品',
  '0101': '饮料',
  '0102': '零食',
  '0103': '粮油调味',
  '0104': '水果',
  '02': '日用品',
  '0201': '纸品',
  '0202': '洗护',
  '0203': '家庭清洁',
  '03': '母婴',
  '0301': '奶粉辅食',
  '0302': '纸尿裤',
  '0303': '喂养用品',
  '09': '其他',
  '0901': '购物袋',
};

/**
 * The keys are the brand ids in the goods rows, and the brand coupons of the example shop refer to
 * them too.
 */
const brands = {
  b01: '晨溪',
  b02: '小象果园',
  b03: '禾田',
  b04: '青柠家',
  b05: '暖阳贝贝',
  b06: '云朵',
  b07: '本店',
};

/** Barcode, name, article number, brand, kind, unit, size, retail price and the two member prices in yuan, stock. */
type GoodsRow = [string, string, string, string, string, string, string, number, number, number, number];

/**
 * A row's place decides its number and id, so a row put in between shifts those of all later
 * goods. The yoghurt and its promotional pack share a barcode on purpose of the data: scanning
 * 6999010100050 can mean g100005 or g100006.
 */
const goods: GoodsRow[] = [
  ['6999010100012', '晨溪饮用天然水550ml', 'CX-550', 'b01', '0101', '瓶', '550ml', 2, 1.9, 1.8, 480],
  ['6999010100029', '晨溪饮用天然水1.5L', 'CX-1500', 'b01', '0101', '瓶', '1.5L', 4.5, 4.2, 4, 120],
  ['6999010100036', '晨溪茉莉花茶500ml', 'CX-MLH', 'b01', '0101', '瓶', '500ml', 4, 3.8, 3.5, 96],
  ['6999010100043', '晨溪纯牛奶250ml', 'CX-NN250', 'b01', '0101', '盒', '250ml', 3.5, 3.3, 3.1, 240],
  ['6999010100050', '晨溪酸奶原味100g', 'CX-SN100', 'b01', '0101', '杯', '100g', 2.8, 2.6, 2.5, 60],
  ['6999010100050', '晨溪酸奶原味100g（促销装）', 'CX-SNC', 'b01', '0101', '杯', '100g', 2.5, 2.4, 2.3, 24],
  ['6999010200019', '禾田苏打饼干200g', 'HT-SD200', 'b03', '0102', '袋', '200g', 8.9, 8.5, 7.99, 75],
  ['6999010200026', '禾田海苔脆片32g', 'HT-HT32', 'b03', '0102', '袋', '32g', 12.8, 11.9, 10.99, 40],
  ['6999010200033', '小象果园每日坚果175g', 'XX-JG175', 'b02', '0102', '盒', '175g', 39.9, 37.9, 35.9, 30],
  ['6999010200040', '小象果园芒果干100g', 'XX-MG100', 'b02', '0102', '袋', '100g', 15.8, 14.8, 13.8, 0],
  ['6999010300016', '禾田五常大米5kg', 'HT-DM5', 'b03', '0103', '袋', '5kg', 59.9, 56.9, 53.9, 36],
  ['6999010300023', '禾田压榨花生油5L', 'HT-HSY5', 'b03', '0103', '桶', '5L', 129, 122, 115.5, 18],
  ['6999010300030', '禾田生抽500ml', 'HT-SC500', 'b03', '0103', '瓶', '500ml', 9.8, 9.3, 8.8, 52],
  ['1184', '红富士苹果（一级）', 'SG-1184', 'b02', '0104', '个', '一级', 3.98, 3.68, 3.48, 200],
  ['1185', '海南香蕉', 'SG-1185', 'b02', '0104', '把', '', 9.98, 9.48, 8.98, 45],
  ['6999020100019', '云朵抽纸3层100抽', 'YD-CZ100', 'b06', '0201', '包', '3层100抽', 4.9, 4.6, 4.3, 300],
  ['6999020100026', '云朵卷纸10卷', 'YD-JZ10', 'b06', '0201', '提', '10卷', 26.9, 25.5, 23.9, 64],
  ['6999020100033', '云朵湿厕纸40片', 'YD-SC40', 'b06', '0201', '包', '40片', 11.9, 10.9, 9.9, 50],
  ['6999020200016', '青柠家薄荷牙膏120g', 'QN-YG120', 'b04', '0202', '支', '120g', 13.5, 12.8, 11.9, 70],
  ['6999020200023', '青柠家软毛牙刷2支装', 'QN-YS2', 'b04', '0202', '板', '2支装', 9.9, 9.4, 8.9, 88],
  ['6999020200030', '青柠家洗发露500ml', 'QN-XF500', 'b04', '0202', '瓶', '500ml', 35.9, 33.9, 31.5, 42],
  ['6999020200047', '青柠家沐浴露750ml', 'QN-MY750', 'b04', '0202', '瓶', '750ml', 32.5, 30.9, 28.9, 38],
  ['6999020300013', '青柠家洗洁精1kg', 'QN-XJ1', 'b04', '0203', '瓶', '1kg', 12.9, 12.2, 11.5, 66],
  ['6999020300020', '青柠家洗衣液3kg', 'QN-XY3', 'b04', '0203', '桶', '3kg', 42.8, 39.9, 36.8, 27],
  ['6999030100016', '暖阳贝贝婴儿奶粉1段800g', 'NY-NF1', 'b05', '0301', '罐', '800g', 238, 228, 218, 12],
  ['6999030100023', '暖阳贝贝婴儿奶粉2段800g', 'NY-NF2', 'b05', '0301', '罐', '800g', 228, 218, 208, 15],
  ['6999030100030', '暖阳贝贝高铁米粉225g', 'NY-MF225', 'b05', '0301', '盒', '225g', 36.8, 34.8, 32.8, 33],
  ['6999030200013', '暖阳贝贝纸尿裤M码44片', 'NY-ZN-M', 'b05', '0302', '包', '44片', 89, 84.5, 79.9, 20],
  ['6999030200020', '暖阳贝贝纸尿裤L码40片', 'NY-ZN-L', 'b05', '0302', '包', '40片', 89, 84.5, 79.9, 3],
  ['6999030200037', '暖阳贝贝婴儿柔湿巾80抽', 'NY-SJ80', 'b05', '0302', '包', '80抽', 12.9, 11.9, 10.9, 110],
  ['6999030300010', '暖阳贝贝宽口奶瓶240ml', 'NY-NP240', 'b05', '0303', '个', '240ml', 68.5, 65, 61.5, 16],
  ['6999030300027', '暖阳贝贝硅胶奶嘴2只装', 'NY-NZ2', 'b05', '0303', '盒', '2只装', 25.9, 24.5, 22.9, 35],
  ['6999090100018', '环保购物袋（赠）', 'GWD-1', 'b07', '0901', '个', '中号', 0.3, 0.3, 0.3, 1000],
  ['6999030100047', '暖阳贝贝婴儿奶粉3段800g', 'NY-NF3', 'b05', '0301', '罐', '800g', 218, 208, 198, 60],
  ['6999030300034', '暖阳贝贝电动吸奶器', 'NY-XNQ', 'b05', '0303', '台', '', 399, 379, 359, 40],
  ['6999030300041', '暖阳贝贝恒温水壶1.2L', 'NY-HWH', 'b05', '0303', '台', '1.2L', 189, 179, 169, 25],
  ['6999020200054', '青柠家护发精油70ml', 'QN-HF70', 'b04', '0202', '瓶', '70ml', 59.9, 56.9, 53.9, 48],
  ['6999010400013', '鲜榨橙汁500ml', 'SG-CZ500', 'b07', '0104', '杯', '500ml', 12, 11.5, 11, 0],
];

/** Each piece of these has a code of its own. */
const codes: Record<string, { securityCodeFlag: '1' | '2'; useSrmFlag?: '1'; specialBottomCode?: string }> = {
  '6999030100047': { securityCodeFlag: '2' },
  '6999030300034': { securityCodeFlag: '1' },
  '6999030300041': { securityCodeFlag: '2', useSrmFlag: '1' },
  '6999020200054': { securityCodeFlag: '2', specialBottomCode: '880000000000' },
};

/** The law forbids bargains on first formula; nappies have their own promotions; a partner sells the pumps. */
const withoutBargains = ['6999030100016'];
/**
 * Stored on the kind and not on its goods, so it covers the wet wipes of 0302 as well as the
 * nappies.
 */
const kindsWithoutBargains = ['0302'];
const soldByPartner = ['6999030300034'];

/** Below this nobody sells them, in yuan. */
const lowestPrices: Record<string, number> = { '6999010300023': 99, '6999020200030': 25 };

/** Fruit and drinks come from the shop. */
const notInWarehouse = ['0101', '0104'];

/** Made when it is sold. */
const withoutStock = ['6999010400013'];

/** Fruit doesn't wait in the shop. */
export const NOT_TO_BE_LEFT = '0104';

/** A whole case of water or milk is scanned by its own code. */
const boxes = [
  { barCode: '16999010100019', of: '6999010100012', barCodeType: 'casebarcode', units: 24 },
  { barCode: '16999010100040', of: '6999010100043', barCodeType: 'boxbarcode', units: 12 },
];

/** Automatic discounts by buyer, in yuan. */
const discounts: { id: string; of: string; prices: Record<string, number> }[] = [
  { id: 'zk-01', of: '6999010100036', prices: { unlimited: 3 } },
  { id: 'zk-02', of: '6999020300020', prices: { '1': 35.9, '2': 32.9, '3': 29.9 } },
];

/** What holders of a paid membership pay, in yuan: of any, or of each grade. */
const superPrices: Record<string, Record<string, number>> = {
  '6999010100043': { '': 2.9 },
  '6999010300023': { '': 109 },
  '6999020200030': { '': 29.9 },
  '6999030100016': { '': 208 },
  '6999030200013': { '': 75 },
  '6999030300010': { '': 59, 'grade-2': 55 },
};

/** This month's prices for members, in yuan. */
const specialPrices: Record<string, Record<string, number>> = {
  '6999030300027': { specialMsPrice: 21.9, specialMsPrice2: 19.9, specialMsPrice3: 18.9 },
};

/**
 * Keeps each key and converts only the price, so { '': 59, 'grade-2': 55 } becomes two pairs,
 * which callers turn into an object or a list.
 */
const inUnits = (prices: Record<string, number>): [string, number][] =>
  Object.entries(prices).map(([whose, yuan]) => [whose, units(yuan)]);

/** Goods for which new customers are sent to the mini program. */
const jointActivities = ['6999030100030'];

export const SHOPPING_BAG = '6999090100018';

/** Formula and bags can't be paid with points. */
const withoutPoints = ['6999030100016', '6999030100023', SHOPPING_BAG];

/** Platinum members pay five per cent less than gold ones, in whole fen. */
const platinumPrice = (goldPrice: number) => Math.round(goldPrice * 95) / 100;

/**
 * Kinds and brands go in first, then the goods that name them, and last the rows that need the
 * goods' ids.
 */
export function addGoods(db: Db): void {
  for (const [kindCode, kindName] of Object.entries(kinds))
    insert(db, 'goodsKind', {
      kindCode,
      kindName,
      lineDiscount: kindsWithoutBargains.includes(kindCode) ? 'N' : 'Y',
    });
  for (const [id, brandName] of Object.entries(brands)) insert(db, 'brand', { id, brandName });

  // Barcode to goods id, filled by the loop below and read by the three loops after it.
  const idOf = new Map<string, string>();
  goods.forEach(([barCode, goodsName, articleNo, brandId, kindCode, unitName, spec, ...figures], index) => {
    // The order must be that of the last four columns of GoodsRow. The platinum price isn't among
    // them but is worked out from memberPrice2: 3.48 yuan times 95 is 330.6, rounded to 331 fen,
    // so 3.31 yuan.
    const [salesPrice, memberPrice1, memberPrice2, quantity] = figures;
    const no = String(100001 + index);
    const id = `g${no}`;
    // Where two goods share a barcode the first keeps it, so a link by 6999010100050 would lead to
    // g100005.
    if (!idOf.has(barCode)) idOf.set(barCode, id);
    // Goods without exceptions get an empty object of special prices, an empty list of grade
    // prices and a lowest price of 0. The warehouse holds twice the shop's stock, 72 bags of rice
    // for 36 here, but none of the kinds that come from the shop. The codes are spread last and
    // add nothing for goods that aren't listed there.
    insert(db, 'goods', {
      id,
      no,
      barCode,
      goodsName,
      articleNo,
      brandId,
      kindCode,
      unitName,
      spec,
      quantity,
      salesPrice: units(salesPrice),
      memberPrice1: units(memberPrice1),
      memberPrice2: units(memberPrice2),
      memberPrice3: units(platinumPrice(memberPrice2)),
      specialPricesJson: JSON.stringify(
        barCode in specialPrices
          ? { specialMsPriceFlag: true, ...Object.fromEntries(inUnits(specialPrices[barCode]!)) }
          : {},
      ),
      gradePricesJson: JSON.stringify(
        inUnits(superPrices[barCode] ?? {}).map(([superMemberId, superSalesPrice]) => ({
          superMemberId,
          officeId: '',
          superSalesPrice,
        })),
      ),
      pointsPay: withoutPoints.includes(barCode) ? 0 : 1,
      warehouseQuantity: notInWarehouse.includes(kindCode) ? 0 : quantity * 2,
      manageMode: withoutStock.includes(barCode) ? 2 : 1,
      allowDiscount: withoutBargains.includes(barCode) ? 'N' : 'Y',
      allowGift: withoutBargains.includes(barCode) ? 'N' : 'Y',
      lowestPrice: units(lowestPrices[barCode] ?? 0),
      mainWay: soldByPartner.includes(barCode) ? 3 : 1,
      ...codes[barCode],
    });
  });

  // The barcode in "of" is only for finding the goods and is kept out of the stored row. The case
  // code 16999010100040 thus leads to the milk, g100004, with 12 units.
  for (const { of, ...box } of boxes) insert(db, 'boxCode', { ...box, goodsId: idOf.get(of)! });
  for (const { id, of, prices } of discounts) {
    // Stays an object keyed by buyer, unlike the grade prices above, which become a list.
    const pricesJson = JSON.stringify(Object.fromEntries(inUnits(prices)));
    insert(db, 'autoDiscount', { id, goodsId: idOf.get(of)!, pricesJson });
  }
  for (const barCode of jointActivities) {
    // Counted from the day the store is filled, so the activity is running at once and ends a year
    // later.
    const [startDate, endDate] = [dayjs(), dayjs().add(1, 'year')].map((day) => day.format('YYYY-MM-DD'));
    insert(db, 'jointActivity', { goodsId: idOf.get(barCode)!, startDate: startDate!, endDate: endDate! });
  }
}
