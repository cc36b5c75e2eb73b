import { app } from '../application';
import { openScreen } from '../screen/navigation';

/** A password alone opens no screen. */
export const isAuthorized = (): boolean => Boolean(app.currentUser?.id) && app.isLoginComplete;

export function logout(): void {
  Object.assign(app, { currentUser: null, selectSalesShop: null });
  openScreen('/login');
}
