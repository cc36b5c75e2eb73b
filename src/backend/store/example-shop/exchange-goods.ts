import type { Db } from '../database';

/** Barcodes, or the beginning of them, of goods that may take each other's place. */
const groups: Record<string, string[]> = {
  纸尿裤: ['6999030200013', '6999030200020'],
  奶粉: ['6999030100016', '6999030100023', '6999030100047'],
  喂养电器: ['6999030300034', '6999030300041'],
  牛奶: ['6999010100043', '6999010100036'],
  粮油: ['69990103'],
  日用品: ['699902', '6999030200037'],
};

export function addExchangeGoods(db: Db): void {
  for (const [groupName, codes] of Object.entries(groups))
    for (const code of codes)
      db.prepare('insert into exchangeGoods select ?, id from goods where barCode like ?').run(
        groupName,
        `${code}%`,
      );
}
