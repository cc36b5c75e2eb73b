/** Sales of which goods may be exchanged for others, without money. */
import { GOODS_EXCHANGES } from '@/backend/contract/classes';
import type { LineToExchange } from '@/backend/contract/goods-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { firstDay } from '@/view/exchange/exchangeable-sale';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, type RecordScreen, wholeDays } from '@/view/records/record-list';

export interface SaleFilter extends DatedFilter {
  thisTill: boolean;
  /** The member's number, card or mobile. */
  member: string;
}

/** A slip names one sale, whatever its day and till. */
function saleOf(salesNo: string): GoodsSales[] {
  const answer = answerTo([GOODS_EXCHANGES, 'queryExchangeGoodsSalesDetailBySalesNo', salesNo, ownShopId()]);
  // A refusal, a failed call and an unknown number all end as an empty list, so the search simply
  // finds nothing.
  return (answer.end === 'done' && answer.data?.goodssales && [answer.data.goodssales]) || [];
}

export const exchangeableSales = (): RecordScreen<GoodsSales, LineToExchange[], SaleFilter> => ({
  // Searches by all that was entered first, and only when that finds nothing takes the text for a
  // sale's number. The number goes out in capitals: ' th0027' is searched as 'th0027', then read
  // as 'TH0027'. Without a text an empty result stays empty.
  query(asked) {
    const [text, member] = [asked.text.trim(), asked.member.trim()];
    return askStore(
      null,
      [
        GOODS_EXCHANGES,
        'queryGoodsSalesExchangeInfo',
        asked.thisTill,
        ownShopId(),
        text || null,
        member || null,
        ...wholeDays(asked),
      ],
      (found) => {
        const { goodssales = [], tips } = found ?? {};
        if (goodssales.length === 0) return text ? saleOf(text.toUpperCase()) : [];
        // The store's tips are shown only along with sales from the search itself, not with one
        // that was found by its number.
        if (tips) showBox({ title: '温馨提醒', text: tips });
        return goodssales;
      },
    );
  },
  idOf: ({ salesNo }) => salesNo,
  // Null means that the store gave no lines; an empty list is passed on as it is.
  detail: ({ salesNo }) =>
    askStore(
      null,
      [GOODS_EXCHANGES, 'queryExchangeGoodsSalesDetailBySalesNo', salesNo, ownShopId()],
      (found) => found?.exchangeDetailList ?? null,
    ),
  earliest: firstDay(),
  textIsForStore: true,
  keepsDays: true,
  // Days are needed only if neither text nor member narrows the search, and then both of them.
  // Blanks count as nothing entered.
  missing: ({ text, member, begin, end }) =>
    text.trim() || member.trim() || (begin && end)
      ? null
      : { title: '操作提示', text: '请填入起止时间', kind: 'warning' },
});
