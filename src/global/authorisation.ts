/**
 * An operator who lacks a right asks another one to lend it: by account and password, or by a code sent to the
 * other's mobile. The action that was refused then runs once, with the arguments it was asked for.
 */

import { nextTick, reactive } from 'vue';
import { toJson } from '@/backend/contract';
import { COMMON, GLOBAL, LOGIN, USERS } from '@/backend/contract/classes';
import type { Operator } from '@/backend/contract/operator';
import type { SmsAuthoriser } from '@/backend/contract/user-controller';
import { answerTo, nodeAjax, refusalIn } from '@/core/calls/backend';
import { dateTimeNow } from '@/core/dates';
import { has, runWith } from '@/core/rights';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { encrypt } from '@/services/people/password-encryption';
import { checkAddSalesGrantPermissionsRecord } from './grant-records';

type AuthorisationWay = 'account' | 'captcha';

/** An operator who has lent his right to one action, until it is over: also after questions and in dialogs. */
export interface Authoriser {
  id: string;
  /** Set when he authorised by a code sent to his mobile. He may be of another shop then. */
  sms: SmsAuthoriser | null;
}

/** `by` is null when the operator has the right himself. */
type RightfulAction = (by: Authoriser | null) => unknown;

/** The action that waits, and the right that it needs. */
interface WaitingAction {
  code: string;
  run: RightfulAction;
}

interface AuthorisationRequest {
  action: WaitingAction | null;
  authActive: AuthorisationWay;
  username: string;
  password: string;
  /** The operator chosen to authorise by SMS code. */
  user: SmsAuthoriser | null;
  captach: string;
}

const newRequest = (action: WaitingAction | null = null): AuthorisationRequest => ({
  action,
  authActive: posBusinessAuthWayTabsActiveList()[0]?.key ?? 'account',
  username: '',
  password: '',
  user: null,
  captach: '',
});

/** The operators who may authorise by SMS code. */
export const posSmsCaptchaAuthUserList = reactive<SmsAuthoriser[]>([]);

/** The ways offered, the shop's default first. */
export function posBusinessAuthWayTabsActiveList(): { key: AuthorisationWay; name: string }[] {
  const account = { key: 'account' as const, name: '账号密码' };
  const captcha = { key: 'captcha' as const, name: '短信验证码' };
  if (posSmsCaptchaAuthUserList.length === 0) return [account];
  return setting('posBusinessAuthDefaultWay') === 'captcha' ? [captcha, account] : [account, captcha];
}

/** What the authorisation dialog shows; it is open while an action waits. */
export const thirdPartyAuthorizationInfo = reactive<AuthorisationRequest>(newRequest());

/** Asked once, before anybody logs in. */
export function loadSmsAuthorisers(): void {
  if (!setting('posSmsCaptchaAuthUser')) return;
  nodeAjax([USERS, 'posSmsCaptchaAuthUserList'], {
    success: ({ success, data }) => {
      if (success === true) posSmsCaptchaAuthUserList.splice(0, Number.POSITIVE_INFINITY, ...(data ?? []));
    },
    unreachable: (failure) => console.error('posSmsCaptchaAuthUserList', failure),
  });
}

/** A missing right greys the button out instead of leading to the authorisation. */
export const isUnable = (right: string): boolean => !has(right) && setting('authorization') === 'false';

/** Runs an action that needs a right. Without the right, another operator may let it through. */
export function runWithRight(right: string, run: RightfulAction): void {
  if (has(right)) run(null);
  else if (setting('authorization') === 'true') {
    Object.assign(thirdPartyAuthorizationInfo, newRequest({ code: right, run }));
  }
}

export function closeAuthorisation(): void {
  Object.assign(thirdPartyAuthorizationInfo, newRequest());
}

export function switchBusinessAuthWayTabs(way: AuthorisationWay): void {
  const { action } = thirdPartyAuthorizationInfo;
  Object.assign(thirdPartyAuthorizationInfo, newRequest(action), { authActive: way });
}

/** True when the code is on its way. */
export function posSendSmsCaptcha(): boolean {
  const { user } = thirdPartyAuthorizationInfo;
  if (!user) {
    showBox({ text: '请选择授权人' });
    return false;
  }
  const sent = answerTo([COMMON, 'posSendSmsCaptcha', toJson(user)]);
  if (sent.end === 'done') showBox({ title: '操作提示', text: '短信发送成功', kind: 'success' });
  else refuse(refusalIn(sent));
  return sent.end === 'done';
}

const refuse = (text: string) => showBox({ text, kind: 'error' });

/** Authorises by account and password. */
export function thirdPartyAuthorization(): void {
  const { action, username, password } = thirdPartyAuthorizationInfo;
  if (!action) return;
  const found = findAuthoriser(username, password, action.code);
  if (typeof found === 'object') {
    letThrough(action, { id: found.id, sms: null }, found.mobile ?? '');
    return;
  }
  Object.assign(thirdPartyAuthorizationInfo, { username: '', password: '' });
  refuse(found);
}

/** The operator of the account, when he holds the right himself; otherwise what is wrong. */
function findAuthoriser(username: string, password: string, right: string): Operator | string {
  if (!username || !password) return '请输入授权信息';
  const encrypted = encrypt(password, username);
  const login = answerTo([
    LOGIN,
    'login',
    username,
    password,
    encrypted,
    'thirdPartyAuthorization',
    setting('isCashier'),
  ]);
  if (login.end === 'unknown') return refusalIn(login);
  if (login.end === 'refused' || !login.data) return login.info || wrongAccount;
  if (login.data.password !== encrypted) return wrongAccount;
  const holds = answerTo([GLOBAL, 'authReCheck', login.data.id, right]);
  if (holds.end === 'unknown') return refusalIn(holds);
  return holds.end === 'done' && holds.data === true ? login.data : '授权失败:请确认是否有权限!';
}

/** Authorises by SMS code. Everybody in the list may authorise everything. */
export function thirdPartyAuthorizationCaptach(): void {
  const { action, user, captach } = thirdPartyAuthorizationInfo;
  if (!action) return;
  if (!user) refuse('请选择授权人');
  else if (!captach) refuse('请输入短信验证码');
  else if (!user.loginName || !user.password) refuse('请输入授权信息');
  else {
    const checked = answerTo([COMMON, 'PosCheckSmsCode', user.mobile, captach, 'captach.sms.params']);
    if (checked.end === 'done') letThrough(action, { id: user.id, sms: { ...user } }, user.mobile);
    else refuse(refusalIn(checked));
  }
}

const wrongAccount = '账号或密码不正确！';

/**
 * Files the grant and runs the action, once the dialog is gone: what the action opens must not lose the cursor
 * to a dialog that closes. An action that fails has used up its grant too.
 */
async function letThrough({ code, run }: WaitingAction, by: Authoriser, grantMobile: string): Promise<void> {
  checkAddSalesGrantPermissionsRecord({
    grantType: code,
    grantWay: thirdPartyAuthorizationInfo.authActive,
    grantUserId: by.id,
    grantMobile,
    grantDate: dateTimeNow(),
  });
  closeAuthorisation();
  await nextTick();
  runWith(code, () => run(by));
}
