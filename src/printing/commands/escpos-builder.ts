/** The commands of one slip for a receipt printer that is written to directly. Slips use few of them so far. */
import { encode } from 'iconv-lite';
import { type BarcodeLook, CommandBuffer, isDouble, underlineStyle } from './command-buffer';
import { drawCode128 } from './drawn-codes';
import { commandNamed, commands, customSize } from './escpos-commands';
import { layOutCells, type TableCell } from './escpos-tables';

interface BarcodeOptions extends BarcodeLook {
  /** EAN codes carry their check digit unless this is false. */
  includeParity?: boolean;
}

interface TableOptions {
  /** How many times as wide and as high as normal. */
  size?: [number, number];
  encoding?: string;
}

export class Printer extends CommandBuffer {
  encoding: string;
  /** Characters to a line; only tables and rules follow it. */
  width: number;

  constructor(
    /** Takes the bytes of each flush. */
    readonly write: (bytes: Uint8Array<ArrayBuffer>) => void,
    readonly options: { encoding?: string; width?: number } = {},
  ) {
    super();
    this.encoding = options.encoding ?? 'GB18030';
    this.width = options.width ?? 48;
  }

  newLine(): this {
    return this.add(commands.EOL);
  }

  override text(content: string, encoding = this.encoding): this {
    return super.text(content, encoding);
  }

  pureText(content: string, encoding = this.encoding): this {
    return this.add(encode(content, encoding));
  }

  encode(name: string): this {
    this.encoding = name;
    return this;
  }

  drawLine(): this {
    return this.println('-'.repeat(this.width));
  }

  /** One line of equal columns; a text that is too long is neither cut nor wrapped. */
  table(cells: unknown[], encoding = this.encoding): this {
    const column = this.width / cells.length;
    return this.text(cells.map((cell) => String(cell).padEnd(Math.ceil(column))).join(''), encoding);
  }

  /** Columns with widths of their own; what doesn't fit goes on in the next line. */
  tableCustom(cells: TableCell[], { size = [1, 1], encoding = this.encoding }: TableOptions = {}): this {
    const [across, down] = size;
    const isEnlarged = across > 1 || down > 1;
    for (const line of layOutCells(cells, Math.floor(this.width / across))) {
      if (isEnlarged) this.add(customSize(across, down));
      for (const { text, style } of line) {
        if (style) this.style(style);
        this.pureText(text, encoding);
        if (style) this.style('NORMAL');
      }
      if (isEnlarged) this.add(commands.TXT_NORMAL);
      this.newLine();
    }
    return this;
  }

  override font(name: string): this {
    this.width = this.options.width ?? (name.toUpperCase() === 'A' ? 42 : 56);
    return super.font(name);
  }

  /** B, I and U in this order, such as "BIU2"; U2 underlines with two dots. */
  style(type: string): this {
    const [, bold, italic, underline] = /^(B?)(I?)(U2?)?$/.exec(type.toUpperCase()) ?? [];
    return this.add(
      bold ? commands.TXT_BOLD_ON : commands.TXT_BOLD_OFF,
      italic ? commands.TXT_ITALIC_ON : commands.TXT_ITALIC_OFF,
      underlineStyle(underline),
    );
  }

  size(size?: number | string): this {
    return this.textSize(isDouble(size));
  }

  spacing(dots?: number): this {
    return dots === undefined ? this.add(commands.CS_DEFAULT) : this.add(commands.CS_SET, [dots]);
  }

  setCharacterCodeTable(table: number): this {
    return this.add(commands.CODE_TABLE, [table]);
  }

  marginBottom(size: number): this {
    return this.add(commands.MARGIN_BOTTOM, [size]);
  }

  marginLeft(size: number): this {
    return this.add(commands.MARGIN_LEFT, [size]);
  }

  marginRight(size: number): this {
    return this.add(commands.MARGIN_RIGHT, [size]);
  }

  color(color: number): this {
    return this.add(color === 1 ? commands.COLOR_1 : commands.COLOR_0);
  }

  setReverseColors(on: boolean): this {
    return this.add(on ? commands.REVERSE : commands.UNREVERSE);
  }

  hardware(name: string): this {
    return this.add(commandNamed(`HW_${name.toUpperCase()}`));
  }

  cashdraw(pin: 2 | 5 = 2): this {
    return this.add(commandNamed(`CD_KICK_${pin}`));
  }

  beep(times: number, length: number): this {
    return this.add(commands.BEEP, [times, length]);
  }

  /** Bytes, or their hexadecimal pairs. */
  raw(data: Uint8Array | string): this {
    if (typeof data !== 'string') return this.add(data);
    const pairs = data.replace(/[\s:]/g, '').match(/../g) ?? [];
    return this.add(pairs.map((pair) => Number.parseInt(pair, 16)));
  }

  barcode(code: string | number, type = 'EAN13', options: BarcodeOptions = {}): this {
    const { includeParity = true } = options;
    const text = String(code);
    const system = type.toUpperCase().replace('-', '_');
    const digits = { EAN13: 12, EAN8: 7 }[system];
    if (digits && text.length !== digits)
      throw new Error(`${system} Barcode type requires code length ${digits}`);
    this.barcodeStart(system, options);
    if (system === 'CODE128' || system === 'CODE93') this.add([text.length]);
    return this.print(text + (digits && includeParity ? checkDigit(text) : '')).add([0]);
  }

  /** A barcode drawn by the till; the options are those of the drawing. */
  barCode128(content: string, options?: Parameters<typeof drawCode128>[1]): this {
    return this.raster(drawCode128(content, options));
  }

  /** Hands everything over and starts anew. */
  flush(): this {
    const bytes = this.bytes();
    this.empty();
    this.write(bytes);
    return this;
  }
}

/** Digits count 3 and 1 in turn from the right; the check digit brings their sum to a multiple of ten. */
function checkDigit(digits: string): string {
  const sum = [...digits]
    .reverse()
    .reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 1 : 3), 0);
  return String((10 - (sum % 10)) % 10);
}
