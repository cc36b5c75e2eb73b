/** Other screens lead here to a document whose money is open. Each hand-off counts once. */
import { isRecord } from '@/core/is-record';
import { takeLeft } from '@/core/screen/navigation';

interface HandOff {
  /** The sale or return to look at; empty for none. */
  salesNo: string;
  thisTill: boolean;
  /** Its money is no longer open; then it is only looked at. */
  finished: boolean;
}

/** A return comes in the address, a sale that was left unpaid by its number in the page's storage. */
export function takeHandOff(model: unknown): HandOff {
  const unpaid = takeLeft('orderSalesId');
  const { type, salesId, currentPos, isFinished } = readModel(model);
  const salesNo = type === 'salesReturn' && salesId ? String(salesId) : unpaid;
  return { salesNo, thisTill: String(currentPos) !== 'false', finished: !salesNo || isFinished === true };
}

function readModel(text: unknown): Record<string, unknown> {
  try {
    const model = JSON.parse(String(text));
    return isRecord(model) ? model : {};
  } catch {
    return {};
  }
}
