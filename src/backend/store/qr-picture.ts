import { createRequire } from 'node:module';

/** Fetched with the first code, so that the till's start doesn't wait for it. */
const qrCode = (): typeof import('qrcode') => createRequire(import.meta.url)('qrcode');

const MARGIN = 4;
const BLOCK = 8;

const segment = (marker: number, ...content: number[]) => {
  const length = content.length + 2;
  return [0xff, marker, length >> 8, length & 0xff, ...content];
};

/**
 * A QR code as a JPEG picture in Base64. Each of its squares is one block of the picture, and a block of one colour
 * is written by that colour alone.
 */
export function qrPicture(content: string): string {
  const { size, data } = qrCode().create(content, {}).modules;
  const blocks = size + 2 * MARGIN;
  const isDark = (x: number, y: number) =>
    x >= 0 && y >= 0 && x < size && y < size && data[y * size + x] === 1;

  let bits = '';
  let before = 0;
  for (let y = -MARGIN; y < size + MARGIN; y++)
    for (let x = -MARGIN; x < size + MARGIN; x++) {
      const colour = isDark(x, y) ? -127 : 127;
      bits += COLOUR_CHANGES[colour - before]! + END_OF_BLOCK;
      before = colour;
    }
  const side = [(blocks * BLOCK) >> 8, (blocks * BLOCK) & 0xff];
  return Buffer.from([
    0xff,
    0xd8,
    ...segment(0xdb, 0, ...Array<number>(64).fill(BLOCK)),
    ...segment(0xc0, 8, ...side, ...side, 1, 1, 0x11, 0),
    ...segment(0xc4, 0x00, 1, 1, 1, ...Array<number>(13).fill(0), 0, 8, 7),
    ...segment(0xc4, 0x10, 1, ...Array<number>(15).fill(0), 0),
    ...segment(0xda, 1, 1, 0x00, 0, 63, 0),
    ...packed(bits),
    0xff,
    0xd9,
  ]).toString('base64');
}

const END_OF_BLOCK = '0';

/** The code for the number of bits in a change, then these bits; those of a negative one are turned over. */
const COLOUR_CHANGES: Record<number, string> = {
  0: '0',
  254: '10' + '11111110',
  [-254]: '10' + '00000001',
  127: '110' + '1111111',
};

/** The last byte is filled with ones, and a byte of ones is followed by an empty one. */
const packed = (bits: string): number[] =>
  (bits.match(/.{1,8}/g) ?? []).flatMap((byte) => {
    const value = Number.parseInt(byte.padEnd(8, '1'), 2);
    return value === 0xff ? [value, 0] : [value];
  });
