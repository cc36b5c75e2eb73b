/** The points of one sale are paid out: the ways, what comes out by each, and what is asked before. */
import { WITHDRAWALS } from '@/backend/contract/classes';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { PointWithdrawal, WithdrawableSale, WithdrawRecord } from '@/backend/contract/member-points';
import { app, type ShopPayWay } from '@/core/application';
import { refusalIn, textAnswerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState, settleRun } from '@/view/pay/settle-run';
import { sendDocument } from '@/view/submissions/settle-once';
import { type SentWithdrawal, withdrawOnce } from './points-posting';

/** Cash counts also where the shop hasn't marked it as paid outside the provider. */
export const withdrawalWays = (): ShopPayWay[] =>
  app.shopPayWays.filter(
    ({ type, able, onlineType }) =>
      setting('pointWithdrawPayType').includes(type) &&
      able === 'true' &&
      (type === 'cash' || onlineType === 'offOnline'),
  );

/** Stands among the ways for the member's card. */
export const TO_CARD = 'card';

export interface WithdrawalForm {
  member: Member;
  sale: WithdrawableSale;
  /** The way that was chosen; empty while none is. */
  way: string;
  /** What the member gets by this way, as the store has said it. */
  money: string;
  remarks: string;
  guide: GuideRecord | null;
  isEnterPrinter: boolean;
  printNum: number;
}

const warning = (text: string): Refusal => inBox(text, 'warning');

/** Asked before the dialog opens, in this order. */
export function saleRefusal({ remainPointAmount = 0 }: Member, sale: WithdrawableSale): string | null {
  if (Number(remainPointAmount) < Number(sale.number)) return '会员积分不足，不能提现!';
  return sale.withdrawStatus === '1' ? '当前销售单已提现!' : null;
}

export const mayWithdraw = async (member: Member): Promise<boolean> =>
  (await initMemberCheckModal('pointWithdraw', member)) !== 'none';

/** Chooses a way, for which the store says what the points bring. Null: it is chosen; otherwise why it can't be. */
export function chooseWay(form: WithdrawalForm, way: string): string | null {
  const { exchangeMoney } = form.sale;
  const answer = textAnswerTo([
    WITHDRAWALS,
    'clacGainloss',
    String(exchangeMoney),
    way === TO_CARD ? 'cash' : way,
  ]);
  const told = answer.end === 'done' ? String(answer.data ?? '').trim() : '';
  const isFigure = /^\d+(\.\d+)?$/.test(told);
  Object.assign(form, isFigure ? { way, money: told } : { way: '', money: '' });
  return isFigure ? null : told || refusalIn(answer) || '没有取得提现金额';
}

function withdrawalOf({ sale, way, money, remarks, guide }: WithdrawalForm): PointWithdrawal {
  return {
    ...sale,
    oldExchangeMoney: sale.exchangeMoney,
    exchangeMoney: money,
    info: remarks,
    payWay: way === TO_CARD ? 'cash' : way,
    withdrawType: way === TO_CARD ? '1' : '0',
    ...(guide && {
      withdrawGuideId: guide.id,
      withdrawGuidename: guide.name,
      withdrawGuideNo: guide.no,
    }),
  };
}

const mostRemarks = 256;

export function withdraw(
  state: RunState,
  form: WithdrawalForm,
  ended: (sent: SentWithdrawal, made: WithdrawRecord | null, info: string) => void,
): Promise<boolean> {
  return settleRun(state, {
    waits: '正在提交，请稍候…',
    confirm: () => true,
    checks: [
      () => (form.way ? null : warning('请选择支付方式')),
      () => (form.remarks.length > mostRemarks ? warning('提现备注不能大于256个字') : null),
      async () => (await ask({ text: '是否确定提现？', confirm: '确定' })) && givenUp,
    ],
    async send() {
      const { member, isEnterPrinter, printNum } = form;
      const sent: SentWithdrawal = {
        member,
        withdrawal: withdrawalOf(form),
        copies: isEnterPrinter ? printNum || 1 : 0,
      };
      return sendDocument(withdrawOnce, sent, ended);
    },
  });
}
