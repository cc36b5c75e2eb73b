/** Units that come back: counted up by scans, typed, and taken off again. Lines in, units or refusals out. */
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { RefundType, ReturnLine } from '@/backend/contract/returns';

/** Units that may still be taken back of a sold line. */
export const returnable = (line: SalesGoodsLine): number => line.salesNumber - (line.returnToltalNum ?? 0);

const picked = ({ depositPojo, pickReturnNo }: SalesGoodsLine): number =>
  Number(depositPojo?.pickReturnNo ?? pickReturnNo ?? 0);

/** What can still be handed over the counter: goods that were left in the shop can't. */
function room(line: SalesGoodsLine): number {
  if (line.ticketFlag) return 0;
  const left = returnable(line) - (line.salesReturnNo ?? 0);
  const { depositPojo } = line;
  return depositPojo ? Math.min(left, (depositPojo.pickNumber ?? 0) - picked(line)) : left;
}

/** Puts the units on the sale's own lines, each at its price. False when fewer are left: then nothing changes. */
export function countUp(lines: readonly SalesGoodsLine[], units: number): boolean {
  if (lines.reduce((sum, line) => sum + Math.max(0, room(line)), 0) < units) return false;
  let left = units;
  for (const line of lines) {
    const more = Math.min(left, Math.max(0, room(line)));
    left -= more;
    if (more > 0) setPicked(line, picked(line) + more);
  }
  return true;
}

/** Units from the counter, beside those that never left the shop. */
export function setPicked(line: SalesGoodsLine, units: number): void {
  const fromShop = Number(line.depositPojo?.depositReturnNo ?? 0);
  Object.assign(line, { salesReturnNo: fromShop + units, pickReturnNo: units });
  if (!line.depositPojo) return;
  line.depositReturnNo = fromShop;
  line.depositPojo.pickReturnNo = units;
}

/** What the cashier has typed for a line: of goods that were left in the shop, apart from those that were fetched. */
export interface TypedUnits {
  /** Taken along, or fetched since. */
  picked: string;
  /** Still in the shop; null where none were left there. */
  inShop: string | null;
}

export const typedUnits = (line: SalesGoodsLine): TypedUnits =>
  line.depositPojo
    ? { picked: String(picked(line)), inShop: String(line.depositPojo.depositReturnNo ?? 0) }
    : { picked: String(line.salesReturnNo ?? 0), inShop: null };

export const unitsIn = ({ picked: fetched, inShop }: TypedUnits): number =>
  Number(fetched || 0) + Number(inShop || 0);

export interface EditRules {
  /** Without a sale nobody knows how many there were. */
  isOfSale: boolean;
  isExchange: boolean;
}

/** Told under a heading of its own. */
export const notEntered = '请确保所有必填项录入正确';

/** Why the line can't come back with these units; null when it can. */
export function unitsRefusal(
  line: SalesGoodsLine,
  typed: TypedUnits,
  { isOfSale, isExchange }: EditRules,
): string | null {
  const numbers = [typed.picked, typed.inShop ?? ''];
  if ((typed.inShop === null && !typed.picked) || numbers.some((text) => !/^\d{0,5}$/.test(text)))
    return notEntered;
  if (!isOfSale) return null;
  const what = isExchange ? '换' : '退';
  const tooMany = (kind: string) => `${kind}${what}货数量不能大于可${what}数量`;
  const { depositPojo } = line;
  if (depositPojo && Number(typed.inShop) > (depositPojo.depositNumber ?? 0)) return tooMany('寄存');
  if (depositPojo && Number(typed.picked) > (depositPojo.pickNumber ?? 0)) return tooMany('已提');
  return unitsIn(typed) > returnable(line) ? tooMany('') : null;
}

export function setUnits(line: SalesGoodsLine, typed: TypedUnits): void {
  if (line.depositPojo) {
    const depositReturnNo = Number(typed.inShop || 0);
    Object.assign(line, { depositReturnNo });
    line.depositPojo.depositReturnNo = depositReturnNo;
  }
  setPicked(line, Number(typed.picked || 0));
}

/** Why these goods can't come back together: some never left the shop, others did. Null: they can. */
export function scatteredText(lines: readonly ReturnLine[], scale: RefundType): string | null {
  const goods = lines.filter(({ salesReturnNo, dealPrice }) => salesReturnNo > 0 && dealPrice >= 0);
  const left = goods.filter(({ depositPojo }) => depositPojo);
  const unitsOf = (units: (line: ReturnLine) => unknown) =>
    goods.reduce((sum, line) => sum + Number(units(line) ?? 0), 0);
  const inShop = unitsOf(({ depositPojo }) =>
    scale === 'FULL' ? depositPojo?.depositNumber : depositPojo?.depositReturnNo,
  );
  const isTold = left.every(({ depositPojo, salesReturnNo }) => {
    const { depositReturnNo = 0, pickReturnNo = 0 } = depositPojo!;
    return Number(depositReturnNo) + Number(pickReturnNo) === salesReturnNo;
  });
  const lieTogether = inShop === 0 || inShop === unitsOf(({ salesReturnNo }) => salesReturnNo);
  if (scale === 'FULL') return lieTogether ? null : '订单中存在未提和已提的商品，不允许全部退换货';
  return lieTogether && isTold
    ? null
    : '订单中存在寄存和已提的商品，只能选择全部寄存或者全部已提的商品去退换货';
}

/** What comes back, in one text. Goods that were left in the shop don't count: nobody asks anew for them. */
export const whatComesBack = (lines: readonly SalesGoodsLine[]): string =>
  lines
    .filter(({ depositPojo }) => !depositPojo)
    .map(({ salesReturnNo = 0 }) => salesReturnNo)
    .join();
