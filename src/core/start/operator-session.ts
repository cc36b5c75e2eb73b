import { app } from '../application';
import { openScreen } from '../screen/navigation';

/** A password alone opens no screen. */
export const isAuthorized = (): boolean => Boolean(app.currentUser?.id) && app.isLoginComplete;

/** Somebody has logged out since the program began: most often another takes over. */
export let hasLoggedOut = false;

export function logout(): void {
  hasLoggedOut = true;
  Object.assign(app, { currentUser: null, selectSalesShop: null });
  openScreen('/login');
}
