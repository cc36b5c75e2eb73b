/** The guide who is credited with a membership: chosen, or typed as slips name him. */
import type { GuideRecord } from '@/backend/contract/login-control';
import { showBox } from '@/core/screen/message-boxes';
import { getGuide, nameOfGuide } from '@/services/people/guides';

export const shownGuide = (guide: GuideRecord): string => `[${guide.no}]${nameOfGuide(guide)}`;

/** The guide whom the text names. Null: it names nobody; undefined: the store doesn't say, and the cashier was told. */
export function guideOfText(text: string): GuideRecord | null | undefined {
  const [, no] = /^\[(.+?)\]/.exec(text) ?? [];
  if (!no) return null;
  let isSilent = false;
  const found = getGuide({
    type: 'shop',
    guideNo: no,
    failed(reason) {
      isSilent = true;
      showBox({ title: '收款提示', text: reason, kind: 'error' });
    },
  });
  if (isSilent) return undefined;
  const isIt = (guide: GuideRecord) => [shownGuide(guide), `[${guide.no}]${guide.name}`].includes(text);
  return found?.find(isIt) ?? null;
}
