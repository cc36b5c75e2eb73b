/** ESC/POS commands by name, each as its bytes. */
const ESC = 0x1b;
const GS = 0x1d;

export const commands = {
  EOL: [0x0a],
  CTL_LF: [0x0a],
  CTL_FF: [0x0c],
  CTL_CR: [0x0d],
  CTL_HT: [0x09],
  CTL_VT: [0x0b],
  HW_INIT: [ESC, 0x40],

  TXT_ALIGN_LT: [ESC, 0x61, 0],
  TXT_ALIGN_CT: [ESC, 0x61, 1],
  TXT_ALIGN_RT: [ESC, 0x61, 2],
  TXT_FONT_A: [ESC, 0x4d, 0],
  TXT_FONT_B: [ESC, 0x4d, 1],
  TXT_BOLD_ON: [ESC, 0x45, 1],
  TXT_BOLD_OFF: [ESC, 0x45, 0],
  TXT_UNDERL_ON: [ESC, 0x2d, 1],
  TXT_UNDERL2_ON: [ESC, 0x2d, 2],
  TXT_UNDERL_OFF: [ESC, 0x2d, 0],
  /** Receipt printers have no italics. */
  TXT_ITALIC_ON: [],
  TXT_ITALIC_OFF: [],
  TXT_NORMAL: [ESC, 0x21, 0],
  TXT_2WIDTH: [GS, 0x21, 0x10],
  TXT_2HEIGHT: [GS, 0x21, 0x01],
  TXT_4SQUARE: [GS, 0x21, 0x11],
  TXT_SIZE_ON: [GS, 0x21, 0x11],
  TXT_SIZE_OFF: [GS, 0x21, 0],
  REVERSE: [GS, 0x42, 1],
  UNREVERSE: [GS, 0x42, 0],
  COLOR_0: [ESC, 0x72, 0],
  COLOR_1: [ESC, 0x72, 1],

  LS_DEFAULT: [ESC, 0x32],
  LS_SET: [ESC, 0x33],
  CS_DEFAULT: [ESC, 0x20, 0],
  CS_SET: [ESC, 0x20],
  /** Followed by the number of the character code table. */
  CODE_TABLE: [ESC, 0x74],
  MARGIN_BOTTOM: [ESC, 0x4e],
  MARGIN_LEFT: [ESC, 0x6c],
  MARGIN_RIGHT: [ESC, 0x51],

  PAPER_FULL_CUT: [GS, 0x56, 0],
  PAPER_PART_CUT: [GS, 0x56, 1],
  PAGE_CUT: [GS, 0x56, 0],
  /** Followed by how long the pulse is on and off, in steps of 2 ms. */
  CD_PULSE_2: [ESC, 0x70, 0],
  CD_PULSE_5: [ESC, 0x70, 1],
  CD_KICK_2: [ESC, 0x70, 0, 0x19, 0xfa],
  CD_KICK_5: [ESC, 0x70, 1, 0x19, 0xfa],
  BEEP: [ESC, 0x42],

  BARCODE_WIDTH_1: [GS, 0x77, 2],
  BARCODE_WIDTH_2: [GS, 0x77, 3],
  BARCODE_WIDTH_3: [GS, 0x77, 4],
  BARCODE_WIDTH_4: [GS, 0x77, 5],
  BARCODE_WIDTH_5: [GS, 0x77, 6],
  BARCODE_WIDTH_DEFAULT: [GS, 0x77, 3],
  BARCODE_HEIGHT: [GS, 0x68],
  BARCODE_HEIGHT_DEFAULT: [GS, 0x68, 100],
  BARCODE_FONT_A: [GS, 0x66, 0],
  BARCODE_FONT_B: [GS, 0x66, 1],
  BARCODE_TXT_OFF: [GS, 0x48, 0],
  BARCODE_TXT_ABV: [GS, 0x48, 1],
  BARCODE_TXT_BLW: [GS, 0x48, 2],
  BARCODE_TXT_BTH: [GS, 0x48, 3],
  BARCODE_UPC_A: [GS, 0x6b, 0],
  BARCODE_UPC_E: [GS, 0x6b, 1],
  BARCODE_EAN13: [GS, 0x6b, 2],
  BARCODE_EAN8: [GS, 0x6b, 3],
  BARCODE_CODE39: [GS, 0x6b, 4],
  BARCODE_ITF: [GS, 0x6b, 5],
  BARCODE_NW7: [GS, 0x6b, 6],
  BARCODE_CODE93: [GS, 0x6b, 72],
  BARCODE_CODE128: [GS, 0x6b, 73],

  TYPE_QR: [GS, 0x5a, 2],
  CODE2D: [ESC, 0x5a],
  QR_LEVEL_L: [0x4c],
  QR_LEVEL_M: [0x4d],
  QR_LEVEL_Q: [0x51],
  QR_LEVEL_H: [0x48],

  BITMAP_S8: [ESC, 0x2a, 0],
  BITMAP_D8: [ESC, 0x2a, 1],
  BITMAP_S24: [ESC, 0x2a, 32],
  BITMAP_D24: [ESC, 0x2a, 33],
  GSV0_NORMAL: [GS, 0x76, 0x30, 0],
  GSV0_DW: [GS, 0x76, 0x30, 1],
  GSV0_DH: [GS, 0x76, 0x30, 2],
  GSV0_DWDH: [GS, 0x76, 0x30, 3],
} satisfies Record<string, number[]>;

/** The command of a name put together at run time; a name without one gives nothing, or what stands in for it. */
export const commandNamed = (name: string, otherwise: number[] = []): number[] =>
  Object.hasOwn(commands, name) ? commands[name as keyof typeof commands] : otherwise;

/** GS ! n, each from 1 to 8. */
export const customSize = (width: number, height: number): number[] => [
  GS,
  0x21,
  (width - 1) * 16 + (height - 1),
];

/** Low byte first. */
export const twoBytes = (value: number): number[] => [value & 0xff, value >> 8];
