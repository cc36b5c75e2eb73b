/*
 * Checks when a paid sale is accepted in place of an open one, with a fake bridge that answers as
 * the store. Each case differs only in times and members; sums and goods are always equal, so
 * these two alone decide the outcome.
 */
import { expect, test } from 'vitest';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { useBridge } from '@/core/calls/bridge';
import { paidInPlaceOf } from './alike-sales';

/**
 * The time doubles as the sale's number, so two sales with different times are never taken for the
 * same one.
 */
const sale = (time: string, memberId = ''): GoodsSales =>
  ({ salesNo: time, salesDate: `2027-01-05 ${time}`, memberId, duePay: 20000, salesType: '1' }) as GoodsSales;

const water = [{ goodsId: 'water', salesNumber: 1, salesPrice: 20000, dealPrice: 20000 }];

test.each<[string, GoodsSales, GoodsSales, boolean]>([
  ['scanned anew, soon after it was left', sale('10:00:00'), sale('10:05:00'), true],
  ['the member was entered only then', sale('10:00:00'), sale('10:05:00', 'm1'), true],
  ['another customer had paid before it was begun', sale('10:00:00'), sale('09:55:00'), false],
  ['another member has bought the same', sale('10:00:00', 'm1'), sale('10:05:00', 'm2'), false],
])(
  'a paid sale of the same goods stands in place of an open one, or not: %s',
  async (_, open, paid, stands) => {
    app.currentUser = { officeId: 's1' } as never;
    useBridge({
      callSync: () => '',
      callAsync: (_class, method, _args, answered) => {
        // The list query gets the paid sale; any other call gets the same water, whichever sale it
        // asks about.
        const isList = method === 'queryGoodsSalesInfoList';
        const data = isList ? { goodssales: [paid] } : { goodssales: paid, goodssalesDetail: water };
        answered(null, JSON.stringify({ result: 'success', data }));
      },
    });
    expect((await paidInPlaceOf(open))?.salesNo).toBe(stands ? paid.salesNo : undefined);
  },
);
