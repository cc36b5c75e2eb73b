/** Sends a sale to the store, and learns whether it counts as paid. Nothing here is done twice for one cart. */
import { answerTo } from '@/core/calls/backend';
import { dateFormat } from '@/core/dates';
import { setting } from '@/core/settings';
import { settlementSales } from '@/services/settlement-service';
import { newOnlineStage } from '@/view/pay/online-payment';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { inBox, inLine, type ReadyPayment, type Refusal } from '@/view/pay/pay-screen';
import type { Sale } from '../sale-state';
import { cartText, type SavedSale } from './sale-stage';
import { type ClosingMarks, payWayText, salesOrderRequest } from './sales-order-request';

const noAnswer = inLine('没有收到保存结果，该单可能已经保存。请按 Esc 返回，再次收款时将先核对。');
const noNumber = inBox('POS前台数据异常，请确认是否支付成功', 'error');
const stillAsking = inLine('上一次在线支付的结果还不清楚，请先用原来的支付方式再次确认。');

/** Null: the store has the sale. A saved sale is only sent again to take other pay ways, while it is unpaid. */
export function saveSale(sale: Sale, payment: ReadyPayment, marks: ClosingMarks): Refusal | null {
  const earlier = sale.stage?.saved;
  if (earlier?.online.confirmed) return null;
  if (earlier && payWayText(earlier.payment) === payWayText(payment)) {
    earlier.payment = payment;
    return null;
  }
  if (earlier?.online.uncertain) return stillAsking;

  const request = salesOrderRequest(sale, payment, marks);
  const date = dateFormat();
  sale.stage = { cart: cartText(sale), payment, saved: null };
  const answer = settlementSales(request);
  if (answer.end === 'refused') {
    sale.stage = earlier ? { ...sale.stage, saved: earlier } : null;
    return inLine(answer.info);
  }
  if (answer.end === 'unknown') return { ...noAnswer, mayExist: true };
  const { data: document } = answer;
  if (!document?.salesNo) return { ...noNumber, mayExist: true };
  const online = newOnlineStage(earlier?.online.attempts);
  const lines = JSON.parse(request.salesGoodsList ?? '[]');
  sale.stage.saved = { document, type: request.type, payment, date, lines, online };
  if (sale.tmpSalesId)
    console.log(
      `挂单解单销售单提交成功，支付待确认。挂单临时单号：${sale.tmpSalesId}, 销售单号：${document.salesNo}`,
    );
  return null;
}

/** These documents count as paid once they are saved. */
const paidWhenSaved = ['service', 'card', 'phone'];

/** Null when the saved sale is paid and stored; otherwise what the cashier is told. */
export function confirmPaid(sale: Sale, saved: SavedSale): Refusal | null {
  const { document, type } = saved;
  const unpaid = paidWhenSaved.includes(type) ? null : refusalOf(document.salesNo);
  const refusal = unpaid ?? (type === 'sales' && setting('posCheckSalesInfo') ? lostSale(sale, saved) : null);
  return refusal && { ...refusal, mayExist: true };
}

function refusalOf(salesNo: string): Refusal | null {
  const answer = answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'checkGoodsSalesPaySuccess', salesNo]);
  if (answer.end === 'done') return null;
  const unconfirmed = `销售单${salesNo}已保存，但没有确认支付结果。请按 Esc 返回后再次收款。`;
  return answer.end === 'unknown' ? inLine(unconfirmed) : inBox(answer.info || unconfirmed, 'error');
}

/** Asks whether the sale is really stored. Only a count of 0 lets the cashier do it again, unless money was taken. */
function lostSale(sale: Sale, { document: { salesNo }, online }: SavedSale): Refusal | null {
  const answer = answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'selectGoodsSalesCount', salesNo]);
  const count = answer.end === 'done' ? Number(answer.data ?? 0) : null;
  if (count !== null && count > 0) return null;
  if (count === null || online.confirmed)
    return inBox(`销售单${salesNo}未能核对，请先在销售记录中查询，再决定是否重新做单`, 'warning');
  sale.stage = null;
  closePayDialog();
  return inBox('当前销售单数据保存失败，需要重新做单', 'warning');
}
