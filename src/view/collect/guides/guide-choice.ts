/** Guides are chosen for the sale or for single lines, and credited with them. */
import { nextTick } from 'vue';
import { app } from '@/core/application';
import { showBox } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { type GuideRecord, type GuideType, getGuide, needsGuidePassword } from '@/services/guides';
import { isGuidePerLine, mayHaveGuide } from '../cart/cart-lines';
import { guideRules } from '../cart/releases';
import type { Cashier, GuideChoice } from '../cashier';
import { checkedLine, getBaseList, type Sale, type SalesGoodsLine, sellsGoods } from '../sale-state';

/** The first record of each key. */
const unique = <T>(records: readonly T[], key: (record: T) => unknown): T[] =>
  records.filter((record, place) => records.findIndex((other) => key(other) === key(record)) === place);

/** The lines that the cashier has marked for a guide, or else the one on which he stands. */
function linesForGuide(sale: Sale): SalesGoodsLine[] {
  const marked = sale.salesGoodsList.filter((line) => line.guideChecked);
  const chosen = checkedLine(sale);
  return marked.length > 0 ? marked : chosen ? [chosen] : [];
}

const isForWholeSale = (sale: Sale): boolean => !setting('shopContainer') || !sellsGoods(sale);

/** Enter in the guide field: a single match is taken at once, several are offered. */
export function selectStaff(cashier: Cashier, text = cashier.sale.guide.inputStaff): void {
  const { sale } = cashier;
  const type = isForWholeSale(sale) ? 'shop' : 'container';
  const lines = type === 'shop' ? [] : linesForGuide(sale);
  search(cashier, { type, lines, forAllWithout: true }, text, false);
}

/** The search within the open guide dialog always leaves its hits in the list. */
export function selectStaffModal(cashier: Cashier, text: string): void {
  if (text && cashier.screen.guideChoice) search(cashier, cashier.screen.guideChoice, text, true);
}

/** The guide of one line. */
export function selectGoodsGuideModal(
  cashier: Cashier,
  line: SalesGoodsLine,
  type: GuideType = 'container',
): void {
  search(cashier, { type, lines: [line], forAllWithout: false }, '', type === 'recommended');
}

type Wanted = Omit<GuideChoice, 'guides'>;

function search(cashier: Cashier, wanted: Wanted, text: string, list: boolean): void {
  const { sale, screen } = cashier;
  const ofOneLine = !text && !wanted.forAllWithout;
  const found = getGuide({
    type: wanted.type,
    guideNo: text,
    goodsInfoList: unique(wanted.lines, (line) => line.barCode),
    alert: ofOneLine,
  });
  if (found === null) showBox({ text: '没有找到营业员' });
  if (!found || (ofOneLine && found.length === 0)) return;
  if (found.length === 0) {
    const missing = text ? '未查询到导购信息' : '该门店没有配置导购员,请配置';
    showBox({ title: '操作提示', text: missing, kind: 'warning' });
    return;
  }
  const noTechnicians = sale.mode === 'card' && setting('isAllowServiceGuide');
  const guides = unique(found, (guide) => guide.id).filter(
    (guide) => !(noTechnicians && guide.userType === '9'),
  );
  const [only] = guides;
  if (only && found.length === 1 && !list) chooseGuide(cashier, wanted, only);
  else if (only) screen.guideChoice = { ...wanted, guides };
}

/** Credits the guide, once he has given his password where the shop wants it. */
export function chooseGuide(cashier: Cashier, wanted: Wanted, guide: GuideRecord): void {
  const { sale, screen } = cashier;
  const accepted = async () => {
    screen.guideChoice = null;
    screen.guideCheck = null;
    showSelectGuide(sale, wanted, guide);
    // The dialogs go first, and give the cursor back to the guide field.
    await nextTick();
    cashier.focusCode();
    if (wanted.type === 'shop' && sale.collectContinue) runOperation('settlementModal', false);
  };
  if (needsGuidePassword(sale.mode === 'return')) screen.guideCheck = { guide, accepted };
  else accepted();
}

/** Writes a guide into the sale or into its lines. */
export function showSelectGuide(
  sale: Sale,
  { type, lines, forAllWithout }: Wanted,
  guide: GuideRecord,
): void {
  const isOutsider = guide.officeId !== app.currentUser?.officeId;
  const shownName = guide.name + (isOutsider ? '(外)' : '');
  if (type === 'shop') {
    const inputStaff = `[${guide.no}]${shownName}`;
    sale.guide = { inputStaff, salesmanId: guide.id, staffNo: guide.no, staffName: guide.name };
    creditWholeSale(sale, guide, shownName);
    return;
  }
  for (const line of sale.salesGoodsList) {
    if (!mayHaveGuide(line, guideRules())) continue;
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
  const perLine = isGuidePerLine(guideRules());
  for (const line of sale.salesGoodsList) {
    if (!perLine) Object.assign(line, lineGuide(guide, guide.name));
    else if (!line.guideId) Object.assign(line, lineGuide(guide, shownName));
  }
}
