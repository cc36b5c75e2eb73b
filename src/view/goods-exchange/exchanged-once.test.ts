/*
 * Checks that an exchange whose submission failed isn't taken for done because the store holds an
 * identical one. The same swap is built twice from the checkout fixture's store: the first goes
 * straight through `send`, the second through `sendOnce` while the submission can't get through.
 */
import { expect, test, vi } from 'vitest';
import { GOODS_EXCHANGES } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { sendOnce } from '@/services/sent-once';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { exchangedOnce } from './exchanged-once';
import { sentLine, stageExchange } from './staged-exchange';

vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

const guide = { id: 'op-2001', no: '2001', name: '孙丽', loginName: '', officeId: '' };

/** Exchanges one unit for another of the same goods. */
function readSwap() {
  const call = [GOODS_EXCHANGES, 'queryExchangeGoodsSalesDetailBySalesNo', 'TH0027', ''] as const;
  const { goodssales: sale, exchangeDetailList } = ask(call)!;
  const staged = stageExchange(sale!, exchangeDetailList);
  // Takes the second line of the sale and leaves the first without substitutes, so the submission
  // also holds an untouched line.
  const [, line] = staged.lines;
  const { goodsId: newGoodsId, goodsName: name } = line!.line;
  line!.substitutes = [{ newGoodsId, name, exNum: 1 }];
  return { header: { salesNo: 'TH0027' }, sale: sale!, lines: staged.lines.map(sentLine), guide };
}

test('a swap that never arrived isn’t proved by one just like it that another till had made', async () => {
  const shop = openCheckout();
  try {
    // Bypasses `sendOnce`, so that this exchange exists in the store only as somebody else's.
    const elsewhere = await exchangedOnce.send(readSwap(), { submission: 'elsewhere' });
    expect(elsewhere.end).toBe('done');
    shop.faults.submitExchangeDate = 'unreachable';
    expect((await sendOnce(exchangedOnce, readSwap())).end).toBe('unknown');
  } finally {
    shop.close();
  }
});
