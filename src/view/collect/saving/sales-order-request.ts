/** The whole sale as it goes to the store: header, lines, relations, and how it is paid. */
import { toJson } from '@/backend/contract';
import type { SalesInfo } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { setting } from '@/core/settings';
import { dynamicCodeOf } from '@/global/member-proof/proofs';
import { discountOf } from '@/services/goods/goods-discount';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import { fen, type Money } from '@/services/money';
import type { SalesOrderRequest } from '@/services/payments/settlement-service';
import { pickUpFields, pickUpOfNothing } from '@/services/places/pick-up-shops';
import { isTelesales } from '@/services/places/shop-type';
import { deliveryFields, withSentUnits } from '@/view/delivery/sent-delivery';
import { ofBothHalves } from '@/view/exchange/both-halves';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { payWayText, refundPayWay, returnChange } from '@/view/pay/payment-figures';
import { couponRelations } from '../coupons/coupon-lines';
import { promotionRelations, type Sale, sellsGoods } from '../sale-state';
import { exchangeInfo, refundTypeOf } from './returned-half';
import { asksClosing, settlementType } from './settlement-kind';

/** How the cashier closes a sale, where the shop asks for it. */
export interface ClosingMarks {
  /**
   * Alone decides exField11: 'POS' when true, 'O2O' when false. It is sent only where asksClosing
   * holds.
   */
  isShopMode: boolean;
  isO2oMode: boolean;
  /**
   * True withholds something: goodsMarks reads it as `noPoints`. It goes out in exField4, as '1'
   * alone or as '10' together with the rebate mark.
   */
  isSalesPointMode: boolean;
  isSalesRebateMode: boolean;
}

/**
 * Expects the payment that salesOrderRequest has chosen, which for an exchange covers both halves.
 * Besides its arguments it reads `app` and the settings at the moment of the call, so the same
 * sale can give another header later.
 */
function salesInfo(sale: Sale, payment: ReadyPayment, marks: ClosingMarks): SalesInfo {
  const { handedBack } = sale.returned?.exchange ?? {};
  // The goods money of stored value is added to realPay and receivedMoney alike, so their
  // difference stays the same: 40000 due and paid with 10000 of it become 50000 and 50000. Change
  // and duePay are reckoned without it.
  const { msAcctBookList, totalGoodsMoney } = sale.storedValue;
  const { lines, member } = payment;
  // Where guides belong to the lines, the header names none. A sale of services or cards in such a
  // shop still sends the guide of the sale.
  const lineGuides = setting('shopContainer') && sellsGoods(sale);
  const { pickUp } = sale.handOver;
  // A later spread wins over a field of the same name above it, so the parts for exchange,
  // telesales and goods must stay at the end.
  return {
    memberId: member?.id ?? '',
    memberNo: member?.no ?? '',
    msMobile: member?.mobile ?? '',
    guideId: lineGuides ? null : sale.guide.salesmanId,
    superMemberId: app.superMemberId,
    superInstanceId: app.superInstanceId,
    belongGuiderId: member?.exField10,
    developGuiderId: member?.salesmanId,
    realPay: payment.total + totalGoodsMoney,
    // Below 0 the money goes to the customer, and less than a fen is nothing.
    receivedMoney: (payment.receivedMoney < fen ? 0 : payment.receivedMoney) + totalGoodsMoney,
    returnChange: missingOrChange(sale, payment),
    gainsLoss: payment.gainsLoss,
    salesMemberPoint: payment.points,
    usedPointAmount: sale.promotions.usedPointAmount || '',
    duePay: Math.round(lines.reduce((sum, line) => sum + line.totalPrice, 0)),
    discount: discountOf(lines),
    returnMemberCard: payment.returnMemberMoney > 0,
    returnMemberMoney: payment.returnMemberMoney,
    remarks: payment.entered.remarks,
    ...pickUpFields(pickUp ?? pickUpOfNothing()),
    delivery: false,
    // A member who has proved himself at the lookup needs no second proof of his membership.
    superMemberChecked:
      sale.superMemberChecked && !(setting('checkSuperMemberQry') && app.isCheckedByQryMode),
    superMemberCode: member ? dynamicCodeOf(member) : undefined,
    msAcctBookList,
    msAcctBookGoodsMoney: totalGoodsMoney,
    exField10: sale.exchangeGoodsTag ? 'exchange' : '',
    ...deliveryFields(sale.handOver.delivery, payment.entered.remarks),
    goodsSalesDetailSecurityList: sale.codes.salesGoodsDetailExtendListData,
    prepareGoods: setting('posPrepareGoods'),
    promotionAcctBookList: sale.promotions.promotionAcctBook,
    receivePaymentDefList: payment.receipts,
    offOnlinePayOtherInfoList: payment.references,
    freightPayDetailList: payment.freightShares,
    preSalesOrder: sale.preSalesOrder,
    refundPayWay: refundPayWay(payment),
    ...(handedBack && exchangeInfo(sale, handedBack, payment)),
    ...(isTelesales() && { salesDepartId: app.selectSalesShop?.id }),
    ...(sellsGoods(sale) && goodsMarks(sale, payment, marks)),
  };
}

/**
 * Compared with false on purpose: a mode without a pre-sale model gives undefined, and a plain `!`
 * would count every ordinary sale as paid in part.
 */
const isPaidInPart = ({ mode }: Sale): boolean => preSaleModel(mode)?.paidInFull === false;

/** What stays open of a pre-sale isn't missing: it is paid when the goods are fetched. */
function missingOrChange(sale: Sale, payment: ReadyPayment): Money {
  const missing = returnChange(payment);
  // Above 0 is missing, below 0 is change. Of 40000 with 100 paid, 39900 becomes 0; with 50000
  // paid, -10000 stays, so that change is still given.
  return isPaidInPart(sale) ? Math.min(missing, 0) : missing;
}

/** What only a sale of goods says about itself. */
function goodsMarks(sale: Sale, payment: ReadyPayment, marks: ClosingMarks): Partial<SalesInfo> {
  const { mode, handOver } = sale;
  // Read for 'pre_activity' alone, where a deposit goes first: '1' is sent even when the goods are
  // also picked.
  const picked = handOver.isSalesPick ? '2' : undefined;
  const noPoints = marks.isSalesPointMode ? '1' : undefined;
  // A condition that fails spreads nothing, so its field is absent. exField4 joins two marks in
  // one value: '1' for noPoints, '2' for the rebate, '10' for both, undefined for neither.
  return {
    ...(asksClosing(sale) && { exField11: marks.isShopMode ? 'POS' : 'O2O' }),
    ...(isPaidInPart(sale) && { payMoney: payment.receivedMoney }),
    ...(mode === 'pre_activity' && { salesPickType: handOver.isDeposit ? '1' : picked }),
    exField4: marks.isSalesRebateMode ? (noPoints ? '10' : '2') : noPoints,
  };
}

/** The coupons of brands that pay, whole: the pay map has only their numbers. Empty when none does. */
function brandCoupons({ entered: { parts } }: ReadyPayment): string {
  // Without a coupon part the list is empty, and the result is an empty string, not "[]".
  const coupons = (parts.brand_coupon ?? []).map(({ record }) => record);
  return coupons.length > 0 ? toJson(coupons) : '';
}

/**
 * saleStage calls this once with its own copy of the sale and keeps the result, which saveSale
 * then sends. Changes on the screen after that don't reach the store.
 */
export function salesOrderRequest(sale: Sale, ready: ReadyPayment, marks: ClosingMarks): SalesOrderRequest {
  const { handedBack } = sale.returned?.exchange ?? {};
  // From here on everything reads `payment`, not `ready`. If one field took the other, header,
  // lines and pay ways of an exchange could speak of different halves.
  const payment = handedBack ? ofBothHalves(ready) : ready;
  // A paytype that isn't a string means several ways of paying. The member's refund is sent here
  // as the text 'true' or 'false', while the header has it as a boolean.
  return {
    type: settlementType(sale),
    requestId: payment.entered.requestId,
    salesInfoJson: asItCame(salesInfo(sale, payment, marks)),
    paytype: payWayText(payment),
    combinationPay: typeof payment.paytype !== 'string',
    isReturnMemberCard: String(payment.returnMemberMoney > 0),
    preSalesActivityJson: toJson(sale.preSalesActivity),
    brandCoupon: brandCoupons(payment),
    salesGoodsList: toJson(withSentUnits(payment.lines, sale.handOver.delivery)),
    gpRelations: toJson(promotionRelations(sale)),
    gticketRelations: toJson(couponRelations(sale)),
    tmpSalesId: sale.tmpSalesId,
    depositDetailList: toJson(sale.handOver.depositList),
    cardGoodsList: toJson(sale.cardGoodsList),
    salesServiceList: toJson(sale.salesServiceList),
    refundType: handedBack ? refundTypeOf(handedBack) : null,
  };
}
