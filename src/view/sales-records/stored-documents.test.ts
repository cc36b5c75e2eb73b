/*
 * Feeds a stored sale through salesRecords and unpaidSale to see which cost of the goods comes out
 * at the end.
 */
import { expect, test } from 'vitest';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { useBridge } from '@/core/calls/bridge';
import { ownCostOf } from '@/services/goods/goods-cost';
import { unpaidSale } from '@/view/stored-sales/unpaid-sale';
import { newFilter, type StoredDocument, salesRecords } from './stored-documents';

test('a member’s book pays no more for goods than coupons have left of them', () => {
  const line = { goodsId: 'g', goodsName: '奶粉', salesNumber: 2, dealPrice: 500000, salesPrice: 500000 };
  // Two units at 500000 make 1000000. A share of 200000 leaves 800000; a null share and a missing
  // one both leave the full sum.
  const goodssalesDetail = [{ ...line, exField14: '200000' }, { ...line, exField14: null }, line];
  const goodssales = { salesNo: '1', salesType: '1', payStatus: '0' };
  const answer = JSON.stringify({ result: 'success', data: { goodssales, goodssalesDetail } });
  // Every synchronous call gets this same answer, whatever it asks for.
  useBridge({ callSync: () => answer, callAsync: () => {} });
  const { sale } = salesRecords(newFilter()).detail(goodssales as GoodsSales) as StoredDocument;
  expect(
    unpaidSale(sale!, null)
      .lines(null as never)
      .map(ownCostOf),
  ).toEqual([800000, 1000000, 1000000]);
});
