/** What the customer's display learns of the sale, through the storage that the two windows share. */
import { onScopeDispose, toRaw, watch } from 'vue';
import { app } from '@/core/application';
import { offerOperations } from '@/core/screen/operations';
import type { Money } from '@/services/money';
import { currentPayDialog } from '@/view/pay/open-pay-dialog';
import type { DisplaySnapshot } from '../display/shared-storage';
import { getBaseList, type Member, newSale, paidBefore, type Sale } from './sale-state';
import { soldList } from './sold-lists';

declare module '@/core/screen/operations' {
  interface Operations {
    saveCurrentData(paid?: boolean): void;
  }
}

/** A password has no business in the storage, not even encrypted. */
const withoutPassword = (member: Member | null) => member && { ...member, password: undefined };

/** Returned goods read below 0: the customer has nothing to pay. */
const comingBack = ({ salesGoodsList }: Sale) =>
  salesGoodsList
    .filter(({ salesReturnNo = 0 }) => salesReturnNo > 0)
    .map((line) => ({ ...line, salesNumber: -line.salesReturnNo! }));

/** What is still to be paid. The sum agreed on counts as soon as there is one. */
const totalOnDisplay = (sale: Sale): Money =>
  sale.mode === 'return'
    ? -sale.totals.totalPrice
    : sale.totals.totalPrice - paidBefore(sale) - (currentPayDialog()?.state.bargain?.money ?? 0);

const displaySnapshot = (sale: Sale): DisplaySnapshot => ({
  msMember: withoutPassword(app.msMember),
  superMemberId: app.superMemberId,
  goodsalelist: sale.mode === 'return' ? comingBack(sale) : getBaseList(toRaw(sale)).map(soldList(sale).read),
  totalPrice: totalOnDisplay(sale),
  paidBefore: paidBefore(sale),
  totalCount: getBaseList(sale).length > 0 ? sale.totals.totalCount : 0,
});

const write = (sale: Sale) =>
  localStorage.setItem('base_current_data', JSON.stringify(displaySnapshot(sale)));

/** How long the thanks for a paid sale can be read from the storage, in milliseconds. */
const announced = 4000;

/** The cashier's own screen comes first: writing out a long cart would hold up the next scan's picture. */
const afterPicture = 40;

/** Keeps the display in step with cart and member while the cashier screen lives. */
export function followOnDisplay(sale: Sale): void {
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let thanksEnd: ReturnType<typeof setTimeout> | undefined;
  /** The goods that waited on the display while the customer was thanked, as a text. */
  let thankedBeside: string | null = null;
  const goods = () => JSON.stringify(displaySnapshot(sale).goodsalelist);

  watch(
    () => [displaySnapshot(sale), getBaseList(sale).map((line) => soldList(sale).read(line).totalPrice)],
    () => {
      clearTimeout(waiting);
      waiting = setTimeout(() => {
        // Whoever is served next isn't thanked for his first goods.
        if (thankedBeside !== null && getBaseList(sale).length > 0 && goods() !== thankedBeside) endThanks();
        write(sale);
      }, afterPicture);
    },
    { immediate: true },
  );

  function saveCurrentData(paid = false): void {
    write(sale);
    if (!paid) return;
    thankedBeside = goods();
    localStorage.setItem('base_current_data_result', 'true');
    clearTimeout(thanksEnd);
    thanksEnd = setTimeout(endThanks, announced);
  }

  function endThanks(): void {
    thankedBeside = null;
    localStorage.setItem('base_current_data_result', 'false');
  }

  offerOperations({ saveCurrentData });
  onScopeDispose(() => {
    clearTimeout(waiting);
    // After a logout nobody is served: the last customer must not stay on the display.
    write(app.currentUser ? sale : newSale());
  });
}
