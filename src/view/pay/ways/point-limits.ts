/** How far points may pay: the shop limits them for the order and for the goods, and other ways leave them the rest. */

import { toJson } from '@/backend/contract';
import { BOOKS, GOODS } from '@/backend/contract/classes';
import type { PointsForCash } from '@/backend/contract/goods-base-utils';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { askAloud } from '@/core/calls/ask-aloud';
import { answerTo, refusalIn, silentStore } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { inYuan, type Money } from '@/services/money';
import type { PayDialog } from '../pay-screen';
import { dueNow } from '../received-money';
import { sharedLines, sharedMoney } from './pay-shares';

export interface PointLimits {
  due: Money;
  /** What the shop calls it. */
  dueName: string;
  /** The goods after cash rounding, and the freight after its coupons; 0 where points aren't counted against it. */
  total: Money;
  freight: Money;
  /** The most for the whole order, and the share of it that this is; none without a limit. */
  order: Money;
  ratio?: number;
  /** The most for the goods that points may pay for, the share of them that this is, and their names. */
  goods: Money;
  goodsRatio?: number;
  names: string[];
  /** What such goods still cost beside what else pays for them. */
  remain: Money;
}

/** Null: the store doesn't say. */
export function mostToPay(limits: PointLimits | string): Money | null {
  if (typeof limits === 'string') return null;
  const { due, order, freight, goods, goodsRatio, remain } = limits;
  return Math.max(0, Math.min(due, order + freight, goodsRatio ? goods + freight : due, remain));
}

/** A text: why the store doesn't say how far points may pay. Then they pay nothing. */
export function limitsOf(pay: PayDialog): PointLimits | string {
  const { total, stillDue } = dueNow(pay);
  const { credit, freight: price, freightDiscount } = pay.payable.due(pay.state.bargain);
  const freight = price - freightDiscount;
  const lines = sharedLines(pay);
  const open = total - credit;
  const told = lines.length > 0 ? askForLimits(pay, total) : undefined;
  if (typeof told === 'string') return told;
  const { remainOrderExchangeAmount = open, ratioLimit, goodsRatioLimit } = told ?? {};
  const marked = new Set(
    told?.salesGoodsList
      .filter(({ pointDeductionCfg }) => pointDeductionCfg)
      .map(({ goodsId, dealPrice }) => `${goodsId} ${dealPrice}`),
  );
  const counted = pay.screen.points?.withoutFreight ? 0 : freight;
  return {
    due: stillDue - freight + counted,
    dueName: pay.screen.points?.dueName ?? '',
    total,
    freight: counted,
    order: ratioLimit ? Math.round(total * ratioLimit) : open,
    ratio: ratioLimit || undefined,
    goods: Math.round(remainOrderExchangeAmount * (goodsRatioLimit ?? 0)),
    goodsRatio: goodsRatioLimit || undefined,
    names: lines
      .filter(({ goodsId, dealPrice }) => marked.has(`${goodsId} ${dealPrice}`))
      .map(({ goodsName }) => goodsName),
    remain: calRemainCanExchangePoint(pay, {
      lines,
      total,
      open,
      freight,
      atOpening: Math.min(remainOrderExchangeAmount, open),
    }),
  };
}

function askForLimits({ payable, asked, state }: PayDialog, total: Money): PointsForCash | string {
  if (asked.points) return asked.points;
  const lines = toJson(payable.lines(state.bargain));
  const answer = answerTo([GOODS, 'queryCurrentOrderAmount', lines, toJson(total)]);
  if (answer.end !== 'done') return refusalIn(answer);
  asked.points = answer.data ?? undefined;
  return asked.points ?? silentStore;
}

interface OpenAmounts extends Pick<PointLimits, 'total' | 'freight'> {
  lines: SalesGoodsLine[];
  /** What the goods still cost beside a credit. */
  open: Money;
  /** What points could pay of them before anything else did. */
  atOpening: Money;
}

/** What points may still pay beside the member's books, for the goods and for the freight. */
function calRemainCanExchangePoint(
  { state }: PayDialog,
  { lines, total, open, freight, atOpening }: OpenAmounts,
): Money {
  const told =
    setting('acctPayOpen') && lines.length > 0
      ? askAloud([GOODS, 'calRemainCanExchangePoint', toJson(lines), toJson(total)])
      : undefined;
  const beside = state.shares.leftForPoints ?? atOpening;
  const forGoods = told ? Math.min(told.remainOrderExchangeAmount, open) : beside;
  const onFreight = state.shares.freight.findLast(({ payWay }) => payWay === 'memberpay')?.payMoney ?? 0;
  const openFreight = freight - onFreight;
  const forFreight = openFreight > 0 && askAloud([BOOKS, 'selectPointPayFreight']) ? openFreight : 0;
  const unpaid = open + freight - sharedMoney(state, 'memberpay');
  return Math.max(0, Math.min(forGoods + forFreight, unpaid));
}

/** The figures of the messages are yuan without needless zeros. */
const figure = (money: Money) => String(inYuan(money));

const lineBreak = '\n';

/** How much would be allowed; null when the amount may be paid with points. */
export function amountRefusal(money: Money, limits: PointLimits): string | null {
  const { due, dueName, total, freight, order, ratio, goods, goodsRatio, names, remain } = limits;
  if (due < money) return `抵扣金额不能大于${dueName}，请重新输入积分`;
  if (order + freight < money) {
    const most = figure(order + freight);
    if (freight <= 0)
      return ratio
        ? `抵扣金额不能大于应收金额*${ratio}：${most}元，请重新输入积分`
        : `抵扣金额不能大于应收金额：${most}元，请重新输入积分`;
    return [
      `本单实际最多可抵扣金额为${ratio ? most : figure(order)}元,请重新输入积分。`,
      `1、允许抵扣运费金额为${figure(freight)}元；`,
      ratio
        ? `2、订单商品金额合计${figure(total)}元，可抵扣比例上限为${ratio}，订单商品最多只能抵扣${figure(order)}元`
        : `2、允许积分抵现的订单金额合计${figure(order - freight)}元；`,
    ].join(lineBreak);
  }
  if (goodsRatio && goods + freight < money) {
    const most = figure(goods + freight);
    const text =
      freight > 0
        ? [
            `本单实际最多可抵扣金额为${most}元,请重新输入积分。`,
            `1、允许抵扣运费金额为${figure(freight)}元；`,
            `2、允许积分抵现的商品金额合计${figure(remain - freight)}元，可抵扣比例上限为${goodsRatio}，商品最多只能抵扣${figure(goods)}元；`,
          ]
        : [
            `允许积分抵现的商品金额合计${figure(remain)}元，可抵扣比例上限为${goodsRatio}，最多只能抵扣${most}元，请重新输入积分。`,
          ];
    const allowed = names.length > 0 ? [`允许积分抵现的商品如下:${names.join('、')}。`] : [];
    return [...text, ...allowed].join(lineBreak);
  }
  return remain < money ? '抵扣金额不能大于当前最大可抵金额，请重新输入积分' : null;
}
