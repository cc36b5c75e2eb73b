/** What a pre-sale, a released pre-sale order or an exchange must pass before it may be paid. */
import { PRE_SALES } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { withNews } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { hasOperation, runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { fen } from '@/services/money';
import { roundingRule } from '@/services/payments/cash-rounding';
import { exchangeStatus, toUnpaidExchange, unpaidExchangeText } from '@/view/exchange/exchange-status';
import { roundedDue } from '@/view/pay/amount-still-due';
import { maybeSold, unpaidSaleOfOrder } from '@/view/pre-sales/release';
import { unitsInCart, wholeDepositRefusal } from '../deposits/deposits';
import type { SellingMode } from '../sale-state';
import { type CartCheck, told } from './cart-check';
import { salePayable } from './cashier-pay-screen';
import { unansweredSaleOf } from './sale-once';

const membersOnly: Partial<Record<SellingMode, string>> = {
  pre_activity: '活动提前享只有会员才能参与，请输入会员信息',
  pre_goods: '商品预售活动只有会员才能参与，请输入会员信息',
};

export const memberForPreSale: CartCheck = ({ mode, preSalesOrder }) => {
  const text = membersOnly[mode] ?? (preSalesOrder && '商品预售出单必须有会员，请重新操作出单');
  return text && !app.msMember ? told('操作提示', text, 'warning') : null;
};

export const orderNotSoldYet: CartCheck = ({ preSalesOrder }) => {
  if (!preSalesOrder) return null;
  const sold = unansweredSaleOf(preSalesOrder.id);
  if (sold) return told('操作提示', maybeSold(sold), 'warning');
  const status = answerTo([PRE_SALES, 'checkPreSalesOrderStatus', preSalesOrder.id]);
  if (status.end !== 'done') return { ...told('', refusalIn(status)), keepsGuard: true };
  if (status.data?.orderFlag !== 'fail') return null;
  return { box: unpaidSaleOfOrder(status.data.orderSalesId), keepsGuard: true };
};

/** Since the order came into the cart, another till may have handed out some of its goods, or paid it back. */
export const orderAsItStands: CartCheck = ({ preSalesOrder }) => {
  if (!preSalesOrder) return null;
  const answer = answerTo([PRE_SALES, 'queryGoodsPreSalesOrderInfo', preSalesOrder.id]);
  if (answer.end !== 'done') return { ...told('', refusalIn(answer)), keepsGuard: true };
  if (!answer.data) return null;
  const { goodsPickedList, pickNumberSum } = withNews(preSalesOrder, answer.data.goodssales);
  Object.assign(preSalesOrder, { goodsPickedList, pickNumberSum });
  return null;
};

/** Goods of the order may have been fetched since the cashier chose to keep all of it here. */
export const wholeOrderMayStay: CartCheck = (sale) => {
  const refusal = sale.handOver.isDeposit ? wholeDepositRefusal(sale) : null;
  return refusal === null ? null : told('操作提示', refusal, 'warning');
};

export const saleNotExchangedYet: CartCheck = ({ returned }) => {
  if (!returned?.exchange || !returned.sale) return null;
  const status = exchangeStatus(returned.sale.salesNo);
  if (status.end !== 'done') return { ...told('', refusalIn(status)), keepsGuard: true };
  if (status.data?.orderFlag !== 'fail') return null;
  const box: BoxOptions = {
    text: unpaidExchangeText,
    kind: 'error',
    ...toUnpaidExchange(status.data.exchangeNo),
  };
  return { box, keepsGuard: true };
};

/** Where no money goes back, the new goods cost at least what the old ones were worth. */
export const exchangePaysNothingBack: CartCheck = (sale) => {
  if (!sale.returned?.exchange || !setting('refundExchangeMoneyFlag')) return null;
  const { stillDue } = roundedDue(salePayable(sale).due(null), 'cash', roundingRule());
  return stillDue > -fen ? null : told('', '商品退换货的销售金额必须大于等于退货金额！', 'warning');
};

/** The sale holds at least what the customer has fetched of his order before. */
export const pickedGoodsAreSold: CartCheck = ({ preSalesOrder, salesGoodsList }) => {
  const missing = preSalesOrder?.goodsPickedList?.find(
    ({ goodsId, pickNumber }) => unitsInCart(salesGoodsList, goodsId) < pickNumber,
  );
  if (!missing) return null;
  const { goodsId, barCode, goodsName, pickNumber } = missing;
  const isThere = unitsInCart(salesGoodsList, goodsId) > 0;
  const advice = isThere ? '请正确输入该商品的销售数量。' : '请选择该商品并输入正确的商品销售数量。';
  const text = `商品条码：${barCode}\r\n商品名称：${goodsName}\r\n客户已经提取数量为:${pickNumber}，${advice}`;
  const details: BoxOptions = {
    confirm: '提货详情',
    cancel: '关闭',
    onConfirm: () => runOperation('showPreSalesOrderPickInfo'),
  };
  const buttons = hasOperation('showPreSalesOrderPickInfo') ? details : { confirm: '关闭' };
  return { box: { title: '操作提示', text, kind: 'error', ...buttons } };
};
