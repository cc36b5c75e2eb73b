/** The last step of a login: the store's data are brought up to date, then the cashier screen opens. */
import { DATA_SYNC, GLOBAL } from '@/backend/contract/classes';
import { app } from '../application';
import { answerTo, type BackendReply, nodeAjax, refusalIn, silentStore } from '../calls/backend';
import { bridge } from '../calls/bridge';
import { agreesTo, showBox, warn } from '../screen/message-boxes';
import { openScreen } from '../screen/navigation';
import { setting } from '../settings';
import { relaunchProgram } from './program-end';
import { invalidatePosRuntimeCache } from './runtime-caches';

/** Over when the first screen is open, or when the busy overlay has taken the page. */
export async function autoSyncQomData(justRegistered: boolean): Promise<void> {
  const due = answerTo([GLOBAL, 'checkSyncDate']);
  if (due.end !== 'done') {
    warn(refusalIn(due), { kind: 'error' });
    return;
  }
  const next = due.data === true ? synchronisation(justRegistered) : wayToTheScreen();
  await next();
}

const synchronisation = (justRegistered: boolean) =>
  justRegistered ? synchroniseEverything : askForSynchronisation;

const wayToTheScreen = () =>
  setting('showDataOperationFlag') && app.netOnline && !app.synComandReady
    ? askForStructureCheck
    : openCashierScreen;

function openCashierScreen(): Promise<unknown> {
  setTimeout(SynCommandProcess);
  app.isLoginComplete = true;
  return openScreen('/collect/index');
}

async function askForSynchronisation(): Promise<void> {
  const hasNetwork = await agreesTo({
    title: '初次使用或超过指定时间未登录POS',
    text: '是否现在同步本地数据?',
    kind: 'warning',
    confirm: '是',
    cancel: '网络不通',
    noEscape: true,
  });
  if (hasNetwork) {
    synchroniseEverything();
    return;
  }
  const loading = showBox({ title: 'loading...', confirm: null, noEscape: true });
  // The till sells without the network: the box must not stay over the open screen.
  await openCashierScreen().finally(loading.close);
}

function synchroniseEverything(): void {
  const relaunch = ({ info }: BackendReply) =>
    showBox({ title: info, kind: 'success', staysOpen: true, onConfirm: () => relaunchProgram() });
  nodeAjax(
    [GLOBAL, 'FlushData'],
    {
      alert: true,
      success: relaunch,
      callback: relaunch,
      unreachable: (failure) => {
        console.error('FlushData', failure);
        warn(silentStore, { kind: 'error' });
      },
    },
    {
      openloading: true,
      text: '5-10分钟(您的POS第一次使用或长时间没有使用,正在为您同步数据至本地,请勿关闭！)',
    },
  );
}

async function askForStructureCheck(): Promise<void> {
  const waits = await agreesTo({
    title: 'POS正在检查DB表结构和同步数据',
    text: '是否等待处理完成?忽略等待可能导致几分钟内销售的部分单据数据上传失败',
    kind: 'warning',
    confirm: '等待',
    cancel: '忽略',
  });
  if (waits) checkStructure();
  else await openCashierScreen();
}

/** Whatever comes of the check, the till can sell. */
function checkStructure(): void {
  const finish = (outcome: unknown) => {
    console.log('synPosAndTableData', outcome);
    openCashierScreen();
  };
  const take = ({ result, info }: BackendReply) => {
    if (result === 'success') invalidatePosRuntimeCache();
    finish(info);
  };
  nodeAjax(
    [DATA_SYNC, 'synPosAndTableData'],
    { success: take, callback: take, error: take, unreachable: finish },
    { openloading: true, text: '1-2分钟，POS正在检查DB表结构和同步数据' },
  );
}

/** Starts the backend's own loop, which keeps the data current; once in a run, and only with the network up. */
function SynCommandProcess(): void {
  if (!app.netOnline || app.synComandReady) return;
  console.log('------------启动数据同步--------------');
  app.synComandReady = true;
  bridge().callAsync(DATA_SYNC, 'synCommandProcess', [], (failure, answer) =>
    console.log('synCommandProcess', failure ?? answer),
  );
}
