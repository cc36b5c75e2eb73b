/** The cashier gives the chosen goods away. */
import { app } from '@/core/application';
import { warn } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import { runWithRight } from '@/global/authorisation';
import { couponRelease, release } from '../cart/releases';
import { noGuide } from '../guides/guide-rules';
import { mayDiscountReturn } from '../returns/return-editing';
import { checkedLine, type Sale, type SalesGoodsLine, sellsGoods } from '../sale-state';

/**
 * Turns the checked line into a gift in place, with no dialog for a price. Without the right among
 * the usable ones, or in a sale that has no goods, the key does nothing.
 */
export function giveAwayGoods(sale: Sale): void {
  if (!app.usableTokenList.includes('giveAway') || !sellsGoods(sale) || !mayDiscountReturn(sale)) return;
  runWithRight('giveAway', async () => {
    const chosen = checkedLine(sale);
    const refusal = refusalOf(chosen);
    if (!chosen || refusal) {
      warn(refusal ?? '');
      return;
    }
    if (!app.canSales) return;
    // Coupons that cover the line have to go first, except in a return. If the release doesn't
    // come about, the line keeps its price.
    const asks = chosen.inTicketFlag && sale.mode !== 'return';
    const released = asks ? await release(sale, couponRelease, { reason: '赠送商品' }) : null;
    if (asks && !released) return;
    // The wait may have changed the cart, so the line is asked for again through lineFor; where
    // there is none, nothing is given away.
    const line = released ? released.lineFor(chosen) : chosen;
    if (line) Object.assign(line, given(line));
  });
}

/**
 * Null lets the gift pass. A line that is already a gift of the cashier passes again, while a gift
 * from a promotion is refused. Goods need exField1 to be 'Y'; an empty field refuses them too.
 */
function refusalOf(line: SalesGoodsLine | undefined): string | null {
  if (!line) return '请先选择一个商品';
  if (line.inPromotion) return '参与促销的商品不能赠送';
  if (line.ispromotion === '1' && line.manualDiscount !== 'SEND') return '参与促销的赠品不能赠送';
  if (line.ticketFlag || line.ticketId) return '不能操作优惠券';
  return line.exField1 === 'Y' ? null : `商品【${line.goodsName}】不允许赠送`;
}

/**
 * The keys are spelled out as undefined so that Object.assign clears them on the line; left out,
 * the old values would stay.
 */
const notRecommended = {
  recommendedGuideId: undefined,
  recommendedGuideName: undefined,
  recommendedGuideNo: undefined,
  recommendedGuideOfficeId: undefined,
};

/** It costs nothing, and nobody is credited for it unless the shop wants that. */
const given = ({ salesPrice }: SalesGoodsLine): Partial<SalesGoodsLine> => ({
  ispromotion: '1',
  manualDiscount: 'SEND',
  dealPrice: 0,
  disValue: salesPrice,
  autoDiscount: false,
  autoDisPromId: undefined,
  promotionShare: undefined,
  ...(setting('isAllowPromotionGoodsGuide') ? {} : noGuide),
  ...(setting('posShopRecommendedGuide') ? {} : notRecommended),
});
