/**
 * What the cashier screen shares with its parts. A part (the pay dialog, held sales, …) is one component that
 * the screen mounts for its whole life: it draws its own dialogs, works on the sale, and offers its operations
 * by name (`offerOperations`), so that keys, buttons and other parts reach them with `runOperation`.
 */
import { type InjectionKey, inject, provide, reactive } from 'vue';
import { newSale, type Sale } from './sale-state';

export interface Cashier {
  readonly sale: Sale;
  /** What stands on the screen beside the sale. */
  readonly screen: {
    /** The scan field. */
    barCode: string;
    /** The member input. */
    msCondition: string;
    /** How many sales are held. */
    hideSalesNum: number;
  };
}

const key: InjectionKey<Cashier> = Symbol('cashier');

/** Called by the screen itself, which lives from entry to leaving. */
export function openCashier(): Cashier {
  const cashier: Cashier = {
    sale: reactive(newSale()),
    screen: reactive({ barCode: '', msCondition: '', hideSalesNum: 0 }),
  };
  provide(key, cashier);
  return cashier;
}

/** Called by a part in its setup. */
export function useCashier(): Cashier {
  const cashier = inject(key);
  if (!cashier) throw new Error('only a part of the cashier screen can ask for it');
  return cashier;
}
