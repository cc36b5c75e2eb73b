/** The scan-to-pay payment of a saved sale: taken once, booked once, and asked about before it is tried again. */
import { type ClassName, type MethodName, toJson } from '@/backend/contract';
import { app, type ShopPayWay } from '@/core/application';
import { type BackendCall, nodeAjax } from '@/core/backend';
import { showBox } from '@/core/message-boxes';
import { hasOperation, runOperation } from '@/core/operations';
import { setting } from '@/core/settings';
import { ToCDB } from '@/services/codes';
import { bookOnlinePayment } from '@/view/pay/online-booking';
import {
  askForPayment,
  type FailedPayment,
  type OnlinePayment,
  type PaymentEnd,
  payOnline,
} from '@/view/pay/online-payment';
import { inBox, inLine, type Refusal } from '@/view/pay/pay-screen';
import type { Sale } from '../sale-state';
import type { SavedSale } from './sale-stage';
import { payWayText } from './sales-order-request';

const chosenWays = ({ payment: { paytype } }: SavedSale) =>
  typeof paytype === 'string' ? [paytype] : Object.keys(paytype);

/** The shop may have given up a pay way while the dialog was open. */
export const unknownWays = (saved: SavedSale): Refusal | null =>
  app.shopPayWays.some(({ type }) => chosenWays(saved).includes(type))
    ? null
    : { ...inBox('支付异常，请重新发起支付', 'error', ''), mayExist: true };

/** The way by which the customer still has to pay with his phone. */
export function unpaidOnlineWay(saved: SavedSale): ShopPayWay | undefined {
  const { document, type, online } = saved;
  const chosen = chosenWays(saved);
  const way = app.shopPayWays.find((each) => each.onlineType === 'online' && chosen.includes(each.type));
  const saysWhenUnpaid = !['card', 'service', 'preSales'].includes(type);
  return online.booked || (saysWhenUnpaid && !document.couponFreeze) ? undefined : way;
}

export async function paySaleOnline(sale: Sale, saved: SavedSale): Promise<Refusal | null> {
  const way = unpaidOnlineWay(saved);
  if (!way) return null;
  const payment = paymentOf(sale, saved, way);
  const { online } = saved;
  const earlier = await learn(saved, payment);
  // What is still open may yet be paid. Without a new code the question was all.
  if (earlier && !online.confirmed && (online.uncertain || !payment.authcode)) return earlier.failed;
  if (!online.confirmed) {
    const refusal = await take(sale, saved, payment);
    if (refusal) return refusal;
  }
  return book(sale, saved);
}

/** Whether the customer has paid for a saved sale. Nothing is charged. */
export async function isCharged(sale: Sale, saved: SavedSale): Promise<boolean> {
  const way = unpaidOnlineWay(saved);
  if (way) await learn(saved, paymentOf(sale, saved, way));
  return saved.online.confirmed !== null;
}

/** Asks the provider about an earlier attempt whose end isn't known. Null: there is none, or it has paid. */
async function learn(saved: SavedSale, payment: OnlinePayment): Promise<FailedPayment | null> {
  return saved.online.uncertain ? remember(saved, await askForPayment(payment)) : null;
}

async function take(sale: Sale, saved: SavedSale, payment: OnlinePayment): Promise<Refusal | null> {
  const { online } = saved;
  const repeat = online.attempts > 0;
  if (repeat && !(await mayPayAgain(sale, saved))) return inLine('');
  online.attempts += 1;
  // Until the answer has come, money may have moved.
  online.uncertain = true;
  return remember(saved, await payOnline(payment, repeat))?.failed ?? null;
}

function remember(saved: SavedSale, end: PaymentEnd): FailedPayment | null {
  const failure = 'failed' in end ? end : null;
  saved.online.uncertain = failure?.uncertain ?? false;
  if ('confirmed' in end) saved.online.confirmed = end.confirmed;
  if (failure && !failure.unnumbered) recordFailure(saved);
  return failure;
}

const records = 'com.qom.pos.goods.GoodsBaseUtils';

function recordFailure({ document, type }: SavedSale): void {
  nodeAjax([records, 'updateSalesPayFailOperate', document.salesNo, type, false], {
    alert: true,
    unreachable: (failure) => console.error(failure),
  });
  if (hasOperation('selectHideOrderNum')) runOperation('selectHideOrderNum');
}

/** The same sale is paid again only when the till has room, the cashier wants it and the store agrees. */
async function mayPayAgain(sale: Sale, { document, payment, type }: SavedSale): Promise<boolean> {
  if (!agrees(['com.qom.common.config.Global', 'isHaveFreeSpace'])) return false;
  const question = showBox({
    title: '操作提示',
    text: '是否继续重新支付',
    kind: 'warning',
    cancel: '取消',
  });
  if ((await question.answer) !== 'confirm') return false;
  const { totalGoodsMoney, preSalesOrder } = sale;
  const info = {
    memberId: app.msMember?.id ?? '',
    memberNo: app.msMember?.no ?? '',
    realPay: payment.total + totalGoodsMoney,
    receivedMoney: payment.receivedMoney + totalGoodsMoney,
    preSalesOrder,
  };
  const several = payment.entered.combinationPay;
  return (
    (!several || agrees([records, 'checkGoodsSalesPay', true, toJson(info), payWayText(payment)])) &&
    (type !== 'service' || agrees([records, 'updateSalesPayFailOperate', document.salesNo, type, true]))
  );
}

/** A refusal is shown to the cashier. */
function agrees<C extends ClassName, M extends MethodName<C>>(call: BackendCall<C, M>): boolean {
  let agreed = false;
  nodeAjax(call, {
    alert: true,
    success: ({ result }) => {
      agreed = result === 'success';
    },
  });
  return agreed;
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
  const earlyAccess = type === 'preSales' && sale.collect_index.preActivityModel && '活动提前享订单';
  const released = sale.preGoodsSalesFlag && '商品预售出单订单';
  return {
    ...{ payWay: way.type, payId, salesNo, salesDate, amount },
    authcode: ToCDB(entered.authcode),
    payGoodsInfo: goodsInfo(sale, salesNo, amount),
    remarks: released || earlyAccess || (purposes[type] ?? '商品销售订单'),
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

function book(sale: Sale, saved: SavedSale): Refusal | null {
  const { online, document, type } = saved;
  if (!online.confirmed) return null;
  const payWay = bookedWays(sale, saved);
  online.booked = bookOnlinePayment(online.confirmed, { paySeqWay: document.paySeqWay, payWay, type });
  return online.booked
    ? null
    : inLine(`已收款，销售单${document.salesNo}尚未入账。请再次确认，不会重复收款。`);
}

/** What was paid before, for a released order or with the goods taken back, stands beside what is paid now. */
function bookedWays({ preGoodsSalesFlag, openExchangePayFlag }: Sale, { payment }: SavedSale): string {
  const { paytype, receivedMoney, credit } = payment;
  const before = (preGoodsSalesFlag && 'pre_pay') || (openExchangePayFlag && 'exchange_pay');
  if (!before) return payWayText(payment);
  const now = typeof paytype === 'string' ? { [paytype]: String(receivedMoney) } : paytype;
  return toJson({ ...now, [before]: String(credit) });
}
