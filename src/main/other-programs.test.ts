/*
 * Checks that `openInBrowser` refuses whatever is no web page, and that its errors don't repeat
 * the address.
 */
import { inspect } from 'node:util';
import { afterEach, expect, test, vi } from 'vitest';
import { openInBrowser } from './other-programs';

test.each(['file:///etc/passwd', 'javascript:alert(1)', 'calculator:', '--version', undefined])(
  'the page cannot have %s opened, which is no web page',
  async (address) => {
    await expect(openInBrowser(address)).rejects.toThrow();
  },
);

afterEach(() => vi.unstubAllEnvs());

test('an address that does not open stays out of the log with the token that it carries', async () => {
  // Without a `PATH`, `xdg-open` isn't found and the first address fails there; the second can't
  // be parsed and fails earlier.
  vi.stubEnv('PATH', '');
  for (const address of ['http://office.example/?qom_token=secret', 'http://[/?qom_token=secret']) {
    const failure = await openInBrowser(address).catch((reason) => reason);
    expect(failure).toBeInstanceOf(Error);
    expect(inspect(failure)).not.toContain('secret');
  }
});
