/** Which rights count at this moment: the operator's own, and one that another operator has lent. */
import { app } from './application';

/** Names are those of the operator's tokens, such as "delGoodsList". */
export const has = (name: string): boolean => Boolean(app.userToken[name]) || app.accessList.includes(name);

/**
 * Lends a right to one action and takes exactly this right back, also when the action fails. What the action
 * does later (after an `await`, in a dialog that it opened) has to do without.
 */
export function runWith<T>(name: string, action: () => T): T {
  app.accessList.push(name);
  try {
    return action();
  } finally {
    const place = app.accessList.lastIndexOf(name);
    if (place >= 0) app.accessList.splice(place, 1);
  }
}
