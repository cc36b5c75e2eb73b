/** Bills with which finished sales are delivered together, and what stands on them. A unit stands on one bill only. */
import type { DeliveredLine } from '@/backend/contract/send-home';
import { all, type Db } from '../../database';
import type { DocumentInfo } from '../sales/settlement';
import type { SaleRow } from '../sales/stored-documents';
import { unitsOf } from './delivered-units';

/** Bills with a paid freight, and bills whose delivery costs nothing. */
const billKinds = ['freight', 'takeOut'];
export const BILL_KINDS = `'${billKinds.join("', '")}'`;
export const isBill = ({ kind }: Pick<SaleRow, 'kind'>): boolean => billKinds.includes(kind);

/**
 * The bill on which a delivery's freight stands: a sale that goes home by itself brings one under its own number, with
 * a letter once an earlier one was given up. Empty for goods that nobody brings.
 */
export function takeOutIdOf({
  salesNo,
  kind,
  infoJson,
}: Pick<SaleRow, 'salesNo' | 'kind' | 'infoJson'>): string {
  const { sendHomeFlag, givenUpDeliveries = 0 }: DocumentInfo = JSON.parse(infoJson);
  if (isBill({ kind })) return salesNo;
  const letter = givenUpDeliveries > 0 ? String.fromCharCode(65 + givenUpDeliveries) : '';
  return sendHomeFlag ? `S${salesNo}${letter}` : '';
}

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
