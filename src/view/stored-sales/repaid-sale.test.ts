/*
 * Checks the sums that `repaidReceipt` puts on the slip of a stored sale paid from three sources,
 * only one of them now.
 */
import { expect, test } from 'vitest';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { newOnlineStage } from '@/view/pay/online/online-payment';
import { plainPayment } from '@/view/pay/ready-payment';
import type { SentDocument } from '@/view/pay/sent-document';
import { repaidReceipt } from './repaid-sale';

test('the rest of an order is received together with its advance and what a goods book had paid', () => {
  const payment = {
    ...plainPayment({ paytype: 'cash' }, 118_000, { documentNo: 'S1' }),
    total: 318_000,
    credit: 200_000,
  };
  const sent = { payment, saved: null, online: newOnlineStage() } as SentDocument;
  const goodssales = { salesNo: 'S1', msAcctBookGoodsMoney: 100_000 };
  const { data } = repaidReceipt({ goodssales } as StoredSaleDetail, sent);
  // Received is 118 000 now + 200 000 credit + 100 000 from the goods book = 418 000, which equals
  // the price and leaves 0.
  expect(data).toMatchObject({ totalPrice: 418_000, receivedPrice: 418_000, dibsPrice: 0 });
});
