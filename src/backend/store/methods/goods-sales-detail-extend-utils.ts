/*
 * Checks the security codes of pieces that are sold or come back. The handlers take the codes by
 * goods from the request, or from a stored sale, and ask verdictOn or isSoldBy about each piece. A
 * verdict can hold a refusal, which is thrown, or a doubt, which goes back as a WEAK reply so that
 * the caller can tell it from a plain success. Returns first compare the codes with their sale and
 * then share the general check.
 */
import type { SecurityCodeRow } from '@/backend/contract/goods-record';
import type { GoodsSalesDetailExtendUtils } from '@/backend/contract/goods-sales-detail-extend-utils';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Refusal, Reply } from '../answer';
import { first } from '../database';
import { codedGoods, codesOf, isSoldBy, suppliersNumbers, verdictOn } from '../records/goods/security-codes';
import type { Shop } from '../records/shop/shop';

/** The check type of a sale; other pieces come back, and were sold before. */
const SALE = '1';

type CodesByGoods = Record<string, SecurityCodeRow[]>;

export const goodsSalesDetailExtendUtils = ({ db }: Shop): Answering<GoodsSalesDetailExtendUtils> => {
  // Every code gets its verdict before one is acted on, so a refusal of the last piece outweighs a
  // doubt about the first. Only the first refusal, or else the first doubt, is told.
  function check(codes: CodesByGoods, mustBeUnsold: boolean): true | Reply<'WEAK'> {
    const verdicts = codesOf(codes).map(({ goodsId, code }) => verdictOn(db, goodsId, code, mustBeUnsold));
    const refusal = verdicts.find((verdict) => verdict.refusal)?.refusal;
    if (refusal) throw new Refusal(refusal);
    const info = verdicts.find((verdict) => verdict.doubt)?.doubt;
    return info ? new Reply('WEAK', { info }) : true;
  }
  /** Pieces that come back are those of their sale. */
  function checkBack(codes: CodesByGoods, salesNo?: string): true | Reply<'WEAK'> {
    // Without a sales number no piece counts as a stranger, and only the general check below
    // remains.
    const stranger = codesOf(codes).find(
      ({ goodsId, code }) => salesNo && !isSoldBy(db, goodsId, code, salesNo),
    );
    if (stranger) throw new Refusal(`不是该销售单售出的商品：${stranger.code}`);
    // Returned pieces have been sold already, so they must not be required to be unsold.
    return check(codes, false);
  }
  return {
    checkValidBottomCode: (goodsId, code, checkType) => {
      // Only check type '1' requires the piece to be unsold.
      const { refusal, doubt } = verdictOn(db, goodsId, code, checkType === SALE);
      if (refusal) throw new Refusal(refusal);
      // The supplier's numbers are read from the code only for goods flagged '1'; others answer
      // with an empty object, to which a doubt adds verifyMode.
      const numbers = codedGoods(db, goodsId)?.useSrmFlag === '1' ? suppliersNumbers(code) : {};
      return doubt ? new Reply({ ...numbers, verifyMode: 'WEAK' }, { info: doubt }) : numbers;
    },
    checkSalesRepeatBottomCode: (...[codes]) => check(fromJson(codes).goodsSalesDetailSecurityList, true),
    checkSalesValidBottomCode: (...[codes]) => check(fromJson(codes).goodsSalesDetailSecurityList, false),
    checkReSalesRepeatBottomCode: (saleId) => {
      const sale = first<{ infoJson: string }>(db, 'select infoJson from sale where salesNo = ?', saleId);
      const { goodsSalesDetailSecurityList } = JSON.parse(sale?.infoJson ?? '{}');
      // Before a stored sale is taken up again, each of its codes must still belong to it; the
      // first that doesn't is named in the refusal.
      const lost = codesOf(goodsSalesDetailSecurityList).find(
        ({ goodsId, code }) => !isSoldBy(db, goodsId, code, saleId),
      );
      if (lost) throw new Refusal(`防伪码已销售：${lost.code}`);
      return true;
    },
    checkDepositSalesBottomCode: (codes) => {
      const { salesNo, goodsSalesDetailSecurityList } = fromJson(codes);
      return checkBack(goodsSalesDetailSecurityList, salesNo);
    },
    checkExchangeRefundSalesBottomCode: (codes) => {
      const { salesNo, goodsSalesDetailSecurityList } = fromJson(codes);
      return checkBack(goodsSalesDetailSecurityList, salesNo);
    },
    checkRefundSalesBottomCode: (codes) => {
      const { salesNo, goodsSalesDetailSecurityList } = fromJson(codes);
      return checkBack(goodsSalesDetailSecurityList, salesNo);
    },
  };
};
