/*
 * Runs the customer's display without a browser: time is faked, and localStorage reads from a map
 * that the tests fill. The thanks are tested by starting the controller, changing the storage as
 * the till would and noting once a second whether it thanks. The other tests call the masking, the
 * formats and the adverts directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { advertFile, shownAdverts } from './adverts';
import { copyindex_controller, forEverybody } from './copyindex-controller';
import { displayClock } from './display-clock';
import { MoneyScale } from './money-scale';

const storage = new Map<string, string>();

// The timers must be faked before a controller starts, or its interval would run in real time. The
// address gets a key because advertFile appends location.search.
beforeEach(() => {
  vi.useFakeTimers();
  storage.clear();
  vi.stubGlobal('location', { search: '?key=k' });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** What the display says, second by second, when the till announces a paid sale so that it is seen twice. */
function thanks(withAdverts: boolean, nextGoods = false): string {
  // The controller clears its timers when its scope ends, so it needs one that the test can stop.
  const scope = effectScope();
  const { thanking } = scope.run(() => copyindex_controller({ withAdverts }))!;
  // The controller looks at 3000, 6000, 9000 and so on. Announced at 2500 and withdrawn at 6500,
  // the sale is seen by the first two looks.
  vi.advanceTimersByTime(2500);
  storage.set('base_current_data_result', 'true');
  setTimeout(() => storage.set('base_current_data_result', 'false'), 4000);
  // Goods stored at 3500 are first seen by the look at 6000.
  if (nextGoods) setTimeout(() => storage.set('base_current_data', '{"goodsalelist":[{}]}'), 1000);
  const seconds = Array.from({ length: 11 }, () => {
    vi.advanceTimersByTime(1000);
    return thanking.value ? '✓' : '-';
  });
  scope.stop();
  // Stopping the scope must leave neither the interval nor the end of the thanks waiting.
  expect(vi.getTimerCount()).toBe(0);
  return seconds.join('');
}

test('a paid sale is thanked for six seconds: beside adverts once, else each time that it is seen', () => {
  // Samples fall at 3500, 4500 and so on. Beside adverts the first look takes the announcement, so
  // the thanks last from 3000 to 9000: six marks. Without them the look at 6000 starts the six
  // seconds again, until 12000: nine marks.
  expect(thanks(true)).toBe('✓✓✓✓✓✓-----');
  expect(thanks(false)).toBe('✓✓✓✓✓✓✓✓✓--');
});

test.each([true, false])(
  'the next customer’s goods end the thanks for good; beside adverts: %s',
  (withAdverts) => {
    // Three samples come before the look at 6000. There the new goods win, even while the sale is
    // still announced.
    expect(thanks(withAdverts, true)).toBe('✓✓✓--------');
  },
);

test('beside adverts the member is masked, and the newest goods come first', () => {
  const line = (goodsName: string) => ({ goodsName, salesNumber: 1, salesPrice: 1, dealPrice: 1 });
  const sale = { goodsalelist: [line('一'), line('二')], totalPrice: 2, totalCount: 2 };
  const shown = forEverybody({ ...sale, msMember: { name: '欧阳静', mobile: '13900000001', balance: 5 } });
  expect(shown.msMember).toEqual({ name: '欧**', mobile: '139****0001', balance: 5 });
  expect(shown.goodsalelist?.map(({ goodsName }) => goodsName)).toEqual(['二', '一']);
  // A single character has none after it to mask, so it stays readable.
  expect(forEverybody({ ...sale, msMember: { name: '静' } }).msMember).toMatchObject({ name: '静' });
});

test('amounts, time and files read as they should', () => {
  // 10050 units are 100.5 hundredths, which round up to 101 and read as 1.01.
  expect([240000, 10050, undefined].map(MoneyScale)).toEqual(['¥ 24.00', '¥ 1.01', '¥ 0.00']);
  expect(displayClock(new Date(2024, 0, 7, 9, 5, 7))).toBe('2024-01-07 星期日 09:05:07');
  expect(advertFile('\\advert\\会员 日.png')).toBe(
    '/adverts/advert/%E4%BC%9A%E5%91%98%20%E6%97%A5.png?key=k',
  );
  const logo = (advertInfo: string) => ({ advertType: 'logo', advertInfo });
  expect(shownAdverts([logo('a.png'), logo('b.png')]).logo).toBe('/adverts/b.png?key=k');
  // This text is no JSON: the parse error is caught, and the adverts count as an empty list.
  storage.set('base_advert_data', 'undefined');
  expect(shownAdverts()).toEqual({ slogans: [], pictures: [], logo: undefined });
});
