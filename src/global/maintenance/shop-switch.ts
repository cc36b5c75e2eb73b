/** The till moves to the shop of another cashier, who proves himself. */

import { reactive } from 'vue';
import { LOGIN } from '@/backend/contract/classes';
import type { UserShopInfo } from '@/backend/contract/login-control';
import { app, type Registration } from '@/core/application';
import { answerTo, ask, refusalIn, silentStore } from '@/core/calls/backend';
import { agreesTo, showBox, warn } from '@/core/screen/message-boxes';
import { relaunchProgram } from '@/core/start/program-end';
import { newRegistration, writeRegistration } from '@/core/start/registration';
import { rememberOnly } from '@/services/login/login-history';
import { encrypt } from '@/services/people/password-encryption';
import { ownShop, unfinishedPayment, unfinishedSale } from './maintenance';

/** What was typed and found last. Only the password is gone when the dialog opens again. */
export const changePos = reactive({
  newloginName: '',
  newLoginPassword: '',
  newShop: null as (UserShopInfo & { account: string }) | null,
});

export function getNewShopByLoginName(): void {
  const account = changePos.newloginName.trim();
  changePos.newShop = null;
  if (!account) return;
  const found = ask([LOGIN, 'getShopByUserInfo', account], { alert: true });
  if (found) changePos.newShop = { ...found, account };
}

const refuse = (text: string) => {
  showBox({ text, kind: 'error' });
};

export async function changePosShop(): Promise<void> {
  const account = changePos.newloginName.trim();
  const password = changePos.newLoginPassword;
  if (!account || !password) return refuse('请完善账户信息');
  if (!changePos.newShop) return refuse('请输入正确的新门店收银员账号');
  if (changePos.newShop.account !== account) getNewShopByLoginName();
  const { newShop } = changePos;
  // The cashier has been told why no shop was found.
  if (!newShop) return;
  if (newShop.code === 'error') return refuse(newShop.remarks);
  if (newShop.code === newShop.oldShopCode && !isMoveLost(newShop.oldShopCode)) {
    return refuse(`POS机器属于 ${newShop.name} 门店，与该工号门店一致，不需要切换`);
  }
  const first = unfinishedSale() ?? unfinishedPayment();
  if (first) return refuse(first);

  const way = `${newShop.remarks}\n切换到=>【${newShop.code}】${newShop.name}`;
  const question = { title: '请再次确认该POS机器从门店 ', text: way, kind: 'warning' } as const;
  if (!(await agreesTo({ ...question, confirm: '确认', cancel: '取消', cancelFirst: true }))) return;

  const registration = moveTill(account, password);
  if (!registration || !(await keepRegistration(registration))) return;
  await agreesTo({
    title: 'POS机器门店切换成功,将重启POS初始化新门店数据，请用新门店员工登录 ',
    text: way,
    kind: 'success',
    confirm: '确认',
    noEscape: true,
  });
  console.log('门店切换成功', way);
  rememberOnly(account);
  relaunchProgram();
}

/**
 * The store has moved the till already, but its answer was lost: then the store and the till's file name different shops.
 * The file names a shop by its id, the store by its code, and both are known only for the cashier's own shop.
 */
function isMoveLost(shopInStore: string): boolean {
  const { officeId, shopCode } = app.currentUser ?? {};
  const shopOnFile = ownShop();
  if (!officeId || !shopCode || !shopOnFile) return false;
  return (shopInStore === shopCode) !== (shopOnFile === officeId);
}

function moveTill(account: string, password: string): Registration | null {
  const call = [LOGIN, 'changePos', account, encrypt(password, account), 'ChangePos-false'] as const;
  const moved = newRegistration(`changePos ${account}`, (named) => answerTo(call, named));
  changePos.newLoginPassword = '';
  if (moved.end === 'done') return moved.data;
  const text =
    moved.end === 'refused' ? refusalIn(moved) : `${silentStore}，门店可能已经切换，请稍后再次确认切换`;
  warn(text, { kind: 'error' });
  return null;
}

/** The store has moved the till already: without its new registration it would start in the old shop. */
async function keepRegistration(registration: Registration): Promise<boolean> {
  for (;;) {
    try {
      writeRegistration(registration);
      return true;
    } catch (failure) {
      console.error('posRegister.json', failure);
    }
    const text = 'POS机器已经属于新门店，但注册文件不能写入。请检查磁盘和文件夹权限后重试';
    const again = { title: '操作提示', text, kind: 'error', confirm: '重试', cancel: '取消' } as const;
    if (!(await agreesTo(again))) return false;
  }
}
