/*
 * Feeds displayPlace plain screen records, so no browser engine has to run.
 */
import { expect, test } from 'vitest';
import { displayPlace } from './till-windows';

const screen = (isPrimary: boolean, left: number) => ({
  isPrimary,
  left,
  top: 0,
  availWidth: 1024,
  availHeight: 728,
});

test('the customer display fills the first screen that is not the cashier’s', () => {
  // The screen at 1920 is found first; its bounds shift by 50, giving left 1970.
  expect(displayPlace([screen(true, 0), screen(false, 1920), screen(false, 2944)])).toEqual({
    bounds: { left: 1970, top: 50, width: 1024, height: 728 },
    maximised: true,
  });
  expect(displayPlace([screen(true, 0)])).toEqual({ bounds: { width: 1200, height: 800 }, maximised: false });
});
