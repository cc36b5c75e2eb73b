/**
 * What the store is asked before money goes back. Each check stands alone: a screen that takes goods back without this
 * dialog runs them with its own texts.
 */

import { CASH_REFUNDS, COUPONS, GOODS } from '@/backend/contract/classes';
import type { PointsTakenBack, RebateOfReturn } from '@/backend/contract/returns';
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, nodeAjax, refusalIn, silentStore } from '@/core/calls/backend';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { initMemberCheckModal } from '@/global/member-proof/ask-proof';
import { queryMsMemberById } from '@/services/people/current-member';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask, givenUp } from '@/view/pay/settle-run';
import { goodsAmount } from './goods-amount';
import { isCoupon, isUntouched } from './money-back';
import { type Refund, type RefundCheck, type RefundFacts, returnedLines } from './refund';
import { isWhole } from './route-rules';

const noData = inBox('没有查找到数据', 'warning');

type Checked = { refusal: Refusal } | { facts: RefundFacts };

/** The checks one after the other, until one refuses. */
export async function checkRefund(
  refund: Refund,
  checks: RefundCheck[],
  payLines: RefundFacts['payLines'],
): Promise<Checked> {
  const facts: RefundFacts = {
    rebate: null,
    points: 0,
    promotionBooks: { sent: [], shown: [] },
    notice: '',
    payLines,
  };
  for (const check of checks) {
    const refusal = await check(refund, facts);
    if (refusal) return { refusal };
  }
  return { facts };
}

export function tellRefusal({ text, box }: Refusal): void {
  if (text) showBox({ title: '', kind: 'warning', ...box, text });
}

export const returnButtons = { confirm: '继续退货', cancel: '取消退货' };

/** The sale had earned a rebate: what the member's book doesn't cover of it stays in the shop. */
export const rebateCheck =
  (buttons = returnButtons): RefundCheck =>
  async (refund, facts) => {
    cleanCashShare(refund, null);
    const answer = answerTo([
      CASH_REFUNDS,
      'refundCash',
      asItCame(refund.sale ?? headerWithoutSale(refund)),
      asItCame(returnedLines(refund)),
      refund.scale,
    ]);
    if (answer.end !== 'done') return inBox(refusalIn(answer), 'error');
    const { info, data } = answer;
    if (info === '2' && setting('posCashRefundMode') === '1') return topUpRebate(String(data ?? ''), refund);
    if (info === '0') return null;
    const rebate = data as RebateOfReturn | null;
    if (rebate && rebate.posCashRefundMode !== '0') {
      const { balance, giftBalance } = rebate.msAcctBookDef;
      const covered = Math.max(0, balance + giftBalance);
      const money = Math.max(0, Math.abs(rebate.cashMoney) - covered);
      const isCapped = rebate.posCashRefundMode === '3' && info !== '1';
      const question = info === '1' ? '' : info;
      facts.rebate = { earned: Math.abs(rebate.cashMoney), money, isCapped, question };
      cleanCashShare(refund, rebate);
    }
    return info === '1' || !info ? null : ask({ text: info, ...buttons });
  };

/** The member can put money onto his rebates first. The return ends in any case. */
async function topUpRebate(text: string, { member, sale }: Refund): Promise<Refusal> {
  const question = { title: '操作提示', text, kind: 'warning' } as const;
  const memberId = member?.id ?? sale?.memberId ?? '';
  if (await agreesTo({ ...question, confirm: '充值返利', cancel: '取消', cancelFirst: true }))
    runOperation('redirectPath', `/pay/recharge?cleanShopCard=salesRebate&memberId=${memberId}`, true);
  return givenUp;
}

/** Where and when goods come back without a sale, whose they are, and what they are worth. */
function headerWithoutSale(refund: Refund) {
  const { context, member } = refund;
  const { total, gainsLoss } = goodsAmount(refund);
  const ofMember = member && { memberId: member.id, memberNo: member.no };
  return { ...context, ...ofMember, realPay: -total, gainsLoss: -gainsLoss };
}

/** Header and lines carry their shares of the rebate, as the store has told them last. */
function cleanCashShare({ sale, lines }: Refund, rebate: RebateOfReturn | null): void {
  const shareOf = ({
    realRebateDiscountAmount,
    remainingCashShareMoney,
  }: Partial<RebateOfReturn['salesInfo']>) => ({
    realRebateDiscountAmount,
    remainingCashShareMoney,
  });
  if (sale) Object.assign(sale, shareOf(rebate?.salesInfo ?? {}));
  for (const line of lines) {
    const share = rebate?.salesDetais?.find(({ exField19 }) => exField19 === line.exField19);
    Object.assign(line, shareOf(share ?? {}));
  }
}

export const paidByCoupon = ({ payWay }: GoodsSalesPay): boolean =>
  isCoupon(app.shopPayWays.find(({ type }) => type === payWay));

const promotedText = '参与了用券或参与了立减或赠品促销的单据不允许部分退货';

/** What keeps a part of a sale from coming back alone. */
export const partCheck =
  ({ goesOnAfterFailure = false, promoted = promotedText } = {}): RefundCheck =>
  async (refund, facts) => {
    const { sale, lines } = refund;
    if (!sale || isWhole(refund)) return null;
    const paid = facts.payLines();
    if (paid.some(({ exField1 }) => exField1)) return inBox('参与支付优惠活动不允许部分退款', 'warning', '');
    const isPromoted = lines.some(({ ticketId, ispromotion }) => ticketId || ispromotion === '1');
    if (setting('posPromotionPartRefundMode') === '3' && (isPromoted || paid.some(paidByCoupon)))
      return inBox(promoted, 'warning', '');
    if (sale.sendTicketFlag !== '1') return null;
    const gave = answerTo([COUPONS, 'checkSendTicketBySalesId', sale.id]);
    if (gave.end !== 'done') return goesOnAfterFailure ? null : inBox(refusalIn(gave), 'error');
    const isBarred = gave.data?.normalGoodsTicketFlag || gave.data?.giftGoodsTicketFlag;
    return isBarred ? inBox('原销售单参与发券，不允许部分退款', 'warning', '') : null;
  };

/** Stored value that a promotion had given goes back with the goods, also below zero when the cashier agrees. */
export const promotionBooksCheck =
  (title = '余额不足账本，退款成功扣减为负数'): RefundCheck =>
  async (refund, facts) => {
    if (!refund.sale) return null;
    const lines = asItCame(returnedLines(refund));
    const answer = answerTo([GOODS, 'calculatePromotionAcctBook', refund.sale.salesNo, lines]);
    if (answer.end !== 'done') return inBox(refusalIn(answer), 'error');
    // Promotions had given nothing.
    if (!answer.data) return null;
    const { promotionAcctBookList, showPromotionAcctBookList, showTips } = answer.data;
    facts.promotionBooks = { sent: promotionAcctBookList, shown: showPromotionAcctBookList };
    return showTips ? ask({ title, text: showTips, noEscape: true }) : null;
  };

type PointsAnswer = { end: 'done'; points: PointsTakenBack | null } | { end: 'failed'; refusal: Refusal };

/** Null points: the member needn't have the points that are taken back. `saved`: as they stand after the refund. */
export function pointsTakenBack(refund: Refund, saved?: true): PointsAnswer {
  const { sale, scale, member } = refund;
  let answer: PointsAnswer = { end: 'failed', refusal: inBox(silentStore, 'error') };
  const lines = returnedLines(refund);
  nodeAjax(
    [
      GOODS,
      'calculateGoodsPoints4Refund',
      sale?.salesNo ?? '',
      sale ? scale : 'NOSALES',
      member?.id ?? '',
      lines.length > 0 ? asItCame(lines) : '',
      ...(saved ? ([true] as const) : ([] as const)),
    ],
    {
      success: ({ result, data, needNotCheck }) => {
        if (needNotCheck) answer = { end: 'done', points: null };
        else if (result === 'success' && data) answer = { end: 'done', points: data };
        else if (result) answer = { end: 'failed', refusal: noData };
      },
      error: ({ info }) => {
        answer = { end: 'failed', refusal: inBox(String(info ?? '请求失败'), 'error') };
      },
      unreachable: (failure) => console.error('calculateGoodsPoints4Refund', failure),
    },
  );
  return answer;
}

/** The cashier reads how many points are taken back, and whether the goods may come back all the same. */
export const pointsTexts = { taken: '退货扣减积分', goOn: '，是否继续退货？', refused: '，不允许退货' };

/** Goods take back the points that they had earned. Who has spent them may still return goods that earned none. */
export const pointsCheck =
  (texts = pointsTexts): RefundCheck =>
  async (refund, facts) => {
    if (!setting('usePosPointLimit')) return null;
    if (!refund.member) {
      if (refund.sale?.memberId) facts.notice = '没有取到会员资料，会员积分保持不变';
      return null;
    }
    const answer = pointsTakenBack(refund);
    if (answer.end === 'failed') return answer.refusal;
    if (!answer.points) return null;
    const { remainPointAmount: remain, refundPointAmount: taken } = answer.points;
    facts.points = taken;
    const paid = facts.payLines().filter((line) => line.payWay === 'pointpay' && !isUntouched(line));
    const back = paid.reduce((sum, { info3 }) => sum + Math.abs(Number(info3 ?? 0)), 0);
    const mode = setting('returnGoodsPointCheck');
    if (taken === 0 || remain - taken + back >= 0 || mode === '1') return null;

    const parts = [`${texts.taken}：${taken}`, `当前剩余积分：${remain}`];
    if (back > 0) parts.push(`积分抵现退还积分：${back}`);
    const less = back > 0 ? '（当前剩余积分 + 抵现退还积分）' : '当前剩余积分';
    const text = `${parts.join('，')}，退货扣减积分大于${less}`;
    return mode === '3'
      ? inBox(text + texts.refused, 'warning', '')
      : ask({ title: '', text: text + texts.goOn });
  };

/**
 * The store may not have told whose sale it is when it was loaded. Without the member neither proof nor points are
 * looked at.
 */
export const memberKnown: RefundCheck = async (refund) => {
  const { sale } = refund;
  if (!sale?.memberId || refund.member) return null;
  refund.member = queryMsMemberById(sale.memberId) ?? null;
  if (refund.member) sale.memberNo = refund.member.no;
  else if (setting('posUseGoodsAuthReturnGoods').length > 0)
    return inBox('没有取到会员资料，无法验证会员，请稍后重试', 'warning');
  return null;
};

/** Where the shop asks for it, the member says that it is he who gets the money. */
export const memberProof: RefundCheck = async ({ member }) =>
  member && (await initMemberCheckModal('msReturnGooods', member)) === 'none' ? givenUp : null;
