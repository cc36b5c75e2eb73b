import { type Db, insert } from '../database';
import { units } from '../money';
import { goodsIdByName } from '../records/goods/catalogue';

interface Package {
  packageName: string;
  /** Units by the names of the goods. */
  goods: Record<string, number>;
  ticketName?: string;
  ticketMoney?: number;
  tickets?: number;
}

/** By barcode. The second holds goods with codes; the third can't be sold while its mangoes are out. */
const packages: Record<string, Package> = {
  PAK0001: {
    packageName: '宝宝出行套装',
    goods: { 暖阳贝贝纸尿裤M码44片: 1, 暖阳贝贝婴儿柔湿巾80抽: 2 },
    ticketName: '母婴满100减10元券',
    ticketMoney: units(10),
    tickets: 2,
  },
  PAK0002: {
    packageName: '奶粉组合装',
    goods: { 暖阳贝贝婴儿奶粉3段800g: 2, 暖阳贝贝婴儿柔湿巾80抽: 1, 暖阳贝贝硅胶奶嘴2只装: 1 },
  },
  PAK0003: { packageName: '果干礼包', goods: { 小象果园每日坚果175g: 1, 小象果园芒果干100g: 2 } },
};

export function addPackages(db: Db): void {
  for (const [barCode, { goods, ...of }] of Object.entries(packages)) {
    insert(db, 'goodsPackage', { barCode, ...of });
    for (const [name, count] of Object.entries(goods))
      insert(db, 'packageGoods', {
        packageCode: barCode,
        goodsId: goodsIdByName(db, name),
        units: count,
      });
  }
}
