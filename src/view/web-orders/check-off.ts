/** What lies on the counter is ticked on the order. It only helps whoever packs: orders go out whole. */
import type { O2oOrderLine } from '@/backend/contract/outside-orders';
import { openUnits } from './order-actions';

type Ticked = Pick<O2oOrderLine, 'barCode' | 'salesNumber' | 'otoSalesNumber' | 'returnToltalNum'>;

export const isTicked = ({ otoSalesNumber = 0 }: Pick<Ticked, 'otoSalesNumber'>): boolean =>
  otoSalesNumber > 0;

/** Columns for an order of which units came back: how many, and while it waits, how many are left. */
export const returnedColumns = (lines: O2oOrderLine[], isWaiting: boolean) =>
  lines.some(({ returnToltalNum }) => returnToltalNum)
    ? [
        { name: '已退', of: (line: O2oOrderLine) => line.returnToltalNum || '' },
        ...(isWaiting ? [{ name: '待取', of: openUnits }] : []),
      ]
    : [];

/** One more of the goods, or as many as stand before "*": on each line with this barcode. Null: it is ticked. */
export function tickScan(lines: Ticked[], text: string): string | null {
  if (!text) return '请输入备货/提货商品编码';
  const [first = '', second] = text.split('*');
  const count = second === undefined ? null : Number.parseInt(first, 10);
  const code = second ?? first;
  const named = lines.filter(({ barCode }) => barCode === code);
  if (named.length === 0) return '该商品不在取货商品列表中！';
  if (Number.isNaN(count)) return '请输入提货数量';
  let refusal: string | null = null;
  for (const line of named) {
    const units = count ?? (line.otoSalesNumber ?? 0) + 1;
    if (units <= openUnits(line)) line.otoSalesNumber = units;
    else {
      // A typed number that is too high clears the ticks; a scan too many leaves them.
      if (count !== null) line.otoSalesNumber = 0;
      refusal = '提货数量不能大于待取/退货数';
    }
  }
  return refusal;
}
