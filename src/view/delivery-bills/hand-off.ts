import { app } from '@/core/application';
import { dayOf } from '@/core/dates';
import { takeLeft } from '@/core/screen/navigation';
import { documentKinds } from '@/services/payments/document-kinds';

interface HandOff {
  /** The bill to look at; empty for none. */
  no: string;
  /** The day on which it was made, where that is known. */
  begin: string;
}

/**
 * The bill that another screen has left to look at: a return waits for its delivery, or it was left unpaid. It counts
 * once.
 */
export function takeHandOff(): HandOff {
  const { cancelTakeOutId, cancelTakeOutDate } = app;
  Object.assign(app, { cancelTakeOutId: '', cancelTakeOutDate: '' });
  const left = takeLeft(documentKinds.takeOut.key);
  return { no: cancelTakeOutId || left, begin: cancelTakeOutId && dayOf(cancelTakeOutDate) };
}
