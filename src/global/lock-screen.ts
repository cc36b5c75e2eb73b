/** The till locked by its operator, who alone can open it again. */

import { reactive } from 'vue';
import { LOGIN } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { encrypt } from '@/services/people/password-encryption';

export const localScreen = reactive({
  /** False while the till is locked. */
  isclearLockScreen: true,
  username: '',
  password: '',
  /** Why it stayed locked. A message box would lie under the lock. */
  message: '',
});

/** Before a login nobody could unlock the till again. Gives false when it stays open. */
export function lockScreen(): boolean {
  if (!app.currentUser || !app.isLoginComplete) return false;
  Object.assign(localScreen, { isclearLockScreen: false, username: app.currentUser.loginName });
  return true;
}

export function clearLockScreen(): void {
  localScreen.message = refusal() ?? '';
  if (localScreen.message) return;
  Object.assign(localScreen, { isclearLockScreen: true, username: '', password: '' });
}

function refusal(): string | null {
  const { username, password } = localScreen;
  if (!username) return '请输入解锁用户信息';
  if (username !== app.currentUser?.loginName) return '请使用锁定用户解锁！';
  // His password may have changed since he logged in.
  const account = answerTo([LOGIN, 'authUser', username, '']);
  if (account.end !== 'done') return refusalIn(account);
  return encrypt(password, username) === account.data?.password ? null : '解锁失败！';
}
