/** A login from the typed name to the first screen: the till's registration, the operator, the shop's data. */
import { DATABASE, LOGIN } from '@/backend/contract/classes';
import { app, type Operator } from '@/core/application';
import { answerTo, lineOf, refusalIn, silentStore } from '@/core/calls/backend';
import { host } from '@/core/host';
import { showBusy } from '@/core/screen/busy-overlay';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { sendToShell } from '@/core/shell';
import { autoSyncQomData } from '@/core/start/first-synchronisation';
import { initPosConfData } from '@/core/start/login-data';
import { networkCheck } from '@/core/start/parameters';
import { checkNode, doPosReg, putContextMap, readRegistration, regesterPos } from '@/core/start/registration';
import { offerUpgrade, upgradePanel } from '@/core/start/upgrade-panel';
import { saveData } from '@/core/stored-records';
import { getAdvert } from '../adverts';
import { encrypt } from '../people/password-encryption';
import { downloadAsyncAsar } from '../updates';
import { rememberLogin } from './login-history';

export interface Credentials {
  username: string;
  password: string;
}

/** What the login form shows when an attempt is over. */
export interface LoginOutcome {
  /** For the form's error line; empty when a message box has told it, or when a screen is open. */
  error: string;
  /** The next attempt needs a restart of the program, which is all that the form offers. */
  needsRestart?: boolean;
}

const told: LoginOutcome = { error: '' };

/** The page stands still during most of this: show the busy look first, and let it be painted. */
export async function logIn(credentials: Credentials): Promise<LoginOutcome> {
  if (!credentials.username || !credentials.password) return { error: '账号或密码为空！' };
  if (upgradePanel.mismatch) {
    offerUpgrade(upgradePanel.mismatch);
    return told;
  }
  try {
    return await logInAtTill(credentials);
  } catch (failure) {
    console.error('登录失败', failure);
    // Without the parameters there are no encryption settings either.
    return { error: app.posEnv['qom-pos.properties'] ? silentStore : noParameters };
  }
}

const noParameters = '无法获取本地配置信息,请检查配置或尝试重新启动!';

async function logInAtTill(credentials: Credentials): Promise<LoginOutcome> {
  const onFile = readRegistration();
  const { registration, refusal } = onFile ? checkNode(onFile) : {};
  if (refusal) {
    showBox({ text: refusal, kind: 'error' });
    return { error: '', needsRestart: true };
  }
  // The warning about a return that is settled twice starts afresh.
  localStorage.setItem('lastReturnGoodsSalesInfo', '');
  if (!registration) return registerAndLogIn(credentials);
  const accepted = putContextMap(registration);
  if (accepted.end === 'unknown') return { error: refusalIn(accepted) };
  if (accepted.end === 'refused') return registerAndLogIn(credentials, refusalIn(accepted));
  app.registration = registration;
  return loginPos(credentials, false);
}

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

async function registerAndLogIn(
  credentials: Credentials,
  refusal: string | null = null,
): Promise<LoginOutcome> {
  const wanted = await regesterPos(credentials.username, refusal);
  if (!wanted) return told;
  await pause(1000);
  const { username, password } = credentials;
  const registration = doPosReg(username, encrypt(password, username), wanted.type);
  if (!registration) return told;
  const end = showBusy('POS注册成功！正在同步数据...请稍等！', true);
  try {
    await pause(1000);
    const accepted = putContextMap(registration);
    return accepted.end === 'done' ? loginPos(credentials, true) : { error: lineOf(accepted) };
  } finally {
    end();
  }
}

/** The login at a till that the backend knows. */
async function loginPos(credentials: Credentials, justRegistered: boolean): Promise<LoginOutcome> {
  const { operator, error } = authenticate(credentials);
  if (!operator) return { error };
  // The browser writes this record into its profile.
  saveData({ name: 'base_user_info', data: { ...operator, password: undefined } });
  Object.assign(app, { currentUser: operator, isLoginComplete: false });
  rememberLogin(credentials.username);
  if (!initPosConfData()) return told;

  networkCheck();
  downloadAsyncAsar();
  if (app.funConfig.isCopyShowAdvert) getAdvert();
  // The customer display must not thank for a sale of an earlier run.
  localStorage.setItem('base_current_data_result', 'false');
  if (setting('autoOpenCopyIndex')) setTimeout(() => sendToShell('open-userwindow', true), 4000);
  await autoSyncQomData(justRegistered);
  return told;
}

/** The operator, when the password is his; otherwise what the form says about it. */
function authenticate({ username, password }: Credentials): { operator: Operator | null; error: string } {
  const refuse = (error: string) => ({ operator: null, error });
  const opened = answerTo([DATABASE, 'init', host().program().folder]);
  if (opened.end !== 'done') return refuse(lineOf(opened));
  console.log('初始化成功');

  const encrypted = encrypt(password, username);
  const found = answerTo([LOGIN, 'login', username, password, encrypted, 'login', true]);
  if (found.end !== 'done') return refuse(lineOf(found));
  if (!found.data) return refuse('不存在该用户或该用户禁止登录！');
  return found.data.password === encrypted
    ? { operator: found.data, error: '' }
    : refuse('账号或密码不正确！');
}
