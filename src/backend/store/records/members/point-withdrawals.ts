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
import { FEN, units, YUAN } from '../../money';
import { worthOfPoints } from '../payments/funds';
import { addPayLines, insertSale } from '../sales/settlement';
import { type SaleRow, saleOf } from '../sales/stored-documents';
import { personById } from '../shop/operators';
import type { Shop } from '../shop/shop';
import { addPoints, memberById, putOnMemberCard } from './members';

/**
 * The word serves twice: as the kind of the document in the sale table, and as the front of its
 * requestId.
 */
const WITHDRAWAL = 'pointWithdraw';

/**
 * Finds the payout through the requestId made from the number of the sale, not through its
 * relations. withdraw uses it to refuse a second payout and to read the new row back.
 */
export const withdrawalOf = (db: Db, salesNo: string) =>
  first<SaleRow>(db, `select * from sale where kind = '${WITHDRAWAL}' and requestId = ?`, requestOf(salesNo));

/**
 * Sale "S1" gives "pointWithdraw-S1". A payout is found again only as long as writing and looking
 * up build the same text.
 */
const requestOf = (salesNo: string): string => `${WITHDRAWAL}-${salesNo}`;

/**
 * Whether a sale was paid out is no column of it: it is looked up for each row, so the filter by
 * status runs after the query. The status is compared as text, '1' for paid out and '0' for not
 * yet.
 */
export function withdrawableSales(db: Db, query: WithdrawQuery): WithdrawableSale[] {
  const { memberId, beginTime, endTime, withdrawStatus } = query;
  return all<SaleRow>(
    db,
    `select * from sale where memberId = ? and points > 0 and kind in ('sales', 'deposit', 'partDeposit')
       and completed = 1 and salesDate between ? and ? order by salesDate desc`,
    memberId,
    beginTime,
    endTime,
  )
    .map(({ salesNo, points, salesDate }) => ({
      salesId: salesNo,
      number: points,
      createDate: salesDate,
      exchangeMoney: worthOfPoints(points) / YUAN,
      withdrawStatus: withdrawalOf(db, salesNo) ? '1' : '0',
    }))
    .filter((sale) => sale.withdrawStatus === withdrawStatus);
}

/** Cash has no fen. */
export function paidOut(yuan: string, payWay: string): string {
  // Rounds down to whole steps, so a payout never exceeds the worth of the points. In cash 1.27
  // yuan is 12 steps of 0.1 and gives "1.20"; by other ways it stays "1.27".
  const money = units(Number(yuan));
  const least = payWay === 'cash' ? FEN * 10 : FEN;
  return (Math.floor(money / least) * (least / YUAN)).toFixed(2);
}

export function withdraw(shop: Shop, sent: PointWithdrawal): WithdrawRecord {
  const { db } = shop;
  const { salesId, payWay, withdrawType, withdrawGuideId: guideId = '', info } = sent;
  // The immediate transaction takes the write lock before the checks, so two requests for one sale
  // can't both find it unpaid. A Refusal thrown inside undoes what was written.
  return db
    .transaction(() => {
      const { memberId, points } = saleOf(db, salesId);
      if (withdrawalOf(db, salesId)) throw new Refusal('该销售单积分已提现');
      // The points of the sale may have been spent since, so the member must still hold as many as
      // are taken back.
      if ((memberById(db, memberId).remainPointAmount ?? 0) < points) throw new Refusal('会员积分不足');
      const money = paidOut(String(worthOfPoints(points) / YUAN), payWay);
      // The till must send the amount already rounded for this way of paying. Compared as numbers,
      // "1.2" and "1.20" are the same.
      if (Number(sent.exchangeMoney) !== Number(money)) throw new Refusal('提现金额不正确');
      const paid = units(Number(money));
      // realPay is below 0 because money leaves the shop. What stands under withdrawn comes back
      // out in recordOf, which spreads it into the answer.
      const { salesNo } = insertSale(shop, {
        kind: WITHDRAWAL,
        requestId: requestOf(salesId),
        lines: [],
        goodsOut: [],
        info: { memberId, guideId, realPay: -paid, remarks: info },
        payWay: '',
        combinationPay: false,
        relations: { withdrawn: { salesId, payWay, withdrawType } },
      });
      if (withdrawType === '1') putOnMemberCard(db, memberId, paid);
      else
        addPayLines(db, salesNo, [
          { payWay, payMoney: -paid, payName: '', info1: '', info4: '', openCardOfficeName: '' },
        ]);
      // The points are stored below 0, and recordOf turns the sign again to show them.
      change(db, 'update sale set completed = 1, points = ? where salesNo = ?', -points, salesNo);
      addPoints(db, memberId, -points);
      // Read again, since the row was changed after its insertion. It is found because it was
      // written under this requestId in the same transaction.
      return recordOf(db, withdrawalOf(db, salesId)!);
    })
    .immediate();
}

/**
 * id is the payout's own number, while the salesId from withdrawn names the sale whose points were
 * paid. A realPay of -12 yuan is shown as "12.00".
 */
function recordOf(db: Db, { salesNo, salesDate, points, infoJson, relationsJson }: SaleRow): WithdrawRecord {
  const { realPay, remarks, guideId } = JSON.parse(infoJson);
  const guide = guideId ? personById(db, guideId) : null;
  return {
    id: salesNo,
    number: -points,
    points: -points,
    createDate: salesDate,
    info: remarks,
    ...JSON.parse(relationsJson).withdrawn,
    guideNo: guide?.no ?? null,
    guideName: guide?.name ?? null,
    shopName: SHOP.shopName,
    withdrawMoney: (-realPay / YUAN).toFixed(2),
  };
}

export const withdrawalsOf = (db: Db, memberId: string): WithdrawRecord[] =>
  all<SaleRow>(
    db,
    `select * from sale where kind = '${WITHDRAWAL}' and memberId = ? order by salesDate desc, rowid desc`,
    memberId,
  ).map((row) => recordOf(db, row));
