import { expect, test, vi } from 'vitest';
import type { LineForDeposit, SaleForDeposit } from '@/backend/contract/deposit';
import type { PrintData } from '@/printing/content/print-data';
import { printDeposit } from './pick-slips';

const printed = vi.hoisted(() => [] as PrintData[]);
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => printed.push(data) }));

test('who leaves goods gets his slip also where the store’s answer was lost', () => {
  const lines = [
    { goodsName: '大米', salesNumber: 4, depositNumber: 3 },
    { goodsName: '抽纸', salesNumber: 1, depositNumber: 0 },
  ] as LineForDeposit[];
  printDeposit({ salesNo: '1001', remarks: '' } as SaleForDeposit, lines, null);
  expect(printed).toMatchObject([{ salesNo: '1001', goodsNumberList: [lines[0]], depositInfo: '' }]);
});
