/** An exchange is settled: its codes are checked, its guide is named, the cashier is asked, and it is sent once. */

import type { ExchangeHeader } from '@/backend/contract/goods-exchange-utils';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import type { GuideRecord } from '@/services/people/guides';
import type { CodePlace } from '@/view/codes/code-faults';
import { inBox, lacksGuide } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState } from '@/view/pay/settle-run';
import { notLeftOpenForMoney } from '@/view/refund/not-left-open';
import { settleOnce } from '@/view/submissions/settle-once';
import { type CodesToMend, exchangeCodesFit } from './exchange-codes';
import { exchangedOnce } from './exchanged-once';
import { codesBack, type StagedExchange, type StagedLine, sentLine } from './staged-exchange';

/**
 * The key `goodsSalesDetailSecurityList` is left out altogether, not sent empty, unless both
 * settings call for it; `codesBack` runs only in that case.
 */
const headerOf = (staged: StagedExchange): ExchangeHeader => {
  const { salesNo } = staged.sale;
  const namesCodes = setting('isSecurityCodeFlag') && setting('refundNeedBottomCode') !== 'nocheck';
  return namesCodes ? { salesNo, goodsSalesDetailSecurityList: codesBack(staged) } : { salesNo };
};

/**
 * Both mend callbacks are handed on to `exchangeCodesFit` and never called here; only `ended` is.
 */
interface Settlement {
  staged: StagedExchange;
  guide: GuideRecord | null;
  mendBack(goodsId: string, at?: CodePlace): void;
  mendOut(line: StagedLine, codes: CodesToMend): void;
  /** Without a number the customer has no slip yet. */
  ended(exchangeNo: string | undefined): void;
}

/**
 * A check that has no objection yields null, so a true answer from `exchangeCodesFit` becomes null
 * and a false one `givenUp`. The guide is the one passed in with this call: one chosen later
 * counts only when `settleExchange` is called again.
 */
export const settleExchange = (
  state: RunState,
  { staged, guide, mendBack, mendOut, ended }: Settlement,
): Promise<boolean> =>
  settleOnce(state, exchangedOnce, {
    waits: '正在提交换货，请稍候…',
    checks: [
      () => notLeftOpenForMoney(staged),
      async () => ((await exchangeCodesFit(staged, mendBack, mendOut)) ? null : givenUp),
      () =>
        guide ? null : lacksGuide(inBox('请先选择导购！', 'info'), () => runOperation('exchangeGoodsSettle')),
      () =>
        ask({
          title: '换货操作',
          text: '请确认需要进行换货!',
          kind: 'info',
          cancel: '取消',
          confirm: '确认',
        }),
    ],
    // The `!` on `guide` rests on the guide check above, which yields null only when there is a
    // guide.
    sent: () => ({
      header: headerOf(staged),
      sale: staged.sale,
      lines: staged.lines.map(sentLine),
      guide: guide!,
    }),
    // `made` may be absent; `ended` then gets undefined, just as for an answer without a number.
    ended: (_, made) => ended(made?.exchangeNo),
  });
