/** Tells the cashier what a member still owes, and leads to the screen where it is repaid. */
import { MEMBERS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { leave, openScreen } from '@/core/screen/navigation';
import { setting } from '@/core/settings';
import { moneyText } from '@/services/money';

const right = 'creditOrder';

/** False: the cashier lacks the right, and has been told. */
export function mayRepayCredit(): boolean {
  const may = [app.usableTokenList, app.userTokenList].every((rights) => rights.includes(right));
  if (!may) showBox({ text: '无赊账菜单权限，请联系管理员！', kind: 'warning' });
  return may;
}

/** Resolves once the cashier has chosen. `goesOn`: the button's text for going on without a repayment. */
export async function msMemberCreditRemind({ id }: Member, goesOn = '继续收银'): Promise<void> {
  if (!setting('posMemberCreditRemind') || !id) return;
  const owed = ask([MEMBERS, 'queryMemberCreditRmainderMoney', id], {
    alert: true,
    unreachable: (failure) => console.error('queryMemberCreditRmainderMoney', failure),
  })?.remainderMoney;
  if (!owed || owed <= 0) return;
  const repays = await agreesTo({
    title: '询问',
    text: `当前会员信用卡有${moneyText(owed)}元未还款，是否处理还款？`,
    kind: 'warning',
    confirm: '立刻还款',
    cancel: goesOn,
    cancelFirst: true,
  });
  if (!repays || !mayRepayCredit()) return;
  leave('creditMemberId', id);
  openScreen('/creditOrder/repayment');
}
