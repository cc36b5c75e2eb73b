/** The goods of a slip as finished text in columns. */
import type { SlipType } from '@/printing/content/slip-kinds';
import { moneyText } from '@/services/money';
import type {
  CouponShare,
  DepositLine,
  Figure,
  NamedGoods,
  PickLine,
  PrintGoodsLine,
  SlipData,
} from './print-data';
import type { SlipSettings } from './slip-settings';
import {
  firstCharacters,
  lineAmount,
  lineBreak,
  numbersFirst,
  plainNumber,
  ruleLine,
  separator,
  spaces,
  transSpecialChar,
  withoutQuotes,
} from './slip-text';

/** What the texts of one slip follow. */
export interface SlipContext {
  /**
   * Decides more than wording: it can switch off the grouping by guide, split an exchange into two
   * parts, add a value to pre-sale rows and turn signs.
   */
  tplType: SlipType;
  settings: SlipSettings;
  /** Goods stand at retail prices instead of those charged. */
  retail: boolean;
}

/** The goods sold, their freight, and how many coupons the sale gives away. */
export function soldGoods(data: SlipData, slip: SlipContext): string[] {
  // A missing list means no text at all, while an empty one still lets freight and given coupons
  // print.
  if (!data.goodsList) return [];
  // The freight comes after the goods whichever way they are arranged. A missing freightPrice
  // becomes NaN, which isn't above 0, so the block stays out.
  return [
    ...(isGrouped(slip) ? byGuide(data.goodsList, slip) : inOrder(data.goodsList, slip)),
    ...(Number(data.freightPrice) > 0 ? freight(data, slip.settings) : []),
    ...givenCoupons(data, slip.settings),
  ];
}

/** The pieces sold; coupons and discounts count unless the shop says no. */
export function goodsCount({ goodsList = [] }: SlipData, { countPromotionTicket }: SlipSettings): number {
  // When the shop says no, a line must have no ticketId and a price of 0 or more; an undefined
  // price turns into NaN and drops out as well.
  const counted = goodsList.filter(
    ({ ticketId, dealPrice }) => countPromotionTicket || (!ticketId && Number(dealPrice) >= 0),
  );
  // Number() keeps quantities that arrive as text from being strung together instead of added.
  return counted.reduce((count, { salesNumber }) => count + Number(salesNumber), 0);
}

/** What the printed goods would cost at retail prices. */
export function retailTotal({ goodsList = [] }: SlipData, slip: SlipContext): number {
  // Must leave out the same lines as byGuide does, or the total wouldn't match the goods on paper.
  const printed = isGrouped(slip) ? goodsList.filter(({ ticketFlag }) => !ticketFlag) : goodsList;
  return printed.reduce((sum, line) => sum + lineAmount(line.salesNumber, line.salesPrice), 0);
}

/**
 * A deduction ticket stays ungrouped because only inOrder prints its code and name.
 */
const isGrouped = ({ tplType, settings }: SlipContext) =>
  settings.posSaleGuidGroupPrint && tplType !== 'deductionTicket';

/** The shop may have a rule between its goods. */
const lineStart = (settings: SlipSettings) => (settings.printDisableLine ? lineBreak : separator(settings));

function inOrder(lines: PrintGoodsLine[], slip: SlipContext): string[] {
  const { tplType, settings, retail } = slip;
  const lead = lineStart(settings);
  const texts = lines.map((line) => {
    // With retail prices in the row, a note on the difference to them would have nothing to refer
    // to.
    const note = retail ? '' : discountNote(line);
    return lead + goodsText(line, slip, guideSuffix(line, settings)) + note;
  });
  // Code and name of the ticket are read from the last line alone; an empty list adds neither.
  const last = lines.at(-1);
  if (tplType === 'deductionTicket' && last)
    texts.push(
      `${lineBreak}${lineBreak}抵扣券编码：${last.ticketNo ?? ''}`,
      `${lineBreak}抵扣券名称：${last.ticketName ?? ''}`,
    );
  return texts;
}

/**
 * Lines of one guide in the order of the sale, with the name that prints below them.
 */
interface GuideGroup {
  lines: PrintGoodsLine[];
  label: string;
}

/** Coupons print under their group, as shares of the goods that they lowered. */
function byGuide(lines: PrintGoodsLine[], slip: SlipContext): string[] {
  // Coupon lines would repeat what couponShares prints from the goods' own ticketPojoList.
  const goods = lines.filter(({ ticketFlag }) => !ticketFlag);
  if (slip.tplType !== 'goodsExchange') return groupTexts(guideGroups(goods), slip);
  // A quantity of 0 falls into neither part. The returned part ends with a rule to set it off from
  // the sold one; with nothing returned there are no groups, and so no stray rule.
  const returned = guideGroups(goods.filter(({ salesNumber }) => Number(salesNumber) < 0));
  const sold = guideGroups(goods.filter(({ salesNumber }) => Number(salesNumber) > 0));
  return [...groupTexts(returned, slip, separator(slip.settings)), ...groupTexts(sold, slip)];
}

function guideGroups(lines: PrintGoodsLine[]): GuideGroup[] {
  const groups = new Map<string, GuideGroup>();
  for (const line of lines) {
    // An empty guide number counts as missing too, so all such lines share one group.
    const guide = line.guideNo || '----';
    const earlier = groups.get(guide)?.lines ?? [];
    // The label is taken from the latest line, so a guide's last name wins if the lines differ.
    groups.set(guide, { lines: [...earlier, line], label: line.guideName || '----' });
  }
  // The map keeps the order of the sale; sorting puts guide 3 before guide 20, which a comparison
  // as text would turn around.
  return numbersFirst(groups).map(([, group]) => group);
}

/**
 * A rule stands between groups, and after the last one comes only what the caller passes as end.
 */
const groupTexts = (groups: GuideGroup[], slip: SlipContext, end = ''): string[] =>
  groups.flatMap(({ lines, label }, place) => [
    ...lines.map((line) => lineBreak + goodsText(line, slip)),
    ...couponShares(lines, slip.settings),
    `${lineBreak}销售导购员：${label}${place < groups.length - 1 ? separator(slip.settings) : end}`,
  ]);

function couponShares(lines: PrintGoodsLine[], settings: SlipSettings): string[] {
  const coupons = new Map<string, CouponShare>();
  for (const share of lines.flatMap(({ ticketPojoList }) => (ticketPojoList ?? []) as CouponShare[])) {
    // With merging on, coupons of one class are added up under classId; a share without one falls
    // back to its ticketId.
    const key = String((settings.isCouponMerge && share.classId) || share.ticketId);
    const earlier = Number(coupons.get(key)?.ticketShareMoney ?? 0);
    // Only the money adds up, for instance 30000 + 20000 = 50000; name, quantity and price come
    // from the latest share.
    coupons.set(key, { ...share, ticketShareMoney: Number(share.ticketShareMoney ?? 0) + earlier });
  }
  return numbersFirst(coupons).map(([, { ticketName, ticketShareMoney, salesNumber, dealPrice }]) => {
    const indent = rowIndent([salesNumber, moneyText(dealPrice)], settings, 5, 17);
    // Whatever sign the share arrives with, it prints as a deduction.
    const share = moneyText(-Math.abs(Number(ticketShareMoney)));
    return `${lineBreak}${withoutQuotes(ticketName)}${lineBreak}${indent}${salesNumber}  ${share}  ${share}`;
  });
}

/** Code and name, and under them quantity, price and amount. */
function goodsText(line: PrintGoodsLine, { tplType, settings, retail }: SlipContext, guide = ''): string {
  const { salesNumber, salesPrice, dealPrice, totalPrice } = line;
  const price = retail ? salesPrice : dealPrice;
  // The line's own amount wins, even when it is 0, since several coupons on one line needn't be
  // worth quantity × price. At retail prices it doesn't apply and the amount is worked out.
  const amount = (retail ? undefined : line.amount) ?? lineAmount(salesNumber, price);
  const quantity = plainNumber(salesNumber);
  // Measured by the charged price and the total even at retail prices; rowOnPaper then makes up
  // for values that turn out longer.
  const indent = rowIndent([quantity, moneyText(dealPrice), moneyText(totalPrice)], settings, 5, 17);
  const values = [quantity, moneyText(price), moneyText(amount)];
  // The fourth value tells what the customer can still fetch, which makes no sense for discounts
  // with a negative price.
  if (tplType === 'orderpresales' && Number(dealPrice) >= 0) values.push(unpicked(line));
  const name = goodsName(line, settings, guide);
  return `${goodsCode(line, settings)}  ${name}${lineBreak}${rowOnPaper(indent, values.join('  '), settings)}`;
}

/**
 * For example 5 bought, 2 picked and 1 being deposited leave 2; missing numbers count as 0.
 */
const unpicked = ({ salesNumber, pickNumber, depositingNumber }: PrintGoodsLine) =>
  plainNumber(Number(salesNumber) - Number(pickNumber ?? 0) - Number(depositingNumber ?? 0));

/** Values stand in one column as long as they fit, and move to the left only when they grow too long. */
function rowIndent(values: Figure[], { printLength }: SlipSettings, gaps: number, reserved: number): string {
  // The gaps aren't in this length. On 32 columns, values of 11 characters get 32 - 17 = 15
  // blanks, and 15 characters with 5 for gaps get 32 - 20 = 12.
  const length = values.join('').length;
  return spaces(printLength - (length > 12 ? length + gaps : reserved));
}

/** A row with more values than its indent leaves room for begins further to the left. */
function rowOnPaper(indent: string, values: string, { printLength, wide }: SlipSettings): string {
  const room = Math.max(printLength, wide ? 48 : 32);
  // Blanks are only taken away, never added. Math.max matters for values longer than the paper: a
  // negative end would make slice count from the right and keep blanks.
  return indent.slice(0, Math.max(0, room - values.length)) + values;
}

const isPromotionGift = ({ ispromotion }: PrintGoodsLine) => Number(ispromotion) === 1;

function goodsName(line: PrintGoodsLine, settings: SlipSettings, guide: string): string {
  const mark = goodsMark(line, settings);
  // The name gives up 4 characters once, even if both mark and guide follow: 12 become 8. Both are
  // added after the cut and so stay whole.
  const length = settings.printGoodsNameLength - (mark || guide ? 4 : 0);
  return withoutQuotes(firstCharacters(plainName(line, settings), length) + mark + guide);
}

function goodsMark(line: PrintGoodsLine, settings: SlipSettings): string {
  // The first match decides, so a gift that is also in a promotion or a coupon carries only the
  // gift's mark.
  if (isPromotionGift(line))
    return [line.disFlag, line.manualDiscount].includes('SEND') ? '(赠送)' : settings.promotionGoodsName;
  if (line.inPromotion) return '(促销)';
  return line.ticketFlag ? '(券)' : '';
}

function guideSuffix(line: PrintGoodsLine, settings: SlipSettings): string {
  const { shopContainer, isNotPrintGoodsGuide, isAllowPromotionGoodsGuide, isAllowTicketGoodsGuide } =
    settings;
  if (!shopContainer || isNotPrintGoodsGuide) return '';
  if (isPromotionGift(line) && !isAllowPromotionGoodsGuide) return '';
  // Follows the order of goodsMark: a line counts as a coupon only if it is neither gift nor
  // promotion, so mark and guide agree on what it is.
  const isCoupon = !isPromotionGift(line) && !line.inPromotion && line.ticketFlag;
  if (isCoupon && !isAllowTicketGoodsGuide) return '';
  return ` (导:[${line.guideNo || '----'}]${settings.printGuideName ? (line.guideName ?? '') : ''})`;
}

function discountNote({ salesPrice, dealPrice }: PrintGoodsLine): string {
  // Math.abs keeps a negative price from raising the discount. 599000 - 499000 = 100000 prints as
  // 10.00; a coupon at 0 and -50000 comes out below 0 and gets no note.
  const discount = Number(salesPrice ?? 0) - Math.abs(Number(dealPrice ?? 0));
  return discount > 0 ? `${lineBreak}零售价:${moneyText(salesPrice)} 优惠:${moneyText(discount)}` : '';
}

/**
 * The full name needs both the setting and a value; otherwise the short one prints.
 */
const plainName = ({ goodsName, goodsFullName }: NamedGoods, { abbreviation }: SlipSettings) =>
  transSpecialChar((abbreviation && goodsFullName) || goodsName);

/**
 * The setting holds the name of the property to read. If that is empty, goodsCode and then barCode
 * step in, and at worst an empty text.
 */
const goodsCode = (goods: NamedGoods, { printGoodsCode }: SlipSettings): string =>
  String(Reflect.get(goods, printGoodsCode) || goods.goodsCode || goods.barCode || '');

/**
 * The pair holds the signs before the freight and its discount; a cancelled take-out passes them
 * swapped.
 */
function freight(
  { freightPrice, freightDiscount }: SlipData,
  settings: SlipSettings,
  [charged, given] = ['', '-'],
): string[] {
  // A Chinese character is two columns wide, so 4 + 11 here and 10 + 5 below both put the amount
  // at column 15.
  const texts = [ruleLine(settings), `${lineBreak}运费${spaces(11)}${charged}${moneyText(freightPrice)}`];
  if (Number(freightDiscount) > 0)
    texts.push(`${lineBreak}运费券抵扣${spaces(5)}${given}${moneyText(freightDiscount)}`);
  return texts;
}

function givenCoupons(data: SlipData, { printTicketNumber }: SlipSettings): string[] {
  const { ticketTotalNumber = 0, giftCouponsCount = 0 } = data;
  if (!printTicketNumber) return [];
  const given = [
    ticketTotalNumber > 0 ? `优惠券${ticketTotalNumber}张` : '',
    giftCouponsCount > 0 ? `礼品卡${giftCouponsCount}张` : '',
  ].filter(Boolean);
  return given.length > 0 ? [`${lineBreak}${lineBreak}赠券信息：${given.join('、')}`] : [];
}

/** A take-out tells its freight even when it is 0, unless the record knows of none. */
export const hasTakeoutFreight = ({ sendGoodsList, freightPrice }: SlipData, tplType: SlipType): boolean =>
  ['takeout', 'takeout_cancel'].includes(tplType) &&
  sendGoodsList !== undefined &&
  freightPrice !== undefined &&
  Number(freightPrice) >= 0;

/** The goods on their way to the customer. */
export function sentGoods(data: SlipData, { tplType, settings }: SlipContext): string[] {
  const isCancelled = tplType === 'takeout_cancel';
  const texts = (data.sendGoodsList ?? []).map((goods) => {
    const name = withoutQuotes(plainName(goods, settings));
    const quantity = `${isCancelled ? '-' : ''}${plainNumber(goods.salesNumber)}`;
    return `${lineBreak}${goodsCode(goods, settings)}  ${name}  ${quantity}`;
  });
  // Passing undefined selects the default signs of freight.
  if (hasTakeoutFreight(data, tplType))
    texts.push(...freight(data, settings, isCancelled ? ['-', ''] : undefined));
  return texts;
}

/** Goods left in the shop, or fetched from there. */
export function depositedGoods(
  { goodsNumberList = [], type }: SlipData,
  { tplType, settings }: SlipContext,
): string[] {
  // Only null and undefined mean that there is no ticket; an empty ticketId already shuts the line
  // out.
  const isDeposited = ({ ticketId, dealPrice }: DepositLine) =>
    (ticketId ?? null) === null && Number(dealPrice) >= 0;
  return goodsNumberList.filter(isDeposited).map((line) => {
    const bought = plainNumber(line.salesNumber);
    const fetched = plainNumber(line.pickInNumber);
    const fetchedBefore = plainNumber(line.pickNumber);
    // With 5 bought, 2 picked before and 1 now, 2 are left; a reprint takes off only the
    // pickNumber and shows 3.
    const left = plainNumber(bought - fetchedBefore - (type === 'reprint' ? 0 : fetched));
    const indent = rowIndent([bought, fetched, left], settings, 6, 18);
    const values =
      tplType === 'deposit'
        ? `${plainNumber(line.depositNumber)}${spaces(5)}${bought}`
        : `${bought}${spaces(5)}${fetched}${spaces(4)}${left}`;
    const name = withoutQuotes(plainName(line, settings));
    const text = `${goodsCode(line, settings)} ${name}${lineBreak}${indent}${values}`;
    // Either way each line of goods brings one extra line break; the setting moves it from the end
    // to the front.
    return settings.printDepositOpenLine ? lineBreak + text : text + lineBreak;
  });
}

/** Goods of a pre-sale order that the customer fetches. */
export function pickedGoods({ pickGoodsList = [] }: SlipData, { settings }: SlipContext): string[] {
  const lead = lineStart(settings);
  return pickGoodsList.map((line: PickLine) => {
    const bought = plainNumber(line.salesNumber);
    const picked = plainNumber(line.pickingNumber);
    const left = plainNumber(bought - plainNumber(line.pickedNumber) - picked);
    // One-digit values get 32 - 14 = 18 blanks, yet with their wide gaps they take 16 columns, so
    // rowOnPaper cuts the indent to 16.
    const indent = rowIndent([bought, picked, left], settings, 2, 14);
    const name = withoutQuotes(plainName(line, settings));
    const values = `${bought}${spaces(7)}${picked}${spaces(6)}${left}`;
    return `${lead}${goodsCode(line, settings)} ${name}${lineBreak}${rowOnPaper(indent, values, settings)}`;
  });
}
