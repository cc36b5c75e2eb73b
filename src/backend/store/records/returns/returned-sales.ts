/** Sales whose goods come back: what is left of them, and why a return is refused. */
import type { ReturnLine, ReturnRefusal } from '@/backend/contract/returns';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { Refusal } from '../../answer';
import { all, type Db, first } from '../../database';
import { hasArrived, sentDateOf } from '../deliveries/delivered-units';
import { billWith, takeOutIdOf } from '../deliveries/units-on-bills';
import { unitsNotFetched } from '../deposits/deposits';
import { memberById, ticketsOfSale } from '../members/members';
import { asPaid, isGoods } from '../payments/paid-lines';
import { EXCHANGE_RETURN, headerOf, RETURN, type StoredRow, withPeople } from '../sales/sales-records';
import { personById } from '../shop/operators';

export interface SoldRow extends StoredRow {
  tillCode: string;
  relationsJson: string;
  points: number;
}

/** Kinds of sale whose goods can come back; beside them only returns are looked at. */
export const RETURNABLE = ['sales', 'deposit', 'partDeposit', 'phone', 'exchange'];

/** With this code the till leads the cashier to the return that isn't finished. */
const UNFINISHED_RETURN = '202402211506';

export const returnsOf = (db: Db, salesNo: string) =>
  all<SoldRow>(db, 'select * from sale where returnOf = ? and cancelled = 0 order by rowid', salesNo);

/** Whatever was paid for, an order too. */
export function paidRow(db: Db, documentNo: string): SoldRow {
  const row = first<SoldRow>(db, `${withPeople} where salesNo = ?`, documentNo);
  if (!row) throw new Refusal('单据不存在');
  return row;
}

export function soldRow(db: Db, salesNo: string): SoldRow {
  const row = paidRow(db, salesNo);
  if (![...RETURNABLE, RETURN].includes(row.kind)) throw new Refusal('销售单不存在');
  return row;
}

const linesOf = ({ linesJson }: SoldRow): ReturnLine[] => JSON.parse(linesJson);

/** The return of an unpaid exchange doesn't count yet: before the payment the till asks anew what it takes back. */
export const settledReturnsOf = (db: Db, salesNo: string): SoldRow[] =>
  returnsOf(db, salesNo).filter(({ kind, completed }) => kind !== EXCHANGE_RETURN || completed === 1);

/** The lines as they were paid, by an id of their own, with what came back of each and what is still in the shop. */
export function soldLinesLeft(db: Db, row: SoldRow, returns = returnsOf(db, row.salesNo)): ReturnLine[] {
  const earlier = returns.flatMap(linesOf);
  const inShop = unitsNotFetched(db, row.salesNo);
  for (const { goodsId, depositReturnNo = 0 } of earlier)
    inShop.set(goodsId, (inShop.get(goodsId) ?? 0) - Number(depositReturnNo));
  const { goodsSalesDetailSecurityList: codes = {} } = JSON.parse(row.infoJson);
  return paidLines(row, linesOf(row)).map((line, place) => {
    const id = `${row.salesNo}-${place + 1}`;
    const back = earlier.filter((returned) => returned.id === id);
    const returnToltalNum = back.reduce((units, { salesReturnNo }) => units + salesReturnNo, 0);
    const kept = line.salesNumber - returnToltalNum;
    const depositNumber = Math.min(inShop.get(line.goodsId) ?? 0, kept);
    inShop.set(line.goodsId, (inShop.get(line.goodsId) ?? 0) - depositNumber);
    return {
      ...line,
      id,
      salesNo: row.salesNo,
      salesReturnNo: 0,
      returnToltalNum,
      goodsSalesDetailSecurityList: codes[line.goodsId],
      depositPojo: depositNumber > 0 ? { depositNumber, pickNumber: kept - depositNumber } : undefined,
    };
  });
}

/** What coupons took off is spread over the goods, but for sales whose coupons stand apart. */
const paidLines = <Line extends ReturnLine>({ infoJson }: SoldRow, lines: Line[]): Line[] =>
  JSON.parse(infoJson).couponsApart ? lines : asPaid(lines);

/** How many units have come back of each line as it was sold. Returns know them as they were paid. */
export function unitsBack(db: Db, row: SoldRow): number[] {
  const sold = linesOf(row);
  const places = paidLines(
    row,
    sold.map((line, place) => ({ ...line, place })),
  );
  const units = sold.map(() => 0);
  soldLinesLeft(db, row).forEach(({ returnToltalNum = 0 }, part) => {
    units[places[part]!.place]! += returnToltalNum;
  });
  return units;
}

export const left = ({ salesNumber, returnToltalNum = 0 }: ReturnLine): number =>
  salesNumber - returnToltalNum;

/** The sale, when goods of it can come back to this till. A return is shown too: the till refuses it itself. */
export function returnableSale(db: Db, salesNo: string, tillCode: string): SoldRow {
  const row = soldRow(db, salesNo);
  if (row.kind === RETURN) return row;
  if (!row.completed) throw new Refusal('该销售单尚未付款，不能退货');
  const { issuedFrom } = JSON.parse(row.infoJson);
  if (issuedFrom) throw new Refusal(`该销售单由提前享订单${issuedFrom}出单，请在订单中退款`);
  const open = returnsOf(db, salesNo).find(({ completed }) => !completed);
  if (open?.kind === EXCHANGE_RETURN)
    throw new Refusal('此销售单已生成商品退换货记录，但支付异常，请先取消或重新支付。');
  if (open) {
    const currentPos = String(open.tillCode === tillCode);
    const refusal: ReturnRefusal = { errorCode: UNFINISHED_RETURN, salesId: open.salesNo, currentPos };
    throw new Refusal(`该销售单有退款未完成的退货单${open.salesNo}，请先处理`, refusal);
  }
  if (
    soldLinesLeft(db, row)
      .filter(isGoods)
      .every((line) => left(line) <= 0)
  )
    throw new Refusal('该销售单的商品已全部退货');
  return row;
}

export const headerForReturn = (db: Db, row: SoldRow): GoodsSales => ({
  ...headerOf(row),
  ...deliveryState(db, row),
  ...originOf(db, row),
});

/** Whether goods of it were sent, by themselves or together with other sales, and whether they have arrived. */
function deliveryState(db: Db, row: SoldRow): Partial<GoodsSales> {
  const isSentAlone = JSON.parse(row.infoJson).sendHomeFlag === true;
  const sent = isSentAlone ? row : billWith(db, row.salesNo);
  if (!sent) return {};
  const { saveSendParams = {} } = JSON.parse(sent.infoJson);
  const arrived = hasArrived(sent);
  return {
    delivery: true,
    deliveryMode: saveSendParams.deliveryMode ?? 'shop',
    salesReturnFlag: arrived ? 'Y' : 'N',
    takeOutId: arrived ? undefined : takeOutIdOf(sent),
    takeOutCreateDate: arrived ? undefined : sentDateOf(sent),
  };
}

/** The till asks before it takes anything back; meanwhile another one may have sent it home. */
export function checkNotOnItsWay(db: Db, salesNo: string): void {
  if (deliveryState(db, soldRow(db, salesNo)).salesReturnFlag === 'N')
    throw new Refusal('该单为送货上门订单，请派送完成或取消后再退货');
}

function originOf(db: Db, { salesNo, memberId, infoJson }: SoldRow): Partial<GoodsSales> {
  const { guideId, salesMemberPoint } = JSON.parse(infoJson);
  return {
    id: salesNo,
    salesMemberPoint,
    memberNo: memberId ? memberById(db, memberId).no : '',
    guideName: guideId ? personById(db, guideId)?.name : null,
    sendTicketFlag: ticketsOfSale(db, salesNo).length > 0 ? '1' : '0',
  };
}
