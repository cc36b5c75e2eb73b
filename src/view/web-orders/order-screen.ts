/** What both screens of orders from outside do alike. */

import { computed, nextTick, watch } from 'vue';
import type { O2oOrderDetail, O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import { type Answer, refusalIn } from '@/core/calls/backend';
import { pick } from '@/core/pick';
import { warn } from '@/core/screen/message-boxes';
import { leave } from '@/core/screen/navigation';
import { oneAtATime } from '@/core/screen/one-at-a-time';
import { runOperation } from '@/core/screen/operations';
import { tellInPassing } from '@/core/screen/passing-notice';
import { offers, type RecordAction } from '@/view/records/record-action';
import type { DatedFilter, RecordList } from '@/view/records/record-list';
import type { Search } from '@/view/records/search-keys';
import { type Kinds, keysAfterUnanswered } from '@/view/submissions/finish-unanswered';
import type { OrderScreen } from './order-records';

export const unitsOf = ({ goodssalesDetail }: O2oOrderDetail): number =>
  goodssalesDetail.reduce((sum, { salesNumber }) => sum + salesNumber, 0);

/** What is left of an order that was fetched in part waits among its customer's deposits. */
export function openDeposits({ memberNo, msMobile }: O2oSalesOrder): void {
  leave('depositText', memberNo || msMobile || '');
  runOperation('redirectPath', '/deposit/list');
}

/** What the cashier has ticked, and the guides of goods, outlast a new reading of an order that stands as it did. */
function keepMarks(before: O2oOrderDetail, now: O2oOrderDetail): void {
  const [was, is] = [before.goodssales, now.goodssales];
  if (was.salesNo !== is.salesNo || String(was.salesStatus) !== String(is.salesStatus)) return;
  for (const [at, line] of now.goodssalesDetail.entries()) {
    const marked = before.goodssalesDetail[at];
    if (marked?.goodsId === line.goodsId)
      Object.assign(line, pick(marked, ['otoSalesNumber', 'guideNo', 'guideId']));
  }
}

type Orders<Filter extends DatedFilter> = RecordList<O2oSalesOrder, O2oOrderDetail, Filter>;

/**
 * `kinds`: what is sent for an order. While nobody knows what became of that, nothing else can be done with the order.
 * A key does no more than its button.
 */
export function orderOperations<Filter extends DatedFilter>(
  { record, chosen, choose }: Orders<Filter>,
  actionsOf: (order: O2oSalesOrder, lines: O2oOrderLine[]) => RecordAction[],
  kinds: Kinds,
) {
  /** The order as it was read before. */
  let before: O2oOrderDetail | undefined;
  watch(
    record,
    (now) => {
      if (!now) return;
      if (before) keepMarks(before, now.detail);
      before = now.detail;
    },
    { immediate: true, flush: 'sync' },
  );

  const once = oneAtATime();
  const keys = keysAfterUnanswered<{ order: O2oSalesOrder }>(
    kinds,
    ({ order }) => order.salesNo === record.value?.row.salesNo,
    'pickUpGoods',
  );
  const actions = computed((): RecordAction[] => {
    if (!record.value) return [];
    const { goodssales, goodssalesDetail } = record.value.detail;
    return keys.actions(() => actionsOf(goodssales, goodssalesDetail));
  });

  const on = (name: RecordAction['name'], run: (detail: O2oOrderDetail) => unknown) => () =>
    once(async () => {
      const { detail } = record.value ?? {};
      if (detail && offers(actions.value, name)) await keys.press(name, () => run(detail));
    });

  /**
   * The store can't recognise a second call as the same, so the order is read again and shows itself what was done.
   * `news`: what its details may leave out.
   */
  function change(call: () => Answer<unknown>, done: string, news?: Partial<O2oSalesOrder>): boolean {
    const row = chosen.value!;
    const answer = call();
    const refusal = refusalIn(answer);
    if (refusal === null) {
      Object.assign(row, news);
      tellInPassing(done);
    } else if (answer.end === 'refused') warn(refusal, { kind: 'error' });
    else warn('没有收到门店系统的答复，可能已经办理，请稍后核对该订单。');
    choose(row);
    return refusal === null;
  }

  return { actions, on, change };
}

interface GoodsField {
  /** The order is still to be handed over: its goods are ticked as they are scanned. */
  isWaiting(): boolean;
  scan(code: string): void;
  focus(): void;
  chooseGuide(): void;
}

/** First the customer's code is scanned, then his goods. */
export function orderSearch<Filter extends DatedFilter>(
  records: Orders<Filter>,
  { scanned }: Pick<OrderScreen<Filter>, 'scanned'>,
  anything: Partial<Filter>,
  goods: () => GoodsField | null | undefined,
): { search: Search<Filter>; leadsOn(code: string): boolean } {
  const orderOf = (code: string, orders: O2oSalesOrder[] | null | undefined) =>
    orders?.find(({ salesNo, externalSaleNo }) => salesNo === code || externalSaleNo === code);
  const focusGoods = () => nextTick().then(() => goods()?.focus());

  /** An order that is listed is shown, whatever narrows the list. */
  function showListed(code: string): boolean {
    const order = orderOf(code, records.state.loaded);
    if (!order) return false;
    records.narrow(code);
    records.choose(order);
    focusGoods();
    return true;
  }

  const isHolding = (code: string) =>
    records.record.value?.detail.goodssalesDetail.some(({ barCode }) => barCode === code);

  /** An order may have come in since the list was read. Until the store has found it, the one before stays with its ticks. */
  function showUnlisted(code: string): boolean {
    if (code.includes('*') || isHolding(code)) return false;
    const found = scanned({ ...records.filter, ...anything, text: code });
    if (!found) return true;
    if (!orderOf(code, found)) return false;
    records.show({ ...anything, text: code }, (listed) => orderOf(code, listed));
    focusGoods();
    return true;
  }
  const isInGoods = ({ target }: Event) => (target as Element).matches('.goods-scan');
  const search: Search<Filter> = {
    anything,
    scan(code, target) {
      if (showListed(code)) return true;
      const field = goods();
      // A code in the search field names an order, unless it is on the goods of the chosen one.
      if (!field?.isWaiting() || (target.matches('input') && !isHolding(code))) return false;
      field.scan(code);
      return true;
    },
    keys: (list) => ({
      enter: (event) => (isInGoods(event) ? false : list.enter!(event)),
      'alt+f': () => goods()?.chooseGuide(),
    }),
  };
  return { search, leadsOn: (code) => showListed(code) || showUnlisted(code) };
}
