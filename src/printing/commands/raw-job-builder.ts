/** The commands of one slip that goes to the system's printers as a whole. */
import { type BarcodeLook, CommandBuffer, isDouble, underlineStyle } from './command-buffer';
import { commandNamed, commands } from './escpos-commands';

/** On for 110 ms, off for 242 ms, in steps of 2 ms. */
const drawerPulse = [55, 121];

export class Printer extends CommandBuffer {
  /** "B", "U", "U2", "BU" or "BU2". */
  style(type: string): this {
    const [, bold, underline] = /^(B?)(U2?)?$/.exec(type.toUpperCase()) ?? [];
    const styles = [bold ? commands.TXT_BOLD_ON : commands.TXT_BOLD_OFF, underlineStyle(underline)];
    return this.add(...(bold && !underline ? styles.reverse() : styles));
  }

  size(width?: number | string, height?: number | string): this {
    return this.textSize(isDouble(width) || isDouble(height));
  }

  hardware(name: string): this {
    return this.add(commandNamed(`HW_${name}`));
  }

  /** The code as it is, without a check digit of its own. */
  barcode(code: string, type = 'EAN13', look: BarcodeLook = {}): this {
    return this.barcodeStart(type.toUpperCase().replace('-', '_'), look).print(code);
  }

  cashdraw(pin: 2 | 5 = 2): this {
    return this.add(commandNamed(`CD_PULSE_${pin}`), drawerPulse);
  }

  autocut(): void {
    this.feed(3).add(commands.PAGE_CUT);
  }
}
