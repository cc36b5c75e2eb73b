/** Whom the shop credits: one guide for each sale, or one for each line. */
import { setting } from '@/core/settings';
import { type GuideRecord, getStaffList } from '@/services/people/guides';
import type { SaleGuide, SalesGoodsLine } from '../sale-state';

/** Lines of equal goods and price stay apart when their guides differ. */
export const isGuidePerLine = (): boolean =>
  setting('shopContainer') && setting('posIdenticalPriceGoodsSupportDifferentSalesGuid');

export const mayHaveGuide = (line: SalesGoodsLine): boolean =>
  !(line.ispromotion && !setting('isAllowPromotionGoodsGuide')) &&
  !(line.ticketFlag && !setting('isAllowTicketGoodsGuide'));

/** Nobody is credited with the line. */
export const noGuide = { guideId: undefined, guideNo: undefined, guideName: undefined, exField2: undefined };

/** Whether the field names this guide as he was chosen; a guide of another shop has a mark behind his name. */
export const standsInField = ({ inputStaff }: SaleGuide, no: string, name: string): boolean =>
  [`[${no}]${name}`, `[${no}]${name}(外)`].includes(inputStaff);

/** The guide whom the field names, if there is one. */
export const typedGuide = (guide: SaleGuide): GuideRecord | undefined =>
  getStaffList(guide.staffNo).find(({ no, name }) => standsInField(guide, no, name));
