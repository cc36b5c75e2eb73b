/** What the customer's display learns of the sale, through the storage that the two windows share. */
import { onScopeDispose, watch } from 'vue';
import { app } from '@/core/application';
import { offerOperations } from '@/core/operations';
import type { DisplaySnapshot } from '../display/shared-storage';
import { type Member, newSale, type Sale } from './sale-state';

/** A password has no business in the storage, not even encrypted. */
const withoutPassword = (member: Member | null) => member && { ...member, password: undefined };

const displaySnapshot = (sale: Sale): DisplaySnapshot => ({
  msMember: withoutPassword(app.msMember),
  superMemberId: app.superMemberId,
  goodsalelist: sale.salesGoodsList,
  totalPrice: sale.totalPrice,
  totalCount: sale.salesGoodsList.length > 0 ? sale.totalCount : 0,
});

const write = (snapshot: string) => localStorage.setItem('base_current_data', snapshot);

/** How long the thanks for a paid sale can be read from the storage, in milliseconds. */
const announced = 4000;

/** Keeps the display in step with cart and member while the cashier screen lives. */
export function followOnDisplay(sale: Sale): void {
  const text = () => JSON.stringify(displaySnapshot(sale));
  watch(text, write, { immediate: true, flush: 'post' });

  function saveCurrentData(paid = false): void {
    write(text());
    if (!paid) return;
    localStorage.setItem('base_current_data_result', 'true');
    setTimeout(() => localStorage.setItem('base_current_data_result', 'false'), announced);
  }

  const takeBack = offerOperations({ saveCurrentData });
  onScopeDispose(() => {
    takeBack();
    // Nobody is served any more: the last customer's name must not stay on the display.
    if (!app.currentUser) write(JSON.stringify(displaySnapshot(newSale())));
  });
}
