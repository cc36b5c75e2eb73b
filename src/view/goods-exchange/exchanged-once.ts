/** Goods of a sale were exchanged for others of the same worth: the submission, and what the store's records say of it. */

import { toJson } from '@/backend/contract';
import { GOODS_EXCHANGES } from '@/backend/contract/classes';
import type {
  ExchangedLine,
  ExchangeHeader,
  GoodsExchangeOrder,
} from '@/backend/contract/goods-exchange-utils';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { ownShopId } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { today } from '@/core/dates';
import { addSalesGrantPermissionsRecord } from '@/global/grant-records';
import { isSameMove, type MovedGoods, movedText, moveKey, movesToRead } from '@/services/goods/moved-goods';
import type { GuideRecord } from '@/services/people/guides';
import type { SentOnce } from '@/services/sent-once';
import { MOST_RECORDS } from '@/view/records/record-list';
import { printGoodsExchange } from './goods-exchange-slip';

interface SentExchange {
  header: ExchangeHeader;
  sale: GoodsSales;
  lines: ExchangedLine[];
  guide: GuideRecord;
}

/** Old goods and new ones, line by line. */
const swapped = ({ lines }: SentExchange): MovedGoods[] =>
  lines.flatMap(({ goodsName, goodsSalesExchangeDetailList: substitutes }) =>
    substitutes.map(({ name, exNum }) => swap(goodsName, name, Number(exNum))),
  );

/**
 * Makes one article of the pair, so that old and new goods are compared together: milk for milk
 * reads '奶粉换奶粉'. What was sent and what the store recorded must both pass through here, or the
 * same exchange would no longer match itself.
 */
function swap(goodsName: string, newGoodsName = '', units = 0): MovedGoods {
  const both = `${goodsName}换${newGoodsName}`;
  return { goodsId: both, goodsName: both, units };
}

/** Exchanges of the sale since then; null where the store doesn't say. */
function exchangesOf({ sale }: SentExchange, since: string) {
  const answer = answerTo([
    GOODS_EXCHANGES,
    'searchExchangeGoodsOrder',
    ownShopId(),
    '',
    sale.salesNo,
    '',
    since,
    `${today()} 23:59:59`,
    0,
    MOST_RECORDS,
  ]);
  // An empty list says that there were no exchanges, null that nobody knows. `look` depends on the
  // difference.
  return answer.end === 'done' ? (answer.data?.goodsSalesExchangeList ?? []) : null;
}

/**
 * Costs a call for each exchange, which is why the list is narrowed to the sale and the time
 * beforehand.
 */
function withGoods({ exchageNo, exchangeDate }: GoodsExchangeOrder) {
  const details = answerTo([GOODS_EXCHANGES, 'searchExchangeGoodsDetail', null, exchageNo]);
  const lines = (details.end === 'done' && details.data?.exchangeDetailList) || [];
  const goods = lines.map((line) => swap(line.goodsName, line.newGoodsName, line.exNum));
  return { no: exchageNo, date: exchangeDate, goods };
}

/** An exchange has its own number; the sale only counts what can still be exchanged of each line. */
export const exchangedOnce: SentOnce<SentExchange, { exchangeNo: string }> = {
  kind: 'goodsExchange',
  screen: '/exchangeGoods/form',
  // The sale alone is the key, whatever goods were chosen; those are told apart by `thingOf`.
  keyOf: ({ sale }) => sale.salesNo,
  nameOf: (sent) => `换货 ${movedText(swapped(sent))} ${sent.sale.msName ?? ''} ${sent.sale.salesNo}`,
  thingOf: (sent) => moveKey(swapped(sent)),
  send: ({ header, sale, lines, guide }, named) =>
    answerTo(
      [
        GOODS_EXCHANGES,
        'submitExchangeDate',
        toJson(header),
        asItCame(lines),
        guide.id,
        sale.memberId || null,
      ],
      named,
    ),
  // An answer without a number isn't enough, because the record, the grants and the slip all hang
  // on it.
  isWhole: (made) => Boolean(made?.exchangeNo),
  recordIn: ({ exchangeNo }) => exchangeNo,
  // Another till may have swapped just the same.
  before: (sent) => (exchangesOf(sent, `${today()} 00:00:00`) ?? []).map(({ exchageNo }) => exchageNo),
  // Looks for an exchange with the same goods that wasn't there before. Failing that, the sale's
  // open units can prove that nothing arrived; they can't prove that something did. Null as the
  // whole result means that the store didn't answer one of the two questions.
  look(sent, { since, others }) {
    const { salesNo } = sent.sale;
    const answer = answerTo([
      GOODS_EXCHANGES,
      'queryExchangeGoodsSalesDetailBySalesNo',
      salesNo,
      ownShopId(),
    ]);
    const made = exchangesOf(sent, since)?.map(withGoods);
    if (answer.end !== 'done' || !answer.data || !made) return null;
    const own = made.find(({ no, goods }) => !others.includes(no) && isSameMove(goods, swapped(sent)));
    if (own) return { has: true, record: own.no, told: { exchangeNo: own.no } };
    const now = answer.data.exchangeDetailList;
    // `nowAllowExchangeNum` is what would be left after this exchange. Of 3 open units with 1
    // exchanged it is 2: if the store still says 3, that unit was never taken. If it says 2,
    // another exchange may have used it, so the result stays undecided. Lines without exchanged
    // units have no say, and a line that the store no longer lists counts as 0 and proves nothing.
    const isLeft = sent.lines.some(({ tempCode, currentExchangeNum, nowAllowExchangeNum }) => {
      const line = now.find((each) => each.tempCode === tempCode);
      return currentExchangeNum > 0 && Number(line?.allowExchangeNum ?? 0) > nowAllowExchangeNum;
    });
    return { has: isLeft ? false : null, list: movesToRead('换货单', made, others) };
  },
  /** Without the number of the exchange the store prints nothing. */
  finish({ sale, lines, guide }, made) {
    if (!made?.exchangeNo) return;
    const { exchangeNo } = made;
    // Comes before the print, so the grants are noted even if the slip fails.
    addSalesGrantPermissionsRecord('exchangeGoodsToken', exchangeNo);
    // The answer is handed over whatever its end: printGoodsExchange tells the cashier of a
    // failure, and the exchange stays done.
    printGoodsExchange(answerTo([GOODS_EXCHANGES, 'getPrintMsg', asItCame(lines), exchangeNo]), {
      exchangeNo,
      member: { mobile: sale.msMobile, no: sale.memberNo, name: sale.msName },
      guide,
    });
  },
};
