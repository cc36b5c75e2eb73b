/*
 * Runs small hand-made templates through printContent and compares the result as lines of paper or
 * as hex bytes. lay() joins the blocks of one run into a single stream, which readPaper turns back
 * into lines at 48 or 32 columns. Templates run with and without the driver, because the two ways
 * differ in blocks, gaps and pictures. The pulse for the drawer is checked apart from any layout.
 */
import { expect, test } from 'vitest';
import { Image } from '../commands/printer-picture';
import { readPaper } from '../testing/paper';
import { drawerPulse, printContent, type SlipPictures } from './receipt-layout';
import type { PrintTemplate, PrintTemplateItem } from './receipt-template';

const narrow = { wide: false, printDisableHeadLine: false, printlnNumber: 1 };
const wide = { ...narrow, wide: true, printlnNumber: 2 };

/**
 * The mark is empty, not absent: showAs puts "：" for null or undefined, and it would then stand
 * before every text.
 */
const text = (name: string, more: Partial<PrintTemplateItem> = {}): PrintTemplateItem => ({
  name,
  as: '',
  mark: '',
  ...more,
});
const half = (as: string, name: string, more = {}) => ({ as, name, row: true, ...more });

function lay(
  template: PrintTemplate,
  { paper = narrow, withDriver = false, pictures = new Map() as SlipPictures } = {},
) {
  const blocks = printContent({ template, pictures, paper, opensDrawer: false }, withDriver);
  const bytes = Uint8Array.from(blocks.flatMap((block) => [...block]));
  return { blocks, hex: Buffer.from(bytes).toString('hex'), ...readPaper(bytes, paper.wide ? 48 : 32) };
}

const rule = '-'.repeat(32);

test('two cells share a line, and one without a partner stays away', () => {
  const footer = [
    half('件数', '2'),
    half('应收', '99.80'),
    half('抹零', '0'),
    text('谢谢'),
    half('a', 'b'),
    text('完'),
  ];
  // "件数：2" takes 7 columns, so 9 spaces fill its half of 16; on wide paper 17 fill 24. 抹零 and a
  // each wait for a second cell, and the single text that follows clears the wait.
  expect(lay({ footer }).lines.slice(0, 4)).toEqual(['件数：2         应收：99.80', '谢谢', '完', rule]);
  expect(lay({ footer }, { paper: wide }).lines[0]).toBe('件数：2               应收：99.80');
});

test('what follows an item', () => {
  // 六 is skipped together with its rule but still counts as the last item, so 五 gets no closing
  // rule while 四 does.
  const template = {
    header: [text('一', { line: 'hr' }), text('二', { line: 'ln' }), text('三', { line: 'br' }), text('四')],
    footer: [text('五'), text('六', { isPrintStatus: 'false', line: 'hr' })],
  };
  const end = ['', '', '', '', '[cut 0]'];
  expect(lay(template).lines).toEqual(['一', rule, '二', '', '三', '四', rule, '五', ...end]);
  expect(lay(template, { withDriver: true }).lines).toEqual([
    '一',
    rule,
    '二',
    '',
    '三',
    '',
    '',
    '四',
    rule,
    '五',
    ...end,
  ]);
  const bare = { ...narrow, printDisableHeadLine: true };
  expect(lay(template, { paper: bare }).lines).toEqual(['一', '二', '', '三', '四', '五', ...end]);
  // Wide paper doubles the feed: 2 × 2 lines, and the 3 of the cut make seven.
  expect(lay({}, { paper: wide }).lines).toEqual(['', '', '', '', '', '', '', '[cut 0]']);
});

test('the bytes of a small slip, one block for each single text', () => {
  // The last item of a section ends with "hr" whatever its line says. With rules disabled nothing
  // follows, so this "ln" adds no feed to the bytes below.
  const template = { header: [text('中A', { size: '2', align: 'ct' }), text('', { line: 'ln' })] };
  const paper = { ...narrow, printDisableHeadLine: true };
  const { blocks } = lay(template, { paper });
  expect(blocks.map((block) => Buffer.from(block).toString('hex'))).toEqual([
    // font A, centred, double size, the text
    `1b4d00${'1b6101'}${'1d21101d21011d2111'}${'d6d0410a'}`,
    // left, normal size; a line fed after the slip, three before the cut; ready for the next
    `${'1b6100'}${'1b21001d2100'}${'0a'}${'0a0a0a1d5600'}${'1b40'}`,
  ]);
  expect(lay(template, { paper, withDriver: true }).blocks).toHaveLength(1);
});

test('pictures print where their items stand; without one the text does', () => {
  const code = text('S1', { type: 'barcode' });
  const bare = text('S1', { type: 'NoTextBarcode' });
  const missing = text('S1', { as: '单号', mark: null, type: 'qrcode' });
  const picture = new Image(16, 2, new Uint8Array(32).fill(1));
  // Pictures are found by the identity of the item, so the template must hold these same objects,
  // not copies.
  const pictures: SlipPictures = new Map([code, bare].map((item) => [item, picture]));
  const template = { header: [code, bare, missing] };
  expect(lay(template, { pictures }).lines.slice(0, 3)).toEqual([
    '[picture 16x2]',
    '[stripes 16]',
    '单号：S1',
  ]);
  expect(lay(template, { pictures, withDriver: true }).lines.slice(0, 2)).toEqual([
    '[stripes 16]',
    '单号：S1',
  ]);
});

test('the drawer opens by the pulse of its way', () => {
  expect(Buffer.from(drawerPulse(true)).toString('hex')).toBe('1b70003779');
  expect(Buffer.from(drawerPulse(false)).toString('hex')).toBe('1b700019fa1b40');
});
