/** The pictures of a slip: codes are drawn, the logo is fetched. What can't be had in time prints as text. */

import type { SlipPictures } from '../content/receipt-layout';
import type { PrintTemplate } from '../content/receipt-template';
import type { SlipSettings } from '../content/slip-settings';
import { drawCode128, drawnOn, drawQrCode } from './drawn-codes';
import type { Image } from './printer-picture';

type Paper = Pick<SlipSettings, 'wide' | 'posPrintType'>;

type Draw = (content: string, paper: Paper) => Image | Promise<Image | null>;

/** Dots that the paper is wide. */
const paperDots = ({ wide }: Paper) => (wide ? 576 : 384);

/** The logo is fetched once; a failed attempt is made again with the next slip. */
export function newPicturePreparation(): (template: PrintTemplate, paper: Paper) => Promise<SlipPictures> {
  const logos = new Map<string, Promise<Image | null>>();
  const drawings: Record<string, Draw> = {
    barcode: (name, paper) => drawBarcode(name, paper, true),
    NoTextBarcode: (name, paper) => drawBarcode(name, paper, false),
    qrcode: drawQrCode,
    logo: (address, paper) => logos.get(address) ?? fetchLogo(address, paper),
  };

  /** Only the first slips wait for it: without a network each receipt would come out late. */
  function fetchLogo(address: string, paper: Paper): Promise<Image | null> {
    const fetched = loadPicture(address, paperDots(paper));
    const logo = inTime(fetched);
    logos.set(address, logo);
    fetched.then(
      (image) => logos.set(address, Promise.resolve(image)),
      () => logos.delete(address),
    );
    return logo;
  }

  return async (template, paper) => {
    const pictures: SlipPictures = new Map();
    const items = Object.values(template).flat();
    await Promise.all(
      items.map(async (item) => {
        const draw = item.type ? drawings[item.type] : undefined;
        if (!draw || item.row || item.name === '' || item.isPrintStatus === 'false') return;
        try {
          const picture = await draw(String(item.name), paper);
          if (picture) pictures.set(item, picture);
        } catch (failure) {
          console.error('[Printer Debug] 图片并行加载异常：', failure);
        }
      }),
    );
    return pictures;
  };
}

/** Milliseconds that a slip waits for the logo. */
const logoLimit = 5000;

function inTime(logo: Promise<Image>): Promise<Image | null> {
  const log = (text: string) => console.warn(`[Printer Debug] [Timeout Guard] Logo图片 图片资源${text}`);
  return new Promise((resolve, reject) => {
    let isLate = false;
    const timer = setTimeout(() => {
      isLate = true;
      log(`加载超时(${logoLimit}ms)，跳过以保证小票顺利打印`);
      resolve(null);
    }, logoLimit);
    logo.then(resolve, (failure) => {
      if (isLate) log('超时后返回异常，已忽略');
      reject(failure);
    });
    logo.finally(() => clearTimeout(timer)).catch(() => {});
  });
}

function drawBarcode(content: string, { wide, posPrintType }: Paper, displayValue: boolean): Image {
  const isLong = posPrintType === '58' && content.length > 24;
  return drawCode128(content, {
    width: wide ? 3 : isLong ? 1.8 : 2,
    height: 70,
    fontSize: isLong ? 23 : 25,
    displayValue,
    // The paper's own margins are white enough, and a long number needs its whole width.
    margin: 0,
    marginTop: 10,
    marginBottom: 10,
  });
}

async function loadPicture(address: string, widest: number): Promise<Image> {
  const picture = document.createElement('img');
  picture.crossOrigin = 'anonymous';
  picture.src = address;
  await picture.decode();
  const scale = Math.min(1, widest / picture.naturalWidth);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.naturalWidth * scale);
  canvas.height = Math.round(picture.naturalHeight * scale);
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return drawnOn(canvas);
}
