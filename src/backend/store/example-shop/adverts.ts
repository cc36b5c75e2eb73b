/*
 * Draws advert posters as SVG text, lists what the customer's display shows and writes the posters
 * to disk. The list and the written files both come from one table of paths, so a poster added
 * there turns up in both. The list holds only relative paths, so those pictures exist once
 * putAdvertFiles has run for the program's folder.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { ShopAdvert } from '@/backend/contract/global';

const poster = (colour: string, title: string, text: string) => `<svg xmlns="http://www.w3.org/2000/svg" \
viewBox="0 0 1200 1200" text-anchor="middle" font-family="Noto Sans SC, Noto Sans CJK SC, Microsoft YaHei, sans-serif">
<rect width="1200" height="1200" fill="${colour}"/>
<circle cx="600" cy="560" r="430" fill="#fff" fill-opacity=".14"/>
<text x="600" y="590" font-size="150" font-weight="700" fill="#fff">${title}</text>
<text x="600" y="730" font-size="62" fill="#fff">${text}</text>
</svg>
`;

/** By their places in the program's folder. */
const pictures: Record<string, string> = {
  'advert/member-day.svg': poster('#0b7a6b', '会员日', '全场积分翻倍'),
  'advert/fresh-fruit.svg': poster('#c2571a', '当季鲜果', '产地直送，每日到店'),
};

/** What the customer's display shows beside the cart. */
export const ADVERTS: ShopAdvert[] = [
  { advertType: 'slogan', advertInfo: '会员日全场积分翻倍' },
  { advertType: 'slogan', advertInfo: '春风生活馆，天天好心情' },
  ...Object.keys(pictures).map((path) => ({ advertType: 'pic', advertInfo: path })),
];

export function putAdvertFiles(programFolder: string): void {
  for (const [path, picture] of Object.entries(pictures)) {
    const file = join(programFolder, path);
    // Creates the advert folder on the first run and doesn't mind if it is there already; the
    // write below then replaces an older picture.
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, picture);
  }
}
