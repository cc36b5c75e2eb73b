import { hiddenMilldeMobile } from '@/services/display-filters';

export interface Owner {
  msName?: string;
  msMobile?: string;
}

/** Read beneath the question whether goods may go: whose they are, and how many units of them do what. */
export const whoseGoods = (
  { msName, msMobile }: Owner,
  units: Record<string, number>,
): [name: string, text: string][] => [
  ['会员', [msName, hiddenMilldeMobile(msMobile)].filter(Boolean).join(' ') || '非会员'],
  ...Object.entries(units)
    .filter(([, count]) => count > 0)
    .map(([name, count]): [string, string] => [name, `${count} 件`]),
];
