/** Sales of gift cards: how the store is asked for them, what belongs to each, and its receipt. */
import { CARDS, GOODS } from '@/backend/contract/classes';
import type { GiftCardSalesLine, GiftCardSalesOrder } from '@/backend/contract/ms-card-utils';
import type { PaidAmount } from '@/backend/contract/stored-sales';
import { app, ownShopId } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import { printerPos } from '@/printing/print-entry';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, MOST_RECORDS, type RecordScreen, wholeDays } from '@/view/records/record-list';
import { memberNo } from '@/view/slips/slip';

export interface CardFilter extends DatedFilter {
  member: string;
  thisTill: boolean;
  /**
   * Goes to the store as the text 'true' or 'false', while thisTill goes as a boolean.
   */
  finished: boolean;
  /** Only the orders that hold these cards, between commas; empty for any. */
  cardNumbers: string;
}

/**
 * An order with what belongs to it. The receipt uses only the order and its cards: printCardOrder
 * asks the store for the payments anew, so `pays` may be out of date by then without harm to the
 * slip.
 */
export interface CardOrder {
  order: GiftCardSalesOrder;
  cards: GiftCardSalesLine[];
  pays: PaidAmount[];
}

export const cardRecords: RecordScreen<GiftCardSalesOrder, CardOrder, CardFilter> = {
  keepsDays: true,
  textIsForStore: true,
  query({ text, member, thisTill, finished, cardNumbers, ...days }) {
    const [begin, end] = wholeDays(days);
    // The store takes these by position. Empty days and card numbers become null, while the search
    // text and the member are trimmed and may go as empty text.
    return askStore(
      null,
      [
        CARDS,
        'queryMsCardSalesInfoList',
        thisTill,
        ownShopId(),
        text.trim(),
        cardNumbers || null,
        member.trim(),
        begin || null,
        end || null,
        0,
        MOST_RECORDS,
        finished ? 'true' : 'false',
      ],
      (found) => found?.cardSalesList ?? [],
    );
  },
  idOf: ({ salesNo }) => salesNo,
  // Keeps the order as the list gave it and fetches the rest by its number. Lists that the answer
  // lacks become empty ones, so that cards can be mapped for the receipt without a check; an empty
  // answer is handed on instead of an order.
  detail: (order) =>
    askStore(
      null,
      [CARDS, 'queryMsCardSalesDetails', order.salesNo],
      (found) =>
        found && {
          order,
          cards: found.cardSalesDetailList ?? [],
          pays: found.salesPayAmountList ?? [],
        },
    ),
};

/** False: the store doesn't say how it was paid, so nothing prints. Where it has no payment, the slip names none. */
export function printCardOrder({ order, cards }: CardOrder, isReprint: boolean): boolean {
  const { salesNo, returnChange = 0, receivedMoney, guideNo, guideName } = order;
  // A store may add up goods only, and finds nothing due for cards.
  const duePay = order.duePay || order.realPay;
  const told = askAloud([GOODS, 'queryGoodsSalesPay', salesNo]);
  // Only undefined ends here. A null answer goes on as an empty list: the cashier is warned, and
  // the slip still prints.
  if (told === undefined) return false;
  const pays = told ?? [];
  if (pays.length === 0) warn('没有查找到数据');
  // The first payment marked as a recharge counts, and 0 where there is none.
  const onCard = pays.find(({ info1 }) => info1 === 'recharge')?.payMoney ?? 0;
  // A positive returnChange goes before the recharge, and either is taken off the change: 500
  // received for 300 due, with 150 here, leaves a dibsPrice of 50. A negative returnChange counts
  // for nothing here, though its size still goes to storedPayMap.
  const toCard = returnChange > 0 ? returnChange : onCard;
  // With the setting on, guide 12 without a name prints as "[12]"; with it off, the bare number
  // prints. Without a number, `user` ends up as empty text.
  const guide = setting('isPrinterGuideName') && guideNo ? `[${guideNo}]${guideName ?? ''}` : guideNo;
  const data: PrintData = {
    cardList: cards.map(({ msCardNo, msCardName, realBalance, giftBalance, balance }) => ({
      cardNo: msCardNo,
      cardName: msCardName,
      amount: realBalance,
      giftAmount: giftBalance,
      totalAmount: balance,
    })),
    dibsPrice: receivedMoney - duePay - toCard,
    receivedPrice: receivedMoney,
    totalPrice: duePay,
    gainsLoss: order.gainsLoss || '0.00',
    memberId: order.memberId ?? '',
    memberNo: memberNo({ mobile: order.msMobile, no: order.memberNo }, hiddenMilldeMobile),
    memberName: order.msName || '----',
    salesNo,
    shopPayWays: app.shopPayWays,
    paytype: storedPayMap(pays, Math.abs(returnChange)) as PrintedWays,
    title: setting('printSalesTitle'),
    user: guide ?? '',
    isReprint,
    printRemarks: order.remarks ?? '',
  };
  // The result isn't looked at, so true means that the slip was handed over, not that it came out
  // of the printer.
  printerPos(data, 'card');
  return true;
}
