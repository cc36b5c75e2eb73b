import { agreesTo } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { PayDialog } from '../pay-screen';
import { wayOf } from './pay-way-choice';

/** Some pay ways are confirmed outside the till: the shop has the cashier look twice when money comes in by them. */
export async function confirmWay(pay: PayDialog): Promise<boolean> {
  const { screen, state } = pay;
  const isAlone = !screen.paysBack && !state.combinationPay && !state.points;
  if (!isAlone || !setting('salesNeedRepeatEnter').includes(state.paytype)) return true;
  const name = wayOf(pay, state.paytype)?.name ?? '';
  return agreesTo({
    title: `请确定是否使用【${name}】支付方式结算？`,
    text: '请根据客户实际支付情况,谨慎选择!',
    kind: 'warning',
    confirm: '确认',
    cancel: '取消',
  });
}
