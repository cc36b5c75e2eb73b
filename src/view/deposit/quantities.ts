/** Units of paid goods that stay in the shop, or leave it: typed, scanned, spread over the deposits. Lines in, numbers out. */
import type {
  DepositGoodsRow,
  DepositOrderLine,
  DepositShare,
  LineForDeposit,
} from '@/backend/contract/deposit';
import { setting } from '@/core/settings';
import { type GoodsCondition, readQuantityForm } from '@/services/goods/codes';

export const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0);

/** What of a sold line may still be left here. Units that came back for money don't count: the store knows them. */
export function mostToLeave(line: LineForDeposit): number {
  const { salesNumber, hasDepositNum = 0, pickNumber = 0, sendNumber = 0 } = line;
  const sentHome = setting('sendHomeDepositFlag') === '2' ? sendNumber : 0;
  return Math.max(0, salesNumber - hasDepositNum - pickNumber - sentHome);
}

export interface PickedLine extends DepositOrderLine {
  pickInNumber: number;
  /** It was scanned: the next scan counts on. */
  selectChecked?: boolean;
}

/** What can be typed. Units in a pick-up that nobody has finished may still be here. */
export const mostToPick = ({ salesNumber, pickNumber = 0 }: DepositOrderLine): number =>
  Math.max(0, salesNumber - pickNumber);

/** What can be scanned. */
export const openUnits = ({ salesNumber, pickNumber = 0, pickingNumber = 0 }: DepositOrderLine): number =>
  salesNumber - pickNumber - pickingNumber;

export const tooMany = '提货数量不能大于待取/退货数';
export const notListed = '该商品不在取货商品列表中！';

/** A quantity below 0 counts as 0. */
export const readScan = (scanned: string): Partial<GoodsCondition> =>
  readQuantityForm(scanned.replace(/^-\d+\*/, '0*')) ?? {};

/** "3*" and a code sets three, a code alone counts one up. Why it can't; null when it has. */
export function countScan(lines: PickedLine[], scanned: string): string | null {
  if (!scanned) return '请输入备货/提货商品编码';
  const { condition, count } = readScan(scanned);
  const matching = lines.filter(({ barCode }) => barCode === condition);
  if (matching.length === 0) return notListed;
  const line = matching.find((each) => each.pickInNumber < openUnits(each));
  if (!line) return tooMany;
  const units = count ?? (line.selectChecked ? line.pickInNumber + 1 : 1);
  const fits = units <= openUnits(line);
  Object.assign(line, { selectChecked: true, pickInNumber: fits ? units : 0 });
  return fits ? null : tooMany;
}

/** "1": nothing of the deposit is left then. */
export function wholeFlag(lines: readonly PickedLine[]): '0' | '1' {
  const gone = sum(lines.map(({ pickNumber = 0, pickInNumber }) => pickNumber + pickInNumber));
  return gone === sum(lines.map(({ salesNumber }) => salesNumber)) ? '1' : '0';
}

/** From which deposits so many units come: the oldest first. Those that aren't needed get no share. */
export function shared({ depositInfoList = [] }: DepositGoodsRow, units: number): DepositShare[] {
  let open = units;
  return depositInfoList
    .toSorted((one, other) => one.depositDate.localeCompare(other.depositDate))
    .map(({ pickInNumber: _, ...share }) => {
      if (open <= 0) return share;
      const pickInNumber = Math.min(open, share.waitPickNum);
      open -= pickInNumber;
      return { ...share, pickInNumber };
    });
}
