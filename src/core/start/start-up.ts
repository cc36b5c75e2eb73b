/** What runs each time the page loads, before an operator can log in. */
import { DATABASE, GLOBAL } from '@/backend/contract/classes';
import { app } from '../application';
import { type BackendReply, nodeAjax } from '../calls/backend';
import { debugService } from '../calls/http-bridge-debug';
import { readConfigRecord } from '../config-files';
import { host } from '../host';
import { isRecord } from '../is-record';
import { showBox } from '../screen/message-boxes';
import { sendToShell } from '../shell';
import { takeParameters } from './parameters';
import { closeProgram, relaunchProgram } from './program-end';
import { type Mismatch, offerUpgrade, upgradePanel } from './upgrade-panel';

const keptKeys = [
  'base_advert_data',
  'base_advert_fresh_time',
  'base_versionCode',
  'muted',
  'solution_param',
  'base_login_userlist',
  'lastReturnGoodsSalesInfo',
  'base_update_unreached',
];

/** Clears what an earlier run left in the local storage, but for the keys that outlive a start. */
export function cleanCache(): void {
  for (const key of Object.keys(localStorage)) {
    if (!keptKeys.includes(key)) localStorage.removeItem(key);
  }
}

/** Whatever is wrong with the store backend, the page opens and says so: without parameters no till can sell. */
export function init(): void {
  try {
    openBackend();
  } catch (failure) {
    console.error(failure);
    closeProgram('系统初始化出错', `系统初始化出错，请联系管理员\n${(failure as Error).message}`);
  }
}

/** When the backend's version fits the program's, the POS parameters are loaded. */
function openBackend(): void {
  const { folder, version } = host().program();
  nodeAjax([DATABASE, 'init', folder], {
    alert: true,
    success: ({ data }) => {
      if (!data) throw new Error('the store backend gives no version');
      app.isExampleShop = data.isExampleShop === true;
      const mismatch = data.posLibIsModified === 'true' ? null : mismatchOf(version, data.posLibVersion);
      upgradePanel.mismatch = mismatch;
      if (mismatch) offerUpgrade(mismatch);
      else initGlobalCfg();
    },
  });
}

/** Compares the major and minor parts as numbers; the parts behind them don't count. */
function mismatchOf(program: string, backend?: string): Mismatch | null {
  if (!backend) throw new Error('the store backend gives no version');
  const [own = [], library = []] = [program, backend].map((version) => version.split('.').map(Number));
  const difference = (own[0] ?? 0) - (library[0] ?? 0) || (own[1] ?? 0) - (library[1] ?? 0);
  if (difference === 0) return null;
  return difference > 0
    ? { outdated: 'backend', running: backend, latest: program }
    : { outdated: 'program', running: program, latest: backend };
}

function initGlobalCfg(): void {
  nodeAjax([GLOBAL, 'initGlobalCfg', null], {
    success: ({ data }) => {
      if (!isRecord(data)) throw new Error('the store backend gives no parameters');
      takeParameters(data);
    },
    error: ({ data, info }) => {
      if (data === 'checkDB') endProgram('请尝试重启电脑解决');
      else if (data === 'TenantError') endProgram(info);
      else if (data === 'autoRepaireDB') repairDatabase();
    },
  });
}

function endProgram(text: string): void {
  showBox({ title: '进程关闭异常', text, kind: 'error' }).answer.then(() => sendToShell('close-main-window'));
}

function repairDatabase(): void {
  const registration = readConfigRecord('posRegister.json');
  if (!registration) {
    showBox({ title: '注册文件无权限或丢失,请联系管理员', kind: 'error' });
    return;
  }
  const { 'pos.shopId': shopId = '', 'pos.code': tillCode = '' } = registration;
  const repaired = ({ result, info }: BackendReply) => {
    if (result !== 'success') return;
    showBox({ title: info, kind: 'success', staysOpen: true, onConfirm: () => relaunchProgram(2000) });
  };
  setTimeout(() => {
    nodeAjax(
      [GLOBAL, 'autoPrepaidH2DB', String(shopId), String(tillCode)],
      { alert: true, success: repaired, callback: repaired },
      { openloading: true, text: '< 2分钟 请勿关闭！(门店数据检查更新中...)' },
    );
  }, 2000);
}

/** Without one of its files the till runs on with less: the operator has to know why. */
export function reportUnreadableFiles(switches: Record<string, unknown>): void {
  // Where an outside service plays the store backend, the store's own file doesn't count.
  const unused = debugService(switches) ? 'backend.json' : '';
  const files = host()
    .unreadableConfigFiles()
    .filter((name) => name !== unused);
  if (files.length === 0) return;
  showBox({
    title: '配置文件缺失或损坏',
    text: `${files.join('、')}\n部分功能可能无法使用，请联系管理员`,
    kind: 'warning',
  });
}
