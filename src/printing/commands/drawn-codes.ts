/** Codes as pictures, dot for dot as they print. */
import JsBarcode from 'jsbarcode';
import { create } from 'qrcode';
import { blackAndWhite, Image } from './printer-picture';

const qrSize = 250;
const quietModules = 4;

/** Whole dots to each module keep the code sharp. */
export function drawQrCode(content: string): Image {
  const { size, data } = create(content, {}).modules;
  const dots = Math.max(1, Math.floor(qrSize / (size + 2 * quietModules)));
  const margin = Math.floor((qrSize - size * dots) / 2);
  const picture = new Uint8Array(qrSize * qrSize);
  for (let y = 0; y < size * dots; y++)
    for (let x = 0; x < size * dots; x++)
      picture[(y + margin) * qrSize + x + margin] = data[Math.floor(y / dots) * size + Math.floor(x / dots)]!;
  return new Image(qrSize, qrSize, picture);
}

/** A number that is too long for bars, with the number itself below. */
export function drawQrNumber(number: string, fontSize: number): Image {
  const code = drawQrCode(number);
  const canvas = document.createElement('canvas');
  const font = `${fontSize}px monospace`;
  const pen = canvas.getContext('2d')!;
  pen.font = font;
  canvas.width = Math.max(code.width, Math.ceil(pen.measureText(number).width));
  canvas.height = code.height + fontSize;
  Object.assign(pen, { font, textAlign: 'center', textBaseline: 'bottom' });
  pen.fillText(number, canvas.width / 2, canvas.height);
  const picture = drawnOn(canvas);
  const left = Math.floor((canvas.width - code.width) / 2);
  for (let y = 0; y < code.height; y++)
    picture.data.set(code.data.subarray(y * code.width, (y + 1) * code.width), y * canvas.width + left);
  return picture;
}

/** How many times as wide as its narrowest bar a code is. */
export function code128Modules(content: string): number {
  const drawing: { encodings?: { data: string }[] } = {};
  JsBarcode(drawing, content, { format: 'CODE128' });
  return drawing.encodings?.[0]?.data.length ?? 0;
}

export function drawCode128(content: string, options: JsBarcode.Options = {}): Image {
  const canvas = document.createElement('canvas');
  JsBarcode(canvas, content, { ...options, format: 'CODE128' });
  return drawnOn(canvas);
}

export const drawnOn = (canvas: HTMLCanvasElement): Image =>
  blackAndWhite(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
