import { onBeforeUnmount, watch } from 'vue';
import { messageBoxes, showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { inYuan, type Money, yuan } from '@/services/money';

/** So many yuan are a mobile or a card, and no mistyped amount. */
const eightDigits = 10_000_000;

/**
 * An amount that is typed counts at once. It is looked at after its last digit: until then it may be the code on a
 * customer's phone.
 */
export function useTypedAmount(
  form: { get(): Money | ''; set(most: Money | ''): void },
  { changed, ended }: { changed?(): void; ended?(): void } = {},
): void {
  let rest: ReturnType<typeof setTimeout> | undefined;
  function look() {
    const most = setting('maxPayRecharge') * yuan;
    const typed = Number(form.get());
    if (typed <= most) return ended?.();
    form.set(typed < eightDigits * yuan ? most : '');
    const text = `单笔充值金额限制${inYuan(most)}元`;
    // An Enter right behind the last digit has said so already.
    if (!messageBoxes.some((box) => box.text === text)) showBox({ text, kind: 'warning' });
  }
  watch(form.get, () => {
    clearTimeout(rest);
    changed?.();
    rest = setTimeout(look, 500);
  });
  onBeforeUnmount(() => clearTimeout(rest));
}
