/**
 * What the cashier screen shares with its parts. A part (the pay dialog, held sales, …) is one component that
 * the screen mounts for its whole life: it draws its own dialogs, works on the sale, and offers its operations
 * by name (`offerOperations`), so that keys, buttons and other parts reach them with `runOperation`.
 */
import { type InjectionKey, inject, provide, reactive } from 'vue';
import type { GoodsCondition } from '@/services/goods/codes';
import type { CodePlace } from '@/view/codes/code-faults';
import type { FoundGoods } from './goods/find-goods';
import type { ActivityChoice } from './modes/pre-sale-mode';
import type { ServiceChoice } from './modes/service-sale';
import { newSale, type Sale } from './sale-state';

/** A code that several goods bear: the cashier picks one, or none. */
export interface GoodsChoice extends FoundGoods {
  end(added: boolean): void;
}

/** Goods whose pieces need codes. */
interface WantedCodes {
  goodsId: string;
  /** The code that has to be corrected. */
  at?: CodePlace;
}

/** The last search for a member. */
interface SearchedMember {
  /** For whom the store is being asked; empty once it has answered. */
  text: string;
  /** When it began, by `performance.now()`. */
  at: number;
}

/** What was typed without its Enter is looked up first. Null: nothing was. */
export function typedEntry({ typedFields }: CashierView): Promise<boolean> | null {
  for (const lookUp of typedFields) {
    const entry = lookUp();
    if (entry) return entry;
  }
  return null;
}

/** An impatient Enter means the search that has just begun. */
export const isSecondPress = ({ at }: SearchedMember): boolean => performance.now() - at < 1000;

/** What stands on the screen beside the sale. A dialog is open while its record is there. */
interface CashierView {
  /** The scan field. */
  barCode: string;
  /** Why the last scan or key did nothing; read near the scan field. */
  notice: string;
  /** The code that waits in the scan field until its buyer is known, where the shop sells to members only. */
  forMember: string;
  memberSearch: SearchedMember;
  /**
   * Fields whose text may not have had its Enter yet. Each looks it up: true once the sale has what was meant, false
   * after a refusal or a choice among several. Null: there was none.
   */
  typedFields: (() => Promise<boolean> | null)[];
  /** The same for the goods that were scanned and still wait for their turn. */
  joining(): Promise<boolean> | null;
  /** How many sales are held. */
  hideSalesNum: number;
  /** The newest held sales, by their ids. */
  heldIds: string[];
  goodsChoice: GoodsChoice | null;
  /** The first is being asked for, the others follow. */
  wantedCodes: WantedCodes[];
  serviceChoice: ServiceChoice | null;
  activityChoice: ActivityChoice | null;
  /** The goods search, with the text that it begins with and the units wanted. */
  goodsSearch: GoodsCondition | null;
}

export interface Cashier {
  readonly sale: Sale;
  readonly screen: CashierView;
  /** Puts the cursor into the scan field. */
  focusCode(): void;
}

export const newView = (): CashierView => ({
  barCode: '',
  notice: '',
  forMember: '',
  memberSearch: { text: '', at: Number.NEGATIVE_INFINITY },
  typedFields: [],
  joining: () => null,
  hideSalesNum: 0,
  heldIds: [],
  goodsChoice: null,
  serviceChoice: null,
  activityChoice: null,
  wantedCodes: [],
  goodsSearch: null,
});

const key: InjectionKey<Cashier> = Symbol('cashier');

/** Called by the screen itself, which lives from entry to leaving. */
export function openCashier(focusCode: () => void): Cashier {
  const cashier: Cashier = { sale: reactive(newSale()), screen: reactive(newView()), focusCode };
  provide(key, cashier);
  return cashier;
}

/** Called by a part in its setup. */
export function useCashier(): Cashier {
  const cashier = inject(key);
  if (!cashier) throw new Error('only a part of the cashier screen can ask for it');
  return cashier;
}
