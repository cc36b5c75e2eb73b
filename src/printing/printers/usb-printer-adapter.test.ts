/*
 * Checks which path findReceiptPrinter picks from a device list: other devices drop out first,
 * then the lowest port wins, and a list without printers raises.
 */
import { expect, test } from 'vitest';
import { findReceiptPrinter } from './usb-printer-adapter';

const device = (path: string, locationText: string, serviceName = 'usbprint', friendlyName = '') => ({
  path,
  locationText,
  serviceName,
  friendlyName,
});

test('the printer on the lowest port is chosen, wherever it stands in the list', () => {
  const scanner = device('scanner', '0', 'hidusb');
  // Only the last six characters are compared: '_#0001' sorts before '_#0002', so 'a' wins
  // although its port 9 is above 4.
  const devices = [scanner, device('b', 'Port_#0004.Hub_#0002'), device('a', 'Port_#0009.Hub_#0001')];
  expect(findReceiptPrinter(devices)).toBe('a');
  // On equal ports the earlier device stays.
  expect(findReceiptPrinter([device('first', 'x'), device('second', 'x')])).toBe('first');
  expect(findReceiptPrinter([scanner, device('named', 'x', 'other', 'USB 打印支持')])).toBe('named');
  expect(() => findReceiptPrinter([scanner])).toThrow('Can not find printer');
});
