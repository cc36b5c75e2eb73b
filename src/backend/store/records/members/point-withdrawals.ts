/** The points of a sale are paid out once, in money or onto the member's card. */
import type {
  PointWithdrawal,
  WithdrawableSale,
  WithdrawQuery,
  WithdrawRecord,
} from '@/backend/contract/member-points';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { SHOP } from '../../example-shop/address';
import { fetchPastSales } from '../../example-shop/past-sales';
import { FEN, units, YUAN } from '../../money';
import { worthOfPoints } from '../payments/funds';
import { addPayLines, insertSale, type SaleRow, saleOf } from '../sales/settlement';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import { addPoints, memberById, putOnMemberCard } from './members';

const WITHDRAWAL = 'pointWithdraw';

const withdrawalOf = (db: Db, salesNo: string) =>
  first<SaleRow>(db, `select * from sale where kind = '${WITHDRAWAL}' and requestId = ?`, requestOf(salesNo));

const requestOf = (salesNo: string): string => `${WITHDRAWAL}-${salesNo}`;

interface Earned extends SaleRow {
  points: number;
}

/** The points of one sale were paid out before somebody first asks. */
export function fetchPastWithdrawal(shop: Shop): void {
  fetchPastSales(shop.db);
  const salesId = 'TH0027';
  if (withdrawalOf(shop.db, salesId)) return;
  const { points, memberId } = saleOf(shop.db, salesId) as Earned;
  const exchangeMoney = paidOut(String(worthOfPoints(points) / YUAN), 'cash');
  // He has what he had, but for what he got then.
  addPoints(shop.db, memberId, points);
  putOnMemberCard(shop.db, memberId, -units(Number(exchangeMoney)));
  const sale = { salesId, number: points, withdrawStatus: '0', exchangeMoney, info: '' };
  withdraw(shop, { ...sale, oldExchangeMoney: exchangeMoney, payWay: 'cash', withdrawType: '1' });
}

export function withdrawableSales(db: Db, query: WithdrawQuery): WithdrawableSale[] {
  const { memberId, beginTime, endTime, withdrawStatus } = query;
  return all<Earned>(
    db,
    `select * from sale where memberId = ? and points > 0 and kind in ('sales', 'deposit', 'partDeposit')
       and completed = 1 and salesDate between ? and ? order by salesDate desc`,
    ...[memberId, beginTime, endTime],
  )
    .map(({ salesNo, points, salesDate }) => ({
      ...{ salesId: salesNo, number: points, createDate: salesDate },
      exchangeMoney: worthOfPoints(points) / YUAN,
      withdrawStatus: withdrawalOf(db, salesNo) ? '1' : '0',
    }))
    .filter((sale) => sale.withdrawStatus === withdrawStatus);
}

/** Cash has no fen. */
export function paidOut(yuan: string, payWay: string): string {
  const money = units(Number(yuan));
  const least = payWay === 'cash' ? FEN * 10 : FEN;
  return (Math.floor(money / least) * (least / YUAN)).toFixed(2);
}

export function withdraw(shop: Shop, sent: PointWithdrawal): WithdrawRecord {
  const { db } = shop;
  const { salesId, payWay, withdrawType, withdrawGuideId: guideId = '', info } = sent;
  return db
    .transaction(() => {
      const { memberId, points } = saleOf(db, salesId) as Earned;
      if (withdrawalOf(db, salesId)) throw new Refusal('该销售单积分已提现');
      if ((memberById(db, memberId).remainPointAmount ?? 0) < points) throw new Refusal('会员积分不足');
      const money = paidOut(String(worthOfPoints(points) / YUAN), payWay);
      if (Number(sent.exchangeMoney) !== Number(money)) throw new Refusal('提现金额不正确');
      const paid = units(Number(money));
      const { salesNo } = insertSale(shop, {
        ...{ kind: WITHDRAWAL, requestId: requestOf(salesId), lines: [], goodsOut: [] },
        info: { memberId, guideId, realPay: -paid, remarks: info },
        ...{ payWay: '', combinationPay: false, relations: { withdrawn: { salesId, payWay, withdrawType } } },
      });
      if (withdrawType === '1') putOnMemberCard(db, memberId, paid);
      else
        addPayLines(db, salesNo, [
          { ...{ payWay, payMoney: -paid, payName: '', info1: '', info4: '' }, openCardOfficeName: '' },
        ]);
      change(db, 'update sale set completed = 1, points = ? where salesNo = ?', -points, salesNo);
      addPoints(db, memberId, -points);
      return recordOf(db, withdrawalOf(db, salesId) as Earned);
    })
    .immediate();
}

function recordOf(db: Db, { salesNo, salesDate, points, infoJson, relationsJson }: Earned): WithdrawRecord {
  const { realPay, remarks, guideId } = JSON.parse(infoJson);
  const guide = guideId ? personById(db, guideId) : null;
  return {
    ...{ id: salesNo, number: -points, points: -points, createDate: salesDate, info: remarks },
    ...JSON.parse(relationsJson).withdrawn,
    ...{ guideNo: guide?.no ?? null, guideName: guide?.name ?? null, shopName: SHOP.shopName },
    withdrawMoney: (-realPay / YUAN).toFixed(2),
  };
}

export const withdrawalsOf = (db: Db, memberId: string): WithdrawRecord[] =>
  all<Earned>(
    db,
    `select * from sale where kind = '${WITHDRAWAL}' and memberId = ? order by salesDate desc, rowid desc`,
    memberId,
  ).map((row) => recordOf(db, row));
