// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { convertedOnce, type SentConversion } from './converted-once';

/** One of two bags that are left of a sale, brought by the shop. */
const oneOfTwo = {
  header: {
    sales: [{ id: 'sale' }],
    search: { from: '' },
    lines: [{ id: 'line', goodsId: 'rice', goodsName: '大米', salesNumber: 2 }],
    delivery: { split: { rows: [{ place: 0, shopSendNum: 1, logisticsSendNum: 0, wmsSendNum: 0 }] } },
  },
  member: null,
} as unknown as SentConversion;

/**
 * Made an hour after the trail's since, and with the empty member id that matches a null member,
 * so billsSince keeps it. Without a status it counts as standing.
 */
const bill = (id: string, status?: string) => ({
  id,
  status,
  memberId: '',
  createDate: '2027-01-02 10:00:00',
});
/**
 * Its id is among the trail's others, so it is never taken for the delivery's own bill.
 */
const known = bill('known');
const own = bill('own');
const cancelled = bill('own', 'cancel');

// Each row gives the bills in the store, the units still deliverable and the expected finding. Two
// units were there and one was sent, so 1 left means that the goods are gone, while 2 left is more
// than 2 - 1 and means that they are still there.
test.each([
  ['its own bill stands', [own], 1, { has: true, record: 'own' }],
  ['it is one of two that are alike', [known, own], 1, { has: true, record: 'own' }],
  ['only the part before it has a bill', [known], 2, { has: false }],
  ['another till may have made the bill', [own], 2, { has: null }],
  [
    'its bill was cancelled',
    [cancelled],
    2,
    { has: true, undone: expect.stringContaining('提取单own已经取消') },
  ],
  ['the part before it was cancelled', [bill('known', 'cancel')], 2, { has: false }],
  ['nobody knows what is left', [own], null, null],
])('a delivery after silence: %s', (_, bills, left, seen) => {
  const till = openCheckout({
    queryTakeOutList: () => ({ goodsTakeOutList: bills }),
    // Every bill answers with the same goods, so only its id and status can set it apart.
    queryTakeOutDetailRelsList: () => ({ goodsSalesDetail: [{ id: 'line', salesNumber: 1 }] }),
    queryGoodsSalesSendHomeDetailInfo: () => ({ goodsSalesDetail: [{ id: 'line', salesNumber: left }] }),
  });
  // An unreachable store makes isLeft give null, and look then gives null whatever the bills say.
  if (left === null) till.faults.queryGoodsSalesSendHomeDetailInfo = 'unreachable';
  const trail = { since: '2027-01-02 09:00:00', others: ['known'] };
  const found = convertedOnce.look!(oneOfTwo, trail);
  till.close();
  // toMatchObject compares only the fields named in the row, and null needs a check of its own.
  if (seen === null) expect(found).toBeNull();
  else expect(found).toMatchObject(seen);
});
