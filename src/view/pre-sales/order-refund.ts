/** An order is given up, and all that was paid for it goes back. A refund that hangs is brought to its end. */

import { toJson } from '@/backend/contract';
import { GOODS, PRE_SALES } from '@/backend/contract/classes';
import type { PreSalesOrder, PreSalesRefundInfo } from '@/backend/contract/pre-sales-order';
import type { UsedGiftedCoupons } from '@/backend/contract/returns';
import type { UnfinishedPayLine } from '@/backend/contract/sales-record';
import type { SettlementResult } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { agreesTo, type BoxOptions, showBox, warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { discountOf } from '@/services/goods/goods-discount';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import { moneyText } from '@/services/money';
import type { Seen } from '@/services/sent-once';
import { cashIn } from '@/view/pay/later/cash-beside-phone';
import { filedAs } from '@/view/pay/later/filed-document';
import { onlineLine } from '@/view/pay/later/unfinished-payment';
import { inBox, inLine, type Refusal } from '@/view/pay/pay-screen';
import { isLocked } from '@/view/pay/sent-document';
import { ask } from '@/view/pay/settle-run';
import { tellWithCash } from '@/view/pay/tell-paid';
import type { ConfirmCheck, ReadyRefund, RefundCheck } from '@/view/refund/refund';
import { refundDocument } from '@/view/refund/refund-document';
import { refundHolderOf } from '@/view/refund/refund-holder';
import { cashBack, isOneWay, refundedMoney, refundWayText } from '@/view/refund/refund-request';
import { printRefund, refundSlip } from '@/view/refund/refund-slip';
import { orderRoutes } from '@/view/refund/route-rules';
import { finishRefund, type RefundEnd } from '@/view/refund/unfinished-refund';
import { leadingTo, mayOpenRecords } from '@/view/returns/return-refusal';
import { fetchedText } from '@/view/slips/fetched-before';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { memberOf } from '@/view/slips/print-again';
import { printSlips } from '@/view/slips/print-slips';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import { paidWays } from '@/view/slips/stored-receipt';
import type { Changed } from '@/view/stored-sales/open-document';
import { isRefund } from './order-actions';
import { isGoods } from './order-figures';
import { orderNow, paidBackNo, type StoredOrder } from './order-records';
import { asSale } from './order-slips';

const booking = ({ name }: PreSaleModel) => ({ type: 'refundpresales', purpose: `取消${name}` });

/** Opens the refund of an order, or goes on with the one that was sent. The refund itself may be chosen too. */
export function refundOrder(model: PreSaleModel, chosen: StoredOrder, changed: Changed): Promise<void> {
  const id = paidBackNo(chosen.order);
  const order = { ...chosen.order, id };
  const { name } = model;
  const total = model.paidBack(order);
  // The rounding of the whole order is no part of an advance.
  const gainsLoss = total === order.realPay ? order.gainsLoss : 0;
  const member = memberOf(order);
  return refundDocument({
    no: id,
    kind: model.businessType,
    member: member.id ? { ...member, id: member.id } : null,
    paid: { total, gainsLoss },
    before: [fetchedGoods(order)],
    routes: orderRoutes,
    question: `是否确认取消${name}？`,
    checks: model.givesCoupons ? [usedGifts(order)] : [],
    save({ requestId, payment }, named) {
      const record = toJson(recordOf(order, payment));
      const ways = [!isOneWay(payment), refundWayText(payment)] as const;
      return answerTo([PRE_SALES, 'refundPreSalesOrder', requestId, record, ...ways], named);
    },
    refused: (_, reason) => refusalOf(order, reason),
    look: () => orderGivenUp(order),
    online: booking(model),
    done(sent) {
      const { salesDate: date = '' } = sent.saved ?? {};
      const { total } = sent.payment;
      const own = { ...heading(model, { ...chosen, order }), date, goodsMoney: total, payMoney: total };
      printRefund(sent, refundSlip(sent, 'refundpresales', '', own), true);
      tellWithCash(`取消${name}成功！`, cashBack(sent));
      changed.ended(id);
    },
  });
}

/** An order that has become a sale has to come back as a sale. */
function refusalOf({ orderSalesId: salesId }: PreSalesOrder, text: string): Refusal {
  if (!salesId || !mayOpenRecords()) return inLine(text);
  const model = { salesId, type: 'salesReturn', isFinished: true };
  return { text, opens: () => showBox(leadingTo('/pay/sale-data', model, '查看销售单', '关闭', { text })) };
}

/** An order is given up once, and then names its refund. */
function orderGivenUp(order: PreSalesOrder): Seen<SettlementResult> | null {
  const now = orderNow(order);
  if (!now) return null;
  const { orderRefundId, salesFlag } = now.preSalesOrder;
  return orderRefundId ? filedAs(orderRefundId) : { has: salesFlag === 'CANCEL' };
}

/** All that was fetched has to come back first. */
const fetchedGoods =
  ({ id }: PreSalesOrder): RefundCheck =>
  (_, facts) => {
    const answer = answerTo([PRE_SALES, 'queryPreSalesOrderPickSumList', id]);
    const list = (answer.end === 'done' && answer.data?.pickGoodsList) || [];
    if (list.length > 0) facts.notice = `请先收回已提取的商品：${fetchedText(list)}`;
    // The order can be given up all the same.
    if (answer.end !== 'done') facts.notice = `没有读到已提取的商品：${refusalIn(answer)}`;
    return Promise.resolve(null);
  };

/** An order's refund is a record with its money below 0. */
function recordOf(order: PreSalesOrder, ready: ReadyRefund): PreSalesRefundInfo {
  const { id, memberId, memberNo: no, discountMoney = 0, realFreight } = order;
  const money = refundedMoney(ready);
  return {
    ...money,
    id,
    salesNo: id,
    memberId,
    memberNo: no,
    duePay: realFreight === undefined ? money.realPay - money.gainsLoss : -Math.abs(realFreight),
    discount: -Math.abs(discountMoney),
    returnChange: 0,
  };
}

/** Coupons had come with the order, and may be used by now. */
const usedGifts =
  (order: PreSalesOrder): ConfirmCheck =>
  async (ready) => {
    const answer: Answer<UsedGiftedCoupons | null> = answerTo([
      PRE_SALES,
      'preSaleGivenTicketUsedAfterCancel',
      toJson(recordOf(order, ready)),
    ]);
    if (answer.end === 'unknown') return inBox(refusalIn(answer), 'error');
    const used = answer.data as UsedGiftedCoupons | null;
    const numbers = `已使用的优惠券信息：\n${used?.ticketNos ?? ''}`;
    if (answer.end === 'refused')
      return used?.ticketsNum ? inBox(numbers, 'warning', usedText(used)) : inBox(answer.info, 'warning', '');
    return used?.ticketsNum ? ask({ title: `${usedText(used)}，是否继续退款？`, text: numbers }) : null;
  };

function usedText({
  ticketsNum = 0,
  ticketsMoney = 0,
  deductionCount = 0,
  discountCount = 0,
}: UsedGiftedCoupons): string {
  const kinds = [
    ...(deductionCount > 0 ? [`抵扣券${deductionCount}张`] : []),
    ...(discountCount > 0 ? [`折扣券${discountCount}张`] : []),
  ];
  const areAllNamed = [deductionCount, discountCount].includes(ticketsNum);
  const others = areAllNamed || ticketsMoney <= 0 ? [] : [`其余优惠券金额为：${ticketsMoney}元`];
  const which = kinds.length > 0 ? `其中${[...kinds, ...others].join('，')}` : `金额为：${ticketsMoney}元`;
  return `本单不允许退货，因为赠送的优惠券有${ticketsNum}张已使用，${which}`;
}

/** What stands on the slip, however the money went back. */
function heading({ name, activityType }: PreSaleModel, { order, lines }: StoredOrder): PrintData {
  return {
    ...goodsToPrint(
      lines.map((line) => ({
        ...line,
        salesNumber: -Math.abs(line.salesNumber),
        totalPrice: -line.dealPrice * Math.abs(line.salesNumber),
      })),
    ),
    ...buyer(memberOf(order)),
    title: `${name}取消退款`,
    preSalesActivityType: activityType,
    salesNo: order.id,
    promotion: discountOf(lines.filter(isGoods)),
  };
}

/** The provider hasn't confirmed that the customer has his money. */
const unconfirmed = '系统未查询到退款信息';

/** Asks what became of a refund. Nothing is paid back before the provider has clearly said that nothing was. */
export async function finishOrderRefund(
  model: PreSaleModel,
  stored: StoredOrder,
  changed: Changed,
): Promise<void> {
  const { order } = stored;
  const holder = refundHolderOf(paidBackNo(order));
  const refundNo = isRefund(order) ? order.id : order.orderRefundId || holder.sent?.saved?.salesNo;
  const documentNo = refundNo || order.id;
  const answer = answerTo([GOODS, 'queryAllGoodsSalesPay', documentNo]);
  const all = (answer.end === 'done' && answer.data) || [];
  if (all.length === 0) {
    // What this till has sent it can ask about itself.
    if (answer.end === 'done' && isLocked(holder)) await refundOrder(model, stored, changed);
    else await warn(refusalIn(answer) ?? '没有查找到数据', { title: '', kind: 'error' });
    return;
  }
  const lines = all.filter(({ payStatus }) => String(payStatus) !== '1');
  // Another till, or the back office, may have finished what this one had sent. Only the refund's own pay lines tell
  // that, not those of the order.
  const isBooked = Boolean(refundNo) && onlineLine(all) !== undefined && lines.length === 0;
  if (isBooked && !isLocked(holder)) {
    tellInPassing('没有未完成的退款');
    return;
  }
  const known: RefundEnd = isBooked
    ? { end: 'booked' }
    : await finishRefund({ documentNo, lines, booking: booking(model) });
  switch (known.end) {
    case 'booked':
      holder.sent = null;
      printFound(model, stored, all);
      tellWithCash('退款成功,订单自动更新', cashIn(all));
      changed.ended(order.id);
      break;
    case 'unbooked':
      await warn(known.text, { title: '', kind: 'error' });
      break;
    case 'sentBack':
    case 'neverPaid': {
      const money = moneyText(Math.abs(sumOf(lines)));
      const forOffice = `请将退款单号${documentNo}和金额${money}告知后台处理。`;
      if (!isLocked(holder)) await warn(forOffice, { title: unconfirmed, confirm: '关闭' });
      else if (await agreesTo({ title: unconfirmed, kind: 'warning', ...sendingAgain(forOffice) }))
        await refundOrder(model, stored, changed);
      break;
    }
    case 'offline':
      if (isLocked(holder)) await refundOrder(model, stored, changed);
      else await warn('非在线支付方式不支持重新支付', { title: '' });
      break;
    default:
      await warn(known.text, { title: unconfirmed, confirm: '关闭' });
  }
}

const sendingAgain = (forOffice: string): BoxOptions => ({
  text: `支付平台没有退款给顾客。可以原样重新退款；仍不成功时，${forOffice}`,
  confirm: '重新退款',
  cancel: '关闭',
  cancelFirst: true,
});

const sumOf = (lines: UnfinishedPayLine[]) => lines.reduce((sum, { payMoney }) => sum + payMoney, 0);

/** The slip of a refund that was found, as the store has it. */
function printFound(model: PreSaleModel, stored: StoredOrder, lines: UnfinishedPayLine[]): void {
  const money = Math.abs(sumOf(lines));
  const amounts = { receivedPrice: money, totalPrice: money, goodsMoney: money, payMoney: money };
  const ways = paidWays({ ...asSale(stored.order), salesType: '2', returnChange: 0 }, lines);
  const data = { ...heading(model, stored), ...amounts, dibsPrice: 0, paytype: ways };
  const slip: Slip = {
    tplType: 'refundpresales',
    data: { ...data, shopPayWays: app.shopPayWays, date: stored.order.salesDate },
  };
  printSlips(copiesOf(slip, setting('posPrintNum')));
}
