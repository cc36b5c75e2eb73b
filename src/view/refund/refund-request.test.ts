/*
 * Checks how one refund, partly paid by a coupon that nobody gets back, becomes the texts for the
 * store: the header, the ways with their parts, and the ways as booked.
 */
import { expect, test } from 'vitest';
import { asItCame } from '@/core/calls/as-it-came';
import type { ReadyRefund } from './refund';
import { newEntry } from './refund-entries';
import { bookedWays, refundHeader, refundWayText } from './refund-request';

const coupon = newEntry('coupon_pay', '团购代金券', 100_000, { part: 'groupon', paidBack: false });

test('what goods cards, points and coupons had paid is named, and nobody is booked as having got it back', () => {
  const entries = [coupon, newEntry('wxpay', '微信支付', 50_000)];
  // The header starts from this record, so each value here except the number has to be
  // overwritten.
  const sale = {
    salesNo: 'S1',
    msAcctBookGoodsMoney: 30_000,
    msAcctBookList: [{ id: 'B1' }],
    salesMemberPoint: 8900,
  };
  const ready = {
    refund: { sale, lines: [], codes: {}, member: null, guide: null },
    facts: { points: 0, promotionBooks: { sent: [], shown: [] } },
    entered: { isSingle: false, reason: '', remarks: '', entries },
    entries,
    couponNotes: [],
    total: 50_000,
    gainsLoss: 0,
    paidOut: 50_000,
    coupons: 100_000,
  } as unknown as ReadyRefund;
  const header = JSON.parse(asItCame(refundHeader(ready)));
  expect(header).toMatchObject({
    salesNo: 'S1',
    realPay: -150_000,
    msAcctBookGoodsMoney: 0,
    salesMemberPoint: 0,
  });
  // Set to undefined, the list drops out of the JSON text.
  expect(header).not.toHaveProperty('msAcctBookList');
  expect(JSON.parse(refundWayText(ready))).toMatchObject({ coupon_pay: [{ useMoney: 100_000 }] });
  // The coupon's entry isn't `paidBack`, so its sum is empty and gives 0.
  expect(JSON.parse(bookedWays(ready))).toEqual({ coupon_pay: 0, wxpay: 50_000 });
});
