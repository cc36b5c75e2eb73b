/*
 * Feeds raw answers through `decodeAnswer` and checks the data that callers get. The class and
 * method names choose the contract's description, and by it gaps are filled, texts and numbers
 * converted and unusable records dropped. Each test sends its data through JSON first, as a real
 * answer would come.
 */
import { expect, test } from 'vitest';
import { EXCHANGES, GOODS, MEMBERS } from '@/backend/contract/classes';
import { decodeAnswer } from './backend';

const dataOf = (className: string, method: string, data: unknown, result = 'success') =>
  decodeAnswer([className, method], JSON.stringify({ result, data })).data;

test('what a store leaves out of a record that the contract describes is there, and empty', () => {
  const documents = { goodsSales: { salesNo: 'S1', remarks: null }, goodsRefund: {} };
  const bill = dataOf(EXCHANGES, 'queryGoodsSalesRefundExchangeDetailList', documents);
  expect(bill).toMatchObject({
    refundSalesDetailList: [],
    goodsSales: { salesNo: 'S1', remarks: '', realPay: 0 },
    goodsRefund: { salesNo: '', oriSalesNo: '' },
  });
  // What the contract lets them leave out stays out.
  expect(bill).not.toHaveProperty('goodsSales.guideNo');

  // A null entry in a list is dropped, while a `money` that is missing and one that is null both
  // become 0, at either depth.
  const coupon = { id: 'T1', ticketList: [null, { id: 'T2', money: null }] };
  expect(dataOf(MEMBERS, 'queryMsTicket', { goodsTicketList: [coupon] })).toMatchObject({
    goodsTicketList: [{ id: 'T1', money: 0, ticketList: [{ id: 'T2', money: 0 }] }],
    merchantShow: false,
  });
});

test('what other fields tell is taken from them', () => {
  const line = { salesPrice: 500, dealPrice: 400, salesNumber: 3, memberPrice: null };
  // The missing member price is taken from `salesPrice`, 500. The total is reckoned with
  // `dealPrice`: 400 times 3 gives 1200, not 1500.
  const held = dataOf(GOODS, 'queryTempDetail4View', { goodssalesDetail: [line] });
  expect(held).toMatchObject({ goodssalesDetail: [{ memberPrice: 500, totalPrice: 1200 }] });
});

test('a number is one also where it comes as a text, and an empty text is none', () => {
  const goods = { goodsId: 'G1', salesPrice: '12900', memberPrice3: '11000', quantity: '', salesNumber: ' ' };
  const [read] = dataOf(GOODS, 'queryGoodsByCondition', [
    { ...goods, manageMode: '2', kindName: '7' },
  ]) as object[];
  // `memberPrice` wasn't sent and follows the sales price, already as a number.
  expect(read).toMatchObject({ salesPrice: 12900, memberPrice: 12900, memberPrice3: 11000, quantity: 0 });
  // Digits alone don't make a number: these two fields stay texts.
  expect(read).toMatchObject({ manageMode: '2', kindName: '7' });
  // And a text is one also where it comes as a number.
  expect(dataOf(GOODS, 'queryGoodsByCondition', [{ ...goods, goodsId: 7, barCode: 699 }])).toMatchObject([
    { goodsId: '7', barCode: '699' },
  ]);
  // A blank text counts as no number, so this field stays out, whereas `quantity` above becomes 0.
  expect(read).not.toHaveProperty('salesNumber');
  expect(dataOf(GOODS, 'queryGoodsByCondition', [{ ...goods, salesPrice: '' }])).toEqual([]);
  expect(dataOf(GOODS, 'querySmgGoodInfo', [{ disPrice: true, dealPrice: '' }])).not.toHaveProperty(
    '0.dealPrice',
  );
});

test('a moment is a text that can be compared, also where it comes in milliseconds; a long number stays one', () => {
  // Without a zone the text is read as local time.
  const salesDate = Date.parse('2027-01-31T08:05:09');
  // The same number in both fields: the field decides whether it becomes a moment or just a text,
  // not the value.
  const sale = { salesDate, salesNo: salesDate };
  expect(dataOf(EXCHANGES, 'queryGoodsSalesList', { goodsSalesList: [sale] })).toMatchObject({
    goodsSalesList: [{ salesDate: '2027-01-31 08:05:09', salesNo: String(salesDate) }],
  });
});

test('nothing stays nothing, also where the record itself is missing; what comes with a refusal stays as it is', () => {
  expect(dataOf(GOODS, 'createLastPrintData', null)).toBeNull();
  // Without its `goodssales` the whole answer becomes null, even though the list beside it is
  // there.
  expect(dataOf(GOODS, 'createLastPrintData', { goodssales: null, goodssalesDetail: [] })).toBeNull();
  // Goods without a price, which would cost nothing, are left out too.
  expect(dataOf(GOODS, 'queryGoodsByCondition', [{ goodsId: 'G1', salesPrice: null }])).toEqual([]);
  const refusal = { errorCode: '202402211506', msMobile: null };
  const told = dataOf(GOODS, 'queryReturnGoodsSalesDetailBySalesNo', refusal, 'error');
  // Compared as text, so a field filled in from the contract would show. Only the null is gone.
  expect(JSON.stringify(told)).toBe('{"errorCode":"202402211506"}');
});
