/** An exchange is settled: its codes are checked, its guide is named, the cashier is asked, and it is sent once. */
import { toJson } from '@/backend/contract';
import type { ExchangedLine, ExchangeHeader } from '@/backend/contract/goods-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { daysAgo } from '@/core/dates';
import { setting } from '@/core/settings';
import type { GuideRecord } from '@/services/people/guides';
import type { SentOnce } from '@/services/sent-once-old';
import type { CodePlace } from '@/view/codes/code-faults';
import { inBox } from '@/view/pay/pay-screen';
import { ask, givenUp, type RunState, sendDocumentOld, settleRun } from '@/view/pay/settle-run';
import { MOST_RECORDS, wholeDays } from '@/view/records/record-list';
import { exchangeCodesFit } from './exchange-codes';
import { codesBack, type StagedExchange, type StagedLine, sentLine } from './staged-exchange';

export const EXCHANGES = 'com.qom.pos.goods.GoodsExchangeUtils';

export interface SentExchange {
  header: ExchangeHeader;
  sale: GoodsSales;
  lines: ExchangedLine[];
  guide: GuideRecord;
}

/** After no answer the sale tells: it is booked when as many units fewer can be exchanged. */
export const onceBySale = (salesNo: string): SentOnce<SentExchange, { exchangeNo: string }> => ({
  key: `exchange of ${salesNo}`,
  send: ({ header, sale, lines, guide }) =>
    answerTo([
      ...([EXCHANGES, 'submitExchangeDate', toJson(header), toJson(lines)] as const),
      ...([guide.id, sale.memberId || null] as const),
    ]),
  look({ lines }) {
    const answer = answerTo([EXCHANGES, 'queryExchangeGoodsSalesDetailBySalesNo', salesNo, ownShopId()]);
    if (answer.end !== 'done' || !answer.data) return null;
    const now = answer.data.exchangeDetailList;
    const moving = lines.filter(({ currentExchangeNum }) => currentExchangeNum > 0);
    return (
      moving.length > 0 &&
      moving.every(({ tempCode, nowAllowExchangeNum }) => {
        const line = now.find((each) => each.tempCode === tempCode);
        return Number(line?.allowExchangeNum ?? 0) <= nowAllowExchangeNum;
      })
    );
  },
});

/** Of what the till has found by itself the list tells the number. */
export function foundAs({ sale }: SentExchange): string | null {
  const today = wholeDays({ text: '', begin: daysAgo(0), end: daysAgo(0) });
  const answer = answerTo([
    ...([EXCHANGES, 'searchExchangeGoodsOrder', ownShopId(), '', sale.salesNo, ''] as const),
    ...([...today, 0, MOST_RECORDS] as const),
  ]);
  return (answer.end === 'done' && answer.data?.goodsSalesExchangeList[0]?.exchageNo) || null;
}

const headerOf = (staged: StagedExchange): ExchangeHeader => {
  const { salesNo } = staged.sale;
  const namesCodes = setting('isSecurityCodeFlag') && setting('refundNeedBottomCode') !== 'nocheck';
  return namesCodes ? { salesNo, goodsSalesDetailSecurityList: codesBack(staged) } : { salesNo };
};

interface Settlement {
  staged: StagedExchange;
  guide: GuideRecord | null;
  chooseGuide(): void;
  mendBack(goodsId: string, at?: CodePlace): void;
  mendOut(line: StagedLine): void;
  ended(sent: SentExchange, made: { exchangeNo: string } | null): void;
}

export const settleExchange = (
  state: RunState,
  { staged, guide, chooseGuide, mendBack, mendOut, ended }: Settlement,
): Promise<boolean> =>
  settleRun(state, {
    waits: '正在提交换货，请稍候…',
    confirm: () => true,
    checks: [
      async () => ((await exchangeCodesFit(staged, mendBack, mendOut)) ? null : givenUp),
      () => (guide ? null : { ...inBox('请先选择导购！', 'info'), opens: chooseGuide }),
      () =>
        ask({
          title: '换货操作',
          text: '请确认需要进行换货!',
          kind: 'info',
          cancel: '取消',
          confirm: '确认',
        }),
    ],
    send: async () => {
      const { sale } = staged;
      const sent = { header: headerOf(staged), sale, lines: staged.lines.map(sentLine), guide: guide! };
      return sendDocumentOld(onceBySale(sale.salesNo), sent, ended);
    },
  });
