/** The shop's delivery bills: how the store is asked for them, and what belongs to each. */
import { SEND_HOME } from '@/backend/contract/classes';
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { GoodsSalesDetail } from '@/backend/contract/stored-sales';
import type { SendHomeBill } from '@/backend/contract/take-out';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';

interface DeliveryFilter extends DatedFilter {
  thisTill: boolean;
  /** The member's number, name or mobile. */
  member: string;
  /** How far the goods are, and who brings them; empty for any. */
  state: string;
  sender: string;
}

export const newDeliveryFilter = (): DeliveryFilter => ({
  text: '',
  begin: today(),
  end: today(),
  thisTill: false,
  member: '',
  state: '',
  sender: '',
});

export interface DeliveryDetail {
  lines: GoodsSalesDetail[];
  /** When it comes, and by whom; null while the store doesn't say. */
  order: SendGoodsOrder | null;
}

export const deliveryRecords: RecordScreen<SendHomeBill, DeliveryDetail, DeliveryFilter> = {
  query(filter) {
    const { thisTill, text, member, state, sender } = filter;
    const [begin, end] = wholeDays(filter);
    return askStore(
      null,
      [
        SEND_HOME,
        'queryGoodsSalesInfo',
        thisTill,
        ownShopId(),
        text.trim(),
        member.trim(),
        begin,
        end,
        0,
        MOST_RECORDS,
        state || null,
        null,
        sender || null,
      ],
      (found) => found?.goodssales ?? [],
    );
  },
  idOf: ({ sendHomeId }) => sendHomeId,
  detail: ({ sendHomeId }) =>
    askStore(null, [SEND_HOME, 'querySendHomeDetailSumList', sendHomeId], (found) => ({
      lines: found?.goodsSalesDetail ?? [],
      order: orderOf(sendHomeId),
    })),
};

function orderOf(deliveryId: string): SendGoodsOrder | null {
  const answer = answerTo([SEND_HOME, 'querySendGoodsOrderInfoBySendDefId', deliveryId]);
  return (answer.end === 'done' && answer.data?.msSendGoodsOrderDef) || null;
}
