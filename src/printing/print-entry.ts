/** The one entry through which every screen prints its slips. */
import { encode } from 'iconv-lite';
import type { Operator } from '@/core/application';
import { slipTime, today } from '@/core/dates';
import { parameterItem, setting } from '@/core/settings';
import { andThen, orElse, type Soon } from '@/core/soon';
import { readStoredJson } from '@/core/stored-json';
import { newPicturePreparation } from './commands/slip-pictures';
import type { PrintData } from './content/print-data';
import { tplOption } from './content/print-variables';
import { drawerPulse, printContent, type SlipPictures } from './content/receipt-layout';
import { type PrintTemplate, varTpl } from './content/receipt-template';
import { type SlipType, slipKind } from './content/slip-kinds';
import { newSlipLookups } from './content/slip-lookups';
import { readSlipSettings, type SlipSettings } from './content/slip-settings';
import type { ReceiptPrinter } from './printers/receipt-printer';
import { newSystemReceiptPrinter, type PrintRaw, printRaw } from './printers/system-receipt-printer';
import { type UsbPort, usbPort } from './printers/usb-printer-adapter';
import { newUsbReceiptPrinter } from './printers/usb-receipt-printer';
import { forgetUnprinted, noteUnprinted, unprinted } from './unprinted';

export interface PrinterService {
  /**
   * Prints one slip; several copies are several calls with the same record. Returns before the slip is on
   * paper and never raises: what fails goes to the log, and a cashier without his slip is told.
   */
  printerPos(data: PrintData, tplType?: SlipType | null): void;
  /** Prints by a template that the shop doesn't use yet. Resolves when the printer has it all; raises why it hasn't. */
  printSample(data: PrintData, kind: SlipType, template: string): Promise<void>;
  /** Opens the cash drawer. Resolves to whether the printer has taken that. */
  cashDrwa(): Promise<boolean>;
}

interface Slip {
  template: string;
  data: PrintData;
  kind: SlipType;
  user: Operator;
}

export interface PrintingParts {
  usb: UsbPort;
  printRaw: PrintRaw;
  preparePictures(template: PrintTemplate, settings: SlipSettings): Soon<SlipPictures>;
}

export function newPrinterService({ usb, printRaw, preparePictures }: PrintingParts): PrinterService {
  const lookups = newSlipLookups();
  const usbPrinter = newUsbReceiptPrinter(usb);
  const systemPrinter = newSystemReceiptPrinter(printRaw);
  /** Kinds without a template, and the day on which that was told. */
  const missing = new Map<string, string>();

  /** The printer that the shop has chosen; the system's where the direct one is missing. */
  function receiptPrinter(): ReceiptPrinter {
    if (!setting('enableNoDriverPrinter')) return systemPrinter;
    try {
      usbPrinter.find();
      return usbPrinter;
    } catch (failure) {
      console.error('[Printer Debug] [无驱动模式] 打印异常，重置物理地址并重试有驱动打印', failure);
      return systemPrinter;
    }
  }

  /** Resolves to whether the printer has it all. */
  const start = (printer: ReceiptPrinter, content: Soon<Uint8Array[]>): Promise<boolean> =>
    printer
      .inTurn(async () => printer.send(content instanceof Promise ? await content : content))
      .then(
        () => true,
        (failure) => {
          console.error(printer.failureText, failure);
          return false;
        },
      );

  /** Some shops do without a slip: they hear of it once a day. */
  function tellMissing(data: PrintData, kind: SlipType): void {
    if (missing.get(kind) === today()) return;
    missing.set(kind, today());
    const { name } = slipKind(kind);
    noteUnprinted(data, name, `没有“${name}”的模板，没有打印小票，单据已经保存。请联系管理员。`);
  }

  function layOut({ template, data, kind, user }: Slip, withDriver: boolean): Soon<Uint8Array[]> {
    const settings = readSlipSettings();
    const variables = tplOption(data, kind, { user, settings, lookups, now: slipTime() });
    const filled = varTpl(template, variables, withDriver);
    const opensDrawer = paidInCash(data);
    return andThen(preparePictures(filled, settings), (pictures) =>
      printContent({ template: filled, pictures, paper: settings, opensDrawer }, withDriver),
    );
  }

  async function print(slip: Slip): Promise<void> {
    const printer = receiptPrinter();
    const { data } = slip;
    const { name, printedAgainAt, printedOnce } = slipKind(slip.kind);
    const again = printedOnce
      ? '。这种小票不能补打。'
      : `，然后${printedAgainAt ? `到“${printedAgainAt}”` : ''}重新打印。`;
    const read = unprinted.value;
    let isFaulty = false;
    const content = orElse(
      () => layOut(slip, printer.withDriver),
      (failure) => {
        isFaulty = true;
        console.error('[Printer Debug] 打印全局捕获异常, 打印内容:', JSON.stringify(data), failure);
        const text = `“${name}”的模板有误，没有打印小票，单据已经保存。请联系管理员修复模板${again}`;
        noteUnprinted(data, name, text);
        // The customer gets his change all the same.
        return paidInCash(data) ? [drawerPulse(printer.withDriver)] : [];
      },
    );
    const isTaken = await start(printer, content);
    if (isFaulty) return;
    if (isTaken) {
      forgetUnprinted(read);
      return;
    }
    const text = `小票没有打印好，单据已经保存。请检查打印机的电源、连接和纸张${again}`;
    // Without paper the drawer opens still.
    if (noteUnprinted(data, name, text) && paidInCash(data)) cashDrwa();
  }

  function cashDrwa(): Promise<boolean> {
    const printer = receiptPrinter();
    return start(printer, [drawerPulse(printer.withDriver)]);
  }

  return {
    async printSample(data, kind, template) {
      const printer = receiptPrinter();
      const slip = { template, kind, user: operator(), data: ownCopy(data) };
      const bytes = await layOut(slip, printer.withDriver);
      await printer.inTurn(() => printer.send(bytes));
    },
    printerPos: async (data, tplType) => {
      try {
        const user = operator();
        const kind = tplType || 'sales';
        const template = templateText(slipKind(kind).template ?? kind);
        if (template) await print({ template, kind, user, data: ownCopy(data) });
        else {
          console.error('打印失败,打印模板数据不存在');
          tellMissing(data, kind);
          if (paidInCash(data)) cashDrwa();
        }
      } catch (failure) {
        console.error('[Printer Debug] 打印全局异常日志:', failure);
      }
    },
    cashDrwa,
  };
}

function operator(): Operator {
  const user = readStoredJson<Operator>(sessionStorage, 'base_user_info');
  if (!user) throw new Error('请先登录');
  return user;
}

/**
 * The screen's record stays as it is, and each copy of a slip starts from the same values. A backslash typed at
 * the end of a text is doubled: alone it would take the line break after it for itself.
 */
const ownCopy = (data: PrintData): PrintData =>
  JSON.parse(JSON.stringify(data), (_, value) =>
    typeof value === 'string' ? value.replace(/(?<!\\)(?:\\\\)*\\$/, '$&\\') : value,
  );

const templateText = (kind: string) => parameterItem('qom-pos.print', `pos.print.${kind}.tpl`)?.itemValue;

const paidInCash = ({ paytype }: PrintData): boolean =>
  typeof paytype === 'string' ? paytype === 'cash' : Number(paytype?.cash) > 0;

export const { printerPos, printSample, cashDrwa } = newPrinterService({
  usb: usbPort,
  printRaw,
  preparePictures: newPicturePreparation(),
});

// The encoder makes its table at its first text, which takes longer than a slip: not while a customer waits.
globalThis.requestIdleCallback?.(() => encode('', 'GB18030'));
