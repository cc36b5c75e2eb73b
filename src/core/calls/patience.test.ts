import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { bridge } from './bridge';
import { chooseBridge } from './http-bridge';
import { silentStore } from './silent-store';

let isSilent = false;
let asked: { methodName: string; patience?: number }[] = [];

/** The page's host, as the page's requests reach it. */
class Request {
  status = 0;
  responseText = '';
  open() {}
  setRequestHeader() {}
  send(body: string) {
    // Noted before the reply is set, so a call that then fails is counted too.
    asked.push(JSON.parse(body));
    Object.assign(
      this,
      isSilent ? { status: 502, responseText: silentStore } : { status: 200, responseText: '{}' },
    );
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', Request);
  vi.stubGlobal('location', { search: '' });
  chooseBridge({});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** How many seconds the page waits for each. */
function patienceFor(...methods: string[]): (number | undefined)[] {
  asked = [];
  for (const method of methods) {
    try {
      bridge().callSync('any.Class', method, []);
    } catch {}
  }
  return asked.map(({ patience }) => patience);
}

const methods = ['queryMsMember', 'settlementSales', 'scanpay', 'queryManyScanpay', 'query'];

test('the cashier stands through one silence: the questions after it are short, what is to be done is not', () => {
  expect(patienceFor(...methods)).toEqual([30, 30, 180, 180, 30]);
  isSilent = true;
  // The first question itself meets the silence, so only `query` is cut to 5. `queryManyScanpay`
  // also begins like a question, but has minutes of its own.
  expect(patienceFor(...methods)).toEqual([30, 30, 180, 180, 5]);
  vi.advanceTimersByTime(9000);
  expect(patienceFor('queryMsMember', 'GetMemberCurPoints')).toEqual([5, 5]);
  // The question at 9 seconds met silence again and restarted the span. At 19 seconds exactly 10
  // have passed, which is no longer soon.
  vi.advanceTimersByTime(10_000);
  expect(patienceFor('queryMsMember')).toEqual([30]);
});
