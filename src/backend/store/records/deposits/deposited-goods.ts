/** What a member has in the shop, over all his deposits. */
import type { DepositGoodsRow, DepositOfGoods, MemberDeposits } from '@/backend/contract/deposit';
import { Refusal } from '../../answer';
import type { Db } from '../../database';
import { sum } from '../../money';
import { goodsById } from '../goods/catalogue';
import { findMembers } from '../members/members';
import { type DepositLine, deadlineOf, depositLines, isExpired, left, waiting } from './deposit-lines';
import { namedLike, waitingHere } from './pick-ups';

/**
 * Adds up one figure over the lines; which figure is left to the function passed in.
 */
const total = (lines: DepositLine[], units: (line: DepositLine) => number): number => sum(lines.map(units));

/**
 * Picks the lines of its own goods out of the list first, so memberDeposits can pass the same list
 * for each goods.
 */
function goodsRow(db: Db, goodsId: string, all: DepositLine[]): DepositGoodsRow {
  const goods = goodsById(db, goodsId);
  const lines = all.filter((line) => line.goodsId === goodsId);
  // Both officePickNum and depositInfoList come from these lines, so the units in the list add up
  // to that number.
  const here = waitingHere(lines, goodsId).filter((line) => waiting(line) > 0);
  // Waiting units are split by expiry: unexpired lines go to waitPickNum, expired ones to
  // expireNum. Neither looks at the shop, so waitPickNum can be above officePickNum.
  return {
    ...goods,
    salesNumber: undefined,
    officePickNum: total(here, waiting),
    waitPickNum: total(
      lines.filter((line) => !isExpired(line)),
      waiting,
    ),
    banlanceNum: total(lines, left),
    pickingNum: total(lines, ({ picking }) => picking),
    expireNum: total(
      lines.filter((line) => isExpired(line)),
      waiting,
    ),
    depositInfoList: here.map((line) => ({
      depositDate: line.depositDate,
      waitPickNum: waiting(line),
      dealPrice: line.dealPrice,
    })),
    isNeedInputSerialNumber: goods.securityCodeFlag,
  };
}

interface GoodsSearch {
  goods: string;
  /** Null: of any brand. */
  brands: readonly string[] | null;
  kinds: string;
}

export function memberDeposits(db: Db, numberOrMobile: string, search: GoodsSearch): MemberDeposits {
  // Only a member whose number or mobile equals the whole text counts; of several the first is
  // taken.
  const [member] = findMembers(db, numberOrMobile).filter(({ no, mobile }) =>
    [no, mobile].includes(numberOrMobile),
  );
  if (!member) throw new Refusal('未查询到该会员');
  const { id: memberId, name = '', mobile = '', password } = member;
  const lines = depositLines(db, { memberId }).filter((line) => left(line) > 0);
  // The Set gives one row per goods, in the order in which the lines first name them.
  const rows = [...new Set(lines.map(({ goodsId }) => goodsId))].map((goodsId) =>
    goodsRow(db, goodsId, lines),
  );
  return { memberId, name, mobile, password, goodsList: rows.filter((row) => isWanted(db, row, search)) };
}

function isWanted(
  db: Db,
  { goodsId, brandId = '', kindId = '' }: DepositGoodsRow,
  search: GoodsSearch,
): boolean {
  const { goods, brands, kinds } = search;
  // An empty condition lets every row through. Kinds are a comma-separated text and compared
  // whole: '01,02' lets '01' pass but not '0101'.
  return (
    (!goods || namedLike(db, goodsId, goods)) &&
    (!brands?.length || brands.includes(brandId)) &&
    (!kinds || kinds.split(',').includes(kindId))
  );
}

export function depositsOfGoods(db: Db, memberId: string, goodsId: string): DepositOfGoods[] {
  const lines = depositLines(db, { memberId }).filter((line) => line.goodsId === goodsId && left(line) > 0);
  // Filtering keeps the same line objects, which is why includes can tell below whether a line may
  // be fetched here.
  const here = waitingHere(lines, goodsId);
  return lines.map((line) => ({
    salesNo: line.depositNo,
    depositDate: line.depositDate,
    exField9: deadlineOf(line),
    officePickNum: here.includes(line) ? waiting(line) : 0,
    waitPickNum: waiting(line),
  }));
}
