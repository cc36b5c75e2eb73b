/** What the cashier screen wants of the pay dialog. */
import { toJson } from '@/backend/contract';
import { app, type ShopPayWay } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { totallength } from '@/services/display-filters';
import { pickUpRefusal } from '@/services/pick-up-shops';
import { lacksSellingShop } from '@/services/selling-shop';
import { isTelesales } from '@/services/shop-type';
import { noMoreThanTheChange } from '@/view/pay/change-to-member-card';
import {
  inBox,
  inLine,
  type PayDialog,
  type PayScreen,
  type PayStep,
  type SettleCheck,
} from '@/view/pay/pay-screen';
import { isChosen, isOnline } from '@/view/pay/pay-way-choice';
import type { Payable } from '@/view/pay/payable';
import { codeRefusal } from '@/view/pay/payment-code';
import {
  childPaysComplete,
  eachWay,
  moneyOf,
  receivedMoneyFits,
  remarksGiven,
  severalWays,
  type WayCheck,
} from '@/view/pay/settle-checks';
import { unreadGoodsCards } from '../goods-cards/goods-cards';
import {
  isAnyDeposit,
  isPartDeposit,
  isPreSale,
  type Sale,
  type SellingMode,
  sellsGoods,
} from '../sale-state';
import { codeFault } from '../saving/code-faults';
import { paySaleOnline, unknownWays } from '../saving/pay-sale-online';
import type { SavedSale } from '../saving/sale-stage';
import type { ClosingMarks } from '../saving/sales-order-request';
import { confirmPaid, saveSale } from '../saving/save-sale';
import { depositFault, depositLimitFault, refreshDeposits, refreshStock } from './stock-at-settle';

export const salePayable = (sale: Sale): Payable => ({
  due: () => ({
    exact: sale.totals.totalPrice - sale.storedValue.totalGoodsMoney,
    freight: 0,
    freightDiscount: 0,
    credit: (sale.preSalesOrder?.payMoney ?? 0) + (sale.returned?.exchange?.exchangePayMoney ?? 0),
  }),
  member: () => app.msMember,
});

export const salePayScreen = (sale: Sale, marks: ClosingMarks): PayScreen => ({
  ways: { allowed: () => allowedWays(sale), noneAllowed: noneAllowed(sale) },
  settle: { confirm: confirmWay, checks: checksOf(sale, marks) },
  road: [
    { run: (payment) => saveSale(sale, payment, marks) },
    { run: onceSaved(sale, (saved) => unknownWays(saved) ?? paySaleOnline(sale, saved)), online: true },
    { run: onceSaved(sale, (saved) => confirmPaid(sale, saved)) },
  ],
  online: () => sale.stage?.saved?.online ?? null,
});

const onceSaved = (sale: Sale, step: (saved: SavedSale) => ReturnType<PayStep['run']>) => () =>
  sale.stage?.saved ? step(sale.stage.saved) : null;

/** Paid from a member's books, with cards, receipts or codes of their own: these inputs belong to the members. */
const ownInputs = ['memberpay', 'membercredit', 'card_pay', 'static_code_pay', 'brand_coupon', 'pointpay'];

function allowedWays({ mode }: Sale): ShopPayWay[] {
  const inMode = ({ type }: ShopPayWay) =>
    (mode !== 'pre_activity' || setting('preSalesActivityPayType').includes(type)) &&
    (mode !== 'pre_goods' || setting('preSalesGoodsPayType').includes(type));
  return app.shopPayWays.filter(
    (way) =>
      way.able === 'true' && !ownInputs.includes(way.type) && way.otherInfoType !== 'other' && inMode(way),
  );
}

function noneAllowed({ mode }: Sale): string | null {
  if (mode === 'pre_activity') return '活动提前享下单没有可用的支付方式，请联系管理员！';
  return mode === 'pre_goods' ? '商品预售下单没有可用的支付方式，请联系管理员！' : null;
}

/** Some pay ways are confirmed outside the till: the shop has the cashier look twice. */
async function confirmWay({ state, screen }: PayDialog): Promise<boolean> {
  if (state.combinationPay || !setting('salesNeedRepeatEnter').includes(state.paytype)) return true;
  const name = screen.ways.allowed().find(({ type }) => type === state.paytype)?.name ?? '';
  const question = showBox({
    title: `请确定是否使用【${name}】支付方式结算？`,
    text: '请根据客户实际支付情况,谨慎选择!',
    kind: 'warning',
    confirm: '确认',
    cancel: '取消',
  });
  return (await question.answer) === 'confirm';
}

/**
 * What the store may have saved is not checked again: its goods have left the stock since, and its codes count as
 * sold. What was paid needs nothing more at all.
 */
function checksOf(sale: Sale, marks: ClosingMarks): SettleCheck[] {
  const beforeSaving =
    (check: SettleCheck): SettleCheck =>
    (pay) =>
      sale.stage ? null : check(pay);
  const checks = [
    remarksNotTooLong,
    selfPaySupported(sale),
    beforeSaving(depositsStillFit(sale)),
    beforeSaving(promotionsStillHold(sale)),
    receivedMoneyFits,
    beforeSaving(depositHasMember(sale)),
    beforeSaving(pickUpChosen(sale)),
    beforeSaving(goodsCardsRead(sale)),
    prePaidBefore(sale),
    childPaysComplete,
    eachWay(remarksGiven, paymentCodeFits(sale)),
    severalWays,
    selfPayComplete(sale),
    noMoreThanTheChange,
    beforeSaving(codesFilledIn(sale)),
    sellingShopChosen,
    closingChosen(sale, marks),
  ];
  return checks.map((check) => (pay) => (sale.stage?.saved?.online.confirmed ? null : check(pay)));
}

const remarksNotTooLong: SettleCheck = ({ state }) =>
  totallength(state.remarks) > 255 ? inBox('备注信息不能超出255字', 'warning') : null;

/** The customer pays such an order later by himself, which only goods allow. */
const withoutSelfPay: Partial<Record<SellingMode, string>> = {
  service: '服务卡销售',
  card: '礼金卡销售',
  pre_activity: '活动提前享',
  pre_goods: '商品预售',
};

const selfPaySupported =
  ({ mode }: Sale): SettleCheck =>
  (pay) => {
    const kind = withoutSelfPay[mode];
    if (!kind || !isChosen(pay, 'self_pay')) return null;
    const text = `${kind}，暂时不支持使用【线下自助付款】支付方式`;
    return { ...inBox(text, 'warning'), locksEscape: true };
  };

/** Between the cart's own checks and the payment other tills may have sold what this one deposits. */
const depositsStillFit =
  (sale: Sale): SettleCheck =>
  () => {
    if (!isPartDeposit(sale) || !sellsGoods(sale) || isPreSale(sale)) return null;
    if (!setting('negativeStockFlag')) refreshStock(sale);
    const limit = depositLimitFault(sale);
    if (limit !== null) return inBox(limit, 'error');
    refreshDeposits(sale);
    const fault = depositFault(sale);
    return fault === null ? null : inBox(fault, 'error');
  };

/** A question that failed stops nobody. */
const promotionsStillHold = (sale: Sale): SettleCheck => {
  const refusal = inBox('当前销售单参与的促销已不满足规则，请重新选择', 'warning');
  return () => {
    if (!sale.promotions.gpRelations) return null;
    const order = sale.preSalesOrder?.id ?? null;
    const relations = toJson(sale.promotions.gpRelations);
    const holds = answerTo([
      'com.qom.pos.goods.GoodsBaseUtils',
      'queryMemberConumeCnt',
      relations,
      app.msMember?.id ?? '',
      order,
    ]);
    return holds.end === 'done' && !holds.data ? refusal : null;
  };
};

const depositHasMember =
  (sale: Sale): SettleCheck =>
  () =>
    sellsGoods(sale) && sale.handOver.isDeposit && !app.msMember
      ? inLine('商品寄存,请先输入会员信息!')
      : null;

const pickUpChosen =
  (sale: Sale): SettleCheck =>
  () => {
    const { pickUp } = sale.handOver;
    const refusal = pickUp && isAnyDeposit(sale) ? pickUpRefusal(pickUp) : null;
    return refusal === null ? null : inLine(refusal);
  };

const goodsCardsRead =
  (sale: Sale): SettleCheck =>
  () =>
    unreadGoodsCards(sale).length > 0 ? inLine('储值卡支付请刷卡核对!') : null;

const prePaidBefore =
  (sale: Sale): SettleCheck =>
  (pay) =>
    isChosen(pay, 'pre_pay') && !sale.preSalesOrder ? inLine('非预售出单，暂不支持[预付订金]支付方式') : null;

/** Where the provider is asked about an earlier attempt first, no new code is needed. */
const paymentCodeFits =
  (sale: Sale): WayCheck =>
  ({ state }, way) =>
    isOnline(way) && !sale.stage?.saved?.online.uncertain ? codeRefusal(way, state.authcode) : null;

const codesFilledIn =
  (sale: Sale): SettleCheck =>
  () => {
    const fault = codeFault(sale);
    return fault === null ? null : inLine(fault);
  };

const leastSelfPay = 50;

const selfPayComplete =
  (sale: Sale): SettleCheck =>
  (pay) => {
    if (!isChosen(pay, 'self_pay')) return null;
    if (moneyOf(pay, 'self_pay') < leastSelfPay) return inLine('线下自助付款支付方式金额必须大于0元');
    const deposited = sale.handOver.isDeposit || sale.handOver.depositList.length > 0;
    return deposited && !setting('salesSelfUnpaidDeposit') ? inLine('自助付款订单,不允许寄存') : null;
  };

const sellingShopChosen: SettleCheck = () => (lacksSellingShop() ? inLine('请选择销售门店') : null);

const closingChosen =
  (sale: Sale, marks: ClosingMarks): SettleCheck =>
  () => {
    const asked = setting('posSalesDoneMode') && sellsGoods(sale) && !isTelesales();
    return asked && !marks.isShopMode && !marks.isO2oMode ? inLine('成交方式必须选择') : null;
  };
