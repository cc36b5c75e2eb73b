/** The customer's display follows the till by looking into the storage that it shares with it. */
import { onScopeDispose, ref, shallowRef } from 'vue';
import { type DisplaySnapshot, isPaidAnnounced, readSnapshot, takeAnnouncement } from './shared-storage';

const lookEvery = 3000;
const thanksStay = 6000;

export function copyindex_controller({ withAdverts }: { withAdverts: boolean }) {
  const snapshot = shallowRef<DisplaySnapshot | null>(null);
  const thanking = ref(false);
  let thanksEnd: ReturnType<typeof setTimeout> | undefined;

  /** The goods on show when the thanks began, as a text. */
  let thankedFor: string | null = null;

  function thank(isOn: boolean): void {
    thanking.value = isOn;
    clearTimeout(thanksEnd);
    if (isOn) thanksEnd = setTimeout(thank, thanksStay, false);
  }

  function look(): void {
    const sale = readSnapshot();
    snapshot.value = sale && withAdverts ? forEverybody(sale) : sale;
    const isAnnounced = isPaidAnnounced();
    if (isAnnounced && withAdverts) takeAnnouncement();
    const goods = JSON.stringify(sale?.goodsalelist ?? []);
    thankedFor ??= goods;
    // The next customer wants to see his own.
    if (goods !== '[]' && goods !== thankedFor) thank(false);
    else if (isAnnounced) thank(true);
    if (!isAnnounced && !thanking.value) thankedFor = null;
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
