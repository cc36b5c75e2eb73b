/** The one place where a choice of promotions changes the sale: all at once, and only when the store has agreed. */
import type { AutoDepositGift, PromotionResult } from '@/backend/contract/promotion';
import type { ServiceLine } from '@/backend/contract/service-line';
import { runIfOffered } from '@/core/screen/operations';
import { pricedByLevel } from '../cart/goods-prices';
import { currentBuyer, shiftAccountByLevel } from '../cart/line-pricing';
import { chosenFor, noteReleased } from '../cart/releases';
import { takeStoreLines } from '../cart/store-lines';
import { depositOf, mostToLeave, withDeposit } from '../deposits/deposits';
import { withOneChosen } from '../modes/released-services';
import { newCoupons, type Sale, type SalesGoodsLine } from '../sale-state';
import type { Line } from './promotion-business';
import type { PromotionDraft } from './promotion-draft';
import { creditGifts } from './promotion-guides';
import { promotionsOf } from './promotion-result';

/** `toDeposit`: gifts that wait here for the member until there are enough. */
export function acceptPromotions(
  sale: Sale,
  draft: PromotionDraft,
  result: PromotionResult<Line>,
  toDeposit: readonly AutoDepositGift[],
): void {
  const before = chosenFor(sale);
  sale.promotions = promotionsOf(draft, result);
  sale.coupons = newCoupons();
  sale.released.promotions = false;
  if (!draft.business.hasStock) {
    sale.salesServiceList = withOneChosen(result.goodsSalesList as ServiceLine[]);
    return;
  }
  takeStoreLines(sale, result.goodsSalesList as SalesGoodsLine[]);
  noteReleased(sale, { ...before, promotions: false });
  rememberMemberPrices(sale);
  for (const gift of toDeposit) leaveInShop(sale, gift);
  creditGifts(sale);
  runIfOffered('checkGoodsMemberJoint');
}

/** Notes what each line costs the member without its promotion, for when that is let go. The price of now stays. */
function rememberMemberPrices(sale: Sale): void {
  const { member, ...others } = currentBuyer();
  if (!member) return;
  shiftAccountByLevel(sale, sale.salesGoodsList, { offered: true });
  for (const line of sale.salesGoodsList)
    if (line.ispromotion === '1') line.memberPrice = pricedByLevel(line, { member, ...others }).memberPrice;
}

function leaveInShop(sale: Sale, { goodsId, giftDepositNumber }: AutoDepositGift): void {
  const line = sale.salesGoodsList.find((each) => each.goodsId === goodsId);
  if (!line) return;
  const deposit = depositOf(sale, line);
  const depositNumber = Math.min(mostToLeave(deposit), deposit.depositNumber + giftDepositNumber);
  sale.handOver.depositList = withDeposit(sale.handOver.depositList, { ...deposit, depositNumber });
}
