/** Finished sales of which goods are left in the shop, and one with what is to stay. */

import { reactive } from 'vue';
import { DEPOSITS } from '@/backend/contract/classes';
import type { LineForDeposit, SaleForDeposit } from '@/backend/contract/deposit';
import { ownShopId } from '@/core/application';
import { withSet } from '@/core/calls/as-it-came';
import { monthAgo, today } from '@/core/dates';
import { type PickUp, storedPickUp } from '@/services/places/pick-up-shops';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { askStore } from '@/view/records/ask-store';
import { type DatedFilter, newRecordList, type RecordScreen, wholeDays } from '@/view/records/record-list';

/**
 * The store's query takes its arguments by place, so a new field here also needs its place in
 * saleScreen's query.
 */
interface SaleFilter extends DatedFilter {
  thisTill: boolean;
  /** The member's number, card or mobile, and a goods' code or name. */
  member: string;
  goods: string;
}

/**
 * depositNumber is what is to stay this time. It is a number on every line of a draft, 0 where the
 * store gave none, so it can be compared and summed without a check.
 */
export type DepositedLine = LineForDeposit & { depositNumber: number };

export interface DepositDraft {
  sale: SaleForDeposit;
  lines: DepositedLine[];
  pickUp: PickUp;
  /** The sale's own until a way of handing out is chosen. */
  remarks: string;
  /**
   * Empty when the sale is opened. Rows that are entered later are looked up here by their goods.
   */
  codes: CodesByGoods;
}

/**
 * Goes to the store as the limit of the query and to the list as `most`: the two must stay equal.
 */
const MOST_SALES = 50;

const saleScreen: RecordScreen<SaleForDeposit, DepositDraft, SaleFilter> = {
  query: (asked) =>
    askStore(
      null,
      [
        DEPOSITS,
        'queryGoodsSalesInfo',
        asked.thisTill,
        ownShopId(),
        asked.text.trim(),
        asked.member.trim(),
        asked.goods.trim(),
        ...wholeDays(asked),
        0,
        MOST_SALES,
      ],
      (found) => found?.goodssales ?? [],
    ),
  idOf: ({ salesNo }) => salesNo,
  detail: (sale) =>
    askStore(
      null,
      [DEPOSITS, 'queryGoodsDepositDetailBySalesNo', sale.salesNo, sale.salesdepartId ?? ''],
      (found) => {
        // Without an answer there is no draft, and nothing below may read its fields.
        if (!found) return null;
        const { goodssales, goodssalesDetail } = found;
        // With a single line there is no doubt which goods are meant, so salesReturnNo starts at
        // all its units: 3 sold gives 3. With two lines or more each starts at 0.
        const isOnly = goodssalesDetail.length === 1;
        const lines = goodssalesDetail.map((line) =>
          withSet(line, {
            depositNumber: line.depositNumber ?? 0,
            salesReturnNo: isOnly ? line.salesNumber : 0,
            totalPrice: line.dealPrice * line.salesNumber,
          }),
        );
        return reactive({ sale, lines, pickUp: storedPickUp(goodssales), remarks: sale.remarks, codes: {} });
      },
    ),
  textIsForStore: true,
  staysOpen: true,
  // The salesReturnNo filled in above doesn't count as an entry; a depositNumber that came from
  // the store does.
  hasEntered: ({ lines }) => lines.some(({ depositNumber }) => depositNumber > 0),
  most: MOST_SALES,
};

/**
 * Caller and list get the same reactive filter object. A copy for either would part what is typed
 * from what is asked.
 */
export function openSales() {
  const filter: SaleFilter = reactive({
    text: '',
    begin: monthAgo(),
    end: today(),
    thisTill: true,
    member: '',
    goods: '',
  });
  return { filter, records: newRecordList(saleScreen, filter) };
}
