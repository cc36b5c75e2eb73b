// @vitest-environment happy-dom

import { afterEach, beforeEach, expect, test } from 'vitest';
import { createApp, defineComponent, h, nextTick, ref } from 'vue';
import type { ShopPayWay } from '@/core/application';
import { listenToKeys, startKeys } from '@/core/screen/keys';
import { newPayment } from '../new-payment';
import type { PayDialog } from '../pay-screen';
import { surplus } from '../received-money';
import PayWays from './PayWays.vue';
import { payWay } from './pay-way-fixture';

const way = (type: string, shortcut: string, more: Partial<ShopPayWay> = {}) =>
  payWay(type, { shortcut, ...more });
const child = ['a', 'b'].map((key) => ({ key, name: `券${key}` }));
const ways = [
  way('cash', 'F1'),
  way('unionpay', 'F2'),
  way('voucher', 'F3', { ext2: 'parents', child }),
  // This page takes nothing from members.
  way('memberpay', 'F4', { ext2: 'combination' }),
];

let pay: PayDialog;
let confirmed = 0;
/**
 * Holds the undoing of what a test sets up: first the page's key listener, pushed while mounting
 * runs its setup, then the unmounting.
 */
const takenBack: (() => void)[] = [];

/** A page of its own, as a top-up has one: it hands the ways its keys, and confirms when they are ready. */
const TopUpPage = defineComponent(() => {
  const inside = ref<InstanceType<typeof PayWays>>();
  takenBack.push(
    listenToKeys({
      place: 'screen',
      // A getter, because `inside` is empty until PayWays is mounted: keys read once at setup
      // would lack those of the ways.
      get keys() {
        const enter = ({ target }: KeyboardEvent) => {
          if (inside.value?.ready(target)) confirmed++;
        };
        // `enter` comes after the spread, so the page's own handler replaces one that the ways
        // might hand over.
        return { ...inside.value?.keys, enter };
      },
      otherKeys: (event) => inside.value?.otherKeys(event),
    }),
  );
  return () => h(PayWays, { ref: inside, pay, onChosen: () => inside.value?.focus() });
});

beforeEach(() => {
  pay = newPayment(
    {
      ways: { allowed: () => ways, noneAllowed: null, atOpening: 'cash' },
      settle: { confirm: async () => true, checks: [] },
      road: [],
    },
    {
      // Money counts ten-thousandths of a yuan, so 1000000 is 100 yuan due, with no freight or
      // credit to shift the sums below.
      due: () => ({ exact: 1000000, freight: 0, freightDiscount: 0, credit: 0 }),
      member: () => null,
      lines: () => [],
      documentNo: () => '',
    },
    { paid: () => {} },
  )!;
  startKeys(document);
  const page = createApp(TopUpPage);
  page.mount(document.body.appendChild(document.createElement('main')));
  takenBack.push(() => page.unmount());
});
afterEach(() => {
  // `splice(0)` empties the list as it hands it over, so nothing is undone twice after a later
  // test.
  for (const takeBack of takenBack.splice(0)) takeBack();
});

async function press(key: string) {
  document.activeElement!.dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }),
  );
  await nextTick();
  await nextTick();
}

async function type(text: string) {
  // Whatever has the focus is written to, so the key pressed before must have led to an input.
  const field = document.activeElement as HTMLInputElement;
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  await nextTick();
}

test('on a plain page, by keys alone: the ways that it has inputs for, with their parts', async () => {
  const offered = [...document.querySelectorAll<HTMLButtonElement>('.ways button')].map(({ name }) => name);
  expect(offered).toEqual(['cash', 'unionpay', 'voucher']);
  await press('F3');
  await type('30');
  await press('ArrowDown');
  await type('20');
  await press('F2');
  // 30 and 20 yuan of vouchers make 500000; F2 puts the missing 500000 on unionpay, so nothing is
  // over or short.
  expect([pay.state.payMoney, surplus(pay)]).toEqual([{ voucher: 500000, unionpay: 500000 }, 0]);
  // Back to the vouchers: the second kind is taken out again.
  await press('ArrowDown');
  await press('ArrowDown');
  await type('');
  // The first kind keeps its 30 yuan and unionpay its 50: 80 of 100, hence 20 yuan short.
  expect(surplus(pay)).toBe(-200000);
  await press('Enter');
  expect(confirmed).toBe(1);
});
