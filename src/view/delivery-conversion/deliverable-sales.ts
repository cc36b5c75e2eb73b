/** Finished sales of which something can still be brought to the customer. */
import { SEND_HOME } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { DeliveredLine } from '@/backend/contract/send-home';
import { ownShopId } from '@/core/application';
import { today } from '@/core/dates';
import { askStore } from '@/view/records/ask-store';
import type { DatedFilter, RecordScreen } from '@/view/records/record-list';

interface DeliverableFilter extends DatedFilter {
  /** The member's number, card or mobile, and a goods' code or name. */
  member: string;
  goods: string;
}

export const newDeliverableFilter = (): DeliverableFilter => ({
  text: '',
  begin: today(),
  end: today(),
  member: '',
  goods: '',
});

const MOST_SALES = 100;

/** The last search. Its first day goes with every question about the goods of what it has found. */
export interface SalesSearch {
  from: string;
}

export const deliverableSales = (
  search: SalesSearch,
): RecordScreen<GoodsSales, DeliveredLine[], DeliverableFilter> => ({
  query({ text, member, goods, begin, end }) {
    search.from = begin;
    return askStore(
      null,
      [
        SEND_HOME,
        'queryGoodsSalesSendHomeList',
        ownShopId(),
        text.trim(),
        member.trim(),
        goods.trim(),
        begin,
        end,
        0,
        MOST_SALES,
      ],
      (found) => found?.goodssales ?? [],
    );
  },
  // Their key and their number: nothing else is sure to be there.
  idOf: ({ id }) => id,
  detail: ({ id }) =>
    askStore(
      null,
      [SEND_HOME, 'queryGoodsSalesSendHomeDetailList', ownShopId(), id, search.from],
      (found) => found?.goodsSalesDetail ?? [],
    ),
  most: MOST_SALES,
  textIsForStore: true,
});

/** Units remain that don't stay in the shop. */
export const isTickable = ({ salesNumber, depositNumber }: GoodsSales): boolean =>
  Number(salesNumber ?? 0) > Number(depositNumber ?? 0);

export const isPreSale = ({ exField18 = '' }: GoodsSales): boolean =>
  ['preActivitySales', 'preGoodsSales'].includes(exField18);
