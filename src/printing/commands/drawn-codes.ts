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

export function drawCode128(content: string, options: JsBarcode.Options = {}): Image {
  const canvas = document.createElement('canvas');
  JsBarcode(canvas, content, { ...options, format: 'CODE128' });
  return drawnOn(canvas);
}

export const drawnOn = (canvas: HTMLCanvasElement): Image =>
  blackAndWhite(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
