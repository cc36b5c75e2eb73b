/*
 * Catches what would go to the printer and compares it with the slip that is expected. The print
 * entry is replaced by a push into one array, which is emptied before each test. One test passes
 * null as the store's answer, the other lets the bridge answer with fixed JSON.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type {
  DepositOrder,
  DepositOrderLine,
  LineForDeposit,
  SaleForDeposit,
} from '@/backend/contract/deposit';
import { useBridge } from '@/core/calls/bridge';
import type { PrintData } from '@/printing/content/print-data';
import { printDeposit, reprintOrderPick } from './pick-slips';

/**
 * vi.mock is lifted above the imports, so the array its factory refers to is lifted too.
 */
const printed = vi.hoisted(() => [] as PrintData[]);
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => printed.push(data) }));
beforeEach(() => {
  printed.length = 0;
});

test('who leaves goods gets his slip also where the store’s answer was lost', () => {
  const lines = [
    { goodsName: '大米', salesNumber: 4, depositNumber: 3 },
    { goodsName: '抽纸', salesNumber: 1, depositNumber: 0 },
  ] as LineForDeposit[];
  printDeposit({ salesNo: '1001', remarks: '' } as SaleForDeposit, lines, null);
  expect(printed).toMatchObject([{ salesNo: '1001', goodsNumberList: [lines[0]], depositInfo: '' }]);
});

test('a line that was fetched twice prints again with the units of the last time', () => {
  const pick = (pickNumber: number, createDate: string, salesDetailId = 'a') => ({
    salesDetailId,
    pickNumber,
    createDate,
  });
  // Line "a" was fetched with 1 and then 2 units, so the slip says 2 and not the 3 of pickNumber.
  // The pick of 11:00 belongs to a line that isn't passed in; unless it is dropped first, the slip
  // would carry its time instead of 10:00.
  const goodsSalesPick = [pick(1, '9:00'), pick(2, '10:00'), pick(5, '11:00', 'other')];
  const answer = JSON.stringify({ result: 'success', data: { goodsSalesPick } });
  useBridge({ callSync: () => answer, callAsync: () => {} });
  const line = { id: 'a', goodsName: '大米', salesNumber: 4, pickNumber: 3 } as DepositOrderLine;
  reprintOrderPick({ salesNo: 'J1' } as DepositOrder, [line]);
  expect(printed).toMatchObject([{ date: '10:00', goodsNumberList: [{ id: 'a', pickInNumber: 2 }] }]);
});
