/** Deposited goods are handed out: of one order, or some goods over all deposits of a member. Both take the same steps. */

import { watchEffect } from 'vue';
import { type JsonBack, toJson } from '@/backend/contract';
import { CODES, DEPOSITS } from '@/backend/contract/classes';
import type {
  DepositGoodsRow,
  DepositOrderLine,
  DepositShare,
  SentPickLine,
} from '@/backend/contract/deposit';
import type { GuideRecord } from '@/backend/contract/login-control';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { heard } from '@/core/calls/silent-store';
import { takeLateCodes } from '@/core/screen/late-codes';
import { refuseQuestion } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { lateCodes } from '@/core/screen/scans';
import { setting } from '@/core/settings';
import { codesFit } from '@/view/codes/check-codes';
import type { CodedUnits, CodePlace } from '@/view/codes/code-faults';
import type { CodesByGoods } from '@/view/codes/moving-codes';
import { inBox, lacksGuide } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState } from '@/view/pay/settle-run';
import { settleOnce } from '@/view/submissions/settle-once';
import { fetchedOnce, type MadeFetching, type SentFetching } from './fetched-once';
import { pickRules, type Step, waits } from './run-steps';

/** What differs between a pick-up by order and one by goods. */
export interface PickUp {
  before: Step[];
  memberId: string;
  /** As the member's credit is asked about it. */
  taken: (SentPickLine | DepositShare)[];
  /** The goods whose pieces need codes to leave. */
  coded: CodedUnits[];
  codes: CodesByGoods;
  /** As the store is asked about their codes. */
  lines: JsonBack<(DepositOrderLine | DepositGoodsRow)[]>;
  doubted: string;
  after: Step[];
  /** The last question where a refusal leads back to it. */
  again?: Step;
  sent: SentFetching;
  /** The customer has his slip. */
  ended(made: MadeFetching | null): void;
}

/**
 * What lies on the counter is counted as it is scanned. One more article under a question answers it with no, and counts;
 * after the yes it waits until what is left has been read.
 */
export function takeScans(run: RunState, count: (code: string) => void, isRead: () => boolean) {
  watchEffect(() => {
    if (!run.isEnterAccount && lateCodes.length > 0) refuseQuestion();
  });
  return takeLateCodes(count, () => !run.isEnterAccount || !isRead());
}

/** `mend` opens the codes in which something is wrong. */
export const handOut = (
  state: RunState,
  pickUp: PickUp,
  mend: (goodsId: string, at?: CodePlace) => void,
): Promise<boolean> =>
  settleOnce(state, fetchedOnce, {
    waits,
    checks: [
      ...pickUp.before,
      creditAllows(pickUp),
      async () => ((await codesAreGood(pickUp, mend)) ? null : givenUp),
      ...pickUp.after,
      pickUp.again ?? (() => null),
    ],
    sent: () => pickUp.sent,
    ended: (_, made) => pickUp.ended(made),
    again: pickUp.again,
  });

const creditAllows =
  ({ memberId, taken }: Pick<PickUp, 'memberId' | 'taken'>): Step =>
  () => {
    const rule = setting('posDepositCreditBookCheck');
    if (!rule || rule === '0') return null;
    const answer = heard(answerTo([DEPOSITS, 'queryDepositCreditBookMoney', memberId, asItCame(taken)]));
    if (answer.end !== 'refused') return null;
    if (rule === '2') return inBox(answer.info, 'error');
    return ask({ title: `${answer.info},是否继续？`, confirm: '确认' });
  };

function codesAreGood(
  { coded: goods, codes, lines, doubted }: Pick<PickUp, 'coded' | 'codes' | 'lines' | 'doubted'>,
  mend: (goodsId: string, at?: CodePlace) => void,
): Promise<boolean> {
  const asked = toJson({ goodsSalesDetailSecurityList: codes });
  const method = setting('checkSalesRepeatBottomCodeFlag')
    ? 'checkSalesRepeatBottomCode'
    : 'checkSalesValidBottomCode';
  const askStore = () => answerTo([CODES, method, asked, '', lines]);
  return codesFit({ goods, rules: pickRules, askStore: goods.length > 0 ? askStore : null, doubted }, mend);
}

export const hasGuide =
  (guide: GuideRecord | null, pickUp: 'pickUpGoods' | 'depositPickingUp'): Step =>
  () =>
    guide || !setting('isDepositGuide')
      ? null
      : lacksGuide(inBox('请选择寄存提取导购', 'warning'), () => runOperation(pickUp));

export const takesSome =
  (goods: readonly { pickInNumber: number }[]): Step =>
  () =>
    goods.some(({ pickInNumber }) => pickInNumber > 0) ? null : inBox('请选择需要取货商品', 'warning');
