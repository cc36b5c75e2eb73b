/** Guides are chosen for the sale or for single lines, and credited with them. */
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { pickGuide, type WantedGuide } from '@/global/guide-picker';
import { type GuideRecord, type GuideType, nameOfGuide } from '@/services/people/guides';
import type { Cashier } from '../cashier';
import {
  checkedLine,
  getBaseList,
  newGuide,
  type Sale,
  type SalesGoodsLine,
  sellsGoods,
} from '../sale-state';
import { mayStillChange } from '../saving/as-sent';
import { isGuidePerLine, mayHaveGuide, noGuide } from './guide-rules';

/** The lines that the cashier has marked for a guide, or else the one on which he stands. */
function linesForGuide(sale: Sale): SalesGoodsLine[] {
  const marked = sale.salesGoodsList.filter((line) => line.guideChecked);
  const chosen = checkedLine(sale);
  return marked.length > 0 ? marked : chosen ? [chosen] : [];
}

/** Whether one guide is credited with the whole sale. Otherwise each line names its own. */
export const isForWholeSale = (sale: Sale): boolean => !setting('shopContainer') || !sellsGoods(sale);

/** Whom the guide is credited with: the whole sale, or these lines of it. */
interface Credit {
  type: GuideType;
  lines: SalesGoodsLine[];
  /** Lines without a guide get the chosen one too. */
  forAllWithout: boolean;
}

type Named = Pick<WantedGuide, 'text' | 'isMissing'>;

/**
 * Enter in the guide field, or a check that misses him. True: lines name him from now on, and the field has done its
 * work.
 */
export async function selectStaff(
  cashier: Cashier,
  named: Named = { text: cashier.sale.guide.inputStaff },
): Promise<boolean> {
  const { sale } = cashier;
  const type = isForWholeSale(sale) ? 'shop' : 'container';
  const lines = type === 'shop' ? [] : linesForGuide(sale);
  const isChosen = await choose(cashier, { type, lines, forAllWithout: true }, named);
  return isChosen && type === 'container' && sale.salesGoodsList.length > 0;
}

/** The guide of one line. False: nobody was chosen. */
export const selectGoodsGuideModal = (
  cashier: Cashier,
  line: SalesGoodsLine,
  type: GuideType = 'container',
  isMissing = false,
): Promise<boolean> => choose(cashier, { type, lines: [line], forAllWithout: false }, { isMissing });

/** Why the chosen line can't be credited to a guide of its own; null when it can. */
export function guideRefusal(sale: Sale): string | null {
  const line = sellsGoods(sale) && sale.mode !== 'return' ? checkedLine(sale) : undefined;
  if (!line) return '请先选择一个商品';
  return mayHaveGuide(line) ? null : '赠品和优惠券没有导购';
}

/** False: nobody was chosen. */
async function choose(cashier: Cashier, credit: Credit, named: Named = {}): Promise<boolean> {
  const { sale } = cashier;
  if (!mayStillChange(sale)) return false;
  const noTechnicians = sale.mode === 'card' && setting('isAllowServiceGuide');
  const guide = await pickGuide({
    type: credit.type,
    lines: credit.lines,
    ...named,
    returns: sale.mode === 'return',
    refuses: ({ userType }) => (noTechnicians && userType === '9' ? '' : null),
  });
  if (!guide) return false;
  showSelectGuide(sale, credit, guide);
  cashier.focusCode();
  if (credit.type === 'shop' && sale.collectContinue) runOperation('settlementModal', false);
  return true;
}

/** Writes a guide into the sale or into its lines. */
export function showSelectGuide(
  sale: Sale,
  { type, lines, forAllWithout }: Credit,
  guide: GuideRecord,
): void {
  const shownName = nameOfGuide(guide);
  if (type === 'shop') {
    const inputStaff = `[${guide.no}]${shownName}`;
    sale.guide = { inputStaff, salesmanId: guide.id, staffNo: guide.no, staffName: guide.name };
    creditWholeSale(sale, guide, shownName);
    return;
  }
  for (const line of sale.salesGoodsList) {
    if (!mayHaveGuide(line)) continue;
    const isMeant = lines.some((each) => isSameLine(each, line));
    if (type === 'recommended' && isMeant) {
      line.recommendedGuideNo = guide.no;
      line.recommendedGuideId = guide.id;
      line.recommendedGuideName = shownName;
      line.recommendedGuideOfficeId = guide.officeId;
    }
    if (type === 'container' && (isMeant || (forAllWithout && !line.guideId)))
      Object.assign(line, lineGuide(guide, shownName));
  }
}

/** Whoever was credited with the whole sale is credited with none of it. Guides of single lines stay. */
export function takeGuideOff(sale: Sale): void {
  sale.guide = newGuide();
  if (isForWholeSale(sale)) for (const line of getBaseList(sale)) Object.assign(line, noGuide);
}

const isSameLine = (one: SalesGoodsLine, other: SalesGoodsLine): boolean =>
  one.goodsId === other.goodsId &&
  one.ispromotion === other.ispromotion &&
  one.goodsIndex === other.goodsIndex;

const lineGuide = (guide: GuideRecord, guideName: string): Partial<SalesGoodsLine> => ({
  guideId: guide.id,
  guideNo: guide.no,
  guideName,
  exField2: guide.containerId,
  guideChecked: false,
});

function creditWholeSale(sale: Sale, guide: GuideRecord, shownName: string): void {
  if (!sellsGoods(sale)) {
    for (const line of getBaseList(sale)) line.guideId = guide.id;
    return;
  }
  const perLine = isGuidePerLine();
  for (const line of sale.salesGoodsList) {
    if (!perLine) Object.assign(line, lineGuide(guide, guide.name));
    else if (!line.guideId) Object.assign(line, lineGuide(guide, shownName));
  }
}
