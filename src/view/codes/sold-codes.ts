/** The codes with which goods were sold, when some of them are to come back, to stay in the shop or to be exchanged. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { splitSecurityCode } from '@/services/goods/security-codes';

/** A code that has come back since; "deposit": it only stays in the shop. */
interface CodeTakenBack extends SecurityCodeRow {
  orderType?: string;
}

interface SoldCodes {
  sold: readonly SecurityCodeRow[];
  takenBack: readonly CodeTakenBack[];
}

/** Why a code can't be one of those that the customer has. */
type Strangeness = 'deposited' | 'returned' | 'unknown';

/** Some stores keep the whole label that was scanned. */
const codeIn = (row: SecurityCodeRow): string => {
  const { securityCode = '' } = row;
  return (securityCode.includes('/') ? splitSecurityCode(row).code : securityCode).toLowerCase();
};

/** The first code with which the goods weren't sold, or that was taken back before. */
export function strangeCode(
  rows: readonly SecurityCodeRow[],
  { sold, takenBack }: SoldCodes,
): { row: SecurityCodeRow; why: Strangeness } | null {
  const known = new Set(sold.map(codeIn));
  const row = rows.find(({ securityCode }) => securityCode && !known.has(securityCode.toLowerCase()));
  if (!row) return null;
  const back = takenBack.find((each) => codeIn(each) === row.securityCode!.toLowerCase());
  if (!back) return { row, why: 'unknown' };
  return { row, why: back.orderType === 'deposit' ? 'deposited' : 'returned' };
}

/** A special code may stand on many pieces, but no more of them can be entered than were sold. */
export function specialCodesFault(
  rows: readonly SecurityCodeRow[],
  sold: readonly SecurityCodeRow[],
  units = '本次退回数量',
): string | null {
  const [first] = rows;
  const special = first?.specialBottomCode;
  if (!special) return null;
  const count = (codes: readonly SecurityCodeRow[]) =>
    codes.filter(({ securityCode }) => securityCode === special).length;
  const [left, wanted] = [count(sold), count(rows)];
  return left < wanted
    ? `商品[${first.goodsName}]特殊物流码剩余数量为${left}，小于${units}${wanted}，请重新填写`
    : null;
}
