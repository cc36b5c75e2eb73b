/** The sale at hand as it is, for a change that may break off half-way. */
import { app } from '@/core/application';
import { copyOf } from '@/core/calls/kept-records';
import { isSameBuyer, setMsMember } from '@/services/people/current-member';
import { replaceSale, type Sale } from './sale-state';

/** The returned function puts it back whole, with its customer and his prices. */
export function copySale(sale: Sale): () => void {
  const { stage, ...content } = sale;
  const copy: Partial<Sale> = copyOf(content);
  const { msMember, isCheckedByQryMode: proved } = app;
  return () => {
    if (!isSameBuyer(app.msMember, msMember)) setMsMember(msMember, { proved, keepsPrices: true });
    replaceSale(sale, { ...copy, stage });
  };
}
