/**
 * A till is enrolled once for a shop. The backend's registration record lies in posRegister.json and goes back
 * to the backend at every login.
 */

import { toJson } from '@/backend/contract';
import { GLOBAL, LOGIN } from '@/backend/contract/classes';
import { app, type Registration } from '../application';
import {
  type Answer,
  answerTo,
  ask,
  fateOf,
  type Named,
  refusalIn,
  silentStore,
  type Undone,
} from '../calls/backend';
import { readConfigRecord, writeConfigRecord } from '../config-files';
import { host } from '../host';
import { isRecord } from '../is-record';
import { agreesTo, showBox, warn } from '../screen/message-boxes';
import { warnInPassing } from '../screen/passing-notice';
import { parameterItem, setting } from '../settings';
import { sendToShell } from '../shell';

const file = 'posRegister.json';

/** The registration of this run, as the screens show and send it. */
export const PosRegisterValue = {
  get machineCode(): string {
    return app.registration?.['pos.code'] ?? '';
  },
  get tax(): string {
    return app.registration?.['pos.tax'] ?? '';
  },
  get node(): string {
    return app.registration?.['pos.node'] ?? 'wrpz';
  },
};

/** The till's invoicing attribute: "tax", "notax" or nothing. */
export const machineTax = (): string => setting('machineTax') || PosRegisterValue.tax;

/** The record on file; a till without a readable one is not registered. */
export function readRegistration(): Registration | null {
  const registration = readConfigRecord(file);
  if (!registration) console.error(`${file}不存在！`);
  return registration;
}

/**
 * A till belongs to the back office that it was registered with. Answers the registration for this run, or why
 * the till may not log in here. A file that names no node, or the one that the back office had before, is
 * brought up to date.
 */
export function checkNode(onFile: Registration): { registration?: Registration; refusal?: string } {
  const parametersLoaded = app.posEnv['qom-pos.properties'] !== undefined;
  const homePage = parameterItem('qom-pos.properties', 'qom.home.page');
  const homeNode = homePage?.ext1 || 'corvns';
  const node = onFile['pos.node'] || homeNode;
  const registration = { ...onFile, 'pos.node': homeNode };

  // Without the parameters the home node is only a guess, which must not reach the file.
  const outdated = !onFile['pos.node'] || onFile['pos.node'] === homePage?.ext2;
  if (outdated && parametersLoaded) {
    try {
      writeConfigRecord(file, registration);
    } catch (failure) {
      console.error(file, failure);
    }
  }
  if (node === homeNode) return { registration };
  return {
    refusal: parametersLoaded
      ? '注册局点和后端连接不匹配或已调整,请检查配置或尝试重新启动!'
      : '无法获取本地配置信息,请检查配置或尝试重新启动!',
  };
}

/** Hands the registration to the backend for this run. */
export const putContextMap = (registration: Registration): Answer<boolean> =>
  answerTo([GLOBAL, 'putContextMap', toJson(registration)]);

type RegistrationType = 'tax' | undefined;

/**
 * Asks whether the till is to be registered, where there is something to ask; null when it is not. `refusal`: why the
 * backend doesn't take the registration that the till has.
 */
export async function regesterPos(
  loginName: string,
  refusal: string | null,
): Promise<{ type: RegistrationType } | null> {
  if (!app.funConfig.isAllowTaxSales) return (await confirmed(refusal)) ? { type: undefined } : null;
  const shop = ask([LOGIN, 'queryLoginFromShop', loginName], {
    alert: true,
    needData: true,
  });
  if (!shop) return null;
  const type = String(shop.shopType) === '7' ? 'tax' : undefined;
  const asks = type === 'tax' || refusal !== null;
  return !asks || (await confirmed(refusal)) ? { type } : null;
}

async function confirmed(refusal: string | null): Promise<boolean> {
  const question = { title: '该POS机未注册！', kind: 'warning', cancel: '暂不注册' } as const;
  const confirm = '立即注册';
  if (refusal === null) return agreesTo({ ...question, text: '是否注册POS机？', confirm });
  // Registered anew, it becomes another till, and the one that it was stays in the back office.
  const text = `门店系统不接受原有注册：${refusal}\n是否注册POS机？`;
  return agreesTo({ ...question, text, confirm, cancelFirst: true });
}

/** The registration that the store was last asked for, until it is on file. */
let awaited: { name: string; submission: string } | null = null;

type NewRegistration = { end: 'done'; data: Registration } | Undone;

/** Without a code nobody knows which till this is. */
const wholeIn = (answer: ReturnType<typeof fateOf<Registration>>): NewRegistration | null =>
  answer?.end === 'done' && answer.data?.['pos.code'] ? { end: 'done', data: answer.data } : null;

/**
 * The store makes another registration each time it is asked. One that came after the till had stopped waiting, or that
 * couldn't be written, is taken by the next press that asks for the same `name`.
 */
export function newRegistration(name: string, send: (named: Named) => Answer<Registration>): NewRegistration {
  const earlier = awaited?.name === name ? fateOf<Registration>(awaited.submission) : null;
  if (earlier?.end === 'running') return { end: 'unknown' };
  const late = wholeIn(earlier);
  if (late) return late;
  const submission = crypto.randomUUID();
  const answer = send({ submission });
  awaited = answer.end === 'refused' ? null : { name, submission };
  return answer.end === 'done' ? (wholeIn(answer) ?? { end: 'unknown' }) : answer;
}

export function writeRegistration(registration: Registration): void {
  writeConfigRecord(file, registration);
  awaited = null;
}

/** Registers the till for the operator's shop. A refusal, which the operator is told, leaves no registration. */
export function doPosReg(
  loginName: string,
  encryptedPassword: string,
  type: RegistrationType,
): Registration | null {
  const answer = newRegistration(`posRegister ${loginName}`, (named) =>
    answerTo([LOGIN, 'posRegister', loginName, encryptedPassword, type ?? null], named),
  );
  if (answer.end === 'unknown') {
    warn(`${refusalIn(answer)}，POS机可能已经注册，请稍后再次登录`, { kind: 'error' });
    return null;
  }
  let reason = answer.end === 'refused' ? refusalIn(answer) : null;
  const registration = answer.end === 'done' ? answer.data : null;
  try {
    // An earlier file is never lost: it stays beside its place under a dated name.
    if (host().setAsideConfigFile(file)) console.log('删除注册文件成功！');
    if (registration) writeRegistration(registration);
  } catch (failure) {
    console.error(file, failure);
    reason = (failure as Error).message;
  }
  if (reason !== null) {
    warnInPassing(`注册失败！${reason}`);
    return null;
  }
  app.registration = registration;
  return registration;
}

/** Registers the node with the service centre, which sends the deployment's function switches. */
export async function loadCenterData(key: string, secret: string): Promise<void> {
  if (!key || !secret) {
    showBox({ text: '请输入 KEY 或 SECRENT !', kind: 'warning' });
    return;
  }
  const registers = await agreesTo({
    title: 'POS局点注册！',
    text: '请确认注册局点,确认后POS会自动重启？',
    kind: 'warning',
    confirm: '确认',
    cancel: '取消',
  });
  if (!registers) return;
  // The page stands still until the service centre answers: the box has to be gone from it first.
  await new Promise((painted) => setTimeout(painted, 50));
  const data = ask([GLOBAL, 'loadCenterData', host().program().folder, key, secret], {
    alert: true,
    needData: true,
    unreachable: (failure) => {
      console.error('loadCenterData', failure);
      warn(silentStore, { kind: 'error' });
    },
  });
  if (!data || (data.config && !writeFunctionSwitches(data.config))) return;
  sendToShell('relaunch-main-window');
}

/** Only a JSON record is written: the file holds data, whatever the service centre sends. */
function writeFunctionSwitches(config: string): boolean {
  try {
    const switches = JSON.parse(config);
    if (!isRecord(switches)) throw new Error('not a record');
    host().writeConfigFile('config', `var funcConfig=${JSON.stringify(switches)}`);
    return true;
  } catch (failure) {
    console.error('config', failure);
    warn('局点配置保存失败，请联系管理员', { kind: 'error' });
    return false;
  }
}
