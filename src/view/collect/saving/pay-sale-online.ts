/** What a sale of the cashier screen owes online, and what the provider and the store are told of it. */
import { toJson } from '@/backend/contract';
import { app, type ShopPayWay } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { ToCDB } from '@/services/codes';
import { inFen, inYuan } from '@/services/money';
import { askForPayment, type OnlinePayment, payDocument } from '@/view/pay/online-payment';
import { inBox, type Refusal, reasonOf } from '@/view/pay/pay-screen';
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

/** Null: the sale owes nothing online any more. */
export async function paySaleOnline(sale: Sale, saved: SavedSale): Promise<Refusal | null> {
  const owed = owedOnline(sale, saved);
  const refusal = owed && (await payDocument(owed));
  // A held sale is gone from the list as soon as it is saved.
  if (refusal) runIfOffered('selectHideOrderNum');
  return refusal;
}

/** Whether the customer has paid for a saved sale. Nothing is charged. */
export async function isCharged(sale: Sale, saved: SavedSale): Promise<boolean> {
  const owed = owedOnline(sale, saved);
  if (owed && saved.online.uncertain) await askForPayment(owed);
  return saved.online.confirmed !== null;
}

const records = 'com.qom.pos.goods.GoodsBaseUtils';

/** Several ways must still fit together; a service sale is opened anew. Null: the store lets the sale be paid again. */
function payAgainRefusal(sale: Sale, { document, payment, type }: SavedSale): string | null {
  const { preSalesOrder } = sale;
  const { totalGoodsMoney } = sale.storedValue;
  const info = {
    memberId: app.msMember?.id ?? '',
    memberNo: app.msMember?.no ?? '',
    realPay: payment.total + totalGoodsMoney,
    receivedMoney: payment.receivedMoney + totalGoodsMoney,
    preSalesOrder,
  };
  if (payment.entered.combinationPay) {
    const fits = answerTo([records, 'checkGoodsSalesPay', true, toJson(info), payWayText(payment)]);
    if (fits.end !== 'done') return reasonOf(fits);
  }
  if (type !== 'service') return null;
  const opened = answerTo([records, 'updateSalesPayFailOperate', document.salesNo, type, true]);
  return opened.end === 'done' ? null : reasonOf(opened);
}

const purposes: Record<string, string> = {
  phone: '商品电话销售订单',
  service: '服务销售订单',
  card: '礼金卡销售订单',
  preSales: '商品预售订单',
};

function owedOnline(sale: Sale, saved: SavedSale): OnlinePayment | null {
  const way = unpaidOnlineWay(saved)?.type;
  if (!way) return null;
  const { document, type, online, payment } = saved;
  const { paytype, stillDue, entered } = payment;
  const amount = typeof paytype === 'string' ? stillDue : Number(paytype[way]);
  const earlyAccess = type === 'preSales' && sale.mode === 'pre_activity' && '活动提前享订单';
  const released = sale.preSalesOrder && '商品预售出单订单';
  return {
    ...{ stage: online, document, type, way, amount },
    authcode: ToCDB(entered.authcode),
    payGoodsInfo: goodsInfo(sale, document.salesNo, amount),
    remarks: released || earlyAccess || (purposes[type] ?? '商品销售订单'),
    bookedWays: bookedWays(sale, saved),
    payAgainRefusal: () => payAgainRefusal(sale, saved),
  };
}

/** Some channels give discounts on single goods. */
function goodsInfo({ salesGoodsList }: Sale, salesNo: string, amount: number) {
  if (!setting('posOnlinePayIsLoadGoodsSalesInfo') || salesGoodsList.length === 0) return null;
  return {
    receipt_id: salesNo,
    cost_price: inFen(inYuan(amount)),
    goods_detail: salesGoodsList.map(({ goodsName, salesNumber, dealPrice, barCode }) => ({
      goods_name: goodsName,
      quantity: salesNumber,
      price: inFen(inYuan(dealPrice)),
      goods_id: barCode,
    })),
  };
}

/** What was paid before, for a released order or with the goods taken back, stands beside what is paid now. */
function bookedWays({ preSalesOrder, returned }: Sale, { payment }: SavedSale): string {
  const { paytype, receivedMoney, credit } = payment;
  const before = (preSalesOrder && 'pre_pay') || (returned?.exchange && 'exchange_pay');
  if (!before) return payWayText(payment);
  const now = typeof paytype === 'string' ? { [paytype]: String(receivedMoney) } : paytype;
  return toJson({ ...now, [before]: String(credit) });
}
