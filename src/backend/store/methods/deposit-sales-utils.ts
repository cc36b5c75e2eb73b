/*
 * Covers goods that a customer pays for and leaves at the shop: selling them that way, depositing
 * from an earlier sale, searching deposits, and picking them up. Lines and headers come as JSON
 * text, are decoded here and go to the deposit records. Searches that may touch past sales call
 * fetchPastSales first. Pick-ups go either by deposit order or by member and goods, and both
 * return the number and date of the pick.
 */
import type { DepositSalesUtils } from '@/backend/contract/deposit-sales-utils';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Refusal, Reply } from '../answer';
import { FORMER_PICK_UP_GROUPS, PICK_UP_GROUPS } from '../example-shop/address';
import { NOT_TO_BE_LEFT } from '../example-shop/goods';
import { fetchPastSales } from '../example-shop/past-sales';
import { sum } from '../money';
import { LONGEST_DEPOSIT } from '../records/deposits/deposit-lines';
import { depositOrder, depositOrders, firstDepositDay, lastPicks } from '../records/deposits/deposit-orders';
import { depositSale, saleForDeposit, salesForDeposit } from '../records/deposits/deposit-sale';
import { depositsOfGoods, memberDeposits } from '../records/deposits/deposited-goods';
import { pickLog, pickLogLines, pickUpDeposit, pickUpGoods, printedPick } from '../records/deposits/pick-ups';
import { stockOf } from '../records/goods/catalogue';
import { allUnits, checkTotal, goodsDocument, unitsLeftHere } from '../records/goods/goods-settlement';
import { creditRefusal } from '../records/members/member-books';
import { memberByMobile } from '../records/members/members';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

export const depositSalesUtils = (shop: Shop): Answering<DepositSalesUtils> => ({
  // The answer keeps the order of the lines, with one entry for each, even if the same goods occur
  // twice.
  refreshStock: (lines) =>
    fromJson(lines).map(({ goodsId }) => ({ goodsId, quantity: stockOf(shop.db, goodsId) })),
  queryLimitByOfficeId: () => ({ maxTimeLimit: LONGEST_DEPOSIT }),
  queryPickShopGroupList: () => ({
    groupList: PICK_UP_GROUPS,
    groupHistoryList: [...PICK_UP_GROUPS, ...FORMER_PICK_UP_GROUPS],
  }),
  checkSingleDeposit: (line) => {
    // Comparing by prefix covers all kinds below the barred one. The refusal is a reply with null
    // data and a text, not an error.
    const { kindCode = '' } = fromJson(line);
    return kindCode.startsWith(NOT_TO_BE_LEFT) ? new Reply(null, { info: '生鲜商品不能寄存' }) : true;
  },
  checkSingleDepositLimit: () => true,
  mediumUnitLimit: () => '',
  // Without the deposits argument the sale is saved as 'deposit'. With it, it becomes
  // 'partDeposit', and the units taken and those left are gathered separately.
  submitDepositSales: (...sale) => {
    const deposits = sale[9];
    const document = goodsDocument(deposits ? 'partDeposit' : 'deposit', sale);
    // This stands before both saves, so a total that does not add up stops the sale before
    // anything is stored.
    checkTotal(document);
    if (!deposits) return saveDocument(shop, document);
    // Joins the units of the sold lines with those unitsLeftHere derives from the deposits, so
    // that saveDocument gets one list.
    const goodsOut = [...allUnits(document.lines), ...unitsLeftHere(deposits)];
    return saveDocument(shop, { ...document, goodsOut });
  },

  // The shop's own till code goes along only if thisTill is set.
  queryGoodsSalesInfo: (thisTill, _shopId, text, member, goods, begin, end, _from, atMost) => {
    fetchPastSales(shop.db);
    const tillCode = thisTill ? shop.tillCode : '';
    return {
      goodssales: salesForDeposit(shop.db, { tillCode, text, member, goods, begin, end, atMost }),
    };
  },
  queryGoodsDepositDetailBySalesNo: (salesNo) => saleForDeposit(shop.db, salesNo),
  goodsSalesDeposit: (sale, lines) => depositSale(shop.db, fromJson(sale), fromJson(lines)),

  queryDepositSalesInfo: (goods, text, _shopId, status, desType, begin, end, _from, atMost) => {
    fetchPastSales(shop.db);
    const isForHere = desType === '0';
    return { goodssales: depositOrders(shop.db, { goods, text, status, begin, end, atMost, isForHere }) };
  },
  queryDepositSalesDetailBySalesNO: (depositNo) => depositOrder(shop.db, depositNo),
  getDepositNowMinTime: () => {
    fetchPastSales(shop.db);
    return { minTime: firstDepositDay(shop.db) };
  },
  // Throws the text of creditRefusal if there is one, and otherwise answers true.
  queryDepositCreditBookMoney: (memberId, taken) => {
    // Taking 2 at 1500 and 1 at 800 gives 3800. A missing number or price counts as 0.
    const worth = sum(fromJson(taken).map(({ pickInNumber = 0, dealPrice = 0 }) => pickInNumber * dealPrice));
    const refusal = creditRefusal(shop.db, memberId, worth);
    if (refusal) throw new Refusal(refusal);
    return true;
  },
  checkDepositNormalFlag: (order, lines) => {
    // A line counts as begun only if both numbers are above 0: 1 being picked with 2 to take is
    // begun, 0 with 2 is not.
    const isBegun = fromJson(lines).some(
      ({ pickingNumber = 0, pickInNumber }) => pickingNumber > 0 && pickInNumber > 0,
    );
    const info = `${fromJson(order).salesNo}有未完成的取货，商品可能已被取走，请联系管理员`;
    // success is text, and the text 'false' is truthy in a condition, so callers have to compare
    // it.
    return isBegun ? { success: 'false', info } : { success: 'true' };
  },
  // The pick's number is returned as salesNo here, but as takeOutId by depositPickingUp.
  Deposit2PickUp: (order, lines) => {
    const { pickNo, pickDate } = pickUpDeposit(shop.db, fromJson(order), fromJson(lines));
    return { salesNo: pickNo, salesDate: pickDate };
  },
  queryLastPickSalesDetailBySalesNo: (depositNo) => ({ goodsSalesPick: lastPicks(shop.db, depositNo) }),

  queryDepositGoodsInfo: (member, goods, brands, kinds) => {
    fetchPastSales(shop.db);
    return memberDeposits(shop.db, member, { goods, brands, kinds });
  },
  findGoodsSalesDepositBySalesId: (memberId, goodsId) => depositsOfGoods(shop.db, memberId, goodsId),
  // The member is looked up by mobile first, because pickUpGoods works with the member's id.
  depositPickingUp: (codes, goods, mobile, _shopCode, guideNo) => {
    const { pickNo, pickDate } = pickUpGoods(shop.db, {
      memberId: memberByMobile(shop.db, mobile).id,
      goods: fromJson(goods),
      codes: fromJson(codes).goodsSalesDetailSecurityList,
      guideNo,
    });
    return { takeOutId: pickNo, pickDate };
  },

  findDepositPickLog: (...search) => pickLog(shop.db, search),
  findDepositPickLogDetail: (takeOutId) => pickLogLines(shop.db, takeOutId),
  findDepositPickLogPrintDetail: (takeOutId) => printedPick(shop.db, takeOutId),
});
