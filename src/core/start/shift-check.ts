/** The cashier screen opens only under a goods shift cycle; an earlier shift's takings must be handed over. */
import { SHIFTS } from '@/backend/contract/classes';
import { app } from '../application';
import { answerTo, silentStore } from '../calls/backend';
import { agreesTo, showBox, warn } from '../screen/message-boxes';
import { openScreen } from '../screen/navigation';
import { sendToShell } from '../shell';
import { closeProgram } from './program-end';

/** Run it before the screen's controls appear: they fill the access list anew. False when the till can't start. */
export function initData(): boolean {
  app.accessList = [];
  return findShift();
}

function findShift(): boolean {
  const answer = answerTo([SHIFTS, 'initCurrentGoodsShiftCycle']);
  if (answer.end === 'done' && answer.data?.id)
    Object.assign(app, { initCycle: answer.data.id, initCycleInfo: answer.info });
  else if (answer.end === 'refused') {
    closeProgram('程序初始化失败', '即将关闭应用');
    return false;
    // "Success" without a shift counts as silence.
  } else if (!app.initCycle) {
    askAgain();
    return false;
  }
  if (isHandOverDue()) askForHandOver();
  return true;
}

/** Nobody sells before the store has named the shift. A shift that it has named before goes on while it is silent. */
async function askAgain(): Promise<void> {
  const asks = await agreesTo({
    title: silentStore,
    text: '没有取到当前班次，暂时不能收银',
    kind: 'error',
    confirm: '重试',
    cancel: '关闭POS',
    noEscape: true,
  });
  if (asks) findShift();
  else sendToShell('close-main-window');
}

function askForHandOver(): void {
  const told = { title: '待处理的操作', text: app.initCycleInfo, kind: 'warning' } as const;
  // The hand-over needs the network. Until it is back the cashier stays here, and the box only tells.
  if (app.netOnline) showBox({ ...told, confirm: '前往处理', noEscape: true, onConfirm: openHandOver });
  else showBox(told);
}

/** The takings of earlier shifts must be handed over before anything is sold. */
export const isHandOverDue = (): boolean => app.initCycle === 'NoApplyCylce';

/** True without the network; then the cashier has been told. */
export function lacksNetwork(told: string | true = true): boolean {
  if (app.netOnline) return false;
  if (told === true) warn('网络不通,请在联网下受理！');
  else warn(told, { kind: 'error' });
  return true;
}

/** The hand-over that the deployment has. */
export const handOverScreen = (): string =>
  app.funConfig.isAccountDemand ? '/demand/account/list' : '/demand/list';

export function openHandOver(): void {
  openScreen(handOverScreen());
}
