/** What is asked before money comes onto an account, a member's or a gift card's. */
import type { GuideRecord } from '@/backend/contract/login-control';
import { agreesTo, type BoxOptions } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { fen, inYuan, type Money } from '@/services/money';
import { chosenWays } from '@/view/pay/pay-dialog-state';
import { inBox, inLine, lacksGuide, type Refusal, type SettleCheck } from '@/view/pay/pay-screen';
import { keysOf } from '@/view/pay/payable';
import { moneyOf as moneyOfWay } from '@/view/pay/received-money';
import { partsComplete, paymentCodeFits, type WayCheck } from '@/view/pay/settle-checks';
import { chosenWaysOf } from '@/view/pay/ways/pay-way-choice';

export const refused = (text: string): Refusal => inBox(text, 'error');

const couponsChosen: WayCheck = ({ state }, { type }) =>
  type === 'in_ticket_pay' && !state.parts[type]?.length ? '请先选择代金券' : null;

const bringsMoney: WayCheck = (pay, { type, name }) =>
  moneyOfWay(pay, type) < fen ? `[${name}]的支付金额必须大于0` : null;

/** In the order of choice; the cashier reads the first thing that is missing. */
export const waysComplete: SettleCheck = (pay) => {
  const chosen = chosenWaysOf(pay);
  // The shop may have given up the chosen ways since.
  if (chosen.length === 0) return inBox('暂不支持该支付方式充值！', 'error', '');
  const inOrder = keysOf(chosenWays(pay.state)).flatMap((key) => chosen.filter(({ type }) => type === key));
  for (const way of inOrder)
    for (const check of [couponsChosen, partsComplete, paymentCodeFits, bringsMoney]) {
      const text = check(pay, way);
      if (text) return refused(text);
    }
  return null;
};

export function limitRefusal(money: Money): Refusal | null {
  const most = setting('maxPayRecharge');
  return inYuan(money) > most ? inBox(`单笔充值金额限制${most}元`, 'warning', '') : null;
}

export function guideRefusal(guide: GuideRecord | null, isWanted = false): Refusal | null {
  const isMust = setting('rechangeSelectGuide') && setting('rechangeSelectGuideMust');
  return (isWanted || isMust) && !guide
    ? lacksGuide(inBox('请选择导购', 'warning', ''), () => runOperation('confirmChange'))
    : null;
}

/** The cashier looks at all figures before they are booked. */
export async function agreed(
  facts: BoxOptions['facts'],
  { title = '请核对信息！', ...more }: BoxOptions = {},
): Promise<Refusal | null> {
  const question = { title, kind: 'warning', confirm: '确认', cancel: '返回' } as const;
  return (await agreesTo({ ...question, facts, ...more })) ? null : inLine('');
}

/** One Enter too many after a change mustn't make it a second time. */
export const carefully = (act: '充值' | '退款', isAnew = false): BoxOptions =>
  isAnew ? { cancelFirst: true, emphasis: `刚${act}成功，再${act}一次请选“确认”` } : {};
