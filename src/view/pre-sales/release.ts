/** The customer pays the rest of his order at the cashier screen, which makes a sale of it. */
import { PRE_SALES } from '@/backend/contract/classes';
import type { PreSalesOrder } from '@/backend/contract/pre-sales-order';
import { answerLater, answerTo, refusalIn } from '@/core/calls/backend';
import { behind } from '@/core/screen/busy-overlay';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { leave, openScreen } from '@/core/screen/navigation';
import { unansweredSaleOf } from '@/view/collect/checkout/sale-once';
import { orderInCart } from '@/view/collect/kept-sale';
import { leadsTo } from '@/view/records/leads-to';
import { tellRefusal } from '@/view/refund/opening-checks';
import { barredMember, notOnItsDays } from './issue';
import type { StoredOrder } from './order-records';

/** The order has an unpaid sale already, and there must be no second one: that sale is paid or cancelled where it stands. */
export const unpaidSaleOfOrder = (salesNo?: string): BoxOptions => ({
  text: '此预售单已生成销售单，但支付异常，请先取消或重新支付。',
  kind: 'error',
  ...leadsTo('sale', salesNo),
});

export async function releaseToCashier({ order, isBarred }: StoredOrder): Promise<void> {
  const sold = unansweredSaleOf(order.id);
  if (sold) {
    showBox(toCashier(maybeSold(sold)));
    return;
  }
  const refusal = notOnItsDays(order, isBarred) ?? barredMember(order);
  if (refusal) {
    tellRefusal(refusal);
    return;
  }
  const asked = answerLater([PRE_SALES, 'checkPreSalesOrderStatus', order.id]);
  const status = await behind('请稍候,商品预售出单数据准备中...', asked);
  if (status.end !== 'done') showBox({ text: refusalIn(status) ?? '', kind: 'error' });
  else if (status.data?.orderFlag === 'fail') showBox(unpaidSaleOfOrder(status.data.orderSalesId));
  else sellAtCashier(order);
}

function sellAtCashier({ id }: PreSalesOrder): void {
  leave('preGoodsSalesId', id);
  openScreen('/collect/index');
}

/**
 * While an order waits in the cart, or has a sale that isn't paid yet, neither its goods nor its advance are handed out:
 * they would count twice.
 */
export function unlessBeingSold(run: (stored: StoredOrder) => unknown) {
  return (stored: StoredOrder): unknown => {
    const { id } = stored.order;
    const sold = unansweredSaleOf(id);
    if (sold) return showBox(toCashier(maybeSold(sold)));
    if (orderInCart() === id)
      return showBox(toCashier(`预售单${id}正在收银台出单。请先完成收款，或在收银台取消出单。`));
    const status = answerTo([PRE_SALES, 'checkPreSalesOrderStatus', id]);
    if (status.end === 'done' && status.data?.orderFlag === 'fail')
      return showBox(unpaidSaleOfOrder(status.data.orderSalesId));
    return run(stored);
  };
}

export const maybeSold = ({ name }: { name: string }) => `“${name}”可能已经保存。请先在收银台核对。`;

const toCashier = (text: string): BoxOptions => ({
  text,
  kind: 'warning',
  confirm: '去收银台',
  cancel: '关闭',
  cancelFirst: true,
  onConfirm: () => openScreen('/collect/index'),
});
