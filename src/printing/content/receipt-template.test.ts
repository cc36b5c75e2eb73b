/*
 * Fills templates with varTpl and looks at the items that remain, their texts and their layout
 * fields. fill() passes the template as JSON text, so each case also goes through the parsing
 * before and after the values are put in. footerNames() shortens a footer to strings that show
 * content and pairing. The cases cover escaping, pay lines, the rules of each business and hidden
 * prices; showAs is tested on its own at the end.
 */
import { expect, test } from 'vitest';
import type { PrintVariables } from './print-variables';
import { type PrintTemplate, type PrintTemplateItem, showAs, varTpl } from './receipt-template';
import type { SlipType } from './slip-kinds';

/**
 * varTpl throws when a template has no footer, hence the empty default. The pay lines read the
 * entries of paytype, so it has to be an object even when nothing was paid.
 */
const fill = (template: Partial<PrintTemplate>, slip: Partial<PrintVariables>, withDriver = false) =>
  varTpl(
    JSON.stringify({ footer: [], ...template }),
    { printTplType: 'sales', paytype: {}, ...slip } as PrintVariables,
    withDriver,
  );

/**
 * The suffix shows who set row: none means that neither a rule nor the pay lines touched it,
 * "half" is true and "alone" is false.
 */
const footerNames = (names: string[], slip: Partial<PrintVariables>, withDriver = false) =>
  fill({ footer: names.map((name) => ({ name: `{{${name}}}` })) }, slip, withDriver).footer!.map(
    ({ name, row }) => `${name}${row === undefined ? '' : row ? ' half' : ' alone'}`,
  );

test.each([
  ['a quote', '送"礼盒"装', '送"礼盒"装'],
  ['a line break of the slip', '一\\n二', '一\n二'],
  ['a typed line break', '一\n二', '一\n二'],
  ['a backslash alone', 'D:\\单据\\', 'D:\\单据\\'],
  ['an escape that is one already', '5\\" \\u4e2d', '5" 中'],
  ['a command to the printer', 'a\u001bp0b\\u001bp0', 'ap0bp0'],
  ['another item inside a remark', '"},{"name":"赠品', '"},{"name":"赠品'],
  ['characters that mean something to a search', "$& $' $1", "$& $' $1"],
])('values print as they are: %s', (_, value, expected) => {
  // The value lands inside JSON text that is parsed again. Comparing the whole footer proves that
  // a quote in the value can't close the string and add a second item.
  const { footer } = fill({ footer: [{ name: '注:{{remark}}' }] }, { remark: value });
  expect(footer).toEqual([{ name: `注:${expected}` }]);
});

test('lists join, absent values are empty, unknown placeholders stay', () => {
  const item = { name: '{{goodsList}}|{{title}}|{{numbers}}|{{promotionList}}|{{nobody}}' };
  // The object in promotionList becomes an empty text, not "[object Object]". A key holding
  // undefined is still replaced, whereas nobody is no key of the slip and keeps its braces.
  const slip = { goodsList: ['a', '\\nb'], title: undefined, numbers: 1.5, promotionList: [{ id: 1 }] };
  expect(fill({ body: [item] }, slip).body![0]!.name).toBe('a\nb||1.5||{{nobody}}');
});

test('the sales number of the header follows the shop', () => {
  const template = {
    header: [{ name: '{{salesNo}}', type: 'text' }],
    footer: [{ name: '{{salesNo}}', type: 'qrcode' }],
  };
  // Only the header item is restyled, and before the values go in, since it is recognised by its
  // placeholder. The qrcode in the footer keeps its own type.
  const filled = fill(template, { salesNo: 'S1', salesNoType: 'barcode' });
  expect(filled.header).toEqual([{ name: 'S1', type: 'barcode', align: 'ct' }]);
  expect(filled.footer).toEqual([{ name: 'S1', type: 'qrcode' }]);
  expect(fill(template, { salesNo: 'S1', salesNoType: 'salesNo' }).header).toEqual([
    { name: 'S1', type: 'text', align: 'lt' },
  ]);
});

test.each<[string, Record<string, string | number>, string[]]>([
  ['an odd one alone', { 现金: '1.00', 微信: '2.00', 银行卡: -3 }, ['1.00 half', '2.00 half', '-3 alone']],
  [
    'all alone from a discount note on',
    { 现金: '1.00', 银行卡: '2.00', 微信: '3.00(优惠1.00元)', 支付宝: '4.00' },
    ['1.00 half', '2.00 half', '3.00(优惠1.00元) alone', '4.00 alone'],
  ],
  [
    'nobody waits for a partner that stands alone',
    { 现金: '1.00', 微信: '2.00(优惠1.00元)' },
    ['1.00 alone', '2.00(优惠1.00元) alone'],
  ],
  ['none', {}, []],
])('pay lines share a line: %s', (_, paytype, expected) => {
  // The count of lines before the first note is rounded down to an even number: 3 lines without a
  // note give 2 halves, a note at index 1 gives none. With no pay ways the placeholder disappears.
  expect(footerNames(['paytype'], { paytype })).toEqual(expected);
});

test.each<[string, Partial<PrintVariables>, string[], string]>([
  [
    'a pre-sale without change',
    { printTplType: 'presales', dibsM: '0.00' },
    ['total', 'dibsM', 'realM'],
    'R',
  ],
  ['with change', { printTplType: 'presales', dibsM: '5.00' }, ['total', 'dibsM', 'realM'], '5.00 alone,R'],
  [
    'an exchange that pays back',
    { printTplType: 'goodsExchange', exchangeDifference: '-3.00', dibsM: '0.00' },
    ['dibsM', 'exchangeDifference'],
    '-3.00 alone',
  ],
  [
    'an exchange with something to pay',
    { printTplType: 'goodsExchange', exchangeDifference: '0.00', dibsM: '0.00' },
    ['dibsM', 'exchangeDifference'],
    '0.00,0.00 half',
  ],
  [
    'a sale sent by the shop',
    { deliveryMode: 'shop', logisticsBill: 'L', sendHomeTime: 'T', printRemarks: '' },
    ['logisticsBill', 'sendHomeTime', 'printRemarks'],
    'T',
  ],
  [
    'a repayment where nobody was named',
    { printTplType: 'credit', repaymentGuideName: '', repaymentRemarks: '', repaymentShopName: '春熙路店' },
    ['repaymentGuideName', 'repaymentShopName', 'repaymentRemarks'],
    '春熙路店',
  ],
])('templates are trimmed to their business: %s', (_, slip, names, expected) => {
  // The first rule whose condition holds is the only one applied. "0.00" counts as no change
  // because it is compared as a number, so the pre-sale loses both total and dibsM; with "5.00" it
  // loses total, and dibsM gets a line of its own.
  expect(footerNames(names, { total: 'T', realM: 'R', ...slip }).join()).toBe(expected);
});

test('early-access orders show their change on the direct printer only', () => {
  const slip: Partial<PrintVariables> = {
    printTplType: 'orderpresales',
    preSalesActivityType: 'pre_activity',
    dibsM: '5.00',
  };
  expect(footerNames(['dibsM'], slip)).toEqual(['5.00']);
  expect(footerNames(['dibsM'], slip, true)).toEqual([]);
});

test('a slip at retail prices hides what was charged', () => {
  // These values steer the rules so that both items survive. Without exchangeDifference the
  // exchange would fall to its last rule and lose paytype; without the activity type the pre-sale
  // would lose total.
  const business = { exchangeDifference: '1.00', preSalesActivityType: 'pre_activity' };
  const slip = { ...business, posSalesPrintSalesPrice: true, total: '1.00', paytype: { 现金: '1.00' } };
  const template = { footer: [{ name: '{{total}}' }, { name: '{{paytype}}' }] };
  const hidden = (printTplType: SlipType) =>
    fill(template, { ...slip, printTplType }).footer!.map(({ isPrintStatus }) => isPrintStatus);
  // Hidden items stay in the list and carry the string "false", which is what the layout compares
  // with. An exchange hides its pay lines but not its total, a pre-sale neither.
  expect(hidden('sales')).toEqual(['false', 'false']);
  expect(hidden('goodsExchange')).toEqual([undefined, 'false']);
  expect(hidden('presales')).toEqual([undefined, undefined]);
});

test.each<[PrintTemplateItem, string]>([
  [{ name: 'S1', as: '单号' }, '单号：'],
  [{ name: 'S1' }, '：'],
  [{ name: 'S1', as: '单号', mark: '#' }, '单号#'],
  [{ name: '', as: '单号' }, '单号'],
  [{ name: 0, as: '单号' }, '单号：'],
  [{ name: 'S1', as: '单号', show: false }, ''],
])('label of %o', (item, label) => {
  // Only an empty string drops the mark. The number 0 is content and keeps it, and a missing label
  // still leaves the "：".
  expect(showAs(item)).toBe(label);
});
