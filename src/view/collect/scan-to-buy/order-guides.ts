/*
 * Credits the guides of a scan-to-buy order in the cart, changing the sale in place. addOrder
 * calls it after the goods have joined, because only lines that are there already can be credited.
 * A guide who isn't in the fetched list is passed over without a message.
 */
import type { ScanToBuyOrderLine } from '@/backend/contract/goods-base-utils';
import { setting } from '@/core/settings';
import { type GuideRecord, getGuide, getStaffList } from '@/services/people/guides';
import { showSelectGuide } from '../guides/guide-choice';
import { isGuidePerLine } from '../guides/guide-rules';
import type { Sale } from '../sale-state';

/** The guides named in the order are credited: with the whole sale, or with all lines of their goods. */
export function takeOrderGuides(sale: Sale, order: readonly ScanToBuyOrderLine[]): void {
  if (!order.some(({ guideId }) => guideId)) return;
  if (!setting('shopContainer')) {
    // The first line speaks for the whole order here; guides on later lines aren't looked at.
    const guide = getStaffList().find(({ id }) => id === order[0]?.guideId);
    if (guide) showSelectGuide(sale, { type: 'shop', lines: [], forAllWithout: false }, guide);
    return;
  }
  const guides =
    getGuide({ type: 'container', guideNo: 'ALL_GUIDE_SHOW', goodsInfoList: sale.salesGoodsList }) ?? [];
  for (const { goodsBarCode, guideId } of order) {
    const guide = guides.find(({ id }) => id === guideId);
    if (guide) creditLines(sale, goodsBarCode, guide);
  }
}

function creditLines(sale: Sale, barCode: string | undefined, { id, no, name }: GuideRecord): void {
  const perLine = isGuidePerLine();
  // Lines of these goods from before the order are credited too. With a guide per line, another
  // guide's line is left alone.
  for (const line of sale.salesGoodsList)
    if (line.barCode === barCode && (!perLine || line.guideId === id))
      Object.assign(line, { guideId: id, guideNo: no, guideName: name });
}
