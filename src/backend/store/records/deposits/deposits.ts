/**
 * Paid goods that stay in the shop until somebody fetches them. Sales, orders made ahead and vouchers leave them here in
 * the same way.
 */
import type { SalesInfo } from '@/backend/contract/settlement';
import { dateTimeText } from '../../clock';
import { all, type Db, first, insert } from '../../database';

export interface LeftGoods {
  goodsId: string;
  units: number;
  /** What was paid for a unit. */
  dealPrice: number;
}

export interface NewDeposit {
  /** The sale, order or voucher that paid for the goods. The deposit is found by its slip too. */
  documentNo: string;
  memberId: string;
  goods: LeftGoods[];
  /** How and where they are handed out, as the till has it; in this shop where nothing is said. */
  pickUp?: Pick<SalesInfo, 'pickType' | 'desShopType' | 'desShopValue' | 'remarks'>;
  depositDate?: string;
}

/** A deposit bears the number of its document behind this letter. A document may have several. */
const DEPOSIT = 'J';

/**
 * Gives the deposit's number. The stock stays as it is: units that are left here haven't left the shelf, and whoever
 * brings some back puts them there.
 */
export function leaveInShop(db: Db, deposit: NewDeposit): string {
  const { documentNo, memberId, goods, pickUp = {}, depositDate = dateTimeText() } = deposit;
  const { deposits } = first<{ deposits: number }>(
    db,
    'select count(*) as deposits from deposit where documentNo = ?',
    documentNo,
  )!;
  const depositNo = DEPOSIT + documentNo + (deposits > 0 ? `-${deposits + 1}` : '');
  insert(db, 'deposit', {
    depositNo,
    documentNo,
    memberId,
    depositDate,
    pickType: pickUp.pickType || '0',
    desShopType: pickUp.desShopType || '0',
    desShopValue: pickUp.desShopValue ?? '',
    remarks: pickUp.remarks ?? '',
  });
  goods.forEach((line, place) => {
    insert(db, 'depositLine', { id: `${depositNo}-${place + 1}`, depositNo, ...line });
  });
  return depositNo;
}

/** Units of the document that were left here and that nobody has fetched, by goods; those that came back count too. */
export const unitsNotFetched = (db: Db, documentNo: string): Map<string, number> =>
  new Map(
    all<{ goodsId: string; units: number }>(
      db,
      `select goodsId, sum(units - (select coalesce(sum(units), 0) from depositPick
                                    where lineId = depositLine.id and finished)) as units
       from depositLine join deposit using (depositNo) where documentNo = ? group by goodsId`,
      documentNo,
    ).map(({ goodsId, units }) => [goodsId, units]),
  );

/** Units that were ever left here of the document, by goods. */
export const unitsLeftHere = (db: Db, documentNo: string): Map<string, number> =>
  new Map(
    all<{ goodsId: string; units: number }>(
      db,
      `select goodsId, sum(units) as units from depositLine join deposit using (depositNo)
       where documentNo = ? group by goodsId`,
      documentNo,
    ).map(({ goodsId, units }) => [goodsId, units]),
  );
