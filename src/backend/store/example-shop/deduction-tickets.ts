import dayjs from 'dayjs';
import type { DeductionOrderLine } from '@/backend/contract/deduction-ticket-service';
import { type Db, first, insert } from '../database';
import { goodsIdByName } from '../records/goods/catalogue';
import { DEDUCTION } from '../records/sales/sales-records';
import { SHOP } from './address';
import { insertPastDocument, pastDate, pastLine } from './past-document';

const MEMBER = 'm80000009';

interface Voucher {
  name: string;
  count?: number;
  /** Names of goods, or the codes of packages. */
  goods?: string[];
  packages?: string[];
  /** Days until it can be used. */
  begins?: number;
}

/** The first is good for one of three tins, the second holds goods with codes; mangoes are sold out. */
const vouchers: Voucher[] = [
  {
    name: '奶粉抵扣券',
    goods: ['暖阳贝贝婴儿奶粉1段800g', '暖阳贝贝婴儿奶粉2段800g', '暖阳贝贝婴儿奶粉3段800g'],
  },
  { name: '奶粉组合抵扣券', count: 2, packages: ['PAK0002'] },
  { name: '芒果干抵扣券', goods: ['小象果园芒果干100g'] },
  { name: '纸尿裤抵扣券', goods: ['暖阳贝贝纸尿裤M码44片'], begins: 7 },
];

export function addDeductionTickets(db: Db): void {
  let tickets = 0;
  vouchers.forEach(({ name, count = 1, goods = [], packages, begins = -30 }, place) => {
    for (let each = 0; each < count; each++)
      insert(db, 'deductionTicket', {
        no: `DK${String(++tickets).padStart(6, '0')}`,
        classNo: `DKQ${place + 1}`,
        name,
        memberId: MEMBER,
        goodsType: packages ? 'packageitem' : 'item',
        idsJson: JSON.stringify(packages ?? goods.map((goodsName) => goodsIdByName(db, goodsName))),
        startTime: dayjs().add(begins, 'day').format('YYYY-MM-DD 00:00:00'),
        endTime: dayjs().add(90, 'day').format('YYYY-MM-DD 23:59:59'),
      });
  });
}

/** Vouchers redeemed last week. The sale of the second hasn't been made yet. */
const redeemed = [
  { daysAgo: 3, barCode: '6999030100016', goodsSalesNo: `${SHOP.shopCode}900DK0001` },
  { daysAgo: 5, barCode: '6999030200013' },
];

/** Redeemed vouchers are written when somebody first asks for them, so that they are as old as they say. */
export function fetchPastDeductions(db: Db): void {
  if (first(db, `select salesNo from sale where salesNo = 'DKD0001'`)) return;
  db.transaction(() => {
    redeemed.forEach(({ daysAgo, barCode, goodsSalesNo }, place) => {
      const salesNo = `DKD${String(place + 1).padStart(4, '0')}`;
      const { goodsName, salesPrice } = pastLine(db, barCode, 1);
      const line: DeductionOrderLine = {
        salesId: salesNo,
        barCode,
        goodsName,
        salesPrice,
        salesNumber: 1,
        ticketId: `old-${place + 1}`,
        ticketNo: 'DKQ0',
        ticketName: '会员日抵扣券',
      };
      insertPastDocument(db, {
        salesNo,
        kind: DEDUCTION,
        tillCode: `${SHOP.shopCode}900`,
        cashierId: 'op-1001',
        memberId: MEMBER,
        salesDate: pastDate(daysAgo, '10:15:00'),
        completed: 1,
        info: { realPay: 0, guideId: 'op-2001', goodsSalesNo },
        lines: [line],
      });
    });
  })();
}
