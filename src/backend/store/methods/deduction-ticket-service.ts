/*
 * Serves the redeeming of goods vouchers: which vouchers a member has, what goods they stand for,
 * whether stock suffices, and the orders that result. Each answer is wrapped by good, and a
 * failure leaves as an error thrown below instead of a reply with success false. Stock can be
 * checked ahead of deductionGoodsSubmit, which hands the lines to redeem.
 */
import type { DeductionTicketService } from '@/backend/contract/deduction-ticket-service';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Reply } from '../answer';
import { first } from '../database';
import { fetchPastDeductions } from '../example-shop/deduction-tickets';
import { packageLines } from '../records/goods/packages';
import {
  checkStock,
  deductionGoods,
  deductionOrderLines,
  deductionOrders,
  redeem,
  voucherClasses,
} from '../records/promotions/deductions';
import type { Shop } from '../records/shop/shop';

/** This class says beside each answer whether it is a good one. */
const good = <D>(data: D) => new Reply(data, { success: true });

export const deductionTicketService = (shop: Shop): Answering<DeductionTicketService> => {
  const { db } = shop;
  return {
    queryDeductionTickets: (memberId) =>
      good({
        goodsTicketClassifyList: voucherClasses(db, memberId, true),
        goodsTicketClassifyNotUseList: voucherClasses(db, memberId, false),
      }),
    // One id or a list is accepted: wrapping and flattening turns both into a list.
    queryGoodsBase: (ids) => good([ids].flat().map((goodsId) => deductionGoods(db, goodsId))),
    queryPackageGoodsBase: (ids) =>
      good(
        [ids].flat().flatMap((code) => {
          // An unknown code yields an empty list, which flatMap drops, so the answer may be
          // shorter than the question.
          const sql = 'select barCode, packageName as name from goodsPackage where barCode = ?';
          return first<{ barCode: string; name: string }>(db, sql, code) ?? [];
        }),
      ),
    // The count within the package is passed to deductionGoods and also set after the spread, so
    // it overrides any number found there.
    queryPackageGoods: (packageBarCode) =>
      good(
        packageLines(db, packageBarCode).map(({ goodsId, goodsCount: number }) => ({
          ...deductionGoods(db, goodsId, number),
          number,
          packageBarCode,
        })),
      ),
    validateDeductTicketGoodsStock: (goods) => {
      // The first line that checkStock rejects by throwing ends the loop.
      for (const each of fromJson(goods)) checkStock(db, each);
      return good(true);
    },
    deductionGoodsSubmit: (lines, guideId, memberId) =>
      good(redeem(shop, fromJson(lines), { guideId, memberId })),
    // Past deductions are filled in first so that the search can find them.
    searchDeductionOrder: (_shopId, mobile, id, begin, end) => {
      fetchPastDeductions(db);
      return good(deductionOrders(db, { mobile: mobile ?? '', id: id ?? '', begin, end }));
    },
    searchDeductionOrderDetail: (id) => good(deductionOrderLines(db, id)),
  };
};
