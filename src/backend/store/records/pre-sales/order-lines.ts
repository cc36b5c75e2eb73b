/** The goods of an order: what was fetched of them, and what stays in the shop for its customer. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { DepositedGoods, PreSalesOrderLine } from '@/backend/contract/pre-sales-order';
import type { Db } from '../../database';
import { NOT_TO_BE_LEFT } from '../../example-shop/goods';
import { unitsLeftHere, unitsNotFetched } from '../deposits/deposits';
import type { SaleRow } from '../sales/stored-documents';
import { pickedUnits } from './orders';

type OrderedGoods = Pick<SaleRow, 'salesNo' | 'linesJson'> & { soldBy?: string };

/** Takes units from what is known by goods: the same goods may stand on several lines. */
function takeUnits(known: Map<string, number>, goodsId: string, most: number): number {
  const units = Math.min(known.get(goodsId) ?? 0, most);
  known.set(goodsId, (known.get(goodsId) ?? 0) - units);
  return units;
}

/** What stays in the shop is a deposit of the sale that the order has become, and may be fetched there. */
export function orderLines(db: Db, { salesNo, linesJson, soldBy = '' }: OrderedGoods): PreSalesOrderLine[] {
  const picked = pickedUnits(db, salesNo, 'id');
  const waiting = unitsNotFetched(db, soldBy);
  const fetchedThere = new Map(
    [...unitsLeftHere(db, soldBy)].map(([goodsId, units]) => [goodsId, units - (waiting.get(goodsId) ?? 0)]),
  );
  return (JSON.parse(linesJson) as SalesGoodsLine[]).map(({ barCode, ...line }, place) => {
    const id = `${salesNo}-${place + 1}`;
    const { goodsId, salesNumber } = line;
    const fetchedHere = picked.get(id) ?? 0;
    const pickNumber = fetchedHere + takeUnits(fetchedThere, goodsId, salesNumber - fetchedHere);
    return {
      ...line,
      id,
      barcode: barCode,
      shareMoney: line.inTicketFlag ? (line.shareTicketMoney ?? 0) : 0,
      pickNumber,
      depositNumber: takeUnits(waiting, goodsId, salesNumber - pickNumber),
      depositLimitFlag: line.kindCode?.startsWith(NOT_TO_BE_LEFT) ?? false,
    };
  });
}

/** Units that nobody has fetched yet. A line that takes money off isn't goods. */
export const openUnits = ({ dealPrice, salesNumber, pickNumber = 0 }: PreSalesOrderLine): number =>
  dealPrice < 0 ? 0 : salesNumber - pickNumber;

export const asDeposit = (
  { barcode: barCode, ...line }: PreSalesOrderLine,
  depositNumber: number,
): DepositedGoods => ({ ...line, barCode, depositNumber });
