/** What is left of deposits: units that nobody has fetched, and that didn't come back for money. */
import dayjs from 'dayjs';
import type { ReturnLine } from '@/backend/contract/returns';
import { dateTimeText } from '../../clock';
import { all, change, type Db } from '../../database';
import { FORMER_PICK_UP_GROUPS, PICK_UP_GROUPS, SHOP } from '../../example-shop/address';
import { returnsOf } from '../returns/returned-sales';
import type { LeftGoods } from './deposits';

/** Days for which paid goods may stay in the shop. */
export const LONGEST_DEPOSIT = 30;

export interface DepositLine extends LeftGoods {
  id: string;
  depositNo: string;
  documentNo: string;
  memberId: string;
  depositDate: string;
  desShopType: string;
  desShopValue: string;
  picked: number;
  /** In a pick-up that nobody has finished. */
  picking: number;
  returned: number;
}

/** The oldest first, of one member or of one document; without either, of all. */
export function depositLines(db: Db, by: { memberId?: string; documentNo?: string } = {}): DepositLine[] {
  const { memberId = '', documentNo = '' } = by;
  const lines = all<DepositLine>(
    db,
    `select depositLine.*, documentNo, memberId, depositDate, desShopType, desShopValue, 0 as returned,
       coalesce(sum(iif(finished, depositPick.units, 0)), 0) as picked,
       coalesce(sum(iif(finished, 0, depositPick.units)), 0) as picking
     from depositLine join deposit using (depositNo) left join depositPick on lineId = depositLine.id
     where (? = '' or memberId = ?) and (? = '' or documentNo = ?)
     group by depositLine.id order by depositDate, depositLine.rowid`,
    memberId,
    memberId,
    documentNo,
    documentNo,
  );
  for (const no of new Set(lines.map((line) => line.documentNo)))
    takeOffReturned(
      lines.filter((line) => line.documentNo === no),
      returnsOf(db, no).flatMap(({ linesJson }): ReturnLine[] => JSON.parse(linesJson)),
    );
  return lines;
}

/** Returns name the goods of a sale, and no deposit: what was left last has come back first. */
function takeOffReturned(lines: DepositLine[], back: ReturnLine[]): void {
  for (const { goodsId, depositReturnNo = 0 } of back) {
    let open = Number(depositReturnNo);
    for (const line of lines.toReversed().filter((each) => each.goodsId === goodsId)) {
      const units = Math.min(open, left(line));
      line.returned += units;
      open -= units;
    }
  }
}

export const left = ({ units, picked, returned }: DepositLine): number => units - picked - returned;

/** What can be promised to somebody: what is on its way out may be gone. */
export const waiting = (line: DepositLine): number => Math.max(0, left(line) - line.picking);

export const deadlineOf = ({ depositDate }: Pick<DepositLine, 'depositDate'>): string =>
  dayjs(depositDate).add(LONGEST_DEPOSIT, 'day').format('YYYY-MM-DD 23:59:59');

export const isExpired = (line: DepositLine): boolean => deadlineOf(line) < dateTimeText();

/** Whether this shop hands them out. */
export function isForThisShop({ desShopType, desShopValue }: DepositLine): boolean {
  const named = desShopValue.split(',');
  if (desShopType === '1') return named.includes(SHOP.shopType);
  if (desShopType === '2') return named.includes(SHOP.officeId);
  const groups = [...PICK_UP_GROUPS, ...FORMER_PICK_UP_GROUPS];
  return (
    desShopType !== '3' || groups.some(({ id, shops }) => named.includes(id) && shops.includes(SHOP.officeId))
  );
}

/** Units that the customer has got another way, or has given up, can't be fetched here any more. */
export function takeOffDeposit(db: Db, documentNo: string, goodsId: string, units: number): void {
  let open = units;
  for (const line of depositLines(db, { documentNo }).filter((each) => each.goodsId === goodsId)) {
    const taken = Math.min(open, left(line));
    change(db, 'update depositLine set units = units - ? where id = ?', taken, line.id);
    open -= taken;
  }
}
