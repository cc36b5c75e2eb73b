/*
 * Writes rows as short texts and compares the fault that is found for them, by its wording and in
 * one test by its place. Repeats within one goods' rows go through repeatedCode, as on saving;
 * counts, gaps and repeats across goods go through firstCodeFault, as for a whole document.
 */
import { expect, test } from 'vitest';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { type CodedUnits, codeWords, firstCodeFault, goodsRules, repeatedCode } from './code-faults';

/** Rows written as "number/code" for goods that need both, as "code" for others. */
const goodsOf = (texts: string[], goodsName = '奶粉') => {
  // One text with a slash makes all the rows need both: a plain text among them would be a code
  // without its number.
  const securityCodeFlag = texts.some((text) => text.includes('/')) ? '1' : '2';
  const rows = texts.map((text): SecurityCodeRow => {
    const [seriesNumber, securityCode] = text.includes('/') ? text.split('/') : ['', text];
    // The name serves as the id too, so a test can tell two goods apart by it. "any" is the
    // special code that may stand on several pieces.
    const goods = { goodsId: goodsName, goodsName, securityCodeFlag, specialBottomCode: 'any' };
    return { ...goods, seriesNumber, securityCode };
  });
  // As many are needed as there are rows, unless a test says otherwise.
  return { goodsId: goodsName, goodsName, securityCodeFlag, rows, needed: rows.length };
};

// In the first case the fault names the later spelling, ab12. In the second, ab is a different
// number from AB, so only the third row repeats the first.
test.each<[string, string[], string | null]>([
  ['a code in another case of letters', ['AB12', 'cd', 'ab12'], '识别序列号或防伪码[ab12]填写重复'],
  ['a serial number, which goes by its case', ['AB/1', 'ab/2', 'AB/3'], '序列号[AB]填写重复'],
  ['the goods’ special code, which any piece may carry', ['any', 'any', ''], null],
  ['fields that are still empty', ['/', '/'], null],
])('saving looks for what stands twice: %s', (_, texts, fault) => {
  expect(repeatedCode(goodsOf(texts).rows, goodsRules)?.text).toBe(
    fault ? `商品[奶粉]存在${fault}` : undefined,
  );
});

/**
 * Ends the faults about quantities; those about an empty field go without it.
 */
const again = '，请重新填写';
type MayLack = CodedUnits['mayLack'];

// The columns are the name, the rows, the pieces needed, what may lack a code, and the fault. With
// 'staysHere', "1/a", "/" and "2/b" fit two pieces because the empty row isn't counted. "1/a" and
// "2/" are too many for one piece: a row that was only begun counts as well, and the wording then
// leaves out that the rows are complete.
test.each<[string, string[], number, MayLack, string | null]>([
  ['both codes on each piece', ['1/a', '2/b'], 2, undefined, null],
  ['a number missing', ['1/a', '/b'], 2, undefined, '存在序列号未填写'],
  ['a code missing', ['a', ''], 2, undefined, '存在识别序列号或防伪码未填写'],
  ['it is named before the rows are counted', ['a', ''], 1, undefined, '存在识别序列号或防伪码未填写'],
  ['no rows', [], 2, undefined, `识别序列号或防伪码填写数量为0，小于本次提货数量2${again}`],
  [
    'fewer rows than units',
    ['1/a'],
    2,
    undefined,
    `序列号和防伪码填写完整数量为1，小于本次提货数量2${again}`,
  ],
  ['only what is handed over needs codes', ['1/a', '/', '2/b'], 2, 'staysHere', null],
  [
    'more codes than pieces handed over',
    ['1/a', '2/b', '/'],
    1,
    'staysHere',
    `序列号和防伪码填写完整数量为2，大于本次提货数量1${again}`,
  ],
  ['too few', ['a', '', ''], 2, 'staysHere', `识别序列号或防伪码填写数量为1，小于本次提货数量2${again}`],
  [
    'half a row too many',
    ['1/a', '2/', '/'],
    1,
    'staysHere',
    `序列号和防伪码填写数量为2，大于本次提货数量1${again}`,
  ],
  ['codes that the store knows', ['a', ''], 2, 'isKnown', null],
  [
    'but not more than come back',
    ['a', 'b'],
    1,
    'isKnown',
    `识别序列号或防伪码填写数量为2，大于本次提货数量1${again}`,
  ],
])('a document is checked: %s', (_, texts, needed, mayLack, fault) => {
  // Replaces the count that goodsOf took from the rows, so that rows and pieces can differ.
  const text = firstCodeFault([{ ...goodsOf(texts), needed, mayLack }], goodsRules)?.text;
  expect(text).toBe(fault ? `商品[奶粉]${fault}` : undefined);
});

test('one code on two goods is found before the payment, with the row that holds it', () => {
  // "b" on the first goods and "B" on the second are one code. The fault points at the later
  // holder, in its second row, which is place 1.
  const cart = [goodsOf(['a', 'b']), goodsOf(['1/c', '2/B'], '水壶')];
  expect(firstCodeFault(cart, goodsRules)).toEqual({
    text: '商品[水壶]存在识别序列号或防伪码[B]填写重复',
    goodsId: '水壶',
    at: { place: 1, field: 'securityCode' },
  });
});

test('a screen may leave unsaid which code stands twice', () => {
  // False keeps the code itself out of the text, and the first word stands where the usual one for
  // the goods would.
  const rules = { ...goodsRules, words: codeWords('原商品', '本次换货需退回数量', false) };
  expect(repeatedCode(goodsOf(['a', 'A']).rows, rules)?.text).toBe(
    '原商品[奶粉]存在识别序列号或防伪码填写重复',
  );
});
