/*
 * Tests how the store treats the codes of single pieces: finding goods by a scanned label,
 * checking one code, checking a whole cart and saving the sale. Rows of codes are kept by goods
 * id, as `withCodes` builds them, and the same rows go into the cart check and into the sale. A
 * check leaves codes unused and a saved sale uses them up, so the order of the calls matters in
 * the last test.
 */
import { describe, expect, test } from 'vitest';
import { toJson } from '@/backend/contract';
import { CODES, LOGISTICS_CODES } from '@/backend/contract/classes';
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import { answerTo, ask } from '@/core/calls/backend';
import { APPLE, goodsOf, refusal, saleOf, sell, useStore } from './testing/own-store';

useStore();

describe('codes of single pieces', () => {
  const MILK = '6999030100047';
  const KETTLE = '6999030300041';
  const OIL = '6999020200054';
  const A = '880000000001';
  const B = '88000000000b';

  const idOf = (barCode: string) => goodsOf(barCode)[0]!.goodsId;
  // Two results may be spread into one object only for different goods: a second list under the
  // same id would replace the first.
  const withCodes = (barCode: string, ...codes: string[]) => {
    const goodsId = idOf(barCode);
    return { [goodsId]: codes.map((securityCode) => ({ goodsId, securityCode })) };
  };
  const checkCart = (rows: Record<string, SecurityCodeRow[]>) =>
    [
      CODES,
      'checkSalesRepeatBottomCode',
      toJson({ goodsSalesDetailSecurityList: rows }),
      toJson([]),
      '',
    ] as const;

  test('a label finds its goods and gives them its code; to other goods it means nothing', () => {
    const label = `https://fw.example/${MILK}/${A}`;
    expect(goodsOf(label)).toMatchObject([{ barCode: MILK, securityCode: A }]);
    const split = (barCode: string) =>
      ask([LOGISTICS_CODES, 'splitSecurityCode', '', idOf(barCode), label, '', '', '']);
    expect([split(MILK), split(KETTLE)]).toEqual([A, label]);
  });

  // Answers are matched in part, so `data: {}` accepts any object. A doubtful code is no refusal:
  // the call succeeds and says "WEAK".
  test.each([
    ['good', MILK, A, { end: 'done', data: {} }],
    ['the goods’ own barcode', MILK, MILK, { end: 'refused', info: `不是该商品的防伪码：${MILK}` }],
    ['forged', MILK, '880000000091', { end: 'refused', info: '防伪码不存在，请核对商品真伪：880000000091' }],
    ['doubtful', MILK, '880000000092', { end: 'done', data: { verifyMode: 'WEAK' } }],
    [
      'known to the supplier',
      KETTLE,
      A,
      { end: 'done', data: { newSeriesNumber: 'SN0000000001', newSecurityCode: A } },
    ],
  ])('a code is checked when it is scanned: %s', (_, barCode, code, answer) => {
    expect(answerTo([CODES, 'checkValidBottomCode', idOf(barCode), code, '1'])).toMatchObject(answer);
  });

  test('a saved sale uses its codes up, in either case of letters, but for the one that all pieces may carry', () => {
    const special = goodsOf(OIL)[0]!.specialBottomCode!;
    const sold = { ...withCodes(MILK, A, B, ''), ...withCodes(OIL, special, special) };
    const sale = { info: { goodsSalesDetailSecurityList: sold } };
    expect(answerTo(checkCart(sold))).toMatchObject({ end: 'done', data: true });
    // The repeated request must get the first answer again, although its codes are sold by then.
    expect(sell(sale)).toEqual(sell(sale));

    const again = withCodes(MILK, B.toUpperCase());
    expect(refusal(checkCart(again))).toBe('防伪码已销售：88000000000B');
    const stock = () => goodsOf(APPLE)[0]!.quantity;
    // Read on both sides of the refused sale, to show that the refusal leaves the stock as it was.
    const before = stock();
    const second = saleOf({ requestId: 'r2', info: { goodsSalesDetailSecurityList: again } });
    expect(refusal(second)).toBe('防伪码已销售：88000000000B');
    expect(stock()).toBe(before);
    // The special code was sold twice above and still isn't refused. "WEAK" comes from the other
    // code, the doubtful one of the table.
    expect(answerTo(checkCart(withCodes(OIL, special, '880000000092')))).toMatchObject({ data: 'WEAK' });
  });
});
