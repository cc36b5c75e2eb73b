import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SubmissionTrace } from '@/core/calls/submission-trace';
import { backendServices } from './services';

type Method = (...args: readonly unknown[]) => Promise<string | null>;

/** A page whose store backend has these methods. */
function pageOf(methods: Record<string, Method>) {
  const call = (_: string, methodName: string, args: readonly unknown[]) => methods[methodName]!(...args);
  const services = backendServices(
    Promise.resolve({ call, jvmHeapInUse: () => null, close: () => {} }),
    () => {},
  );
  const asked = ([methodName, ...args]: unknown[]) => ({
    className: 'any.Class',
    methodName,
    args,
    patience: 30,
  });
  const none = new URLSearchParams();
  return {
    ask: (...one: unknown[]) => services['/backend'](asked(one), none),
    send: (submission: string, methodName: string) =>
      services['/backend']({ ...asked([methodName]), submission }, none),
    async traceOf(submission: string) {
      const { text } = await services['/backend/submission'](submission, none);
      return JSON.parse(text!) as SubmissionTrace | null;
    },
    askAll: (...calls: unknown[][]) => services['/backend/list'](calls.map(asked), none),
  };
}

let log: ReturnType<typeof vi.spyOn>;
beforeEach(() => {
  log = vi.spyOn(console, 'error').mockReturnValue(undefined as never);
});
afterEach(() => {
  vi.useRealTimers();
});

test('a store backend that quotes its arguments in a failure puts no secret into the log, nor before the operator', async () => {
  const quoting =
    (methodName: string) =>
    async (...args: readonly unknown[]) => {
      throw new Error(`${methodName}(${args.join()})`, { cause: String(args).replaceAll(/[{}"]/g, ' ') });
    };
  const { ask } = pageOf({ login: quoting('login'), scanpay: quoting('scanpay') });

  const login = await ask('login', '1001', '123456', 'c0ffee', 'login', true);
  expect(login).toEqual({ status: 502, text: 'login(1001,***,***,login,true)' });
  await ask('scanpay', '{"salesNo":"S1","authcode":"130000000000000000","password":"9\\"8"}');
  const logged = log.mock.calls.join();
  expect(logged).toContain('S1');
  for (const secret of ['123456', 'c0ffee', '1300000000', '9\\"8']) expect(logged).not.toContain(secret);
});

const echo: Method = async (text) => String(text);
const silent: Method = () => new Promise(() => {});
const gone: Method = async () => {
  throw new Error('库存不足');
};

test('the page gets an answer in time, also when the store gives none', async () => {
  vi.useFakeTimers();
  const { ask } = pageOf({ echo, silent });
  const answer = ask('silent');
  expect(await ask('echo', '甲')).toEqual({ text: '甲' });
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await answer).toEqual({ status: 502, text: '门店系统没有回应' });
});

test('what the page has sent under a name is answered, however late', async () => {
  vi.useFakeTimers();
  let answerNow = (_: string) => {};
  const slow: Method = () =>
    new Promise((resolve) => {
      answerNow = resolve;
    });
  const { send, traceOf } = pageOf({ slow, gone });
  const answer = send('1', 'slow');
  await vi.advanceTimersByTimeAsync(31_000);
  expect(await answer).toMatchObject({ status: 502 });
  expect(await traceOf('1')).toMatchObject({ methodName: 'slow', calls: [{ end: 'running' }] });
  answerNow('兑换成功');
  await vi.advanceTimersByTimeAsync(0);
  expect(await traceOf('1')).toMatchObject({ calls: [{ end: 'answered', answer: '兑换成功' }] });

  await send('2', 'gone');
  expect([await traceOf('2'), await traceOf('3')]).toMatchObject([{ calls: [{ end: 'lost' }] }, null]);
});

test('a list is answered in its order, up to the first call that fails', async () => {
  const { askAll } = pageOf({ echo, gone });
  expect(await askAll(['echo', 1], ['echo', 2], ['gone'], ['echo', 3])).toEqual({ text: '["1","2"]' });
});
