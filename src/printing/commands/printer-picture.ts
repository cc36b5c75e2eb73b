/** Pictures as receipt printers take them: one dot is black or white. */

/** As a drawing surface gives it: samples of 8 bits, row by row from the top left; red, green, blue, alpha. */
interface DecodedPicture {
  width: number;
  height: number;
  data: Uint8Array | Uint8ClampedArray;
  /** Samples to a pixel: 4, or 3 without alpha. */
  colors?: number;
}

/** Below this a pixel prints. Cream backgrounds (about 249) stay white, orange letters (about 170) print. */
const blackBelow = 200;
const transparentBelow = 32;

/** A decoded picture in black and white. */
export function blackAndWhite({ width, height, data, colors = 4 }: DecodedPicture): Image {
  const dots = new Uint8Array(width * height);
  for (let pixel = 0; pixel < dots.length; pixel++) {
    const place = pixel * colors;
    const alpha = colors < 4 ? 255 : data[place + 3]!;
    const grey = (299 * data[place]! + 587 * data[place + 1]! + 114 * data[place + 2]!) / 1000;
    if (alpha >= transparentBelow && grey < blackBelow) dots[pixel] = 1;
  }
  return new Image(width, height, dots);
}

export class Image {
  constructor(
    readonly width: number,
    readonly height: number,
    /** One byte for each dot, row by row from the top left: 1 prints. */
    readonly data: Uint8Array,
  ) {}

  /** Stripes of 8 or 24 dots' height, for ESC *: column by column, the top dot in the highest bit. */
  toBitmap(density: 8 | 24 = 24): { data: Uint8Array[]; density: number } {
    const bytes = density / 8;
    const stripes = Array.from(
      { length: Math.ceil(this.height / density) },
      () => new Uint8Array(this.width * bytes),
    );
    this.#eachBlackDot((x, y) => {
      const dot = y % density;
      stripes[Math.floor(y / density)]![x * bytes + (dot >> 3)]! |= 0x80 >> (dot & 7);
    });
    return { data: stripes, density };
  }

  /** Rows for GS v 0, eight dots to a byte; the width is in bytes. */
  toRaster(): { data: Uint8Array; width: number; height: number } {
    const width = Math.ceil(this.width / 8);
    const data = new Uint8Array(width * this.height);
    this.#eachBlackDot((x, y) => {
      data[y * width + (x >> 3)]! |= 0x80 >> (x & 7);
    });
    return { data, width, height: this.height };
  }

  #eachBlackDot(mark: (x: number, y: number) => void): void {
    for (let y = 0, pixel = 0; y < this.height; y++)
      for (let x = 0; x < this.width; x++, pixel++) if (this.data[pixel]) mark(x, y);
  }
}
