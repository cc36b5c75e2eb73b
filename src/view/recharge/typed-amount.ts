import { onBeforeUnmount, watch } from 'vue';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { inYuan, type Money, yuan } from '@/services/money';

/**
 * An amount that is typed counts at once. It is looked at after its last digit: until then it may be the code on a
 * customer's phone.
 */
export function useTypedAmount(
  form: { get(): Money | ''; set(most: Money): void },
  { changed, ended }: { changed?(): void; ended?(): void } = {},
): void {
  let rest: ReturnType<typeof setTimeout> | undefined;
  function look() {
    const most = setting('maxPayRecharge') * yuan;
    if (Number(form.get()) <= most) return ended?.();
    form.set(most);
    showBox({ text: `单笔充值金额限制${inYuan(most)}元`, kind: 'warning' });
  }
  watch(form.get, () => {
    clearTimeout(rest);
    changed?.();
    rest = setTimeout(look, 500);
  });
  onBeforeUnmount(() => clearTimeout(rest));
}
