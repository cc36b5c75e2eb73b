import type { PayDialogState } from './pay-dialog-state';
import type { PayMap } from './pay-screen';
import type { PayWayKey } from './payable';

/** The pay ways as the store books them, in the order in which they were chosen. */
export function payMap({
  combinationPay,
  paytype,
  payMoney,
  ext3PayList,
}: PayDialogState): PayWayKey | PayMap {
  if (!combinationPay) return paytype;
  return Object.fromEntries(
    Object.entries(payMoney).map(([key, money]) => [
      key,
      ext3PayList[key]?.map((child) => ({ ...child })) ?? String(Math.round(money)),
    ]),
  );
}
