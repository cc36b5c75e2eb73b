/** The pictures of a slip: codes are drawn, the logo is fetched. What can't be had in time prints as text. */
import JsBarcode from 'jsbarcode';
import { create } from 'qrcode';
import { blackAndWhite, Image } from './printer-picture';
import type { SlipPictures } from './receipt-layout';
import type { PrintTemplate } from './receipt-template';
import type { SlipSettings } from './slip-settings';

type Paper = Pick<SlipSettings, 'wide' | 'posPrintType'>;

interface PictureKind {
  label: string;
  /** Milliseconds that a slip waits for it. */
  limit: number;
  draw(content: string, paper: Paper): Image | Promise<Image>;
}

/** Dots that the paper is wide. */
const paperDots = ({ wide }: Paper) => (wide ? 576 : 384);

/** The logo is fetched once; a failed attempt is made again with the next slip. */
export function newPicturePreparation(): (template: PrintTemplate, paper: Paper) => Promise<SlipPictures> {
  // Keeps the promise rather than the finished picture, so slips prepared at the same time share
  // one download.
  const logos = new Map<string, Promise<Image>>();
  const kinds: Record<string, PictureKind> = {
    barcode: { label: '条形码', limit: 3000, draw: (name, paper) => drawBarcode(name, paper, true) },
    NoTextBarcode: { label: '条形码', limit: 3000, draw: (name, paper) => drawBarcode(name, paper, false) },
    qrcode: { label: '二维码', limit: 3000, draw: drawQrCode },
    logo: {
      label: 'Logo图片',
      limit: 5000,
      draw: (address, paper) => {
        const logo = logos.get(address) ?? loadPicture(address, paperDots(paper));
        logos.set(address, logo);
        // A failed load leaves the map, so the next slip fetches again; the caller still gets the
        // rejection through the promise returned below. A load that is merely late stays in the
        // map and can serve a later slip.
        logo.catch(() => logos.delete(address));
        return logo;
      },
    },
  };

  return async (template, paper) => {
    // Keyed by the item object itself, so a lookup needs the very objects of this template, not
    // copies of them.
    const pictures: SlipPictures = new Map();
    const items = Object.values(template).flat();
    // The pictures are prepared side by side, so the slip waits for the slowest one, not for the
    // sum. inTime turns failures into null, so one bad picture can't reject the whole batch.
    await Promise.all(
      items.map(async (item) => {
        const kind = item.type ? kinds[item.type] : undefined;
        if (!kind || item.row || item.name === '' || item.isPrintStatus === 'false') return;
        const picture = await inTime(kind, () => kind.draw(String(item.name), paper));
        if (picture) pictures.set(item, picture);
      }),
    );
    return pictures;
  };
}

/**
 * Gives null both when the drawing fails and when it is late. The limit matters only for drawings
 * that return a promise: codes are drawn synchronously, before the timer can fire. A late drawing
 * isn't cancelled, its result is just ignored.
 */
async function inTime(
  { label, limit }: PictureKind,
  draw: () => Image | Promise<Image>,
): Promise<Image | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<null>((resolve) => {
    timer = setTimeout(() => {
      console.warn(
        `[Printer Debug] [Timeout Guard] ${label} 图片资源加载超时(${limit}ms)，跳过以保证小票顺利打印`,
      );
      resolve(null);
    }, limit);
  });
  try {
    // The await keeps the race inside the try: without it a rejection would pass the catch by, and
    // the timer would be cleared at once.
    return await Promise.race([draw(), tooLate]);
  } catch (failure) {
    console.error(`[Printer Debug] ${label}图片异常：`, failure);
    return null;
  } finally {
    // Otherwise the warning would still be logged after a picture that came in time.
    clearTimeout(timer);
  }
}

const qrSize = 250;
const quietModules = 4;

/** Whole dots to each module keep the code sharp. */
export function drawQrCode(content: string): Image {
  const { size, data } = create(content, {}).modules;
  // The quiet zone counts on both sides: a code of 21 modules needs 29, and 250 / 29 gives 8 dots
  // to each module.
  const dots = Math.max(1, Math.floor(qrSize / (size + 2 * quietModules)));
  // Centres the code: 21 modules of 8 dots are 168, which leaves 41 on each side. An odd remainder
  // puts the extra dot right and below.
  const margin = Math.floor((qrSize - size * dots) / 2);
  const picture = new Uint8Array(qrSize * qrSize);
  // Each dot looks up its module: with 8 dots to a module, x = 17 and y = 9 fall into column 2 of
  // row 1. The dots of the margin keep their 0, like light modules.
  for (let y = 0; y < size * dots; y++)
    for (let x = 0; x < size * dots; x++)
      picture[(y + margin) * qrSize + x + margin] = data[Math.floor(y / dots) * size + Math.floor(x / dots)]!;
  return new Image(qrSize, qrSize, picture);
}

function drawBarcode(content: string, { wide, posPrintType }: Paper, displayValue: boolean): Image {
  const isLong = posPrintType === '58' && content.length > 24;
  const canvas = document.createElement('canvas');
  JsBarcode(canvas, content, {
    format: 'CODE128',
    width: wide ? 3 : isLong ? 1.8 : 2,
    height: 70,
    fontSize: isLong ? 23 : 25,
    displayValue,
    // The paper's own margins are white enough, and a long number needs its whole width.
    margin: 0,
    marginTop: 10,
    marginBottom: 10,
  });
  return printed(canvas);
}

async function loadPicture(address: string, widest: number): Promise<Image> {
  const picture = document.createElement('img');
  // Must be set before the address: a picture loaded without it taints the canvas, and
  // getImageData would then throw.
  picture.crossOrigin = 'anonymous';
  picture.src = address;
  await picture.decode();
  // Shrinks but never enlarges: a logo 1152 wide becomes 576 on wide paper, one of 200 stays as it
  // is.
  const scale = Math.min(1, widest / picture.naturalWidth);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.naturalWidth * scale);
  canvas.height = Math.round(picture.naturalHeight * scale);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return printed(canvas);
}

const printed = (canvas: HTMLCanvasElement): Image =>
  blackAndWhite(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
