import type { BoxOptions } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { needSeller } from '@/services/people/guides';
import { isTelesales } from '@/services/places/shop-type';
import { typedGuide } from '../guides/guide-rules';
import type { Sale } from '../sale-state';

/**
 * Null: the cart may be paid, as far as this check knows. Where the shop wants a promotion to be chosen, the cashier may
 * go on without one.
 */
export type CartCheck = (sale: Sale, skipsPromotions?: boolean) => Stop | null;

export interface Stop {
  /** What the cashier is told; some refusals need no words. */
  box?: BoxOptions;
  /** Opens what the cashier has to see to before he settles again: a dialog, or the row where he goes on. */
  opens?: () => void;
  /** The sale lacks its member: the cashier goes on in his field. */
  asksMember?: true;
  /** An impatient second press must not ask again. */
  keepsGuard?: true;
  /** Once he has confirmed the box, if there is one. True: all checks begin anew. */
  goesOn?: () => Promise<boolean>;
}

export const told = (title: string, text: string, kind: BoxOptions['kind'] = 'error'): Stop => ({
  box: { title, text, kind },
});

export const memberWanted = (title: string, text: string): Stop => ({
  ...told(title, text, 'warning'),
  asksMember: true,
});

/** Whoever is chosen leads on to the payment, also when the cashier leaves the list first, and names him later. */
const guideWanted = (sale: Sale, box?: BoxOptions): Stop => ({
  box,
  async goesOn() {
    sale.guide.inputStaff = '';
    sale.collectContinue = true;
    runOperation('selectStaff');
    return false;
  },
});

/** Where this kind of sale is credited to a guide, he must be chosen, and a typed one must exist. */
export function guideMissing(sale: Sale, kind: 'goods' | 'card' | 'service'): Stop | null {
  if (isTelesales() || !needSeller(kind)) return null;
  const { guide } = sale;
  if (!guide.inputStaff) return guideWanted(sale);
  const typed = typedGuide(guide);
  if (!typed) {
    const text = '导购员不存在,请重新选择!';
    return guideWanted(sale, { title: '收款提示', text, kind: 'warning', confirm: '前往选择' });
  }
  if (!guide.salesmanId || !guide.staffNo)
    Object.assign(guide, { salesmanId: typed.id, staffNo: typed.no, staffName: typed.name });
  return null;
}
