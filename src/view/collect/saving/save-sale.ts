/** Sends a sale to the store, and learns whether it counts as paid. */
import { GOODS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { settlementSales } from '@/services/payments/settlement-service';
import { takeStoredBefore } from '@/view/pay/earlier-payment';
import { unpaidRefusal } from '@/view/pay/online/confirm-paid';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { inBox, type PayStep, type Refusal } from '@/view/pay/pay-screen';
import { save } from '@/view/pay/save-document';
import type { SentDocument } from '@/view/pay/sent-document';
import { keepOrders } from '@/view/stored-sales/scan-to-buy-orders';
import { soldOrders } from '../scan-to-buy/orders-in-cart';
import type { SaleStage } from './sale-stage';

export const saveSale = (stage: SaleStage): PayStep => ({
  async run(sent) {
    const wasStored = sent.isStored;
    const refusal = await send(stage).run(sent);
    if (!refusal && !wasStored) {
      keepOrders(sent.saved!.salesNo, soldOrders(stage.sale));
      takeStoredBefore(sent, '这笔销售');
    }
    return refusal;
  },
});

const send = ({ request }: SaleStage): PayStep =>
  save(
    () => {
      const answer = settlementSales(request);
      const { tmpSalesId } = request;
      if (tmpSalesId && answer.end === 'done') {
        const numbers = `挂单临时单号：${tmpSalesId}, 销售单号：${answer.data?.salesNo}`;
        console.log(`挂单解单销售单提交成功，支付待确认。${numbers}`);
        // It is gone from the held sales, whether the customer pays at once or not.
        runIfOffered('selectHideOrderNum');
      }
      return answer;
    },
    { staysFree: true },
  );

/** These documents count as paid once they are saved; `phone` is sold by phone for another shop. */
const paidWhenSaved = ['service', 'card', 'phone'];

/** Null when the saved sale is paid and stored; otherwise what the cashier is told. */
export const confirmSale = ({ request: { type } }: SaleStage): PayStep => ({
  run(sent) {
    const unpaid = paidWhenSaved.includes(type) ? null : unpaidRefusal(sent);
    return unpaid ?? (type === 'sales' && setting('posCheckSalesInfo') ? lostSale(sent) : null);
  },
});

/**
 * Asks whether the sale is really stored. Only a count of 0 lets the cashier do it again, unless an online payment has
 * gone through.
 */
function lostSale(sent: SentDocument): Refusal | null {
  const salesNo = sent.saved?.salesNo ?? '';
  const answer = answerTo([GOODS, 'selectGoodsSalesCount', salesNo]);
  const count = answer.end === 'done' ? Number(answer.data ?? 0) : null;
  if (count !== null && count > 0) return null;
  if (count === null || sent.online.confirmed) {
    const text = `销售单${salesNo}未能核对，请先在销售记录中查询，再决定是否重新做单`;
    return { ...inBox(text, 'warning'), unknown: true };
  }
  Object.assign(sent, { saved: null, isStored: false, earlierPayments: [] });
  closePayDialog();
  return inBox('当前销售单数据保存失败，需要重新做单', 'warning');
}
