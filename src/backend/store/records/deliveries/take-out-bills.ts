/** Finished sales whose goods are delivered together, on a bill of their own. */
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { ConvertedSales, DeliveredLine } from '@/backend/contract/send-home';
import { Refusal } from '../../answer';
import { change, type Db } from '../../database';
import { sum } from '../../money';
import { holds } from '../../search';
import { holdFreightTickets, useUpTickets } from '../promotions/member-tickets';
import { left, soldLinesLeft, soldRow } from '../returns/returned-sales';
import { type SalesSearch, salesRows } from '../sales/sales-list';
import { headerOf, RETURN } from '../sales/sales-records';
import { type DocumentInfo, insertSale } from '../sales/settlement';
import type { Shop } from '../shop/shop';
import { isGoodsLine, unitsOf } from './delivered-units';
import { checkFreight } from './freight';
import { unitsOnBills } from './units-on-bills';

/** The lines with what can still be delivered: not what came back, stays in the shop or is on its way. */
export function deliverableLines(db: Db, salesNo: string, onBills = unitsOnBills(db)): DeliveredLine[] {
  const row = soldRow(db, salesNo);
  if (JSON.parse(row.infoJson).sendHomeFlag) return [];
  return soldLinesLeft(db, row).flatMap((line) => {
    const staying = Number(line.depositPojo?.depositNumber ?? 0);
    const salesNumber = left(line) - staying - (onBills.get(line.id) ?? 0);
    return isGoodsLine(line) && salesNumber > 0 ? [{ ...line, salesNumber }] : [];
  });
}

/**
 * Sales that are still in the shop's hands; where all that is left stays in the shop, nothing can be delivered. The text
 * is a sale's number, or names its member.
 */
export function deliverableSales(db: Db, { atMost, text, ...search }: SalesSearch): GoodsSales[] {
  const rows = salesRows(db, { ...search, text: '', finished: true, atMost: Number.MAX_SAFE_INTEGER }).filter(
    (row) => !text || holds(text, row.salesNo, row.memberNo, row.memberName, row.memberMobile),
  );
  const onBills = unitsOnBills(db);
  const found: GoodsSales[] = [];
  for (const row of rows) {
    if (found.length === atMost) break;
    if (row.kind === RETURN || JSON.parse(row.infoJson).sendHomeFlag) continue;
    const lines = soldLinesLeft(db, row).filter(isGoodsLine);
    const depositNumber = sum(lines.map(({ depositPojo }) => Number(depositPojo?.depositNumber ?? 0)));
    const salesNumber = sum(lines.map((line) => left(line) - (onBills.get(line.id) ?? 0)));
    if (salesNumber > 0) found.push({ ...headerOf(row), salesNumber, depositNumber });
  }
  return found;
}

/** Refused when one of the sales brings nothing, or more would be sent than is left of them. */
export function checkConversion(
  db: Db,
  sales: GoodsSales[],
  lines: DeliveredLine[],
  severalSenders: boolean,
): void {
  const onBills = unitsOnBills(db);
  const info = { coordinationSalesSendFlag: severalSenders } as DocumentInfo;
  const sent = lines.filter((line) => unitsOf(info, line) > 0);
  const open = new Map<string, number>();
  for (const { salesNo } of sales) {
    const own = deliverableLines(db, salesNo, onBills);
    if (!own.some(({ id }) => sent.some((line) => line.id === id)))
      throw new Refusal(`销售单${salesNo}没有可送货上门的商品`);
    for (const { id, salesNumber } of own) open.set(id, salesNumber);
  }
  for (const line of sent) {
    const rest = (open.get(line.id) ?? 0) - unitsOf(info, line);
    if (rest < 0) throw new Refusal(`${line.goodsName}已转为送货上门，请重新查询`);
    open.set(line.id, rest);
  }
}

/** Without a freight to pay the bill is complete at once, and the coupons that covered it are used up. */
export function convertSales(shop: Shop, sales: ConvertedSales, lines: DeliveredLine[]): string {
  const { db } = shop;
  const info: DocumentInfo = { ...sales, sendHomeFlag: true };
  const { freightPrice = 0, freightDiscount = 0, freightTicketsList } = info;
  return db
    .transaction(() => {
      checkConversion(db, sales.goodsSalesList, lines, sales.coordinationSalesSendFlag);
      checkFreight(info, lines);
      if (freightPrice > freightDiscount) throw new Refusal('运费尚未支付');
      const { salesNo } = insertSale(shop, {
        kind: 'takeOut',
        requestId: crypto.randomUUID(),
        info,
        lines,
        goodsOut: [],
        payWay: '',
        combinationPay: false,
      });
      holdFreightTickets(db, salesNo, freightTicketsList);
      useUpTickets(db, salesNo);
      change(db, 'update sale set completed = 1 where salesNo = ?', salesNo);
      return salesNo;
    })
    .immediate();
}
