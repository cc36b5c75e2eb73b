/*
 * Checks which pixels become black dots and how those dots are packed into bytes for stripes and
 * rasters.
 */
import { expect, test } from 'vitest';
import { blackAndWhite, Image } from './printer-picture';

// Colours are weighed into a grey: red comes to about 76 and prints, yellow to about 226 and stays
// white.
test.each([
  ['transparent', [0, 0, 0, 31], 0],
  ['just visible', [0, 0, 0, 32], 1],
  ['red', [255, 0, 0, 255], 1],
  ['green', [0, 255, 0, 255], 1],
  ['yellow', [255, 255, 0, 255], 0],
  ['grey 199', [199, 199, 199, 255], 1],
  ['grey 200', [200, 200, 200, 255], 0],
])('a pixel that is %s', (_, pixel, dot) => {
  expect([...blackAndWhite({ width: 1, height: 1, data: Uint8Array.from(pixel) }).data]).toEqual([dot]);
  const opaque = blackAndWhite({ width: 1, height: 1, data: Uint8Array.from(pixel.slice(0, 3)), colors: 3 });
  if (pixel[3] === 255) expect([...opaque.data]).toEqual([dot]);
});

test('stripes and rows end in white', () => {
  // 30 rows make one stripe of 24 and one of 6, hence six set bits in 11111100; 9 dots fill two
  // raster bytes, 255 and 128.
  const image = new Image(9, 30, new Uint8Array(270).fill(1));
  const { data: stripes } = image.toBitmap();
  expect(stripes.map((stripe) => [...stripe.subarray(0, 3)])).toEqual([
    [255, 255, 255],
    [0b11111100, 0, 0],
  ]);
  expect(image.toBitmap(8).data).toHaveLength(4);
  const { data, width, height } = image.toRaster();
  expect([width, height, ...data.subarray(0, 2)]).toEqual([2, 30, 255, 128]);
});
