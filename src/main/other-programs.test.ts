import { expect, test } from 'vitest';
import { openInBrowser } from './other-programs';

test.each(['file:///etc/passwd', 'javascript:alert(1)', 'calculator:', '--version', undefined])(
  'the page cannot have %s opened, which is no web page',
  async (address) => {
    await expect(openInBrowser(address)).rejects.toThrow();
  },
);
