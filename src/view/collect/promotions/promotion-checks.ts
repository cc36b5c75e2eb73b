/** What the store has to say of the chosen promotions before the sale is paid. Only a clear no stops anybody. */

import { type JsonText, toJson } from '@/backend/contract';
import { PRE_SALES, PROMOTIONS } from '@/backend/contract/classes';
import { answerTo } from '@/core/calls/backend';
import { has } from '@/core/rights';
import { runOperation } from '@/core/screen/operations';
import { warnInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { type CartCheck, told } from '../checkout/cart-check';
import { usesCoupons } from '../coupons/coupon-lines';
import { useAcctBookFlag } from '../goods-cards/goods-cards';
import { isPreSale, promotionRelations, type Sale, sellsGoods } from '../sale-state';
import { newDraft, queried } from './promotion-draft';

/** The cart may have earned a promotion since the cashier last saw the list, or has to have one. */
export const promotionsAreSeen: CartCheck = (sale, skipsPromotions) => {
  const mustChoose = setting('isMustPromotionCheckFlag') && !skipsPromotions;
  const asks =
    (setting('isPromotionCheckFlag') || mustChoose) &&
    has('queryPromotion') &&
    sellsGoods(sale) &&
    sale.mode !== 'return' &&
    sale.salesGoodsList.length > 0 &&
    !useAcctBookFlag(sale) &&
    !usesCoupons(sale);
  if (!asks) return null;
  const { promotionshowList, gpRelations } = sale.promotions;
  const seen = promotionshowList ?? [];
  const answer = queried(newDraft(sale));
  if (answer.end !== 'done' || !answer.data) {
    warnInPassing('未能核对促销');
    return null;
  }
  const draft = answer.data;
  sale.promotions.promotionshowList = draft.list;
  const isNew = draft.list.length > seen.length;
  const isChosen = Boolean(gpRelations?.length) || seen.some(({ realChecked }) => realChecked);
  if (!isNew && !(mustChoose && draft.list.length > 0 && !isChosen)) return null;
  return { goesOn: async () => (await runOperation('showPromotions', draft, mustChoose)) === true };
};

/** Uses may have run out since the promotions were chosen; a pre-sale's activity may not allow them. */
export const promotionsMayBeUsed: CartCheck = (sale) => {
  const relations = promotionRelations(sale);
  if (relations.length > 0) {
    const order = sale.preSalesOrder?.id ?? null;
    const limit = answerTo([PROMOTIONS, 'checkedPromUseLimit', toJson(relations), order]);
    if (limit.end === 'refused') return told('操作提示', `收款失败，${limit.info}`, 'warning');
  }
  if (!isPreSale(sale)) return null;
  const allowed = answerTo([
    PRE_SALES,
    'checkPreActivityPromotion',
    toJson(sale.preSalesActivity) as JsonText<unknown>,
    toJson(relations),
    toJson(sale.salesGoodsList),
  ]);
  return allowed.end === 'refused' ? told('操作提示', allowed.info, 'warning') : null;
};

export const giftedValueFits: CartCheck = (sale: Sale) => {
  const gifts = sale.promotions.showPromotionAcctBook;
  if (!sellsGoods(sale) || gifts.length === 0) return null;
  const answer = answerTo([PROMOTIONS, 'checkedPromAcctBook', toJson(gifts)]);
  return answer.end === 'refused'
    ? told('如下要赠送的储值不满足条件，收款失败:', answer.info, 'warning')
    : null;
};
