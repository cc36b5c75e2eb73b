/*
 * Pins the exact bytes of both command builders as hexadecimal text. Each case in the two lists
 * starts from a fresh builder, runs its chain of calls and compares everything appended. Table
 * layouts are compared as lines of text instead, where blanks and wrapping can be seen.
 */
import { expect, test } from 'vitest';
import { Printer } from './escpos-builder';
import { Image } from './printer-picture';
import { Printer as RawJob } from './raw-job-builder';

const picture = (width: number, height: number) =>
  new Image(width, height, new Uint8Array(width * height).fill(1));

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex').toUpperCase();

// An unknown name such as align('middle') adds nothing, while feed(0) still feeds one line, so
// feed(2) after it makes three 0A. The weighted digits of 220000200050 add up to 5 + 2 + 6 + 2 =
// 15, which makes the check digit 5, byte 35, before the closing 00.
test.each<[string, (printer: Printer) => Printer, string]>([
  ['text', (p) => p.text('abc中'), '616263D6D00A'],
  ['plain text in UTF-8', (p) => p.println('中'), 'E4B8AD0A'],
  ['double size, as number or text', (p) => p.size(2).size80('2'), '1D21101D21011D21111D21111D2111'],
  ['normal size', (p) => p.size().size80('1'), '1B21001D21001B21001D2100'],
  ['alignment in any case', (p) => p.align('ct').align('CT').align('middle'), '1B61011B6101'],
  ['feeds', (p) => p.feed(0).feed(2), '0A0A0A'],
  ['cuts', (p) => p.cut().cut(true, 1), '0A0A0A1D56000A1D5601'],
  ['drawers', (p) => p.cashdraw().cashdraw(5), '1B700019FA1B700119FA'],
  ['a colour that is none', (p) => p.color(2).color(1), '1B72001B7201'],
  ['raw bytes', (p) => p.raw('1d:77:06').raw('1D 77 06'), '1D77061D7706'],
  ['styles', (p) => p.style('BU2').style('?'), '1B45011B2D021B45001B2D00'],
  ['a rule as wide as the font', (p) => p.font('b').drawLine(), `1B4D01${'2D'.repeat(56)}0A`],
  ['a raster of 9 dots', (p) => p.raster(picture(9, 2)), '1D76300002000200FF80FF80'],
  ['stripes of 8 dots', (p) => p.image(picture(1, 9), 'd8'), '1B33001B2A010100FF0A1B2A010100800A1B32'],
  [
    'an EAN code with its check digit',
    (p) => p.barcode('220000200050', 'ean13', { width: 1, height: 80 }),
    '1D77021D68501D66001D48021D6B02323230303030323030303530' + '3500',
  ],
  ['a QR code', (p) => p.qrcode('中'), '1D5A021B5A034C060300E4B8AD'],
])('%s', (_, write, bytes) => {
  expect(hex(write(new Printer(() => {})).bytes())).toBe(bytes);
});

test('a code of the wrong length appends nothing', () => {
  const printer = new Printer(() => {});
  expect(() => printer.barcode('12345')).toThrow('EAN13 Barcode type requires code length 12');
  // The length, 5 against 12, is checked before the first byte is added, so the throw leaves no
  // half-written barcode behind.
  expect(printer.bytes()).toHaveLength(0);
});

test('tables align their cells and carry long ones on', () => {
  const lines = (write: (printer: Printer) => Printer) =>
    Buffer.from(write(new Printer(() => {}, { width: 42 })).bytes())
      .toString()
      .split('\n')
      .slice(0, -1);
  expect(lines((p) => p.table(['a', 'b', 'c']))).toEqual([
    `${'a'.padEnd(14)}${'b'.padEnd(14)}${'c'.padEnd(14)}`,
  ]);
  const long = 'x'.repeat(30);
  // Half of 42 is 21: the first line takes 21 of the 30 characters, the second the other 9, and
  // blanks fill the rest.
  expect(
    lines((p) =>
      p.tableCustom([
        { text: long, width: 0.5 },
        { text: '', width: 0.5 },
      ]),
    ),
  ).toEqual([`${'x'.repeat(21)}${' '.repeat(21)}`, `${'x'.repeat(9)}${' '.repeat(33)}`]);
  // The second cell names no width and takes over the 4; its 3 blanks split into 2 before the b
  // and 1 after it.
  expect(
    lines((p) =>
      p.tableCustom([
        { text: 1, cols: 4, align: 'RIGHT' },
        { text: 'b', align: 'CENTER' },
      ]),
    ),
  ).toEqual(['   1  b ']);
  // This width rounds down to 0 characters, so the text has to be dropped or the layout would
  // never end.
  expect(lines((p) => p.tableCustom([{ text: 'ab', width: 0.001 }]))).toHaveLength(1);
});

test.each<[string, (printer: RawJob) => unknown, string]>([
  ['either side makes the size', (p) => p.size(1, '2'), '1D21101D21011D2111'],
  ['bold comes after the underline', (p) => p.style('B').style('I'), '1B2D001B45011B45001B2D00'],
  ['a barcode without more than its text', (p) => p.barcode('12'), '1D77031D68641D66001D48021D6B023132'],
  ['drawers', (p) => p.cashdraw().cashdraw(5), '1B700037791B70013779'],
  ['the end of a page', (p) => p.text('a').autocut(), '610A0A0A0A1D5600'],
])('a raw job: %s', (_, write, bytes) => {
  const job = new RawJob();
  // The result is ignored because autocut returns nothing; the bytes come from the job itself.
  write(job);
  expect(hex(job.bytes())).toBe(bytes);
});
