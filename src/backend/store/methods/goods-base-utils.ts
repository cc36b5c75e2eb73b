/*
 * Gives the sales screen its answers, from finding goods through checking prices and points to
 * saving the sale and booking its payment. JSON arguments are decoded here, and the record
 * functions do the work. A sale is built by goodsDocument, checked and saved by settlementSales,
 * and an online payment is booked onto it afterwards by updateSalesPayParam. Checks answer true
 * and signal failure by throwing. Returns, outside orders, stored sales and account openings come
 * from their own modules and are merged into the same object.
 */
import type { GoodsBaseUtils } from '@/backend/contract/goods-base-utils';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Refusal } from '../answer';
import { dateTimeText } from '../clock';
import { codeFor } from '../codes';
import { COURIERS } from '../example-shop/deliveries';
import { units } from '../money';
import { timeText } from '../records/deliveries/delivered-units';
import { bindDelivery } from '../records/deliveries/deliveries';
import { freightPaidAndBack, openRefundLines } from '../records/deliveries/freight-back';
import { billRow } from '../records/deliveries/stored-bills';
import { brandPage, findGoods, goodsPage, kindList, withPointMarks } from '../records/goods/catalogue';
import { allUnits, checkTotal, goodsDocument } from '../records/goods/goods-settlement';
import { packageLines } from '../records/goods/packages';
import { openOrders, orderLines, settleOrders } from '../records/goods/scan-to-buy';
import { memberById } from '../records/members/members';
import { validityOfSale } from '../records/members/membership-sales';
import { bookMoney } from '../records/members/top-ups';
import { checkFunds } from '../records/payments/funds';
import { waysOfPaying } from '../records/payments/pay-lines';
import { openForPoints, sharePoints } from '../records/payments/pay-shares';
import { promotionsIn } from '../records/payments/second-payment';
import { receiptsOf } from '../records/payments/static-code-receipts';
import { checkLowestPrices, discountLimit } from '../records/promotions/discounts';
import { bookPayment } from '../records/returns/exchanges';
import { bookOnlineRefund } from '../records/returns/returns';
import { dropHeldSale, heldSale, heldSales, holdSale } from '../records/sales/held-sales';
import { countSales, lastPrintData, payLinesOfSale, pointsAfter } from '../records/sales/sales-records';
import { checkPaid, saveDocument } from '../records/sales/settlement';
import { saleOf } from '../records/sales/stored-documents';
import { fileRecord } from '../records/shop/filed-records';
import { parameterOr } from '../records/shop/parameters';
import type { Shop } from '../records/shop/shop';
import { accountOpenings } from './account-answers';
import { outsideOrderAnswers } from './outside-order-answers';
import { returnAnswers } from './return-answers';
import { storedSaleAnswers } from './stored-sale-answers';

/** Which of a member's scan-to-buy orders are asked for. */
const OTHER_SHOPS = '1';

/**
 * The merged answers stand last in the object, so one of them would replace a method of the same
 * name written here.
 */
export const goodsBaseUtils = (shop: Shop): Answering<GoodsBaseUtils> => {
  const { db } = shop;
  return {
    initD: () => ({
      deposit: 'true',
      exchangeGoods: parameterOr(db, 'exchangeGoods', 'false'),
      grpChannelRelationList: [],
    }),

    queryGoodsByCondition: (condition, _netOnline, _superMemberId, goodsId) =>
      findGoods(db, condition, goodsId),
    queryGoodsPage: (condition, page, size) => goodsPage(db, fromJson(condition), page, size),
    queryGoodsBrandPage: (name, page, size) => brandPage(db, name, page, size),
    queryGoodsKinds: (name) => kindList(db, name),

    querySmgGoodInfo: (orderId) => orderLines(db, orderId),
    // Files a note of which till took the order, and does not touch the order itself here.
    updateSmgGoodInfo: (orderId) =>
      fileRecord(db, 'scanToBuyOrderTaken', JSON.stringify({ orderId, tillCode: shop.tillCode })),
    querySmgGoodInfoByShopAndMember: (memberId, kind) => openOrders(db, memberId, kind === OTHER_SHOPS),
    // The ids come as one text joined by commas: '7,9' settles orders 7 and 9.
    updateSmgGoodStatusIn3: (orderIds) => {
      settleOrders(db, orderIds.split(','));
      return true;
    },
    queryGoodPackageInfo: (barCode) => packageLines(db, barCode),

    queryCurrentOrderAmount: (lines, amount) => {
      // Point marks are put on first, because openForPoints works from the marked lines. The same
      // lines go back to the caller.
      const salesGoodsList = withPointMarks(db, fromJson(lines));
      return {
        remainOrderExchangeAmount: openForPoints(salesGoodsList, fromJson(amount)),
        salesGoodsList,
      };
    },
    // Gives the same amount as queryCurrentOrderAmount for the same input, without returning the
    // lines.
    calRemainCanExchangePoint: (lines, goodsMoney) => ({
      remainOrderExchangeAmount: openForPoints(withPointMarks(db, fromJson(lines)), fromJson(goodsMoney)),
    }),
    // Missing lines are taken as an empty list, so that freight alone can still be shared out.
    calPointExchangeList: (lines, money, _points, goodsMoney, freight, freightShares) => ({
      salesGoodsList: sharePoints({
        lines: withPointMarks(db, lines ? fromJson(lines) : []),
        money: fromJson(money),
        goodsMoney: fromJson(goodsMoney),
        freight: fromJson(freight),
        freightShares: fromJson(freightShares),
      }),
    }),

    // By number, or by the amount in yuan that the customer names.
    selectStaticCodePayList: (_shopId, begin, end, text, channelOrderNo, memberMobile) =>
      receiptsOf(db, begin, end, memberMobile).filter(
        (receipt) =>
          receipt.surplusSettlementMoney > 0 &&
          receipt.channelOrderNo.includes(channelOrderNo ?? '') &&
          (receipt.channelOrderNo.includes(text) || receipt.receiveMoney === units(Number(text))),
      ),
    // The last amount asks for receipts with so much left, 0 for those with anything left.
    getStaticCodeData: (_shopId, begin, end, channelOrderNo, id, received, left, memberMobile) =>
      receiptsOf(db, begin, end, memberMobile).filter(
        (receipt) =>
          receipt.channelOrderNo.includes(channelOrderNo) &&
          receipt.id.includes(id) &&
          (!received || receipt.receiveMoney === Number(received)) &&
          (!left || receipt.surplusSettlementMoney >= Math.max(1, Number(left))),
      ),
    queryGoodsDiscountPrice: (operatorId) => discountLimit(db, operatorId),
    // A price that is too low surfaces as an error from checkLowestPrices, so true means that all
    // passed.
    batchCheckMinPrice: (prices) => {
      checkLowestPrices(db, fromJson(prices));
      return true;
    },
    // The expected code is derived from the mobile number on the member's record, not from one
    // sent by the caller.
    checkMemberDynamicCode: (memberId, code) => {
      if (code !== codeFor(memberById(db, memberId).mobile ?? '')) throw new Refusal('动态码不正确');
      return true;
    },

    settlementSales: (...sale) => {
      const document = goodsDocument('sales', sale);
      // Comes before the save, so a wrong total leaves neither a sale nor a movement of stock.
      checkTotal(document);
      return saveDocument(shop, { ...document, goodsOut: allUnits(document.lines) });
    },
    // The cards take the place of goods lines, and goodsOut is empty because no goods leave the
    // shelf.
    settlementCard: (requestId, salesInfo, cards, payWay, combinationPay) =>
      saveDocument(shop, {
        kind: 'card',
        requestId,
        payWay,
        combinationPay,
        info: fromJson(salesInfo),
        lines: fromJson(cards) as object[],
        goodsOut: [],
      }),
    // Looks only at whether the funds suffice and saves nothing, so it can run ahead of
    // settlement.
    checkGoodsSalesPay: (combinationPay, salesInfo, payWay) => {
      checkFunds(db, fromJson(salesInfo), waysOfPaying({ payWay, combinationPay, due: 0 }));
      return true;
    },
    checkGoodsSalesPaySuccess: (salesNo) => {
      checkPaid(db, salesNo);
      return true;
    },
    selectGoodsSalesCount: (salesNo) => countSales(db, salesNo),
    // Routes a completed online payment to what it was for. The order of the tests matters:
    // account changes leave first, then refunds, and whatever remains is booked as the payment of
    // a sale.
    updateSalesPayParam: (
      paySeqWay,
      salesNo,
      _channelTradeNo,
      tradeId,
      _payWay,
      kind,
      _purpose,
      parameters,
    ) => {
      // The change of an account is known by its pay lines.
      if (!salesNo || kind.startsWith('creditRecharge')) {
        // Only the keys of the decoded object are used, as they name the pay lines to book.
        bookMoney(db, Object.keys(fromJson(paySeqWay)), tradeId);
        return true;
      }
      // These kinds must return here, or money going back would be booked as money received.
      if (['refund', 'freightReturn', 'refundpresales'].includes(kind)) {
        bookOnlineRefund(db, salesNo, tradeId);
        return true;
      }
      // Has to precede the lookup of the validity, which is read for the sale just paid.
      bookPayment(db, salesNo, tradeId, promotionsIn(parameters));
      // The days alone, as slips show them.
      const validity = kind === 'supermember' && validityOfSale(db, salesNo);
      // Cuts a space with digits and colons at the very end, such as ' 23:59:59'. Other kinds, and
      // a sale without a validity, answer true.
      return validity ? validity.replace(/ [\d:]+$/, '') : true;
    },
    // Whatever became of the payment, the sale is as open as before.
    updateSalesPayFailOperate: (salesNo) => {
      // Its result is unused: the call only lets an unknown number fail, if saleOf throws for it.
      saleOf(db, salesNo);
      return true;
    },

    // The five parts are kept as the JSON text they arrive in, under the operator signed on now.
    salesPauseSave: (headerJson, linesJson, promotionRelationsJson, couponRelationsJson, activityJson) =>
      holdSale(db, shop.operatorId, {
        headerJson,
        linesJson,
        promotionRelationsJson,
        couponRelationsJson,
        activityJson,
      }),
    queryTempGoodsSales: (kind, filter, page, size) => heldSales(db, kind, fromJson(filter), page, size),
    queryTempGoodsSalesDetailBySalesId: (id) => heldSale(db, id),
    queryTempDetail4View: (id) => ({ goodssalesDetail: heldSale(db, id).goodssalesDetail }),
    deleteTempGoodsSalesDetail: (salesNo) => {
      // A falsy result means that no held sale was dropped, which the cashier is told instead of a
      // silent success.
      if (!dropHeldSale(db, salesNo)) throw new Refusal('该挂单已结算或已删除');
      return true;
    },

    createLastPrintData: (_shopId, tillCode) => lastPrintData(db, tillCode),
    // The number may belong to a delivery bill or a sale. The bill is tried first, and only
    // without one are the sale's pay lines read.
    queryGoodsSalesPay: (no) => (billRow(db, no) ? freightPaidAndBack(db, no) : payLinesOfSale(db, no)),
    queryGoodsSalesPayForNotPay: (billNo) => openRefundLines(db, billNo),
    GetMemberCurPoints: (salesNo, memberId) => pointsAfter(db, salesNo, memberId),
    queryMemberConumeCnt: () => true,
    // '0' asks for every courier, and another value for those of exactly that kind.
    queryExpressageCompany: (_nothing, asked) =>
      COURIERS.filter(({ kind }) => asked === '0' || asked === kind).map(({ code, name, dockingWay }) => ({
        expressageCode: code,
        expressageName: name,
        dockingWay,
      })),
    // The time is worked out from the present moment, so the same delivery can get a later answer
    // when asked again.
    querySendTime: (delivery) => ({ sendHomeTime: timeText(dateTimeText(), fromJson(delivery)) }),
    bindDeliveryOrder: (salesNo) => bindDelivery(db, salesNo),
    ...returnAnswers(shop),
    ...outsideOrderAnswers(shop),
    ...storedSaleAnswers(shop),
    ...accountOpenings(shop),
  };
};
