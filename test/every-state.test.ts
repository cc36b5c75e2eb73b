/**
 * Wherever a cashier can be, all is seen whole, and what practised hands do at any moment is tried: a scan, the next
 * customer's mobile, a key too many. None of it says yes to anything, so it moves neither money nor goods, points or uses,
 * and no scanned article is missing without a word.
 */
import { availableParallelism } from 'node:os';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { routes } from '@/view/routes';
import { type FollowedTill, followTill } from './followed-till';
import { serveTillWithPaper } from './served-till';
import { openState, states } from './states';
import { findCutOff } from './window-sizes';

/** So many tills side by side, and never more: a state that takes too long keeps its till until it is through. */
const most = availableParallelism();
vi.setConfig({ maxConcurrency: most, testTimeout: 300_000 });

/** Soy sauce, which stands in no record. */
const [code, name] = ['6999010300030', '禾田生抽500ml'];
const mobile = '13900000003';

/** Gives what he could read before the last key took it from the screen. */
type Habit = (till: FollowedTill) => Promise<unknown>;

const habits: Record<string, Habit> = {
  'the next member is scanned, Escape': async ({ scan, rest, press }) => {
    await scan(mobile);
    await rest();
    await press('Escape');
  },
  'F4, a mobile, Enter': async ({ press, type }) => {
    await press('F4');
    await type(mobile);
    await press('Enter');
  },
  'digits, Enter': async ({ press, type }) => {
    await type('50');
    await press('Enter');
  },
  'an article is scanned, Enter': async ({ page, scan, texts, press }) => {
    await scan(code);
    // The hand comes back from the scanner.
    await page.waitForTimeout(150);
    const read = await texts();
    await press('Enter');
    return read;
  },
};

/** The system's own words for an article that isn't wanted name no code, and a locked till may know a password. */
const isNamedIn = (texts: unknown) =>
  new RegExp(`${code}|${name}|该商品不在|礼金卡不存在|没有录入 \\d+ 个条码`).test(String(texts));

/** In the cart, in a field, or named. What waits for the cart joins it once nothing lies over it. */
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
const waiting: ((till: FollowedTill) => void)[] = [];
let opened = 0;

async function takeTill(): Promise<FollowedTill> {
  const till = free.pop();
  if (till) return till;
  if (opened >= most) return new Promise((take) => waiting.push(take));
  opened += 1;
  try {
    const till = await followTill(await serveTillWithPaper());
    tills.push(till);
    return till;
  } catch (failure) {
    opened -= 1;
    throw failure;
  }
}

function giveBack(till: FollowedTill): void {
  const next = waiting.shift();
  if (next) next(till);
  else free.push(till);
}

afterAll(() => Promise.all(tills.map((till) => till.close())));

const tried = new Set<string>();

// What a store leaves out has nothing to do with hands and windows.
describe.skipIf(process.env.TILL_TERSE_SHOP)(
  'all is seen whole, and hands that don’t wait confirm nothing, and lose nothing',
  () => {
    test.concurrent.each(Object.entries(states))('%s', async (_, state) => {
      const till = await takeTill();
      const done: Record<string, string[]> = {};
      let cutOff: Record<string, string[]> | undefined;
      try {
        for (const [habit, press] of Object.entries(habits)) {
          await till.begin(state);
          await openState(till, state);
          if (!cutOff) {
            await till.rest();
            cutOff = await findCutOff(till.page);
            tried.add(new URL(till.page.url()).hash.replace(/^#|\?.*/g, ''));
          }
          const before = till.moved.length;
          const read = await press(till);
          await till.rest();
          const isLost = habit.includes('article') && !isNamedIn(read) && !(await isThere(till));
          const moved = till.moved.slice(before);
          if (isLost) moved.push('the article is gone');
          if (moved.length > 0) done[habit] = moved;
        }
      } finally {
        giveBack(till);
      }
      expect({ cutOff, done }).toEqual({ cutOff: {}, done: state.does ?? {} });
    });

    test('no screen is left out', () => {
      const screens = routes.flatMap(({ path, meta }) => ('access' in meta ? [] : path));
      expect(screens.filter((path) => !tried.has(path))).toEqual([]);
    });
  },
);
