import { app } from '../application';
import { openScreen } from '../screen/navigation';

export const isAuthorized = (): boolean => Boolean(app.currentUser?.id);

export function logout(): void {
  app.currentUser = null;
  openScreen('/login');
}
