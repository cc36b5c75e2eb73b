/** Bills with which finished sales are delivered together, and what stands on them. A unit stands on one bill only. */
import type { DeliveredLine } from '@/backend/contract/send-home';
import { all, type Db } from '../../database';
import type { DocumentInfo, SaleRow } from '../sales/settlement';
import { unitsOf } from './delivered-units';

/** Their freight is paid, or costs nothing. */
const billKinds = ['freight', 'takeOut'];
export const BILL_KINDS = `'${billKinds.join("', '")}'`;
export const isBill = ({ kind }: Pick<SaleRow, 'kind'>): boolean => billKinds.includes(kind);

const bills = (db: Db): SaleRow[] =>
  all<SaleRow>(db, `select * from sale where cancelled = 0 and kind in (${BILL_KINDS}) order by rowid`);

function unitsOn({ infoJson, linesJson }: SaleRow): { id: string; units: number }[] {
  const info: DocumentInfo = JSON.parse(infoJson);
  return (JSON.parse(linesJson) as DeliveredLine[]).map((line) => ({
    id: line.id,
    units: unitsOf(info, line),
  }));
}

/** Units on bills, paid or not, by the line of their sale. */
export function unitsOnBills(db: Db): Map<string, number> {
  const sums = new Map<string, number>();
  for (const { id, units } of bills(db).flatMap(unitsOn)) sums.set(id, (sums.get(id) ?? 0) + units);
  return sums;
}

/** The last bill that brings something of the sale. */
export const billWith = (db: Db, salesNo: string): SaleRow | undefined =>
  bills(db).findLast((bill) =>
    unitsOn(bill).some(({ id, units }) => units > 0 && id.startsWith(`${salesNo}-`)),
  );
