/** Fills a store with as many goods as a large shop has, to measure the till against. */
import { type Db, first, openDatabase } from '../database';
import { fillExampleShop } from '../example-shop/fill';
import { units } from '../money';

const BRANDS = ['b01', 'b02', 'b03', 'b04', 'b05', 'b06'];
const KINDS = ['0101', '0102', '0103', '0201', '0202', '0203', '0301', '0302', '0303'];
const WORDS = ['原味', '清新', '特惠', '家庭装', '便携装', '经典', '加厚', '无糖', '婴儿', '浓香'];
const THINGS = ['饼干', '纸巾', '牛奶', '洗衣液', '牙膏', '果汁', '大米', '湿巾', '奶粉', '毛巾', '香皂'];

const picked = <T>(from: T[], index: number): T => from[index % from.length]!;

/** Twelve digits with their check digit. */
export function ean13(digits: string): string {
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0);
  return digits + ((10 - (sum % 10)) % 10);
}

/** The barcode of the goods with this number, counted from 0. The bench scans it. */
export const manyGoodsBarCode = (index: number): string => ean13(`6998${String(index).padStart(8, '0')}`);

/** Brings the store in the folder to at least `count` generated goods. */
export function addManyGoods(dataFolder: string, count: number): void {
  const db = openDatabase(dataFolder, fillExampleShop);
  // The till at work on this store may write between our first reading and our first goods.
  db.transaction(() => insertGoods(db, count)).immediate();
  db.close();
}

function insertGoods(db: Db, count: number): void {
  const { present } = first<{ present: number }>(
    db,
    `select count(*) as present from goods where id like 'many-%'`,
  )!;
  const add = db.prepare(
    `insert into goods (id, no, barCode, goodsName, articleNo, brandId, kindCode, unitName, spec, salesPrice,
       memberPrice1, memberPrice2, memberPrice3, quantity)
     values (?, ?, ?, ?, ?, ?, ?, '件', '标准', ?, ?, ?, ?, 100000)`,
  );
  for (let index = present; index < count; index++) {
    const no = String(500000 + index);
    const price = units(((index % 9900) + 100) / 100);
    const name = `${picked(WORDS, index)}${picked(THINGS, index)}${no}`;
    add.run(
      `many-${no}`,
      no,
      manyGoodsBarCode(index),
      name,
      `MG-${no}`,
      picked(BRANDS, index),
      picked(KINDS, index),
      price,
      price,
      price,
      price,
    );
  }
}
