/** What both command builders know. Every operation appends its bytes and gives the builder back. */
import { encode } from 'iconv-lite';
import { drawQrCode } from './drawn-codes';
import { commandNamed, commands, twoBytes } from './escpos-commands';
import type { Image } from './printer-picture';

type Density = 's8' | 'd8' | 's24' | 'd24';
type RasterMode = 'normal' | 'dw' | 'dh' | 'dwdh' | 'dhdw' | 'dwh' | 'dhw';

export const underlineStyle = (underline?: string): number[] =>
  underline ? commandNamed(`TXT_${underline.replace('U', 'UNDERL')}_ON`) : commands.TXT_UNDERL_OFF;

export const isDouble = (size: unknown): boolean => Number(size) === 2;

export interface BarcodeLook {
  /** From 1 to 5. */
  width?: number;
  /** In dots. */
  height?: number;
  /** Of the text: "BLW" is below the bars. */
  position?: string;
  font?: string;
}

export class CommandBuffer {
  #parts: Uint8Array[] = [];

  protected add(...commands: ArrayLike<number>[]): this {
    for (const command of commands) this.#parts.push(Uint8Array.from(command));
    return this;
  }

  /** Everything appended so far, in one array of its own. */
  bytes(): Uint8Array<ArrayBuffer> {
    const bytes = new Uint8Array(this.#parts.reduce((length, part) => length + part.length, 0));
    let place = 0;
    for (const part of this.#parts) {
      bytes.set(part, place);
      place += part.length;
    }
    return bytes;
  }

  protected empty(): void {
    this.#parts = [];
  }

  /** Bytes as they are; a text in UTF-8. */
  print(content: Uint8Array | string): this {
    return this.add(typeof content === 'string' ? new TextEncoder().encode(content) : content);
  }

  println(content = ''): this {
    return this.print(content).add(commands.EOL);
  }

  text(content: string, encoding = 'GB18030'): this {
    return this.add(encode(`${content}\n`, encoding));
  }

  feed(lines = 1): this {
    for (let line = 0; line < (lines || 1); line++) this.add(commands.EOL);
    return this;
  }

  control(name: string): this {
    return this.add(commandNamed(`CTL_${name.toUpperCase()}`));
  }

  align(name: string): this {
    return this.add(commandNamed(`TXT_ALIGN_${name.toUpperCase()}`));
  }

  font(name: string): this {
    return this.add(commandNamed(`TXT_FONT_${name.toUpperCase()}`));
  }

  lineSpace(dots?: number): this {
    return dots === undefined ? this.add(commands.LS_DEFAULT) : this.add(commands.LS_SET, [dots]);
  }

  /** The text size on 80 mm paper. */
  size80(size?: number | string): this {
    return isDouble(size)
      ? this.add(commands.TXT_4SQUARE, commands.TXT_SIZE_ON)
      : this.add(commands.TXT_NORMAL, commands.TXT_SIZE_OFF);
  }

  /** The text size on 58 mm paper. */
  protected textSize(double: boolean): this {
    return double
      ? this.add(commands.TXT_2WIDTH, commands.TXT_2HEIGHT, commands.TXT_SIZE_ON)
      : this.add(commands.TXT_NORMAL, commands.TXT_SIZE_OFF);
  }

  /** The picture in stripes that touch. */
  image(image: Image, density: Density = 'd24'): this {
    const command = commandNamed(`BITMAP_${density.toUpperCase()}`);
    if (command.length === 0) return this;
    const { data } = image.toBitmap(density.endsWith('8') ? 8 : 24);
    this.lineSpace(0);
    for (const stripe of data) this.add(command, twoBytes(image.width), stripe, commands.EOL);
    return this.lineSpace();
  }

  /** The picture in one piece. */
  raster(image: Image, mode: RasterMode = 'normal'): this {
    const name = ['dhdw', 'dwh', 'dhw'].includes(mode) ? 'DWDH' : mode.toUpperCase();
    const command = commandNamed(`GSV0_${name}`);
    if (command.length === 0) return this;
    const { data, width, height } = image.toRaster();
    return this.add(command, twoBytes(width), twoBytes(height), data);
  }

  /** The printer's own QR code. */
  qrcode(content: string, version = 3, level = 'L', size = 6): this {
    const data = new TextEncoder().encode(content);
    const correction = commandNamed(`QR_LEVEL_${level.toUpperCase()}`);
    return this.add(commands.TYPE_QR, commands.CODE2D, [version], correction, [size]).add(
      twoBytes(data.length),
      data,
    );
  }

  /** A QR code drawn by the till, for printers that draw none. */
  qrimage(content: string, mode: RasterMode = 'dhdw'): this {
    return this.raster(drawQrCode(content), mode);
  }

  /** The look and the type of a barcode; the code itself follows. */
  protected barcodeStart(type: string, look: BarcodeLook): this {
    const { width = 0, height = 0, position = 'BLW', font = 'A' } = look;
    const hasHeight = height >= 1 && height <= 255;
    return this.add(
      commandNamed(`BARCODE_WIDTH_${width}`, commands.BARCODE_WIDTH_DEFAULT),
      hasHeight ? [...commands.BARCODE_HEIGHT, height] : commands.BARCODE_HEIGHT_DEFAULT,
      commandNamed(`BARCODE_FONT_${font.toUpperCase()}`),
      commandNamed(`BARCODE_TXT_${position.toUpperCase()}`),
      commandNamed(`BARCODE_${type}`),
    );
  }

  cut(part = false, lines = 3): this {
    return this.feed(lines).add(part ? commands.PAPER_PART_CUT : commands.PAPER_FULL_CUT);
  }
}
