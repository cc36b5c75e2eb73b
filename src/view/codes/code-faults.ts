/** What is wrong with the codes of a document's goods, in the words of the screen that asks. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { type CodePart, fieldsOf, missingField } from './code-rows';

/** How a screen speaks of its goods, and when two of its codes are the same. */
export interface CodeRules {
  goods: string;
  /** The units that need codes. */
  units: string;
  /** "AB12" and "ab12" are two. */
  caseCounts: Record<CodePart, boolean>;
  /** A unit may do without. */
  mayLack?: boolean;
}

/** Goods that leave the shop or come back. */
export const goodsRules: CodeRules = {
  goods: '商品',
  units: '本次提货数量',
  caseCounts: { seriesNumber: true, securityCode: false },
};

/** Goods with a row for each unit. */
export interface CodedUnits {
  goodsId: string;
  goodsName: string;
  securityCodeFlag?: string;
  rows: SecurityCodeRow[];
  /** The units that need codes now, where others don't: those stay in the shop. */
  needed?: number;
}

/** A field of the dialog: the row from 0, and which of its codes. */
export interface CodePlace {
  place: number;
  field: CodePart;
}

interface CodeFault {
  text: string;
  goodsId: string;
  /** What is to be mended; nothing when it is the number of codes. */
  at?: CodePlace;
}

type RowFault = Required<CodeFault>;

/** Numbers and codes that have been met. */
type Met = Record<CodePart, Set<string>>;

const nothingMet = (): Met => ({ seriesNumber: new Set(), securityCode: new Set() });

const names = { seriesNumber: '序列号', securityCode: '识别序列号或防伪码' };

/** The field whose content an earlier row has too. The goods' special code may stand anywhere. */
function repeatedField(row: SecurityCodeRow, { caseCounts }: CodeRules, met: Met): CodePart | undefined {
  return fieldsOf(row).find((field) => {
    const content = row[field];
    if (!content || (field === 'securityCode' && content === row.specialBottomCode)) return false;
    const code = caseCounts[field] ? content : content.toLowerCase();
    const known = met[field].has(code);
    met[field].add(code);
    return known;
  });
}

function rowFault(
  rows: readonly SecurityCodeRow[],
  rules: CodeRules,
  met: Met,
  mustBeFilled: boolean,
): RowFault | null {
  for (const [place, row] of rows.entries()) {
    const lacking = mustBeFilled ? missingField(row) : undefined;
    const field = lacking ?? repeatedField(row, rules, met);
    if (!field) continue;
    const what = lacking ? `${names[field]}未填写` : `${names[field]}[${row[field]}]填写重复`;
    const text = `${rules.goods}[${row.goodsName}]存在${what}`;
    return { text, goodsId: row.goodsId, at: { place, field } };
  }
  return null;
}

/** Within one goods no code stands twice. */
export const repeatedCode = (rows: readonly SecurityCodeRow[], rules: CodeRules): RowFault | null =>
  rowFault(rows, rules, nothingMet(), false);

/** One code may stand on many pieces, but no more of them come back than were sold. */
export function specialCodesFault(
  rows: readonly SecurityCodeRow[],
  sold: readonly SecurityCodeRow[],
  { goods }: CodeRules,
): string | null {
  const [first] = rows;
  const special = first?.specialBottomCode;
  if (!special || sold.length === 0) return null;
  const count = (codes: readonly SecurityCodeRow[]) =>
    codes.filter(({ securityCode }) => securityCode === special).length;
  const [left, wanted] = [count(sold), count(rows)];
  return left < wanted
    ? `${goods}[${first.goodsName}]特殊物流码剩余数量为${left}，小于本次退回数量${wanted}，请重新填写`
    : null;
}

/** Before the payment every unit that leaves the shop has its code, and no code stands twice in the document. */
export function firstCodeFault(goods: readonly CodedUnits[], rules: CodeRules): CodeFault | null {
  const met = nothingMet();
  for (const units of goods) {
    const inRow = rowFault(units.rows, rules, met, units.needed === undefined && !rules.mayLack);
    const fault = inRow ?? countFault(units, rules);
    if (fault) return fault;
  }
  return null;
}

const counted: Record<string, string> = {
  '1': '序列号和防伪码填写完整数量为',
  '2': '识别序列号或防伪码填写数量为',
};

/** Where only some units need codes, there must be as many. */
function countFault(
  { goodsId, goodsName, securityCodeFlag = '', rows, needed }: CodedUnits,
  rules: CodeRules,
): CodeFault | null {
  if (needed === undefined || !counted[securityCodeFlag]) return null;
  const complete = rows.filter((row) => !missingField(row)).length;
  const begun = rows.filter((row) => fieldsOf(row).some((field) => row[field])).length;
  const fault = (what: string, count: number): CodeFault => ({
    text: `${rules.goods}[${goodsName}]${what}${count}，${count > needed ? '大于' : '小于'}${rules.units}${needed}，请重新填写`,
    goodsId,
  });
  if (complete !== needed) return fault(counted[securityCodeFlag], complete);
  return begun > complete ? fault('序列号和防伪码填写数量为', begun) : null;
}

const incomplete: Record<string, string> = {
  '1': '存在序列号和防伪码填写不完整',
  '2': '存在识别序列号或防伪码填写不完整',
};

/** The same is looked at once more when the money is there, in fewer words. */
export function lackingCodes(goods: readonly CodedUnits[], rules: CodeRules): string | null {
  for (const units of goods) {
    const { goodsName, securityCodeFlag = '', rows, needed } = units;
    const lacks = needed === undefined && rows.some(missingField);
    if (lacks) return `${rules.goods}[${goodsName}]${incomplete[securityCodeFlag]}`;
    const fault = countFault(units, rules);
    if (fault) return fault.text;
  }
  return null;
}
