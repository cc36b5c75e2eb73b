/** The POS parameters: taken in at start, asked for anew at a fixed interval from the first login on. */
import { GLOBAL } from '@/backend/contract/classes';
import type { PosEnv } from '@/backend/contract/global';
import { app } from '../application';
import { nodeAjaxLater } from '../calls/backend';
import { applyLogLevel } from '../log-level';
import { isMoneyMoving } from '../screen/dialogs';
import { setting } from '../settings';
import { reloadLoginData } from './login-data';

/** The parameters loaded at start. */
export function takeParameters(posEnv: PosEnv): void {
  app.posEnv = posEnv;
  app.settingGroups = posEnv;
  app.groupsAtStart = null;
  applyLogLevel();
}

/** Parameters that have changed and aren't taken over: the store tells of a change only once. */
let news: PosEnv | null = null;

/** An answer of the refresh: what it changes depends on what has changed in the back office. */
function takeRefreshedParameters(posEnv: PosEnv): void {
  app.posEnv = { ...app.posEnv, ...posEnv };
  app.netOnline = posEnv.netWorkCheck === true;
  if (posEnv.paramsIsChange === true && posEnv['qom-pos.properties']) news = { ...news, ...posEnv };
  if (!news || isMoneyMoving()) return;
  const changed = news;
  news = null;
  app.groupsAtStart ??= app.settingGroups;
  // A group that the answer lacks is as it was: without that of the pay ways nobody could pay.
  app.settingGroups = { ...app.settingGroups, ...changed };
  applyLogLevel();
  reloadLoginData(() => {
    news ??= changed;
  });
}

let refreshing = false;

/** Starts the refresh after a login; one that runs already goes on alone. */
export function networkCheck(): void {
  if (localStorage.getItem('base_autoLogin') === 'true') {
    console.log('自动登录模式，不检查网络连接');
    return;
  }
  if (refreshing) return;
  refreshing = true;
  setInterval(refreshParameters, setting('netCheckIntervalTime'));
}

let unanswered = false;

/**
 * Whatever the store answers, the till sells on with the parameters that it has; the next turn asks again. Questions
 * to a silent store must not pile up: slips and payments need the same few places.
 */
export function refreshParameters(): void {
  if (unanswered) return;
  unanswered = true;
  nodeAjaxLater([GLOBAL, 'flushGlobalCfg'], (reply) => {
    unanswered = false;
    if (reply?.data && reply.result !== 'error') takeRefreshedParameters(reply.data);
  });
}
