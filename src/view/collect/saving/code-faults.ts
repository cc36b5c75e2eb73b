/** Whether each piece that leaves the shop has its serial number and its anti-counterfeit code. */
import { setting } from '@/core/settings';
import {
  isPartDeposit,
  type Sale,
  type SalesGoodsLine,
  type SecurityCodeRow,
  sellsGoods,
} from '../sale-state';

interface CodeKind {
  /** What of a row must be filled in. */
  fields: (keyof SecurityCodeRow)[];
  incomplete: string;
  counted: string;
}

/**
 * Keyed by the line's securityCodeFlag. A line whose flag is absent here needs no codes.
 */
const kinds: Record<string, CodeKind> = {
  '1': {
    fields: ['seriesNumber', 'securityCode'],
    incomplete: '存在序列号和防伪码填写不完整',
    counted: '序列号和防伪码填写完整数量为',
  },
  '2': {
    fields: ['securityCode'],
    incomplete: '存在识别序列号或防伪码填写不完整',
    counted: '识别序列号或防伪码填写数量为',
  },
};

/**
 * Gives the text for the first line at fault, so later lines are not looked at; null lets the sale
 * go on.
 */
export function codeFault(sale: Sale): string | null {
  const rows = sale.codes.salesGoodsDetailExtendListData;
  const asked = sellsGoods(sale) && setting('isSecurityCodeFlag') && !sale.handOver.isDeposit;
  if (!asked || Object.keys(rows).length === 0) return null;
  for (const line of sale.salesGoodsList) {
    const fault = faultOfLine(sale, line, rows[line.goodsId] ?? []);
    if (fault) return fault;
  }
  return null;
}

function faultOfLine(sale: Sale, line: SalesGoodsLine, rows: SecurityCodeRow[]): string | null {
  const kind = kinds[line.securityCodeFlag ?? ''];
  if (!kind) return null;
  // How many of the required fields each row has; an empty string counts as missing.
  const filledFields = rows.map((row) => kind.fields.filter((field) => row[field]).length);
  const complete = filledFields.filter((count) => count === kind.fields.length).length;
  // Includes the complete rows, so it is never below `complete`.
  const begun = filledFields.filter((count) => count > 0).length;
  const deposit =
    isPartDeposit(sale) && sale.handOver.depositList.find(({ goodsId }) => goodsId === line.goodsId);
  const goods = `商品[${line.goodsName}]`;
  if (!deposit) return complete < rows.length ? goods + kind.incomplete : null;

  // What stays in the shop gets its codes when it is picked up.
  const picked = deposit.salesNumber - deposit.depositNumber;
  const again = `本次提货数量${picked}，请重新填写`;
  // With 5 sold and 2 deposited, exactly 3 rows must be complete; 2 or 4 are refused.
  if (complete !== picked)
    return `${goods}${kind.counted}${complete}，${complete > picked ? '大于' : '小于'}${again}`;
  // Here the complete rows already match, so a half-filled row is one too many: 1 picked up, 1
  // complete and 1 half give 2. Kinds with one field can't get here with a fault, as begun then
  // equals complete.
  return begun > complete ? `${goods}序列号和防伪码填写数量为${begun}，大于${again}` : null;
}
