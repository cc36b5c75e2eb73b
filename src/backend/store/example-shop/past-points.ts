/** What some members have had for their points before. */
import { change, first } from '../database';
import { units, YUAN } from '../money';
import { addPoints, memberById, putOnMemberCard } from '../records/members/members';
import { exchange, pointItems } from '../records/members/point-exchanges';
import { paidOut, withdraw, withdrawalOf } from '../records/members/point-withdrawals';
import { worthOfPoints } from '../records/payments/funds';
import { saleOf } from '../records/sales/stored-documents';
import type { Shop } from '../records/shop/shop';
import { pastDate } from './past-document';
import { fetchPastSales } from './past-sales';

interface PastExchange {
  name: string;
  memberId: string;
  daysAgo: number;
  /** Its coupon was used since. */
  isUsed?: true;
}

/** "DH0001", "DH0002", … */
const pastExchanges: PastExchange[] = [
  { name: '青柠家软毛牙刷2支装', memberId: 'm80000023', daysAgo: 3 },
  { name: '满100减10元券', memberId: 'm80000023', daysAgo: 2, isUsed: true },
  { name: '洗衣服务单次卡', memberId: 'm80000023', daysAgo: 45 },
];

/** Past exchanges are written when somebody first asks for them, so that they are as old as they say. */
export function fetchPastExchanges(shop: Shop): void {
  const { db } = shop;
  if (first(db, `select salesNo from sale where salesNo = 'DH0001'`)) return;
  db.transaction(() => {
    db.exec('pragma defer_foreign_keys = on');
    pastExchanges.forEach(({ name, memberId, daysAgo, isUsed }, place) => {
      const item = pointItems(db, null, '').find(({ ext2 }) => ext2 === name)!;
      addPoints(db, memberId, item.points);
      const made = exchange(shop, memberById(db, memberId), { ...item, salesNumber: 1 });
      const salesNo = `DH${String(place + 1).padStart(4, '0')}`;
      const date = pastDate(daysAgo, '11:05:00');
      for (const table of ['memberTicket', 'serviceCard', 'sale'])
        change(db, `update ${table} set salesNo = ? where salesNo = ?`, salesNo, made.salesNo!);
      change(db, 'update sale set salesDate = ? where salesNo = ?', date, salesNo);
      if (isUsed) change(db, 'update memberTicket set used = 1 where salesNo = ?', salesNo);
    });
  })();
}

/** The points of one sale were paid out. */
export function fetchPastWithdrawal(shop: Shop): void {
  fetchPastSales(shop.db);
  const salesId = 'TH0027';
  if (withdrawalOf(shop.db, salesId)) return;
  const { points, memberId } = saleOf(shop.db, salesId);
  const exchangeMoney = paidOut(String(worthOfPoints(points) / YUAN), 'cash');
  // Takes back beforehand what the withdrawal moves: the member's points and card stay as they are today.
  addPoints(shop.db, memberId, points);
  putOnMemberCard(shop.db, memberId, -units(Number(exchangeMoney)));
  const sale = { salesId, number: points, withdrawStatus: '0', exchangeMoney, info: '' };
  withdraw(shop, { ...sale, oldExchangeMoney: exchangeMoney, payWay: 'cash', withdrawType: '1' });
}
