/** This till's last sale as the store holds it. */
import { GOODS } from '@/backend/contract/classes';
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import { ownShopId } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { PosRegisterValue } from '@/core/start/registration';

/** An empty record when the store can't tell. */
export function createSalesPrintData(): LastPrintData | { networkFlag?: undefined } {
  const shopId = ownShopId();
  const { machineCode } = PosRegisterValue;
  const last = ask([GOODS, 'createLastPrintData', shopId, machineCode], {
    unreachable: (failure) => console.error(failure),
  });
  return last ?? {};
}
