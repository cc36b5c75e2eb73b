/** A cart that was sent, and has changed or gone since: what became of it, and how the cashier goes on. */
import { watch } from 'vue';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { moneyText } from '@/services/money';
import { isCharged } from '@/view/pay/online/charge';
import { book } from '@/view/pay/online/online-booking';
import { settleOrders } from '@/view/stored-sales/scan-to-buy-orders';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import { partWithOrder } from '../modes/given-up-order';
import { leaveSentExchange } from '../returns/leave-exchange';
import { getBaseList, type Sale } from '../sale-state';
import { finishedAsSent } from '../saving/as-sent';
import { lastStoredOrder } from '../saving/last-order';
import { saleBooking, saleCharge } from '../saving/pay-sale-online';
import { paymentState, type SaleStage } from '../saving/sale-stage';
import { fileGrants, nameLeftSale, numberOf, owesOnline, recordsOf } from './left-sale';

function lastStoredText(): string {
  const last = lastStoredOrder();
  return last && 'totalPrice' in last
    ? `本机最近保存的一单：${last.salesDate}，${moneyText(last.totalPrice)}元。`
    : '';
}

/** What is known of the sale that was sent before the cart changed, and what the cashier can do. */
function earlierSaleText(stage: SaleStage, charged: boolean): string {
  const number = numberOf(stage);
  const { saved, online } = stage.document;
  if (charged) return `上一单${number}已经收款，请先完成该单。之后改动的商品请重新录入。`;
  if (owesOnline(stage) && !online.uncertain)
    return (
      `销售单${number}已经保存，尚未付款，之后商品有改动。\n` +
      '按原来的商品付款：请取消，把商品恢复原样后再收款。\n' +
      `按现在的商品付款：请继续，将另存一张新单，原单留在${recordsOf(stage.sale)}中处理。`
    );
  const known = online.uncertain ? paymentState(stage) : '已经保存，但没有确认付款';
  const state = saved ? known : '可能已经保存';
  return `上一单${number}${state}，请先核对。${lastStoredText()}继续收款将另存一张新的销售单。`;
}

/** Only the cashier can know whether a changed cart is another sale. Null: he goes back to it. */
export async function askAboutEarlierSale(sale: Sale, stage: SaleStage): Promise<'finish' | 'anew' | null> {
  // A key pressed out of habit must neither sell the same goods twice nor lose new ones.
  const question = { title: '操作提示', kind: 'warning', cancel: '取消', cancelFirst: true } as const;
  const finished = finishedAsSent(sale);
  if (finished) {
    const text = `${finished}已经提交，之后改动的商品不能加入。请先完成${finished}，改动的商品请重新录入。`;
    return (await agreesTo({ ...question, text, confirm: `完成${finished}` })) ? 'finish' : null;
  }
  const charged = stage.document.saved !== null && (await isCharged(stage.document, saleCharge(stage.sale)));
  const text = earlierSaleText(stage, charged);
  if (charged) return (await agreesTo({ ...question, text, confirm: '完成上一单' })) ? 'finish' : null;
  return (await agreesTo({ ...question, text, confirm: '继续收款' })) ? 'anew' : null;
}

/** An emptied cart is for the next customer. Whether the one before has paid all the same is asked now, and booked. */
export function followEmptiedCart(sale: Sale): void {
  watch(
    () => getBaseList(sale).length === 0,
    (empty) => {
      const { stage } = sale;
      if (!empty || !stage) return;
      if (sale.returned) {
        leaveSentExchange(sale);
        return;
      }
      // The sale that was sent has used up the held sale, or the order's advance, that it came from.
      if (finishedAsSent(sale)) partWithOrder(sale);
      Object.assign(sale, { stage: null, tmpSalesId: '' });
      fileGrants(stage);
      tellOfLeftSale(sale, stage);
    },
  );
}

async function tellOfLeftSale(sale: Sale, stage: SaleStage): Promise<void> {
  const { document } = stage;
  const number = numberOf(stage);
  const known = document.saved ? '已经' : '可能已经';
  let text = `清空的商品${known}保存为销售单${number}，请先核对上一单，不要重复收款。`;
  let stored = true;
  if (owesOnline(stage)) {
    const charged = await isCharged(document, saleCharge(stage.sale));
    if (!charged && !document.online.uncertain) {
      // The unpaid sale holds its goods and coupons until somebody cancels it.
      nameLeftSale(stage);
      return;
    }
    stored = charged && (await book(saleBooking(stage.sale)).run(document)) === null;
    const end = stored
      ? '顾客已付款，已经入账'
      : `${paymentState(stage)}，请在${recordsOf(stage.sale)}中处理`;
    text = `上一单${number}${end}。`;
    if (stored) settleOrders(number);
  }
  if (stored) sale.lastOrder = lastStoredOrder();
  else findUnbookedPayments();
  warn(text);
}
