/** An unfinished sale outlives a visit to another screen: kept at every leaving, back at every entry. */
import { app } from '@/core/application';
import { TemporaryData } from '@/core/temporary-data';
import { setMsMember } from '@/services/current-member';
import { combinedRelease, release } from './cart/releases';
import { whatOutlives } from './sale-endings';
import { isPreSale, type Member, replaceSale, type Sale } from './sale-state';

interface KeptSale {
  sale: Partial<Sale>;
  msMember: Member | null;
  /** He had proved who he is. */
  proved: boolean;
}

const nothing = (): KeptSale => ({ sale: {}, msMember: null, proved: false });

/** The one step of every change of screen. It ends with the operator's login; a left return or exchange is dropped. */
export function leaveSale(sale: Sale): void {
  const kept = unfinished(sale);
  TemporaryData.unfinishedSale = kept;
  app.salesGoodsList = kept.sale.salesGoodsList ?? [];
}

function unfinished(sale: Sale): KeptSale {
  if (!app.currentUser || sale.returned?.exchange) return nothing();
  const proved = app.isCheckedByQryMode;
  if (sale.mode === 'return')
    return { sale: whatOutlives(sale, 'leaveReturn'), msMember: sale.goodsMember, proved };
  const { msMember } = app;
  if (!isPreSale(sale)) return { sale: whatOutlives(sale, 'leave'), msMember, proved };
  // Its goods go on at the prices of an ordinary sale.
  Object.assign(sale, { mode: 'goods', preSalesActivity: null });
  release(sale, combinedRelease, null);
  return { sale: whatOutlives(sale, 'leavePreSale'), msMember, proved };
}

/** Puts the kept sale back, with its member and the prices that he had. */
export function restoreSale(sale: Sale): void {
  const kept = (TemporaryData.unfinishedSale as KeptSale | null) ?? nothing();
  setMsMember(kept.msMember, { proved: kept.proved, keepsPrices: true });
  replaceSale(sale, kept.sale);
}
