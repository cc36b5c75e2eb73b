/** The shop's adverts as the display shows them. */
import type { ShopAdvert } from '@/backend/contract/global';
import { readAdverts } from './shared-storage';

/**
 * The page's host serves the files from the program's folder, which the adverts' paths begin from. It asks for the
 * key in this page's address.
 */
export const advertFile = (path: string): string =>
  `/adverts/${path
    .split(/[\\/]+/)
    .filter(Boolean)
    .map(encodeURIComponent)
    .join('/')}${location.search}`;

const of = (adverts: ShopAdvert[], kind: string) =>
  adverts.filter(({ advertType }) => advertType === kind).map(({ advertInfo }) => advertInfo);

interface ShownAdverts {
  slogans: string[];
  pictures: string[];
  logo: string | undefined;
}

export function shownAdverts(adverts = readAdverts()): ShownAdverts {
  return {
    slogans: of(adverts, 'slogan'),
    pictures: of(adverts, 'pic').map(advertFile),
    logo: of(adverts, 'logo').map(advertFile).at(-1),
  };
}

export const advertVideos = (adverts = readAdverts()): string[] => of(adverts, 'video').map(advertFile);
