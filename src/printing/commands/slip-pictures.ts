/** The pictures of a slip: codes are drawn, the logo is fetched. What can't be had in time prints as text. */

import { andThen, orElse, type Soon } from '@/core/soon';
import type { SlipPictures } from '../content/receipt-layout';
import type { PrintTemplate } from '../content/receipt-template';
import type { SlipSettings } from '../content/slip-settings';
import { code128Modules, drawCode128, drawnOn, drawQrCode, drawQrNumber } from './drawn-codes';
import type { Image } from './printer-picture';

type Paper = Pick<SlipSettings, 'wide'>;

type Draw = (content: string, paper: Paper) => Soon<Image | null>;

/** Dots that the paper is wide. */
const paperDots = ({ wide }: Paper) => (wide ? 576 : 384);

/** The logo is fetched once; a failed attempt is made again with the next slip. */
export function newPicturePreparation(): (template: PrintTemplate, paper: Paper) => Soon<SlipPictures> {
  const logos = new Map<string, Soon<Image | null>>();
  const drawings: Record<string, Draw> = {
    barcode: (name, paper) => drawNumber(name, paper, true),
    NoTextBarcode: (name, paper) => drawNumber(name, paper, false),
    qrcode: drawQrCode,
    logo: (address, paper) => logos.get(address) ?? fetchLogo(address, paper),
  };

  /** Only the first slips wait for it: without a network each receipt would come out late. */
  function fetchLogo(address: string, paper: Paper): Promise<Image | null> {
    const fetched = loadPicture(address, paperDots(paper));
    const logo = inTime(fetched);
    logos.set(address, logo);
    fetched.then(
      (image) => logos.set(address, image),
      () => logos.delete(address),
    );
    return logo;
  }

  return (template, paper) => {
    const pictures: SlipPictures = new Map();
    const failed = (failure: unknown) => {
      console.error('[Printer Debug] 图片并行加载异常：', failure);
      return null;
    };
    const drawn = Object.values(template)
      .flat()
      .map((item) => {
        const draw = item.type ? drawings[item.type] : undefined;
        if (!draw || item.row || item.name === '' || item.isPrintStatus === 'false') return null;
        return andThen(
          orElse(() => draw(String(item.name), paper), failed),
          (picture) => {
            if (picture) pictures.set(item, picture);
          },
        );
      });
    return drawn.some((each) => each instanceof Promise) ? Promise.all(drawn).then(() => pictures) : pictures;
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

/**
 * Dots of a code's narrowest bar: whole ones, for bars of uneven width can't be read. Scanners don't tell single
 * dots on thermal paper apart, so 0 says that the paper has no room for these bars.
 */
export function barWidth(content: string, paper: Paper): number {
  const fits = Math.floor(paperDots(paper) / code128Modules(content));
  return fits < 2 ? 0 : Math.min(fits, paper.wide ? 3 : 2);
}

function drawNumber(number: string, paper: Paper, displayValue: boolean): Image {
  // A letter is less than two thirds as wide as it is high; a text wider than the paper would widen the picture.
  const fontSize = Math.min(25, Math.floor((paperDots(paper) * 1.6) / number.length));
  const width = barWidth(number, paper);
  if (width === 0) return drawQrNumber(number, fontSize);
  return drawCode128(number, {
    width,
    fontSize,
    displayValue,
    height: 70,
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
