/** The bills of the shop's deliveries: how the store is asked for them, and what belongs to each. */
import { SEND_HOME } from '@/backend/contract/classes';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { tellRefusal } from '@/view/delivery/tell-refusal';
import { askStore } from '@/view/records/ask-store';
import type { DatedFilter, RecordScreen } from '@/view/records/record-list';
import { isPayKnown, isUnpaid } from './bill-actions';

interface BillFilter extends DatedFilter {
  /** The member's number, name or mobile. */
  member: string;
  /** Only those whose freight nobody has paid, as far as the store says. */
  unpaid: boolean;
}

export const newBillFilter = (): BillFilter => ({
  text: '',
  begin: today(),
  end: today(),
  member: '',
  unpaid: false,
});

/** A bill with its goods. List, slips, payment and refund read nothing else. */
export interface TakeOutBill {
  bill: GoodsTakeOut;
  lines: GoodsSalesDetail[];
  /** The sale behind it, which says when the goods come. */
  sale?: GoodsSales;
}

const MOST_BILLS = 100;

export const billRecords: RecordScreen<GoodsTakeOut, TakeOutBill, BillFilter> = {
  query: ({ text, member, begin, end }) =>
    askStore(
      null,
      [
        SEND_HOME,
        'queryTakeOutList',
        ownShopId(),
        text.trim(),
        null,
        '',
        member.trim(),
        begin,
        end,
        0,
        MOST_BILLS,
      ],
      (found) => found?.goodsTakeOutList ?? [],
    ),
  idOf: ({ id }) => id,
  detail: (bill) =>
    askStore(
      null,
      [SEND_HOME, 'queryGoodsTakeOutDetailList', bill.id],
      (found) => found && { bill, lines: found.goodsTakeOutDetailList, sale: found.goodsSales ?? undefined },
    ),
  shows: (bill, { unpaid }) => !unpaid || isUnpaid(bill) || !isPayKnown(bill),
  most: MOST_BILLS,
};

/** What each sender brings. Null: the cashier knows why nobody says. */
export function deliveriesOf(billNo: string): SendGoodsOrder[] | null {
  const answer = answerTo([SEND_HOME, 'querySendGoodsOrderListByTakeOut', billNo]);
  if (answer.end === 'done') return answer.data?.msSendGoodsOrderDefList ?? [];
  tellRefusal(refusalIn(answer), '操作提示');
  return null;
}
