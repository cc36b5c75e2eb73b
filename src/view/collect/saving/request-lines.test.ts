/*
 * Checks that requestLines keeps the payment share of one cart line off another line with the same
 * goods.
 */
import { expect, test } from 'vitest';
import type { SalesGoodsLine } from '../sale-state';
import { requestLines } from './request-lines';

const line = (id: string, salesNumber: number, dealPrice: number): SalesGoodsLine =>
  ({ id, goodsId: id, salesNumber, dealPrice, totalPrice: salesNumber * dealPrice }) as SalesGoodsLine;

test('what pays for a line stands on this line alone, also when the same goods stand on two', () => {
  const paid = [{ payWay: 'memberpay', goodsId: 'a', payMoney: 300 }];
  const cart = [line('a', 1, 10000), line('a', 1, 9000)];
  const [first, second] = requestLines(cart, { bargain: null, shares: [] });
  // The first call only serves to learn the ids. Both cart lines came in as 'a', so a share keyed
  // by that id could not tell them apart.
  expect(first!.id).not.toBe(second!.id);
  const shares = [{ id: second!.id, goodsSalesPayDetailList: paid }];
  const lines = requestLines(cart, { bargain: null, shares });
  expect(lines.map(({ goodsSalesPayDetailList }) => goodsSalesPayDetailList)).toEqual([undefined, paid]);
});
