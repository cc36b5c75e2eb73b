/*
 * Prints one order through both slip printers and compares the data that would have gone to the
 * printer.
 */
import { expect, test, vi } from 'vitest';
import type { O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import type { PrintData } from '@/printing/content/print-data';
import { printMallSlip, printPickUp } from './order-slips';

/**
 * Hoisted because `vi.mock` is moved above the imports, and its factory needs this array.
 */
const printed = vi.hoisted(() => [] as PrintData[]);
vi.mock('@/printing/print-entry', () => ({ printerPos: (data: PrintData) => printed.push(data) }));

test('whoever packs an order reads on its slip what was paid back; goods and total are those of the whole order', () => {
  const line = (goodsName: string, returnToltalNum?: number) =>
    ({ goodsName, salesNumber: 3, dealPrice: 100, salesPrice: 100, returnToltalNum }) as O2oOrderLine;
  const order = { salesNo: 'WS1', realPay: 900, receivedMoney: 900, pickDate: '2027-01-02 09:05:03' };
  // Returned 2, 0, not stated and 1: just the first and the last belong in the remark.
  const goods = [line('云朵卷纸', 2), line('大米', 0), line('牛奶'), line('苹果', 1)];
  const whole = { totalPrice: 900, goodsList: [{}, {}, {}, {}], remark: '已退：云朵卷纸 2 件、苹果 1 件' };

  printMallSlip(goods, order as O2oSalesOrder, false, []);
  printPickUp({ goodssales: order as O2oSalesOrder, goodssalesDetail: goods });
  // The two middle goods have nothing returned, so the remark must come out empty.
  printMallSlip(goods.slice(1, 3), order as O2oSalesOrder, true, []);
  expect(printed).toMatchObject([{ ...whole, date: '2027-01-02 9:05:03' }, whole, { remark: '' }]);
});
