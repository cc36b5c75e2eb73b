/** Deposits as they are looked for, and one as it is being fetched. */

import { reactive } from 'vue';
import { DEPOSITS } from '@/backend/contract/classes';
import type { DepositOrder } from '@/backend/contract/deposit';
import { ownShopId } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dayOf, daysAgo, today } from '@/core/dates';
import { warn } from '@/core/screen/message-boxes';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, newRecordList, type RecordScreen, wholeDays } from '@/view/records/record-list';
import type { PickedLine } from './quantities';

/** "0" waits, "3" was fetched in part, "1" whole. */
export const orderStates = [
  { key: '0', name: '待取' },
  { key: '3', name: '部分' },
  { key: '1', name: '已取' },
] as const;
type OrderState = (typeof orderStates)[number]['key'];

interface OrderFilter extends DatedFilter {
  status: OrderState;
  /** Fetched here, or in other shops. */
  isForHere: boolean;
  goods: string;
}

export interface OrderPick {
  order: DepositOrder;
  lines: PickedLine[];
  codes: CodesByGoods;
}

export const MOST_ORDERS = 50;

export const isRestOfOrder = ({ salesType, salesStatus }: DepositOrder): boolean =>
  salesType === '1' && salesStatus === '3';

function ordersIn(asked: OrderFilter, isSearched: boolean): DepositOrder[] | null {
  const { text, goods, status, isForHere } = asked;
  return askStore(
    null,
    [
      DEPOSITS,
      'queryDepositSalesInfo',
      goods.trim(),
      text.trim(),
      ownShopId(),
      status,
      isForHere ? '0' : '1',
      ...wholeDays(asked),
      0,
      MOST_ORDERS,
      isSearched,
    ],
    (found) => (found?.goodssales ?? []).map((order) => reactive(order)),
  );
}

/** A slip or a member is found whatever was fetched already, also where other shops hand the goods out. */
function findOrders(
  asked: OrderFilter,
  { isSearched = true, isScanned = false } = {},
): DepositOrder[] | null {
  const text = asked.text.trim();
  if (!text) return ordersIn(asked, isSearched);
  for (const isForHere of [true, false]) {
    const found: DepositOrder[] = [];
    for (const { key: status } of orderStates) {
      const orders = ordersIn({ ...asked, status, isForHere }, isSearched);
      if (!orders) return null;
      // A scanned slip names one sale, a member all of his deposits. A typed number may be the end of several.
      if (isScanned && orders.some(({ salesNo }) => salesNo.endsWith(text))) return orders;
      found.push(...orders);
    }
    if (found.length > 0) return found;
  }
  return [];
}

/**
 * The day of the oldest deposit; empty where the store doesn't say. When it is silent, the list says so, which is asked
 * for next.
 */
function firstDay(): string {
  const answer = answerTo([DEPOSITS, 'getDepositNowMinTime']);
  if (answer.end === 'refused') warn(refusalIn(answer), { kind: 'error' });
  return (answer.end === 'done' && dayOf(answer.data?.minTime)) || '';
}

/** The list begins with the oldest deposit. */
export function openOrders(text = '') {
  const day = firstDay();
  const filter: OrderFilter = reactive({
    text,
    begin: day || daysAgo(7),
    end: today(),
    status: '0',
    isForHere: true,
    goods: '',
  });
  const earliest = day || '1949-10-01';
  /** Nobody has searched for what the screen shows first. */
  let isSearched = false;
  /** What a scanned code has brought, while the list turns to it. */
  let scanned: { orders: DepositOrder[] | null } | null = null;
  const screen: RecordScreen<DepositOrder, OrderPick, OrderFilter> = {
    query(asked) {
      const { orders } = scanned ?? { orders: findOrders(asked, { isSearched }) };
      isSearched = true;
      return orders;
    },
    idOf: ({ salesNo }) => salesNo,
    detail: (row) =>
      askStore(null, [DEPOSITS, 'queryDepositSalesDetailBySalesNO', row.salesNo], (found) => {
        if (!found) return null;
        const { goodssales, goodssalesDetail } = found;
        const order = withNews(row, goodssales, ['depositShopName', 'remarks', 'pickType', 'desShopType']);
        // What was fetched since the list was read shows there too.
        row.salesStatus = order.salesStatus;
        const lines = goodssalesDetail.map((line) => ({ ...line, pickInNumber: 0 }));
        return reactive({ order, lines, codes: {} });
      }),
    earliest,
    textIsForStore: true,
    staysOpen: true,
    hasEntered: ({ lines }) => lines.some(({ pickInNumber }) => pickInNumber > 0),
    most: MOST_ORDERS,
  };
  const records = newRecordList(screen, filter);

  /** Lists the deposits of a slip or a member, and opens the first. Null: the store doesn't say. */
  function openScanned(text: string, staysWithout = false): DepositOrder[] | null {
    const orders = findOrders({ ...filter, text, goods: '', begin: earliest }, { isScanned: true });
    if (staysWithout && !orders?.length) return orders;
    scanned = { orders };
    filter.goods = '';
    records.find(text);
    // The slip may have stood in the list, which then asked for nothing.
    scanned = null;
    return orders;
  }
  return { filter, records, openScanned };
}
