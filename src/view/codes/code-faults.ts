/** What is wrong with the codes of a document's goods, in the words of the screen that asks. */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { type CodePart, fieldsOf, isBegun, missingField } from './code-rows';

/** How a screen speaks of codes, and when two of them are the same. */
export interface CodeRules {
  words: CodeWords;
  /** "AB12" and "ab12" are two. */
  caseCounts: Record<CodePart, boolean>;
}

interface CodeWords {
  lacking(row: SecurityCodeRow, field: CodePart): string;
  repeated(row: SecurityCodeRow, field: CodePart): string;
  /** Another number of codes than of units. `isWhole`: each of them has all that its piece needs. */
  counted(goods: CodedUnits, codes: number, isWhole: boolean): string;
}

/** Goods with their codes, as a document is checked. */
export interface CodedUnits {
  goodsId: string;
  goodsName: string;
  securityCodeFlag?: string;
  rows: readonly SecurityCodeRow[];
  /** The units that need codes now. */
  needed: number;
  /** Why a row may stay empty: its unit stays in the shop, or the store knows the codes that were sold. */
  mayLack?: 'staysHere' | 'isKnown';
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

const names: Record<CodePart, string> = { seriesNumber: '序列号', securityCode: '识别序列号或防伪码' };

/** `goods` and `units` are what the screen calls them; some screens don't say which code stands twice. */
export const codeWords = (goods: string, units: string, namesRepeated = true): CodeWords => ({
  lacking: ({ goodsName }, field) => `${goods}[${goodsName}]存在${names[field]}未填写`,
  repeated: (row, field) =>
    `${goods}[${row.goodsName}]存在${names[field]}${namesRepeated ? `[${row[field]}]` : ''}填写重复`,
  counted({ goodsName, securityCodeFlag, needed }, codes, isWhole) {
    const both = `序列号和防伪码填写${isWhole ? '完整' : ''}`;
    const what = securityCodeFlag === '1' ? both : '识别序列号或防伪码填写';
    const than = codes > needed ? '大于' : '小于';
    return `${goods}[${goodsName}]${what}数量为${codes}，${than}${units}${needed}，请重新填写`;
  },
});

/** Goods that leave the shop. */
export const goodsRules: CodeRules = {
  words: codeWords('商品', '本次提货数量'),
  caseCounts: { seriesNumber: true, securityCode: false },
};

/** Goods that come back. */
export const returnRules: CodeRules = { ...goodsRules, words: codeWords('商品', '本次退回数量') };

/** Numbers and codes that have been met. */
type Met = Record<CodePart, Set<string>>;

const nothingMet = (): Met => ({ seriesNumber: new Set(), securityCode: new Set() });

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

type RowFault = Required<CodeFault>;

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
    const text = rules.words[lacking ? 'lacking' : 'repeated'](row, field);
    return { text, goodsId: row.goodsId, at: { place, field } };
  }
  return null;
}

/** Within one goods no code stands twice. */
export const repeatedCode = (rows: readonly SecurityCodeRow[], rules: CodeRules): RowFault | null =>
  rowFault(rows, rules, nothingMet(), false);

/** Each piece has its codes, and none stands twice in the document. */
export function firstCodeFault(goods: readonly CodedUnits[], rules: CodeRules): CodeFault | null {
  const met = nothingMet();
  for (const units of goods) {
    const fault = rowFault(units.rows, rules, met, !units.mayLack) ?? countFault(units, rules);
    if (fault) return fault;
  }
  return null;
}

function countFault(goods: CodedUnits, { words }: CodeRules): CodeFault | null {
  const { goodsId, rows, needed, mayLack } = goods;
  const whole = rows.filter((row) => !missingField(row)).length;
  const begun = rows.filter(isBegun).length;
  const isKnown = mayLack === 'isKnown';
  if (whole > needed || (whole < needed && !isKnown))
    return { text: words.counted(goods, whole, rows.length > 0), goodsId };
  return begun > whole && !isKnown ? { text: words.counted(goods, begun, false), goodsId } : null;
}
