import { app } from '../application';
import { openScreen } from '../screen/navigation';

export const isAuthorized = (): boolean => Boolean(app.currentUser?.id);

export function logout(): void {
  Object.assign(app, { currentUser: null, selectSalesShop: null });
  openScreen('/login');
}
