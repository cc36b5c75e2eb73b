import { expect, test, vi } from 'vitest';
import { backendService } from './services';

test('a store backend that quotes its arguments in a failure puts no secret into the log, nor before the operator', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const quoting = async (_: string, methodName: string, args: readonly unknown[]) => {
    throw new Error(`${methodName}(${args.join()})`, { cause: String(args).replaceAll(/[{}"]/g, ' ') });
  };
  const store = Promise.resolve({ call: quoting, jvmHeapInUse: () => null, close: () => {} });
  const call = (methodName: string, ...args: unknown[]) =>
    backendService(store, () => {})({ className: 'any.Class', methodName, args }, new URLSearchParams());

  const login = await call('login', '1001', '123456', 'c0ffee', 'login', true);
  expect(login).toMatchObject({ code: 1, msg: 'login(1001,***,***,login,true)' });
  await call('scanpay', '{"salesNo":"S1","authcode":"130000000000000000","password":"9\\"8"}');
  const logged = log.mock.calls.join();
  expect(logged).toContain('S1');
  for (const secret of ['123456', 'c0ffee', '1300000000', '9\\"8']) expect(logged).not.toContain(secret);
});
