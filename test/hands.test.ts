/**
 * What practised hands do at any moment, tried wherever a cashier can be: a scan, the next customer's mobile, a key too
 * many. None of it says yes to anything.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { type Call, type FollowedTill, followTill } from './followed-till';
import { serveTillWithPaper } from './served-till';
import { open, states } from './states';

vi.setConfig({ maxConcurrency: Number(process.env.N ?? 8) });

/** Soy sauce, which no past sale has. */
const [code, name] = ['6999010300030', '禾田生抽500ml'];
const mobile = '13900000003';

const habits: Record<string, (till: FollowedTill) => Promise<void>> = {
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
  'an article is scanned, Enter': async ({ scan, press }) => {
    await scan(code);
    await press('Enter');
  },
  Escape: ({ press }) => press('Escape'),
};

/** By the first word of their names, or the last. */
const questions =
  /^(query|check|init|get|select|flush|auth|find|list|load|is|ping|pull|has|read|count|heart|sync|match|search|log|goodsSalesQuery|autoGet|cal|valid|show|view)|Check$/i;
/** What the machine does beside printing. */
const ownFiles = /^(readConfigFile|writeConfigFile|note|reportMemory|collectGarbage|startSmartGc|program|memory|usbPrinters|unreadableConfigFiles)$/;
const acts = ({ name }: Call) => !questions.test(name) && !ownFiles.test(name);
const worded = ({ name, args }: Call) => `${name} ${JSON.stringify(args).slice(0, 150)}`;

/** In the cart, in a field, or named. What waits for the cart comes into it once nothing lies over it. */
async function isThere(till: FollowedTill): Promise<boolean> {
  for (let closed = 0; closed < 5; closed++) {
    const texts = await till.texts();
    if (texts.includes(code) || texts.includes(name) || /没有录入 \d+ 个条码/.test(texts)) return true;
    await till.press('Escape');
    await till.rest();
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
  const faults: string[] = [];
  for (const [habit, press] of Object.entries(habits)) {
    await till.enter(state.shop);
    await open(till, state);
    const before = till.calls.length;
    await press(till);
    await till.rest();
    if (habit.includes('article') && !(await isThere(till))) faults.push(`${habit}: it is gone`);
    faults.push(
      ...till.calls
        .slice(before)
        .filter(acts)
        .map((call) => `${habit}: ${worded(call)}`),
    );
  }
  free.push(till);
  expect(faults).toEqual([]);
});
