/** The POS parameters: taken in at start, asked for anew at a fixed interval from the first login on. */
import type { PosEnv } from '@/backend/contract/global';
import { app } from '../application';
import { nodeAjaxLater } from '../calls/backend';
import { getNgModel } from '../screen/dialogs';
import { setting } from '../settings';
import { reloadLoginData } from './login-data';
import { closeProgram } from './program-end';

/** The parameters loaded at start. */
export function takeParameters(posEnv: PosEnv): void {
  app.posEnv = posEnv;
  app.settingGroups = posEnv;
}

/** An answer of the refresh: what it changes depends on what has changed in the back office. */
function takeRefreshedParameters(posEnv: PosEnv): void {
  app.posEnv = posEnv;
  app.netOnline = posEnv.netWorkCheck === true;
  if (posEnv.paramsIsChange !== true || !posEnv['qom-pos.properties']) return;
  app.settingGroups = posEnv;
  // The pay ways must not change under a payment: a later change reloads them.
  if (getNgModel() !== 'submit_results_money') reloadLoginData();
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

export function refreshParameters(): void {
  nodeAjaxLater(['com.qom.common.config.Global', 'flushGlobalCfg'], (reply, failure) => {
    if (failure) reportBrokenBackend();
    else if (reply?.data) takeRefreshedParameters(reply.data);
  });
}

let brokenShown = false;

/** The store backend fails altogether: the till can't go on. */
export function reportBrokenBackend(): void {
  if (brokenShown) return;
  brokenShown = true;
  closeProgram('系统初始化出错', '系统初始化出错，请联系管理员');
}
