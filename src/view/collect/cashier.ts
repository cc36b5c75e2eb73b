/**
 * What the cashier screen shares with its parts. A part (the pay dialog, held sales, …) is one component that
 * the screen mounts for its whole life: it draws its own dialogs, works on the sale, and offers its operations
 * by name, so that keys, buttons and other parts call them with `runOperation`.
 */
import { type InjectionKey, inject, onBeforeUnmount, provide, reactive } from 'vue';
import { type NamedOperation, offerOperations } from '@/core/operations';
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
const operations: InjectionKey<Record<string, NamedOperation>> = Symbol('operations');

/** Called by the screen itself. */
export function openCashier(own: (cashier: Cashier) => Record<string, NamedOperation>): Cashier {
  const cashier: Cashier = {
    sale: reactive(newSale()),
    screen: reactive({ barCode: '', msCondition: '', hideSalesNum: 0 }),
  };
  const offered = own(cashier);
  provide(key, cashier);
  provide(operations, offered);
  onBeforeUnmount(offerOperations(offered));
  return cashier;
}

/** Called by a part in its setup. */
export function useCashier(own: Record<string, NamedOperation> = {}): Cashier {
  const cashier = inject(key);
  if (!cashier) throw new Error('only a part of the cashier screen can ask for it');
  Object.assign(inject(operations, {}), own);
  return cashier;
}
