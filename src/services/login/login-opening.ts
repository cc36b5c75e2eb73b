/** What happens each time the login screen opens, besides what it shows. */
import { GLOBAL, LOGIN, MEMBERS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerLater, ask, type BackendReply, formatErrorInfo, nodeAjax } from '@/core/calls/backend';
import { host } from '@/core/host';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { readRegistration } from '@/core/start/registration';
import type { Credentials } from './operator-login';

export function openLogin(): void {
  // The header names the till as soon as it is registered.
  app.registration = readRegistration();
  nameOwnShop();
  for (const key of Object.keys(localStorage)) {
    if (/T20(19|20|21|22)/.test(key) || pickUpGroups.includes(key)) localStorage.removeItem(key);
  }
  loadCompanyLogo();
}

/**
 * The registration holds only the shop's id; its name comes later, and once: a till that moves to another shop
 * restarts.
 */
async function nameOwnShop(): Promise<void> {
  const shopId = app.registration?.['pos.shopId'];
  if (!shopId || app.ownShopName) return;
  const shops = await answerLater([LOGIN, 'getAllUseableShop']);
  const own = shops.end === 'done' && shops.data?.find(({ id }) => id === shopId);
  if (own) app.ownShopName = own.name;
}

/** What the delivery dialog keeps about the shops to pick up from. */
const pickUpGroups = ['pickShopGroupArr', 'pickShopGroupHistoryArr', 'defaultPickShopGroupArr'];

const logFailure = (failure: unknown) => console.error(failure);

function loadCompanyLogo(): void {
  Object.assign(app, { companyLogoUrl: '', netChecked: true });
  const logo = ask([MEMBERS, 'getCompanyLogoUrl'], {
    error: ({ info }) => logFailure(info),
    unreachable: logFailure,
  });
  if (logo?.companyLogoUrl) {
    app.companyLogoUrl = logo.companyLogoUrl;
    app.netChecked = logo.netChecked;
  }
}

export interface ClockReport {
  /** For the clock dialog, which opens whenever there is a report. */
  text: string;
  /** The till's clock is wrong: check again half a second after the dialog was closed. */
  wrong: boolean;
}

/** Has the backend compare the till's clock with the server's. */
export function checkCurMachineDate(): ClockReport | null {
  let report: ClockReport | null = null;
  const take = ({ result, info }: BackendReply) => {
    if (result === 'success') report = { text: formatErrorInfo(info), wrong: false };
  };
  nodeAjax([GLOBAL, 'checkCurMachineDate'], {
    success: take,
    callback: take,
    error: ({ info }) => {
      logFailure(info);
      report = { text: formatErrorInfo(info), wrong: true };
    },
    unreachable: logFailure,
  });
  return report;
}

/** The login to make at once, where the shop has switched that on; the password never lies in a file. */
export function autoLoginCredentials(): Credentials | null {
  if (!setting('autoLogin')) return null;
  try {
    return {
      username: localStorage.getItem('base_autoLogin_name') ?? '',
      password: host().readCredential('base_autoLogin_password') ?? '',
    };
  } catch (failure) {
    console.error('base_autoLogin_password', failure);
    showBox({ title: '自动登录已关闭', text: '本机没有可用的系统凭据库', kind: 'warning' });
    return null;
  }
}
