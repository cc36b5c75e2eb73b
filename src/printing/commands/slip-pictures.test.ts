/*
 * Checks which template entries get a picture, how wide bars come out and how long a late logo may
 * delay a slip. The last test replaces the document and the clock, so that it decides when the
 * logo is decoded.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { barWidth, newPicturePreparation } from './slip-pictures';

const paper = { wide: false };

afterEach(() => vi.unstubAllGlobals());

test('each code gets its own picture', async () => {
  const first = { name: 'S1', type: 'qrcode' };
  const second = { name: 'https://shop.example', type: 'qrcode' };
  const cell = { name: 'S1', type: 'qrcode', row: true };
  const pictures = await newPicturePreparation()({ header: [first, cell], footer: [second] }, paper);
  // The keys are the template's own objects: the cell shares name and type with the first code and
  // still gets no entry.
  expect([...pictures.keys()]).toEqual([first, second]);
  expect(pictures.get(first)!.data).not.toEqual(pictures.get(second)!.data);
  expect([pictures.get(first)!.width, pictures.get(first)!.height]).toEqual([250, 250]);
});

// The widths are for narrow paper, then wide; 0 means no bars. Code 128 packs digits in pairs, so
// 32 digits still fit on wide paper while 32 mixed characters don't.
test.each([
  ['S00126010500000123', 2, 3],
  ['1234567890123456789012345', 2, 3],
  ['12345678901234567890123456789012', 0, 2],
  ['9f8e7d6c5b4a39281706f5e4d3c2b1a0', 0, 0],
])(
  'the bars of %s fit on the paper and are wide enough for a scanner, or are none',
  (number, narrow, wide) => {
    expect([barWidth(number, paper), barWidth(number, { wide: true })]).toEqual([narrow, wide]);
  },
);

test('a logo that doesn’t come holds up one slip for five seconds, and none after it; once there, it prints', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  let arrive = () => {};
  const image = {
    naturalWidth: 768,
    naturalHeight: 2,
    decode: () => new Promise<void>((done) => (arrive = done)),
  };
  const white = (width: number, height: number) => ({
    width,
    height,
    data: new Uint8Array(width * height * 4),
  });
  const canvas = {
    getContext: () => ({
      drawImage: () => {},
      getImageData: (_x: 0, _y: 0, w: number, h: number) => white(w, h),
    }),
  };
  vi.stubGlobal('document', { createElement: (name: string) => (name === 'img' ? image : { ...canvas }) });

  const prepare = newPicturePreparation();
  const template = { header: [{ name: 'https://shop.example/logo.png', type: 'logo' }] };
  // Not awaited yet, since the clock stands still until the next line moves it.
  const late = prepare(template, paper);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await late).toEqual(new Map());
  // No time is advanced here, so a second wait for the logo would hang the test.
  expect(await prepare(template, paper)).toEqual(new Map());
  arrive();
  await vi.advanceTimersByTimeAsync(0);
  const [logo] = (await prepare(template, paper)).values();
  expect([logo!.width, logo!.height]).toEqual([384, 1]);
});
