/*
 * Checks that values filled in for the till neither win over known ones nor go back to the store.
 * Records are made by decoding an answer, which also gives them their hidden note of how they
 * came. They are then merged by `withNews`, changed by a spread or `withSet`, and written by
 * `asItCame`. Each test compares two sides: what the till reads, and what is sent.
 */
import { expect, test } from 'vitest';
import { reactive } from 'vue';
import { MALL } from '@/backend/contract/classes';
import type { O2oOrderDetail } from '@/backend/contract/outside-orders';
import { asItCame, withNews, withSet } from './as-it-came';
import { decodeAnswer } from './backend';
import { copyOf, fromKept, toKept } from './kept-records';

const read = <D>(className: string, method: string, data: unknown): D =>
  decodeAnswer<D>([className, method], JSON.stringify({ result: 'success', data })).data;

/**
 * Going through JSON drops symbol keys, undefined fields and Vue's proxies, so that only the data
 * are compared.
 */
const plain = (value: unknown) => JSON.parse(JSON.stringify(value));
const backOf = (value: unknown) => JSON.parse(asItCame(value));

const orderIn = (order: object) =>
  read<O2oOrderDetail>(MALL, 'queryGoodsSalesDetailByExSalesNO', { goodssales: order }).goodssales;

const listed = {
  salesNo: 'W1',
  salesType: '1',
  salesStatus: '0',
  realPay: 500,
  refundStatus: '1',
  remarks: '少糖',
};

// Each row gives the raw details, then what they change in the till's reading and in what goes
// back. The two differ where the type does: "700" is read as 700 but returns as "700".
test.each<[string, object, read: object, sent: object]>([
  ['leave out', {}, {}, {}],
  [
    'say',
    { salesStatus: '2', realPay: 0 },
    { salesStatus: '2', realPay: 0 },
    { salesStatus: '2', realPay: 0 },
  ],
  ['say as a text', { realPay: '700' }, { realPay: 700 }, { realPay: '700' }],
  ['say as a number', { salesStatus: 2 }, { salesStatus: '2' }, { salesStatus: 2 }],
  ['say by an empty text', { remarks: '' }, { remarks: '' }, { remarks: '' }],
  ['call empty by null', { remarks: null, realPay: null, salesType: null }, {}, {}],
  [
    'call empty where they alone decide',
    { refundStatus: null },
    { refundStatus: undefined },
    { refundStatus: null },
  ],
  ['add', { receivedMoney: 500 }, { receivedMoney: 500 }, { receivedMoney: 500 }],
])('of an order in the list its details decide what they %s', (_, details, news, sent) => {
  // Only `refundStatus` is decided by the details, so null clears it, while null for `realPay`
  // leaves the 500 of the list.
  const now = withNews(reactive(orderIn(listed)), orderIn(details), ['refundStatus']);
  // What nobody has said stays filled in.
  expect(plain(now)).toEqual(plain({ ...orderIn(listed), ...news }));
  expect(backOf(now)).toEqual({ ...listed, ...sent });
});

// The store called `remarks` empty, so only the difference from what was read shows that the till
// has set it.
test('what the till has set stays where details say nothing of it', () => {
  const row = orderIn({ salesNo: 'W1', remarks: null });
  row.remarks = '多冰';
  const now = withNews(row, orderIn({ salesNo: 'W1' }));
  expect(backOf(now)).toEqual({ salesNo: 'W1', remarks: '多冰' });
});

/**
 * Has a number as a text, nulls, a null within a list, and no `totalPrice`, which is read as 2 ×
 * 300 = 600.
 */
const line = {
  goodsId: 'G1',
  salesNumber: '2',
  salesPrice: null,
  dealPrice: 300,
  exField14: null,
  codes: [null],
};
const lineRead = () =>
  read<O2oOrderDetail>(MALL, 'queryGoodsSalesDetailByExSalesNO', {
    goodssales: listed,
    goodssalesDetail: [line],
  }).goodssalesDetail[0]!;

// The note has to survive each way a record travels: untouched, spread out of a reactive proxy, or
// copied by `copyOf`.
test.each<[string, (record: ReturnType<typeof lineRead>) => object]>([
  ['as it was read', (record) => record],
  ['from a screen', (record) => reactive({ ...reactive(record) })],
  ['as it was frozen', (record) => copyOf(reactive({ lines: [record] })).lines[0]!],
])('a record goes back as it came, and over it what the till has changed: %s', (_, on) => {
  const record = lineRead();
  expect(record).toMatchObject({ salesNumber: 2, salesPrice: 0, totalPrice: 600, barCode: '' });
  expect(backOf(on(record))).toEqual(line);
  // The record lies in a plain one that has no note of its own, so the way back must look into
  // lists and records.
  expect(backOf({ lines: [on({ ...record, salesPrice: 250, remarks: '' })] })).toEqual({
    lines: [{ ...line, salesPrice: 250, remarks: '' }],
  });
  // A 0 that is spread in like that counts as the one that was filled in.
  expect(backOf(on({ ...record, salesPrice: 0 }))).toEqual(line);
  // `withSet` forgets what was read for these two fields, so 0 and 600 go out although they equal
  // the filled-in values.
  expect(backOf(on(withSet(record, { salesPrice: 0, totalPrice: 600 })))).toEqual({
    ...line,
    salesPrice: 0,
    totalPrice: 600,
  });
});

test('after a restart the same goes out', () => {
  // One record changed by `withSet` and one merged by `withNews`: keeping must preserve the notes
  // of both, or nulls and texts would go back differently.
  const kept = [withSet(lineRead(), { dealPrice: 0 }), withNews(orderIn(listed), orderIn({ realPay: null }))];
  const restarted = fromKept(toKept(kept));
  expect(plain(restarted)).toEqual(plain(kept));
  expect(backOf(restarted)).toEqual(backOf(kept));
});
