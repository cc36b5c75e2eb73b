/** The code that a customer shows: on which platform it is looked for, and what it stands for there. */
import { computed, type Ref, ref, shallowReactive } from 'vue';
import {
  getPlatformList,
  isElsewhere,
  type Platform,
  type Preparation,
  type VoucherRules,
  verifyPrepare,
} from '@/services/coupons/platform-vouchers';
import { earlierOutcome, type Outcome } from './redeem-voucher';

interface CodeScreen {
  rules: VoucherRules;
  /** The platform's value, where it stays chosen for the next voucher. */
  chosen?: Ref<string | undefined>;
  /** Another platform was chosen: what was found before has to go. */
  begin(): void;
}

export function newVoucherCode({ rules, chosen = ref(), begin }: CodeScreen) {
  const platforms = getPlatformList();
  chosen.value ??= platforms[0]?.value;
  const place = () => platforms.findIndex(({ value }) => value === chosen.value);
  const platform = computed((): Platform => platforms[place()] ?? { value: '', name: '' });
  /** `unknown`: the code that the platform doesn't know. */
  const code = shallowReactive({ typed: '', unknown: '' });

  function choosePlatform(to: string | undefined): void {
    chosen.value = to;
    code.unknown = '';
    begin();
  }

  return {
    code,
    platform,
    tabs: platforms.map(({ value, name }) => ({ key: value, name })),
    choosePlatform,
    turnPlatform: (by: 1 | -1): void =>
      choosePlatform(platforms.at((place() + by) % platforms.length)?.value),
    /** Tells the cashier that the code may be another platform's. */
    elsewhere: computed(() =>
      code.unknown && code.unknown === code.typed
        ? `${platform.value.name}没有可核销的券码 ${code.unknown}，请确认平台`
        : '',
    ),
    /** What became of a code that was sent before is told first, and nothing else is asked. */
    async lookUp(typed: string): Promise<{ earlier: Outcome } | Preparation> {
      code.unknown = '';
      const earlier = await earlierOutcome(platform.value, typed);
      if (earlier) return { earlier };
      const found = await verifyPrepare(typed, platform.value, rules);
      if (isElsewhere(found)) code.unknown = typed;
      return found;
    },
  };
}
