/** Fills a store with as many sales as a busy shop has on a day, to measure the till against. */
import dayjs from 'dayjs';
import { type Db, first, openDatabase } from '../database';
import { SHOP } from '../example-shop/address';
import { fillExampleShop } from '../example-shop/fill';
import { insertPastDocument, pastLine } from '../example-shop/past-document';
import { payLines } from '../records/payments/pay-lines';
import { addPayLines, nextSalesNo } from '../records/sales/settlement';

/**
 * The example shop must know each of these barcodes. Three neighbours make up a sale.
 */
const GOODS = ['6999010100012', '6999010100043', '6999020100019', '6999010300016', '1184'];

/** Today's sales of the till that is registered, each of a few goods and paid in cash. */
export const addManySales = (dataFolder: string, count: number): void =>
  change(dataFolder, (db) => insertSales(db, count));

/** Today's sales of paid memberships. */
export const addManyMemberships = (dataFolder: string, count: number): void =>
  change(dataFolder, (db) => {
    // Numbers start at CJ500000 on each call; they don't continue from memberships that are
    // already there.
    for (let place = 0; place < count; place++)
      insertPastDocument(db, {
        salesNo: `CJ${500_000 + place}`,
        kind: 'supermember',
        tillCode: `${SHOP.shopCode}900`,
        cashierId: 'op-9001',
        memberId: 'm80000001',
        completed: 1,
        salesDate: dayjs().format('YYYY-MM-DD 00:00:00'),
        info: { realPay: 2980000, superMemberSalesType: 'sale' },
        lines: [{ superMemberId: 'grade-1' }],
      });
  });

/**
 * One transaction around all the inserts: they arrive together or, when `act` throws, not at all.
 */
function change(dataFolder: string, act: (db: Db) => void): void {
  const db = openDatabase(dataFolder, fillExampleShop);
  db.transaction(() => act(db))();
  db.close();
}

function insertSales(db: Db, count: number): void {
  // Needs a registered till: without a row in `till` this throws before anything is written.
  const { code } = first<{ code: string }>(db, 'select code from till')!;
  // Built once and shared by all the sales, so that the loop needn't look the goods up again.
  const goods = GOODS.map((barCode) => pastLine(db, barCode, 1));
  const salesDate = dayjs().format('YYYY-MM-DD 00:00:00');
  // The store's own next number without its last six digits serves as the prefix. With place 12
  // the sale gets that prefix and 500012; six digits suffice up to place 499999.
  const day = nextSalesNo(db, salesDate).slice(0, -6);
  for (let place = 0; place < count; place++) {
    // Starts at 0, 1 or 2 in turn, so each sale has three of the five goods and all five get sold.
    const lines = goods.slice(place % 3, (place % 3) + 3);
    const realPay = lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
    const salesNo = `${day}${500_000 + place}`;
    // Places 0, 4, 8 and so on belong to the member; the other sales have no member.
    insertPastDocument(db, {
      salesNo,
      kind: 'sales',
      tillCode: code,
      cashierId: 'op-9001',
      salesDate,
      memberId: place % 4 === 0 ? 'm80000001' : '',
      completed: 1,
      info: { realPay },
      lines,
    });
    // Cash for exactly `realPay`, without change, so that payments and sale add up to the same.
    addPayLines(
      db,
      salesNo,
      payLines({ payWay: 'cash', combinationPay: false, due: realPay, change: 0, toMemberCard: 0 }),
    );
  }
}
