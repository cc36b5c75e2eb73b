import type { ScanHandler } from '@/core/screen/keys';
import { keepForCart } from '@/core/screen/scans';

/** A waybill is scanned like goods, into its own field, and its Enter confirms nothing. */
export const scanWaybill: ScanHandler = (code, { target }) =>
  !(target as Element).matches('[name="logisticsBill"]') && keepForCart(code);
