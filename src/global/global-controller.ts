/** What surrounds every screen: built once, before anybody logs in, and there until the program ends. */
import { app } from '@/core/application';
import { isExitModal, listenToKeys } from '@/core/screen/keys';
import { warn } from '@/core/screen/message-boxes';
import { openScreen } from '@/core/screen/navigation';
import { offerOperations } from '@/core/screen/operations';
import { wayBack } from '@/core/screen/way-back';
import { setting } from '@/core/settings';
import { logout as endSession } from '@/core/start/operator-session';
import { openHandOver } from '@/core/start/shift-check';
import { TemporaryData } from '@/core/temporary-data';
import { getAdvert } from '@/services/adverts';
import { getMemberCash, setMsMember } from '@/services/people/current-member';
import { loadSmsAuthorisers } from './authorisation';
import { loadFunctionMenu } from './function-menu';
import { lockScreen } from './lock-screen';
import { posDataSynFunction } from './maintenance/maintenance';
import { getMessage } from './notices';

declare module '@/core/screen/operations' {
  interface Operations extends Record<keyof typeof screens, () => void> {}
}

/** Screens that the function menu opens without arguments, each by an operation of its own. */
const screens = {
  depositForm: '/deposit/form',
  depositList: '/deposit/list',
  selfPayOrder: '/pay/sale-data-selfpay',
  preActivityOrder: '/pre/activity-order',
  preActivityList: '/pre/activity-list',
  preGoodsOrder: '/pre/goods-order',
  preGoodsPick: '/pre/pre-order-pick?model=goods',
};

const screenOpeners = () =>
  Object.fromEntries(
    Object.entries(screens).map(([name, address]) => [name, () => redirectPath(address, true)]),
  );

export function startGlobal(): void {
  offerOperations({ escape: leaveScreen, redirectPath, logout, loadFunctionMenu, openHandOver });
  offerOperations({ posDataSynFunction });
  offerOperations(screenOpeners());
  listenToKeys({ place: 'always', keys: { 'ctrl+arrowup': lockScreen } });
  // Escape leaves every screen, once its dialogs are closed, unless the screen uses the key itself.
  listenToKeys({ place: 'global', keys: { escape: leaveScreen } });
  window.addEventListener('resize', showMarkedRows);
  loadSmsAuthorisers();

  setInterval(getMessage, setting('getMessageTime'));
  const advertTime = setting('getAdvertTime');
  localStorage.setItem('base_advert_data', '');
  localStorage.setItem('base_advert_fresh_time', String(advertTime));
  if (app.funConfig.isCopyShowAdvert) setInterval(getAdvert, advertTime);
}

/** Lists grow and shrink with the window: the row that the cashier has marked stays in view. */
function showMarkedRows(): void {
  for (const row of document.querySelectorAll('.marked')) row.scrollIntoView({ block: 'nearest' });
}

/** Does nothing while something lies over the screen shown. */
function leaveScreen(): void {
  if (!isExitModal()) openScreen(wayBack.value.address);
}

/** Opens a screen. What follows a question mark in its address is dropped, unless `whole` is set. */
export function redirectPath(address: string, whole: unknown = false): void {
  if (address === '/pay/sale-data' && !setting('posSalesIsSalesMenu')) return;
  if (address === '/pay/recharge' && !app.msMember) {
    warn('请先输入会员', { kind: 'error' });
    return;
  }
  const path = address.replace(/^#/, '');
  const opened = openScreen(whole ? path : path.replace(/\?.*/, ''));
  // Only then: while a slow store answers, scanned goods would still join the cart of the screen before.
  if (address === '/pay/recharge') opened.then(getMemberCash);
}

/** The sale and the member at hand go with the operator. */
export function logout(): void {
  TemporaryData.unfinishedSale = null;
  app.salesGoodsList = [];
  // The session ends first: otherwise the cart would be priced anew when the member leaves.
  endSession();
  setMsMember(null);
}
