/** Deposited goods leave the shop: those of one deposit, or some goods of all that a member has left here. */
import type {
  DepositOrderPick,
  DepositPickLogLine,
  DepositPickLogRow,
  DepositPickPrintDetail,
  SentGoodsRow,
  SentPickLine,
  SentPickUp,
} from '@/backend/contract/deposit';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { all, change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { FROZEN } from '../../example-shop/members';
import { holds } from '../../search';
import { goodsById, takeFromShelf } from '../goods/catalogue';
import { memberById } from '../members/members';
import { personById } from '../shop/operators';
import { type DepositLine, depositLines, isExpired, isForThisShop, left, waiting } from './deposit-lines';
import { handCodesOut } from './deposited-codes';

/**
 * Codes of the pieces being fetched, by goodsId; handOut treats null as no codes.
 */
type Codes = Record<string, SecurityCodeRow[]> | null;

/** Units of one deposit that go now. */
interface Part {
  line: DepositLine;
  units: number;
}

interface PickUp {
  pickNo: string;
  pickDate: string;
}

/** Shop, day and a running number behind this letter. */
const PICK_UP = 'Q';

/**
 * The number counts the distinct pick-ups of all days, so it doesn't start again each morning.
 * With 41 of them and a date text that begins 2024-03-05, the result is Q, the shop code, 240305
 * and 000042.
 */
function nextPickUp(db: Db): PickUp {
  const pickDate = dateTimeText();
  const { picks } = first<{ picks: number }>(db, 'select count(distinct pickNo) as picks from depositPick')!;
  const day = SHOP.shopCode + pickDate.slice(2, 10).replaceAll('-', '');
  return { pickDate, pickNo: PICK_UP + day + String(picks + 1).padStart(6, '0') };
}

/** Nobody gets more than is left, whatever is sent, and however often. */
function handOut(db: Db, parts: Part[], codes: Codes, guideNo: string): PickUp {
  // Must run inside the caller's transaction: a refusal at a later part then also undoes the rows,
  // stock and codes already written for the earlier ones. One number and date serve all parts,
  // which is what makes them a single pick-up.
  const pickUp = nextPickUp(db);
  // Codes are spliced off these arrays below, so a copy is used and the caller's lists stay whole.
  const rows = structuredClone(codes ?? {});
  // Zero units just mean that nothing goes from that line. Negative units stay in, so that the
  // check below refuses them.
  const going = parts.filter(({ units }) => units !== 0);
  if (going.length === 0) throw new Refusal('没有要提取的商品');
  for (const { line, units } of going) {
    const { id: lineId, goodsId, documentNo } = line;
    if (!isForThisShop(line)) throw new Refusal('该寄存单的商品不能在本门店提取');
    // Fractions, NaN and negative numbers are refused here as well as too many units; neither
    // caller checks the numbers before.
    if (!(Number.isInteger(units) && units > 0 && units <= left(line)))
      throw new Refusal(`${goodsById(db, goodsId).goodsName}剩余${left(line)}件可以提取，请重新查询`);
    // A pick-up of these units that was left open is void: the cashier knows that nobody has got them.
    change(db, 'delete from depositPick where lineId = ? and finished = 0', lineId);
    insert(db, 'depositPick', { ...pickUp, lineId, units, guideNo });
    // The same line object can stand in several parts, as when an id is sent twice, so the raised
    // count has to be there before the next part is checked.
    line.picked += units;
    takeFromShelf(db, goodsId, units);
    // Each line takes its codes from the front and leaves the rest to the next line of the same
    // goods. With codes a, b, c and lines of 2 and 1 units, the first gets a and b, the second c.
    // When the codes run out the list is empty and handCodesOut does nothing.
    handCodesOut(db, documentNo, goodsId, rows[goodsId]?.splice(0, units) ?? []);
  }
  return pickUp;
}

function checkMember(db: Db, memberId: string): void {
  // An empty memberId skips the check, so goods without a named member can still be handed out.
  if (memberId && memberById(db, memberId).status === FROZEN) throw new Refusal('该会员已冻结，不能提取商品');
}

/**
 * Fetches chosen lines of one deposit. The immediate transaction takes the write lock before the
 * lines are read, so no other connection can change them between the check and the writing.
 */
export const pickUpDeposit = (
  db: Db,
  order: Pick<SentPickUp, 'salesNo' | 'memberId' | 'guideId' | 'goodsSalesDetailSecurityList'>,
  sent: Pick<SentPickLine, 'id' | 'pickInNumber'>[],
): PickUp =>
  db
    .transaction(() => {
      checkMember(db, order.memberId);
      // The order's salesNo is compared with the deposit's number, not with that of the sale
      // behind it.
      const lines = depositLines(db).filter(({ depositNo }) => depositNo === order.salesNo);
      const parts = sent.map(({ id, pickInNumber }): Part => {
        // A line is looked for only within this deposit, so an id from another deposit is refused.
        const line = lines.find((each) => each.id === id);
        if (!line) throw new Refusal('寄存单不存在');
        return { line, units: pickInNumber };
      });
      // A guide who isn't found leaves an empty number on the pick-up instead of stopping it.
      return handOut(
        db,
        parts,
        order.goodsSalesDetailSecurityList,
        personById(db, order.guideId ?? '')?.no ?? '',
      );
    })
    .immediate();

/** What a member may fetch here now, the oldest deposit first. */
export const waitingHere = (lines: DepositLine[], goodsId: string): DepositLine[] =>
  lines.filter((line) => line.goodsId === goodsId && isForThisShop(line) && !isExpired(line));

interface PickedGoods {
  memberId: string;
  goods: SentGoodsRow[];
  codes: Codes;
  guideNo: string;
}

/**
 * Fetches goods by number of units, whatever deposits they lie in: the units are spread over the
 * member's lines first, then handOut checks and books them.
 */
export const pickUpGoods = (db: Db, { memberId, goods, codes, guideNo }: PickedGoods): PickUp =>
  db
    .transaction(() => {
      checkMember(db, memberId);
      const lines = depositLines(db, { memberId });
      const parts = goods.flatMap(({ goodsId, goodsName, pickNumber }): Part[] => {
        // Units still to be found. For 5 units and lines with 3 and 4 waiting, the first gives 3,
        // the second 2, and open ends at 0. Lines after that get 0 units, which handOut drops.
        let open = pickNumber;
        const found = waitingHere(lines, goodsId).map((line) => {
          const units = Math.min(open, waiting(line));
          open -= units;
          return { line, units };
        });
        // Something left over means that the lines here don't hold enough. A negative pickNumber
        // can pass, as the first line takes it whole, but handOut then refuses the negative units.
        if (open !== 0) throw new Refusal(`${goodsName}在本门店可提取的数量不足，请重新查询`);
        return found;
      });
      return handOut(db, parts, codes, guideNo);
    })
    .immediate();

interface PickRow {
  pickNo: string;
  pickDate: string;
  units: number;
  lineId: string;
  depositNo: string;
  memberId: string;
  memberNo: string;
  memberName: string;
  mobile: string;
  guideNo: string;
  goodsId: string;
  deposited: number;
  /** Fetched with this pick-up and before. */
  fetched: number;
  remarks: string;
}

/**
 * Reads finished pick-ups only, one row per line, in the order they were written. The where text
 * goes into the SQL as it is, so it must be fixed text with the values bound through question
 * marks. The left join keeps rows whose member isn't found. Of 5 units fetched as 2 and then 1,
 * the rows have fetched 2 and 3.
 */
const picks = (db: Db, where: string, ...values: string[]): PickRow[] =>
  all<PickRow>(
    db,
    `select pick.pickNo, pick.pickDate, pick.units, lineId, depositNo, memberId, goodsId, deposit.remarks,
       depositLine.units as deposited, member.no as memberNo, member.name as memberName, mobile, guideNo,
       (select sum(units) from depositPick as earlier
        where earlier.lineId = pick.lineId and finished and earlier.rowid <= pick.rowid) as fetched
     from depositPick as pick join depositLine on depositLine.id = lineId join deposit using (depositNo)
     left join member on member.id = memberId
     where finished and ${where} order by pick.rowid`,
    ...values,
  );

export const picksOfDeposit = (db: Db, depositNo: string): (DepositOrderPick & { pickNo: string })[] =>
  picks(db, 'depositNo = ?', depositNo).map(({ pickNo, lineId, units, pickDate }) => ({
    pickNo,
    salesDetailId: lineId,
    pickNumber: units,
    createDate: pickDate,
  }));

/** The newest first. What is empty doesn't narrow the list. */
export function pickLog(
  db: Db,
  [member, pickNo, goods, begin, end]: [string, string, string, string, string],
): DepositPickLogRow[] {
  // Dates are compared as text, with both ends included. An empty pickNo is found in every number
  // by instr, so it doesn't narrow the list.
  const found = picks(
    db,
    'pick.pickDate >= ? and pick.pickDate <= ? and instr(pick.pickNo, ?) > 0',
    begin,
    end,
    pickNo,
  );
  const rows = found
    .filter((row) => !member || [row.mobile, row.memberNo].includes(member))
    .filter(({ goodsId }) => !goods || namedLike(db, goodsId, goods));
  // A pick-up has a row for each line, so the Set brings them down to one number each; reversing
  // first puts the newest at the top.
  return [...new Set(rows.toReversed().map((row) => row.pickNo))].map((no) => {
    // Taken from found and not from rows: a search for one of the goods still shows the units of
    // the whole pick-up.
    const all = found.filter((row) => row.pickNo === no);
    const { pickDate, memberNo, memberName, mobile: memberMobile, guideNo } = all[0]!;
    const pickNumber = all.reduce((sum, { units }) => sum + units, 0);
    return { takeOutId: no, pickDate, memberNo, memberName, memberMobile, guideNo, pickNumber };
  });
}

/**
 * Refuses when the goods no longer exist, since goodsById does.
 */
export function namedLike(db: Db, goodsId: string, text: string): boolean {
  const { goodsName, barCode, no } = goodsById(db, goodsId);
  return holds(text, goodsName, barCode, no);
}

/**
 * Built from the printed slip, so the log and the print show the same numbers, and an unknown
 * pickNo is refused in the same way.
 */
export const pickLogLines = (db: Db, pickNo: string): DepositPickLogLine[] =>
  printedPick(db, pickNo).billGoodsList.map(
    ({ goodsName, barCode, salesNumber, pickNumber, banlanceNumber }) => ({
      takeOutId: pickNo,
      goodsName,
      barCode,
      salesNumber,
      pickNumber,
      banlanceNumber,
    }),
  );

/**
 * The fields after the spread replace those of the goods: salesNumber is what was deposited, and
 * banlanceNumber what remained right after this pick-up, not today. With 5 deposited and 3 fetched
 * so far it is 2.
 */
export function printedPick(db: Db, takeOutId: string): DepositPickPrintDetail {
  const rows = picks(db, 'pick.pickNo = ?', takeOutId);
  // Number, date, member and guide are the same on all rows of a pick-up, so the first can stand
  // for the slip's head.
  const [pick] = rows;
  if (!pick) throw new Refusal('取货记录不存在');
  const { pickDate, mobile, memberNo, memberName, guideNo, remarks } = pick;
  return {
    billGoodsList: rows.map(({ goodsId, deposited, units, fetched }) => ({
      ...goodsById(db, goodsId),
      dealPrice: 0,
      salesNumber: deposited,
      pickNumber: units,
      banlanceNumber: deposited - fetched,
    })),
    billData: [{ takeOutId, pickDate, mobile, memberNo, memberName, guideNo, remarks }],
  };
}
