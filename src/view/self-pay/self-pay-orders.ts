/** Sales that their customers pay by themselves: how they are listed, and what each still lacks. */
import { GOODS } from '@/backend/contract/classes';
import type { SelfPayOrder } from '@/backend/contract/outside-orders';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { ownShopId } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { today } from '@/core/dates';
import type { Money } from '@/services/money';
import type { GuideRecord } from '@/services/people/guides';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';
import { isReturn } from '@/view/slips/stored-receipt';

/**
 * The key goes to the store as the status of the query; the empty key asks for all orders.
 */
export const selfPayOrderStatusList = [
  { key: '', name: '全部' },
  { key: '0', name: '待付款' },
  { key: '1', name: '已付款' },
  { key: '2', name: '已取消' },
] as const;

interface SelfPayFilter extends DatedFilter {
  status: string;
  thisTill: boolean;
  member: string;
  goods: string;
  guide: GuideRecord | null;
}

/** Criteria that leave out nothing. */
export const anything = { status: '', member: '', goods: '', guide: null } as const;

/**
 * The status must come after the spread, because `anything` has an empty status that would
 * otherwise replace '0' and list all orders.
 */
export const newFilter = (text: string): SelfPayFilter => ({
  text,
  begin: today(),
  end: today(),
  ...anything,
  status: '0',
  thisTill: true,
});

interface SelfPaidSale {
  /**
   * The row of the list, brought up to date with the payment fields of the details.
   */
  order: SelfPayOrder;
  sale: StoredSaleDetail;
}

/**
 * Text to show while the details load; null for this till's own sales.
 */
const waitingText = (thisTill: boolean) => (thisTill ? null : '请稍候,正在获取本店销售数据...');

/** Fields of the payment, which only the details bring. */
const ofPayment = [
  'useTicketFlag',
  'selfPayStatus',
  'selfPayDuePay',
  'selfPayRealPay',
  'selfPayDate',
  'selfPayRefundDate',
  'selfPayCanPay',
  'selfPayChannel',
  'selfGoodsFee',
  'selfFreightFee',
  'freightRealPrice',
  'sendHomeFlag',
] as const;

/**
 * For the time-out the row comes first, and the header fills in only where the row has none.
 */
const orderNow = (row: SelfPayOrder, header: SelfPayOrder): SelfPayOrder => ({
  ...withNews(row, header, ofPayment),
  selfTimeOut: row.selfTimeOut || header.selfTimeOut,
});

export const selfPayRecords = (
  filter: SelfPayFilter,
): RecordScreen<SelfPayOrder, SelfPaidSale, SelfPayFilter> => ({
  idOf: ({ salesNo }) => salesNo,
  keepsDays: true,
  // The store reads these arguments by position. A blank text is sent as null, while member and
  // goods stay trimmed texts. What remains of the filter goes through wholeDays, whose result is
  // spread into the call.
  query: ({ status, thisTill, text, member, goods, guide, ...days }) =>
    askStore(
      null,
      [
        GOODS,
        'querySelfPayOrderList',
        status,
        thisTill,
        ownShopId(),
        text.trim() || null,
        member.trim(),
        goods.trim(),
        ...wholeDays(days),
        0,
        MOST_RECORDS,
        guide?.no ?? '',
      ],
      (found) => found?.goodssales ?? [],
    ),
  // thisTill comes from the filter given to selfPayRecords, not from the one handed to query, so
  // both should be the same object. Without a sale the empty answer is passed on instead of a
  // document.
  detail: (row) =>
    askStore(
      waitingText(filter.thisTill),
      [
        GOODS,
        'queryGoodsSalesDetailBySalesNo',
        filter.thisTill,
        row.salesNo,
        row.salesdepartId ?? '',
        '',
        true,
      ],
      (sale) => sale && { order: orderNow(row, sale.goodssales), sale },
    ),
});

interface SelfPayAmounts {
  /** With the freight of a delivery; for a return what was paid back. */
  whole: Money;
  paid: Money;
  due: Money;
}

/**
 * Paid is worked out from the other two, so paid and due always add up to whole. A sale of 1000
 * with 80 freight that lacks 300 gives 1080, 780 and 300; its receivedMoney isn't looked at.
 */
export function amountsOf(order: SelfPayOrder): SelfPayAmounts {
  const { realPay, sendHomeFlag, freightRealPrice = 0, selfPayStatus, selfPayDuePay = 0 } = order;
  const whole = isReturn(order) ? order.receivedMoney : realPay + (sendHomeFlag ? freightRealPrice : 0);
  // Status '1' means that nothing is due, even if the order still carries a selfPayDuePay.
  const due = selfPayStatus === '1' ? 0 : selfPayDuePay;
  return { whole, paid: whole - due, due };
}

/**
 * Any channel other than '0' and '2', also a missing one, is named 支付宝.
 */
export const channelName = ({ selfPayChannel }: SelfPayOrder): string =>
  ['0', '2'].includes(selfPayChannel ?? '') ? '微信' : '支付宝';

const twoDigits = (count: number) => String(count).padStart(2, '0');

/** The time that is left, as it is counted down. */
export function timeString(seconds: number): string {
  // Exactly 0 seconds already counts as timed out.
  if (seconds <= 0) return '已超时';
  const days = Math.floor(seconds / 86_400);
  // Hours and minutes are cut down to what the next larger unit leaves: 93784 seconds are 26
  // hours, so 1 day and 2 hours, and read 1天 02:03:04. The seconds aren't rounded, so the argument
  // has to be a whole number.
  const clock = [Math.floor(seconds / 3600) % 24, Math.floor(seconds / 60) % 60, seconds % 60];
  return (days > 0 ? `${days}天 ` : '') + clock.map(twoDigits).join(':');
}
