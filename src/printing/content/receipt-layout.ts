/** A filled template as the bytes of a slip, one block for each write to the printer. */
import type { CommandBuffer } from '../commands/command-buffer';
import { Printer as DirectPrinter } from '../commands/escpos-builder';
import type { Image } from '../commands/printer-picture';
import { Printer as RawJob } from '../commands/raw-job-builder';
import { type PrintTemplate, type PrintTemplateItem, showAs } from './receipt-template';
import { lineWidth, type SlipSettings } from './slip-settings';
import { displayColumns, spaces } from './slip-text';

export type SlipPictures = Map<PrintTemplateItem, Image>;

type Paper = Pick<SlipSettings, 'wide' | 'printDisableHeadLine' | 'printlnNumber'>;

/** What the two ways to a printer do differently. */
interface Dialect {
  printer: CommandBuffer;
  size(size: PrintTemplateItem['size']): void;
  picture(image: Image): void;
  textWritten(): void;
  /** The line end "br". */
  gap(): void;
  finish(opensDrawer: boolean): Uint8Array<ArrayBuffer>[];
}

/** Straight to the device, in several writes. */
function direct(): Dialect {
  const blocks: Uint8Array<ArrayBuffer>[] = [];
  const printer = new DirectPrinter((bytes) => blocks.push(bytes));
  return {
    printer,
    size: (size) => printer.size(size),
    picture: (image) => printer.raster(image),
    textWritten: () => printer.flush(),
    gap: () => {},
    finish: (opensDrawer) => {
      printer.cut();
      if (opensDrawer) printer.cashdraw();
      printer.hardware('init').flush();
      return blocks;
    },
  };
}

/** One job for the system's printers. */
function rawJob(): Dialect {
  const printer = new RawJob();
  return {
    printer,
    size: (size) => printer.size(size, size),
    picture: (image) => printer.image(image),
    textWritten: () => {},
    gap: () => printer.feed(2),
    finish: (opensDrawer) => {
      printer.autocut();
      if (opensDrawer) printer.cashdraw();
      return [printer.bytes()];
    },
  };
}

interface SlipJob {
  template: PrintTemplate;
  pictures: SlipPictures;
  paper: Paper;
  opensDrawer: boolean;
}

export function printContent(job: SlipJob, withDriver: boolean): Uint8Array<ArrayBuffer>[] {
  const { template, pictures, paper, opensDrawer } = job;
  const dialect = withDriver ? rawJob() : direct();
  const { printer } = dialect;
  const rule = paper.printDisableHeadLine ? '' : '-'.repeat(lineWidth(paper));

  printer.font('a');
  for (const items of Object.values(template)) {
    /** The first cell of a line with two; it doesn't print alone. */
    let waiting: string | null = null;
    for (const item of items) {
      if (item.isPrintStatus === 'false') continue;
      printer.align(item.align || 'lt');
      if (paper.wide) printer.size80(item.size);
      else dialect.size(item.size);

      if (item.row) {
        const cell = filledCell(item, paper);
        if (waiting !== null) for (const line of together(waiting, cell, paper)) printer.text(line);
        waiting = waiting === null ? cell : null;
      } else {
        waiting = null;
        printSingle(item);
      }

      const end = item === items.at(-1) ? 'hr' : item.line;
      if (end === 'hr' && rule) printer.text(rule);
      if (end === 'ln') printer.feed();
      if (end === 'br') dialect.gap();
    }
  }
  printer.feed((paper.printlnNumber || 1) * (paper.wide ? 2 : 1));
  return dialect.finish(opensDrawer);

  function printSingle(item: PrintTemplateItem): void {
    const picture = pictures.get(item);
    const text = showAs(item) + item.name;
    if (picture && item.type === 'NoTextBarcode') printer.image(picture);
    else if (picture) dialect.picture(picture);
    // A code can be read as text; the address of a missing logo tells a customer nothing.
    else if (text && item.type !== 'logo') {
      printer.text(text);
      dialect.textWritten();
    }
  }
}

/** Half a line; a longer cell is not cut. */
function filledCell(item: PrintTemplateItem, paper: Paper): string {
  const text = showAs(item) + item.name;
  return text + spaces(lineWidth(paper) / 2 - displayColumns(text));
}

/** Two cells side by side, or below each other where the paper would break an amount. */
const together = (first: string, second: string, paper: Paper): string[] =>
  displayColumns((first + second).trimEnd()) > lineWidth(paper) ? [first, second] : [first + second];

/** A job that opens the drawer and prints nothing. */
export const drawerPulse = (withDriver: boolean): Uint8Array<ArrayBuffer> =>
  withDriver
    ? new RawJob().cashdraw().bytes()
    : new DirectPrinter(() => {}).cashdraw().hardware('init').bytes();
