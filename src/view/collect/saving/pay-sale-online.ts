/** The scan-to-pay payment of a saved sale: taken once, booked once, and asked about before it is tried again. */
import { toJson } from '@/backend/contract';
import { app, type ShopPayWay } from '@/core/application';
import { nodeAjax } from '@/core/backend';
import { showBox } from '@/core/message-boxes';
import { hasOperation, runOperation } from '@/core/operations';
import { setting } from '@/core/settings';
import { ToCDB } from '@/services/codes';
import { bookOnlinePayment } from '@/view/pay/online-booking';
import { askForPayment, type OnlinePayment, type PaymentEnd, payOnline } from '@/view/pay/online-payment';
import { inLine, type Refusal } from '@/view/pay/pay-screen';
import type { Sale } from '../sale-state';
import type { SavedSale } from './sale-stage';
import { payWayText } from './sales-order-request';

/** The way by which the customer still has to pay with his phone. */
export function unpaidOnlineWay({ payment, document, type, online }: SavedSale): ShopPayWay | undefined {
  const { paytype } = payment;
  const chosen = typeof paytype === 'string' ? [paytype] : Object.keys(paytype);
  const way = app.shopPayWays.find((each) => each.onlineType === 'online' && chosen.includes(each.type));
  const saysWhenUnpaid = !['card', 'service', 'preSales'].includes(type);
  return online.booked || (saysWhenUnpaid && !document.couponFreeze) ? undefined : way;
}

export async function paySaleOnline(sale: Sale, saved: SavedSale): Promise<Refusal | null> {
  const way = unpaidOnlineWay(saved);
  if (!way) return null;
  const { online } = saved;
  if (!online.confirmed) {
    const end = await take(saved, paymentOf(sale, saved, way));
    if ('failed' in end) return inLine(end.failed);
    online.confirmed = end.confirmed;
  }
  return book(saved);
}

async function take(saved: SavedSale, payment: OnlinePayment): Promise<PaymentEnd> {
  const { online } = saved;
  if (online.uncertain) {
    const earlier = await askForPayment(payment);
    if ('confirmed' in earlier || earlier.uncertain || !payment.authcode) return remember(saved, earlier);
  }
  const repeat = online.attempts > 0;
  if (repeat && !(await mayPayAgain(saved))) return { failed: '', uncertain: false };
  online.attempts += 1;
  // Until the answer has come, money may have moved.
  online.uncertain = true;
  return remember(saved, await payOnline(payment, repeat));
}

function remember(saved: SavedSale, end: PaymentEnd): PaymentEnd {
  saved.online.uncertain = 'failed' in end && end.uncertain;
  if ('failed' in end) recordFailure(saved);
  return end;
}

function recordFailure({ document, type }: SavedSale): void {
  nodeAjax(['com.qom.pos.goods.GoodsBaseUtils', 'updateSalesPayFailOperate', document.salesNo, type, false], {
    alert: true,
    unreachable: (failure) => console.error(failure),
  });
  if (hasOperation('selectHideOrderNum')) runOperation('selectHideOrderNum');
}

async function mayPayAgain({ payment }: SavedSale): Promise<boolean> {
  let fits = true;
  const refuse = {
    alert: true,
    error: () => {
      fits = false;
    },
  };
  nodeAjax(['com.qom.common.config.Global', 'isHaveFreeSpace'], refuse);
  const question =
    fits && showBox({ title: '操作提示', text: '是否继续重新支付', kind: 'warning', cancel: '取消' });
  if (!question || (await question.answer) !== 'confirm') return false;
  if (payment.entered.combinationPay) {
    const info = {
      memberId: app.msMember?.id ?? '',
      realPay: payment.total,
      receivedMoney: payment.receivedMoney,
    };
    const ways = payWayText(payment);
    nodeAjax(['com.qom.pos.goods.GoodsBaseUtils', 'checkGoodsSalesPay', true, toJson(info), ways], refuse);
  }
  return fits;
}

const purposes: Record<string, string> = {
  phone: '商品电话销售订单',
  service: '服务销售订单',
  card: '礼金卡销售订单',
  preSales: '商品预售订单',
};

function paymentOf(sale: Sale, { document, payment, type }: SavedSale, way: ShopPayWay): OnlinePayment {
  const { salesNo, salesDate, paySeqWay } = document;
  const { paytype, stillDue, entered } = payment;
  const amount = typeof paytype === 'string' ? stillDue : Number(paytype[way.type]);
  const [payId = ''] = Object.entries(paySeqWay).findLast(([, key]) => key === way.type) ?? [];
  const earlyAccess = type === 'preSales' && sale.collect_index.preActivityModel;
  return {
    ...{ payWay: way.type, payId, salesNo, salesDate, amount },
    authcode: ToCDB(entered.authcode),
    payGoodsInfo: goodsInfo(sale, salesNo, amount),
    remarks: earlyAccess ? '活动提前享订单' : (purposes[type] ?? '商品销售订单'),
  };
}

/** Some channels give discounts on single goods. Here amounts are in fen. */
function goodsInfo({ salesGoodsList }: Sale, salesNo: string, amount: number) {
  if (!setting('posOnlinePayIsLoadGoodsSalesInfo') || salesGoodsList.length === 0) return null;
  return {
    receipt_id: salesNo,
    cost_price: amount / 100,
    goods_detail: salesGoodsList.map(({ goodsName, salesNumber, dealPrice, barCode }) => ({
      goods_name: goodsName,
      quantity: salesNumber,
      price: dealPrice / 100,
      goods_id: barCode,
    })),
  };
}

function book(saved: SavedSale): Refusal | null {
  const { online, document, payment, type } = saved;
  if (!online.confirmed) return null;
  online.booked = bookOnlinePayment(online.confirmed, {
    paySeqWay: document.paySeqWay,
    payWay: payWayText(payment),
    type,
  });
  return online.booked
    ? null
    : inLine(`已收款，销售单${document.salesNo}尚未入账。请再次确认，不会重复收款。`);
}
