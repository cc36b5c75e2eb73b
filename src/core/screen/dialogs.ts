/** The register of open dialogs: which list the arrow keys move in, which dialog is on top. */
import { shallowReactive, watch } from 'vue';
import { endsWithPart } from './ends-with-part';

interface OpenDialog {
  /** The dialog's own name, such as "goods_search". */
  readonly name: string;
  /** The list that the arrow keys move in, such as "submit_results_money" of the pay dialog. */
  readonly listName?: string;
}

export const openDialogs = shallowReactive<OpenDialog[]>([]);

export function registerDialog(dialog: OpenDialog): () => void {
  openDialogs.push(dialog);
  return endsWithPart(() => {
    const place = openDialogs.indexOf(dialog);
    if (place >= 0) openDialogs.splice(place, 1);
  });
}

/** A dialog counts from the moment in which it is wanted: what is scanned before it is drawn waits for it. */
export function registerWhile(isWanted: () => boolean, dialog: OpenDialog): void {
  watch(isWanted, (isOpen, _, onCleanup) => isOpen && onCleanup(registerDialog(dialog)), { flush: 'sync' });
}

/** The list name of the visible dialog, or nothing. */
export const getNgModel = (): string | undefined =>
  openDialogs.findLast((dialog) => dialog.listName)?.listName;

const moneyLists = ['submit_results_money', 'refund_results_money', 'submit_refund_money'];

/** Somebody pays or gets his money back: what his amount depends on stays as it is. */
export const isMoneyMoving = (): boolean => moneyLists.includes(getNgModel() ?? '');
