/** What the cashier screen wants of the pay dialog. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { runIfOffered, runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import { costByCategory } from '@/services/goods/service-cost';
import { pickUpRefusal } from '@/services/places/pick-up-shops';
import { lacksSellingShop } from '@/services/places/selling-shop';
import { freightOf } from '@/view/delivery/delivery';
import { handedBackName } from '@/view/exchange/handed-back';
import { charge, waysStillKnown } from '@/view/pay/online/charge';
import { book } from '@/view/pay/online/online-booking';
import { inBox, inLine, type PayScreen, type PayStep, type SettleCheck } from '@/view/pay/pay-screen';
import type { Payable } from '@/view/pay/payable';
import { openInRecords } from '@/view/pay/sent-document';
import {
  booksPayNoFreight,
  booksShared,
  eachWay,
  memberKnown,
  memberProved,
  partsComplete,
  paymentCodeFits,
  pointsFit,
  receivedMoneyFits,
  remarksGiven,
  remarksWithin,
  selfPayWorth,
  severalWays,
} from '@/view/pay/settle-checks';
import { noMoreThanTheChange } from '@/view/pay/ways/change-to-member-card';
import { confirmWay } from '@/view/pay/ways/confirm-way';
import { partsKind } from '@/view/pay/ways/pay-parts';
import { isChosen, noSelfPay, waysInUse, waysToPayAhead } from '@/view/pay/ways/pay-way-choice';
import { paysWithPoints } from '@/view/pay/ways/points';
import { shopTolerance } from '@/view/pay/ways/static-code-receipts';
import { codeFault } from '../codes/sale-codes';
import { unreadGoodsCards } from '../goods-cards/goods-cards';
import { findUnansweredHold } from '../held-sales/hold-sale';
import {
  isAnyDeposit,
  isPartDeposit,
  isPreSale,
  paidBefore,
  promotionRelations,
  type Sale,
  type SellingMode,
  sellsGoods,
} from '../sale-state';
import { kindOf, saleBooking, saleCharge } from '../saving/pay-sale-online';
import { requestLines } from '../saving/request-lines';
import { type SaleStage, saleStage } from '../saving/sale-stage';
import type { ClosingMarks } from '../saving/sales-order-request';
import { confirmSale, saveSale } from '../saving/save-sale';
import { asksClosing } from '../saving/settlement-kind';
import { deliveryStands } from './sale-delivery';
import { keepUntilSaved } from './sale-once';
import { depositFault, depositLimitFault, refreshDeposits, refreshStock } from './stock-at-settle';

/** The business in which the customer may have paid more than the goods cost. */
export const businessName = ({ returned }: Sale): string =>
  returned?.exchange ? '商品退换货' : '商品预售出单';

/**
 * The functions read the sale and the member at each call, so the dialog sees later changes.
 * `creditName` is worked out once, when this object is made.
 */
export const salePayable = (sale: Sale): Payable => ({
  // With a total of 12000, 2000 from stored value and a bargain of 500, `exact` is 9500. What was
  // paid before is not taken off here but handed over as `credit`.
  due: (bargain) => ({
    exact: sale.totals.totalPrice - sale.storedValue.totalGoodsMoney - (bargain?.money ?? 0),
    ...freightOf(sale.handOver.delivery),
    credit: paidBefore(sale),
  }),
  creditName: sale.returned ? handedBackName(paidBefore(sale)) : undefined,
  member: () => app.msMember,
  // Sales of gift cards and services have no goods lines, so anything shared out by line gets an
  // empty list from them.
  lines: (bargain, shares = []) =>
    sellsGoods(sale) ? requestLines(sale.salesGoodsList, { bargain, shares }) : [],
  // Empty until the store has saved the sale and given it a number.
  documentNo: () => sale.stage?.document.saved?.salesNo ?? '',
});

/**
 * Ties the sale to the pay dialog. Plain values such as `books`, `points` and `receipts` are taken
 * when the screen is built; functions such as `usesStoredValue` look at the sale when called. The
 * road's steps read `sale.stage` without a test for null, so `holder.sent` must have been set
 * before any of them runs.
 */
export const salePayScreen = (sale: Sale, marks: ClosingMarks): PayScreen => ({
  ways: {
    ...allowedWays(sale),
    atOpening: setting('posPayTypeDefault'),
    ...(sellsGoods(sale) && { chosen: (_, way) => runOperation('queryBrandTicket', way) }),
  },
  books: {
    sells: bookKinds[sale.mode] ?? 'goods',
    services: costByCategory(sale.salesServiceList),
    takenBack: sale.returned?.exchange?.handedBack?.takenBack.books,
  },
  points: {
    mayPay: paysWithPoints,
    dueName: sale.preSalesOrder ? '实收尾款' : '应收金额',
    taken: sale.promotions.usedPointAmount,
    takenBack: sale.returned?.exchange?.handedBack?.takenBack.points,
  },
  receipts: { tolerance: shopTolerance() },
  changeToCard: true,
  ...(preSaleModel(sale.mode)?.paidInFull === false && {
    takesLess: { received: '本次订金', rest: '尾款', nothing: '商品预售结算金额必须大于0' },
  }),
  proofs: ['memberPay', 'pointPay', 'staticCodePay'],
  lookupProves: (key) => partsKind(waysInUse().find(({ type }) => type === key)) !== 'books',
  usesStoredValue: () => sale.storedValue.totalGoodsMoney > 0,
  // Delivery goes before picking where both are set.
  furtherSlip: () => (sale.handOver.delivery ? 'send' : sale.handOver.isSalesPick ? 'pick' : null),
  keys: {
    'ctrl+f11': () => runIfOffered('zeroDisc'),
    'ctrl+4': () => runIfOffered('closeSale', 'shop'),
    'ctrl+5': () => runIfOffered('closeSale', 'o2o'),
    'ctrl+7': () => runIfOffered('editDelivery'),
    'ctrl+8': () => runIfOffered('useFreightCoupons'),
    'ctrl+9': () => runIfOffered('sendHome'),
  },
  settle: { confirm: confirmWay, checks: checksOf(sale, marks) },
  road: saleRoad.map((step) => ({ run: (sent) => step(sale.stage!).run(sent) })),
  holder: {
    // The sale itself keeps the document, inside its stage, so the dialog and the checks can't
    // disagree on whether something was sent.
    get sent() {
      return sale.stage?.document ?? null;
    },
    // A document is wrapped in a new stage together with the sale and the marks. Null clears the
    // stage, and with it the checks under `beforeSaving` apply again.
    set sent(document) {
      sale.stage = document && saleStage(sale, document, marks);
    },
  },
});

/** Saved, then paid. */
const saleRoad: ((stage: SaleStage) => PayStep)[] = [
  keepUntilSaved,
  saveSale,
  ({ sale }) => notPaidElsewhere(sale),
  () => waysStillKnown,
  ({ sale }) => charge(saleCharge(sale)),
  ({ sale }) => book(saleBooking(sale)),
  confirmSale,
];

/** A sale whose saving wasn't answered may stand among the records too, and somebody may have paid for it there. */
const notPaidElsewhere = (sale: Sale): PayStep => ({
  // Stands after the saving, when the number is known, and before the charge. A text therefore
  // stops the road before this run has asked for money.
  run({ saved }) {
    const text = openInRecords(kindOf(sale), saved?.salesNo ?? '');
    return text === null ? null : { ...inBox(text, 'warning'), unknown: true };
  },
});

/**
 * Modes that are not listed here count as goods.
 */
const bookKinds: Partial<Record<SellingMode, 'services' | 'cards'>> = { service: 'services', card: 'cards' };

/** Kinds of sale that the customer can't pay later by himself: only goods allow it. */
const withoutSelfPay: Partial<Record<SellingMode, string>> = {
  service: '服务卡销售',
  card: '礼金卡销售',
};

/**
 * A pre-sale model decides alone on its ways, and nothing below applies to it. For the rest
 * `allowed` is a function, so the ways in use are read anew each time it is called.
 */
function allowedWays({ mode }: Sale): Pick<PayScreen['ways'], 'allowed' | 'noneAllowed' | 'fixed'> {
  const model = preSaleModel(mode);
  if (model) return waysToPayAhead(model);
  // Gift cards don't pay for gift cards.
  const allowed = () => waysInUse().filter(({ type }) => mode !== 'card' || type !== 'card_pay');
  // Undefined for goods: then `fixed` is left out altogether.
  const kind = withoutSelfPay[mode];
  return { allowed, noneAllowed: null, ...(kind && { fixed: noSelfPay(kind) }) };
}

/** What the store has saved is not checked again: its goods have left the stock since, and its codes count as sold. */
function checksOf(sale: Sale, marks: ClosingMarks): SettleCheck[] {
  // The stage is looked at when the check runs, not when the list is built. The same list thus
  // serves a first attempt and a repeated one, where the wrapped checks pass unasked.
  const beforeSaving =
    (check: SettleCheck): SettleCheck =>
    (pay) =>
      sale.stage ? null : check(pay);
  // Checks without the wrapper also run for a sale already saved, among them those on the chosen
  // ways of paying, which may differ at the next attempt.
  return [
    remarksWithin(255),
    beforeSaving(depositsStillFit(sale)),
    beforeSaving(promotionsStillHold(sale)),
    memberProved,
    booksShared,
    receivedMoneyFits,
    beforeSaving(depositHasMember(sale)),
    pointsFit,
    beforeSaving(pickUpChosen(sale)),
    beforeSaving(goodsCardsRead(sale)),
    prePaidBefore(sale),
    eachWay(memberKnown, partsComplete, remarksGiven, paymentCodeFits),
    booksPayNoFreight,
    severalWays,
    selfPayWorth,
    selfPayDeposits(sale),
    beforeSaving(deliveryStands(sale)),
    noMoreThanTheChange,
    beforeSaving(codesFilledIn(sale)),
    sellingShopChosen,
    beforeSaving(closingChosen(sale, marks)),
    beforeSaving(heldSaleGoes(sale)),
  ];
}

/** A hold that nobody answered may have succeeded all the same: what is paid leaves the held sales. */
const heldSaleGoes =
  (sale: Sale): SettleCheck =>
  () => {
    // Called for its effect only: the result isn't used, and this check refuses nothing.
    findUnansweredHold(sale);
    return null;
  };

/** Between the cart's own checks and the payment other tills may have sold what this one deposits. */
const depositsStillFit =
  (sale: Sale): SettleCheck =>
  () => {
    // The same sales are left out as in the cart's own check of deposits.
    if (!isPartDeposit(sale) || !sellsGoods(sale) || isPreSale(sale)) return null;
    // Where stock may go below zero, fresh figures are not fetched. Otherwise they must come
    // before the limit is worked out.
    if (!setting('negativeStockFlag')) refreshStock(sale);
    const limit = depositLimitFault(sale);
    if (limit !== null) return inBox(limit, 'error');
    // The deposits are brought up to date before they are judged, and only once the limit has been
    // kept.
    refreshDeposits(sale);
    const fault = depositFault(sale);
    return fault === null ? null : inBox(fault, 'error');
  };

/** A question that failed stops nobody. */
const promotionsStillHold = (sale: Sale): SettleCheck => {
  const refusal = inBox('当前销售单参与的促销已不满足规则，请重新选择', 'warning');
  return () => {
    const relations = promotionRelations(sale);
    // A sale without promotions costs no call to the store.
    if (relations.length === 0) return null;
    const order = sale.preSalesOrder?.id ?? null;
    const holds = answerTo([GOODS, 'queryMemberConumeCnt', toJson(relations), app.msMember?.id ?? '', order]);
    // Only an answer can refuse, and an answered null or 0 counts as no just like false. After
    // silence the result is null and the payment goes on.
    return holds.end === 'done' && !holds.data ? refusal : null;
  };
};

/**
 * The cart's check for deposits asks for a member where `isPartDeposit` holds; this one goes by
 * `handOver.isDeposit`.
 */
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
    // The shop is examined only if one is set and something is deposited. A refusal also opens the
    // choice of another shop.
    const refusal = pickUp && isAnyDeposit(sale) ? pickUpRefusal(pickUp) : null;
    return refusal === null ? null : { ...inLine(refusal), opens: () => runOperation('choosePickUp') };
  };

const goodsCardsRead =
  (sale: Sale): SettleCheck =>
  () =>
    unreadGoodsCards(sale).length > 0 ? inLine('储值卡支付请刷卡核对!') : null;

/**
 * This way draws on an earlier pre-sale order, so without one there is nothing to pay with. It
 * isn't wrapped, as the way can be chosen after the saving too.
 */
const prePaidBefore =
  (sale: Sale): SettleCheck =>
  (pay) =>
    isChosen(pay, 'pre_pay') && !sale.preSalesOrder ? inLine('非预售出单，暂不支持[预付订金]支付方式') : null;

const codesFilledIn =
  (sale: Sale): SettleCheck =>
  () => {
    const fault = codeFault(sale);
    return fault === null ? null : inLine(fault);
  };

/**
 * Refuses only when three things meet: self-payment is chosen, something is deposited, and the
 * setting doesn't permit unpaid deposits.
 */
const selfPayDeposits =
  (sale: Sale): SettleCheck =>
  (pay) => {
    if (!isChosen(pay, 'self_pay')) return null;
    return isAnyDeposit(sale) && !setting('salesSelfUnpaidDeposit')
      ? inLine('自助付款订单,不允许寄存')
      : null;
  };

/**
 * The cart's check of this name opens the choice of a shop; here the cashier is only told in the
 * dialog.
 */
const sellingShopChosen: SettleCheck = () => (lacksSellingShop() ? inLine('请选择销售门店') : null);

/**
 * The marks are read when the check runs, so one set while the dialog is open counts. Either of
 * the two is enough.
 */
const closingChosen =
  (sale: Sale, marks: ClosingMarks): SettleCheck =>
  () =>
    asksClosing(sale) && !marks.isShopMode && !marks.isO2oMode ? inLine('成交方式必须选择') : null;
