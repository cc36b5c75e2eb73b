/**
 * What practised hands do at any moment, tried wherever a cashier can be: a scan, the next customer's mobile, a key too
 * many. None of it says yes to anything.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { type FollowedTill, followTill } from './followed-till';
import { serveTillWithPaper } from './served-till';
import { open, states } from './states';

vi.setConfig({ maxConcurrency: Number(process.env.N ?? 10) });

/** Soy sauce, which no past sale has. */
const [code, name] = ['6999010300030', '禾田生抽500ml'];
const mobile = '13900000003';

/** Gives what he could read meanwhile, where the next key takes it from the screen. */
type Habit = (till: FollowedTill) => Promise<unknown>;

const habits: Record<string, Habit> = {
  'an article is scanned': ({ scan }) => scan(code),
  'the next member is scanned': ({ scan }) => scan(mobile),
  'F4, a mobile, Enter': async ({ press, type }) => {
    await press('F4');
    await type(mobile);
    await press('Enter');
  },
  'digits, Enter': async ({ press, type }) => {
    await type('50');
    await press('Enter');
  },
  'an article is scanned, Enter': async ({ scan, texts, press }) => {
    await scan(code);
    const read = await texts();
    await press('Enter');
    return read;
  },
  Escape: ({ press }) => press('Escape'),
};

/** The system's own words for an article that isn't wanted name no code. */
const isNamedIn = (texts: string) =>
  texts.includes(code) || texts.includes(name) || /该商品不在|礼金卡不存在|没有录入 \d+ 个条码/.test(texts);

/** In the cart, in a field, or named. What waits for the cart comes into it once nothing lies over it. */
async function isThere({ texts, press, rest }: FollowedTill): Promise<boolean> {
  for (let closed = 0; closed < 5; closed++) {
    if (isNamedIn(await texts())) return true;
    await press('Escape');
    await rest();
  }
  return false;
}

const tills: FollowedTill[] = [];
const free: FollowedTill[] = [];
async function openTill(): Promise<FollowedTill> {
  const till = await followTill(await serveTillWithPaper());
  tills.push(till);
  return till;
}
afterAll(() => Promise.all(tills.map((till) => till.close())));

test.concurrent.each(Object.entries(states))('%s', async (_, state) => {
  const till = free.pop() ?? (await openTill());
  const faults: Record<string, string[]> = {};
  try {
    for (const [habit, press] of Object.entries(habits)) {
      await till.begin(state.shop);
      await open(till, state);
      const before = till.moved.length;
      const read = String(await press(till));
      await till.rest();
      const isLost = habit.includes('article') && !isNamedIn(read) && !(await isThere(till));
      const moved = till.moved.slice(before);
      if (isLost) moved.push('the article is gone');
      if (moved.length > 0) faults[habit] = moved;
    }
  } finally {
    free.push(till);
  }
  expect(faults).toEqual(state.does ?? {});
});
