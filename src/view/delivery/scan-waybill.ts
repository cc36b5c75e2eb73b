import type { ScanHandler } from '@/core/screen/keys';
import { keepForCart } from '@/core/screen/scans';

/**
 * A waybill is scanned like goods, into its own field, and its Enter confirms nothing. A second waybill
 * replaces the first. False: the field keeps what was scanned.
 */
export const scanWaybill: ScanHandler = (code, { target }) => {
  const field = target as HTMLInputElement;
  if (!field.matches('[name="logisticsBill"]')) return keepForCart(code);
  field.value = code;
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  return false;
};
