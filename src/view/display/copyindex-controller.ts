/** The customer's display follows the till by looking into the storage that it shares with it. */
import { onScopeDispose, ref, shallowRef } from 'vue';
import { type DisplaySnapshot, isPaidAnnounced, readSnapshot, takeAnnouncement } from './shared-storage';

const lookEvery = 3000;
const thanksStay = 6000;

export function copyindex_controller({ withAdverts }: { withAdverts: boolean }) {
  const snapshot = shallowRef<DisplaySnapshot | null>(null);
  const thanking = ref(false);
  let thanksEnd: ReturnType<typeof setTimeout> | undefined;

  function look(): void {
    const sale = readSnapshot();
    snapshot.value = sale && withAdverts ? forEverybody(sale) : sale;
    if (!isPaidAnnounced()) return;
    if (withAdverts) takeAnnouncement();
    thanking.value = true;
    clearTimeout(thanksEnd);
    thanksEnd = setTimeout(() => {
      thanking.value = false;
    }, thanksStay);
  }

  const looking = setInterval(look, lookEvery);
  onScopeDispose(() => {
    clearInterval(looking);
    clearTimeout(thanksEnd);
  });
  return { snapshot, thanking };
}

/** Adverts draw the eyes of the whole queue: it learns no names, and sees the newest goods first. */
export const forEverybody = (sale: DisplaySnapshot): DisplaySnapshot => ({
  ...sale,
  msMember: sale.msMember && {
    ...sale.msMember,
    name: maskedName(sale.msMember.name),
    mobile: maskedMobile(sale.msMember.mobile),
  },
  goodsalelist: sale.goodsalelist?.toReversed() ?? null,
});

const maskedName = (name: string | undefined) => name?.replace(/(?<=.)./gu, '*');
const maskedMobile = (mobile: string | undefined) => mobile && `${mobile.slice(0, 3)}****${mobile.slice(-4)}`;
