/** Sales whose goods a customer may exchange: how they are looked for, and how much of one can still come back. */
import { EXCHANGES, GOODS_EXCHANGES } from '@/backend/contract/classes';
import type { ExchangeableLine } from '@/backend/contract/goods-sales-refund-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';

interface SoldFilter extends DatedFilter {
  /** Other shops' sales take longer. */
  thisShop: boolean;
  /** The member's number, card or mobile, and a goods' code or name. */
  member: string;
  goods: string;
}

export const newSoldFilter = (): SoldFilter => ({
  text: '',
  begin: today(),
  end: today(),
  thisShop: true,
  member: '',
  goods: '',
});

/** The day of the first sale that may still be exchanged. */
export function firstDay(): string {
  const answer = answerTo([GOODS_EXCHANGES, 'getNowMinTime']);
  return (answer.end === 'done' && answer.data?.minTime) || '1949-10-01';
}

export const exchangeableSales = (
  filter: SoldFilter,
): RecordScreen<GoodsSales, ExchangeableLine[], SoldFilter> => {
  const earliest = firstDay();
  const slow = () => (filter.thisShop ? null : '请稍候,正在获取其他门店的销售数据...');
  return {
    query: (asked) => {
      const { thisShop, text, member, goods } = asked;
      const [begin, end] = wholeDays(asked);
      return askStore(
        slow(),
        [
          EXCHANGES,
          'queryGoodsSalesList',
          thisShop,
          ownShopId(),
          text.trim(),
          member.trim(),
          goods.trim(),
          begin,
          end,
          0,
          MOST_RECORDS,
        ],
        (found) => found?.goodsSalesList ?? [],
      );
    },
    idOf: ({ salesNo }) => salesNo,
    detail: ({ salesNo }) =>
      askStore(
        slow(),
        [EXCHANGES, 'queryGoodsSalesDetailList', salesNo],
        (found) => found?.salesDetailList ?? null,
      ),
    earliest,
  };
};

/** All that was sold comes back, or the cashier counts what does. */
export type ExchangeType = 'all' | 'some';

interface ExchangeableUnits {
  sold: number;
  left: number;
}

export const unitsOf = (
  lines: Pick<ExchangeableLine, 'salesNumber' | 'usedExchangeNum'>[],
): ExchangeableUnits => ({
  sold: lines.reduce((sum, { salesNumber }) => sum + Number(salesNumber), 0),
  left: lines.reduce((sum, { usedExchangeNum }) => sum + Number(usedExchangeNum), 0),
});

/** Why the sale can't be exchanged like this; null when it can. */
export function exchangeRefusal({ sold, left }: ExchangeableUnits, type: ExchangeType): string | null {
  const what = type === 'all' ? '全部' : '部分';
  if (left <= 0) return `当前销售单可换总数量为0，不允许进行${what}换货操作`;
  return type === 'all' && sold !== left
    ? '当前销售单可换总数量小于商品销售总数量，不允许进行全部换货操作'
    : null;
}
