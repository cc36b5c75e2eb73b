import { expect, test } from 'vitest';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { firstCodeFault, goodsRules, lackingCodes, repeatedCode } from './code-faults';

/** Rows written as "number/code" for goods that need both, as "code" for others. */
const goodsOf = (texts: string[], needed?: number, goodsName = '奶粉') => {
  const securityCodeFlag = texts.some((text) => text.includes('/')) ? '1' : '2';
  const rows = texts.map((text): SecurityCodeRow => {
    const [seriesNumber, securityCode] = text.includes('/') ? text.split('/') : ['', text];
    const goods = { goodsId: goodsName, goodsName, securityCodeFlag, specialBottomCode: 'any' };
    return { ...goods, seriesNumber, securityCode };
  });
  return { goodsId: goodsName, goodsName, securityCodeFlag, rows, needed };
};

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

const again = '，请重新填写';

test.each<[string, string[], number | undefined, string | null, string | null]>([
  ['both codes on each piece', ['1/a', '2/b'], undefined, null, null],
  ['a number missing', ['1/a', '/b'], undefined, '存在序列号未填写', '存在序列号和防伪码填写不完整'],
  [
    'a code missing',
    ['a', ''],
    undefined,
    '存在识别序列号或防伪码未填写',
    '存在识别序列号或防伪码填写不完整',
  ],
  ['only what is handed over needs codes', ['1/a', '/', '2/b'], 2, null, null],
  [
    'more codes than pieces handed over',
    ['1/a', '2/b', '/'],
    1,
    ...twice(`序列号和防伪码填写完整数量为2，大于本次提货数量1${again}`),
  ],
  ['too few', ['a', '', ''], 2, ...twice(`识别序列号或防伪码填写数量为1，小于本次提货数量2${again}`)],
  [
    'half a row too many',
    ['1/a', '2/', '/'],
    1,
    ...twice(`序列号和防伪码填写数量为2，大于本次提货数量1${again}`),
  ],
])('before the payment and before saving: %s', (_, texts, needed, atSettling, atSaving) => {
  const goods = [goodsOf(texts, needed)];
  const named = (fault: string | null) => (fault ? `商品[奶粉]${fault}` : null);
  expect(firstCodeFault(goods, goodsRules)?.text ?? null).toBe(named(atSettling));
  expect(lackingCodes(goods, goodsRules)).toBe(named(atSaving));
});

function twice(text: string): [string, string] {
  return [text, text];
}

test('one code on two goods is found before the payment, with the row that holds it', () => {
  const cart = [goodsOf(['a', 'b']), goodsOf(['1/c', '2/B'], 2, '水壶')];
  expect(firstCodeFault(cart, goodsRules)).toEqual({
    text: '商品[水壶]存在识别序列号或防伪码[B]填写重复',
    goodsId: '水壶',
    at: { place: 1, field: 'securityCode' },
  });
});
