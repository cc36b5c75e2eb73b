/** The flat record of texts that fills one slip's template. */
import type { Operator } from '@/core/application';
import { moneyText } from '@/services/money';
import {
  depositedGoods,
  goodsCount,
  hasTakeoutFreight,
  pickedGoods,
  retailTotal,
  type SlipContext,
  sentGoods,
  soldGoods,
} from './goods-lines';
import {
  balanceLines,
  canPrintBalance,
  giftCardLines,
  payTexts,
  serviceCardCount,
  serviceCardLines,
  takingsLines,
} from './pay-lines';
import type { Figure, PrintData, SlipData } from './print-data';
import { type SlipKind, type SlipType, slipKind } from './slip-kinds';
import type { MemberBalances, Points, SlipLookups } from './slip-lookups';
import type { SlipSettings } from './slip-settings';
import { lineBreak, plainNumber, ruleLine, separator, validity } from './slip-text';

interface SlipSurroundings {
  user: Operator;
  settings: SlipSettings;
  lookups: SlipLookups;
  /** Date and time as slips write them. */
  now: string;
}

/** What the variables of one slip are made from. */
interface Facts extends SlipSurroundings {
  data: SlipData;
  tplType: SlipType;
  /**
   * `retail` in it decides whether the sum comes from the goods' sales prices or from the slip's
   * record.
   */
  slip: SlipContext;
  /** Date and time of the business. */
  date: string;
  acctBookList: string[];
  /**
   * The lines and the name of the pay way come from one call, so both variables rest on the same
   * payments.
   */
  ways: ReturnType<typeof payTexts>;
  points: ShownPoints;
  memberLevel: string;
  /**
   * Empty unless the slip is a reprint, so it can be appended without a check.
   */
  reprintMark: string;
  /** Each line names its guide. */
  hasOwnGuides: boolean;
}

/**
 * Every variable, in the order in which they fill the template: a value may hold a later placeholder. Those without a
 * function print as the screen gives them; the text here stands in where it gives nothing.
 */
const variables = {
  user: ({ data, hasOwnGuides }) => (hasOwnGuides ? '--' : data.user || '--'),
  // Also catches the text "null", which would otherwise be printed as a name.
  guider: ({ data }) => (!data.guider || data.guider === 'null' ? '--' : data.guider),
  cashier: ({ data, settings, user }) =>
    data.cashier || (settings.isPrinterCashierName ? `[${user.no}]${user.name}` : user.no),
  title: '',
  shopno: ({ user }) => user.shopCode,
  shopname: ({ user }) => user.shopName,
  paymentsNum: '',
  refundsNum: '',
  // The phone number carries what has to stand right below it: the reprint mark on slips marked on
  // top, and a rule on online orders with a delivery type.
  shopphone: ({ data, tplType, settings, user, reprintMark }) =>
    (user.shopPhone ?? '') +
    (slipKind(tplType).markedOnTop ? reprintMark : '') +
    (tplType === 'o2osales' && data.deliveryType && !settings.printDisableLine ? ruleLine(settings) : ''),
  salesNo: '',
  dibsM: ({ data }) => {
    const change = moneyText(data.dibsPrice);
    return data.isReturnMemberCard ? `${change}(转存:${moneyText(data.returnMemberMoney)})` : change;
  },
  receM: received,
  numbers: ({ data, settings }) => plainNumber(goodsCount(data, settings) + serviceCardCount(data)),
  // Cuts at the first bracket: "138****8000(M001)" leaves "138****8000".
  memberNo: ({ data, settings }) =>
    settings.isNotPrinterMemberNo ? data.memberNo?.split('(')[0] : data.memberNo,
  memberName: ({ data, settings }) => memberName(data, settings),
  memberLevel: ({ memberLevel }) => memberLevel,
  memberPoint: ({ points }) => points.memberPoint,
  // Zero points and reprints both show dashes; otherwise the value prints as it was given.
  currentMemberPoint: ({ data }) =>
    (!data.isReprint && Number(data.currentMemberPoint) && data.currentMemberPoint) || '----',
  memberPointTotal: ({ points }) => points.memberPointTotal,
  // `gainsLoss` is negative when the customer was let off an amount, so subtracting it restores
  // the sum before rounding: 998000 - (-400) gives 99.84. The retail total is taken as it is.
  realM: ({ data, tplType, slip }) =>
    moneyText(slip.retail ? retailTotal(data, slip) : slipTotal(data, tplType) - Number(data.gainsLoss ?? 0)),
  // The sign is turned, so an amount let off shows as positive.
  lessM: ({ data }) => moneyText(-Number(data.gainsLoss ?? 0)),
  total: received,
  operType: '',
  /** "open" when a credit account is opened. */
  acctOperType: '',
  // Already in yuan, so it must not go through `moneyText`, which divides by 10000.
  voucherPrice: ({ data }) => (data.voucherPrice === undefined ? '' : Number(data.voucherPrice).toFixed(2)),
  /** In yuan. */
  balance: '',
  paySeq: '',
  serverName: '会员充值',
  footerInfo: '谢谢您的惠顾！',
  goodsList: ({ data, slip }) => [...soldGoods(data, slip), ...sentGoods(data, slip)],
  pickGoodsList: ({ data, slip }) => pickedGoods(data, slip),
  phone: '',
  redirectUrl: ({ data }) => data.url,
  paytype: ({ ways }) => ways.paytype,
  payway: ({ ways }) => ways.payway,
  promotion: ({ data }) => moneyText(data.promotion),
  remark: ({ data, tplType, settings, reprintMark }) =>
    remark(data, slipKind(tplType), settings) + reprintMark,
  printRemarks: ({ data }) => onOneLine(data.printRemarks),
  stockUpRemarks: ({ data }) => onOneLine(data.stockUpRemarks),
  qrCodeImage: ({ settings }) => settings.printQrImg,
  // The address is looked up only when the shop prints its logo.
  netLogo: ({ settings, lookups }) => (settings.isPrintLogo ? lookups.logoAddress() : ''),
  date: ({ date }) => date,
  ticketName: '',
  ticketMoney: ({ data }) => moneyText(data.ticketMoney),
  ticketInfo: '',
  ticketId: '',
  ticketTime: '使用时间：永久有效',
  ticketNo: ({ data }) => data.ticketId ?? '',
  demandList: ({ data }) => takingsLines(data),
  demandId: '',
  machineCode: '',
  /** In yuan, like the next. */
  demandTotal: '',
  salesTotal: '',
  demandStartTime: '',
  printTime: ({ data, date }) => data.printTime || date,
  acctBookList: ({ acctBookList }) => acctBookList,
  cardList: ({ data, settings }) => giftCardLines(data, settings),
  serviceList: ({ data, settings }) => serviceCardLines(data, settings),
  promotionList: ({ data }) => data.promotionList,
  goodsNumberList: ({ data, slip }) => depositedGoods(data, slip),
  serviceNo: '',
  serviceName: '',
  serviceType: '',
  serviceAmount: '',
  serviceAmountBalance: '',
  serviceExpireTime: '',
  exchangeEntity: '',
  exchangePoint: '',
  exchangeNumber: '',
  exchangeGuideName: '--',
  userName: '',
  pointExchangeValue: '',
  pointExchangeTime: '',
  superMemberName: '',
  activeMode: '',
  validtime: '',
  gradePrice: '',
  consumeLimit: '',
  realpay: '',
  disvalue: '',
  cardNo: '',
  logisticsInfo: '',
  serviceSeqNo: '',
  depositInfo: '',
  receivePersonName: '',
  receivePersonMoblie: '',
  wholeAdress: '',
  salesRemarks: '',
  sendHomeTime: '',
  exchangeNo: '',
  exchangeNum: '',
  reprintRemark: '',
  gwdTotalPrice: ({ data }) => data.gwdTotalPrice ?? 0,
  mobile: '',
  logisticsCompany: ' ',
  logisticsBill: ' ',
  deliveryMode: '',
  deliveryModeName: '',
  logisticsSendTypeName: '',
  dockingWay: '',
  salesNoType: ({ settings }) => settings.salesNoTypeFlag,
  salesId: ({ data }) => data.salesNo,
  shopAddress: ({ user }) =>
    !user.shopAddress || user.shopAddress === 'undefined' ? '--' : user.shopAddress,
  // Gives `undefined`, not `false`, on a slip without a goods list.
  posSalesPrintSalesPrice: ({ data, settings }) => data.goodsList && settings.posSalesPrintSalesPrice,
  printTplType: ({ tplType }) => tplType,
  pickSalesNo: '',
  ticketList: ({ data, tplType, settings }) =>
    tplType === 'pointExchange' ? packageCoupons(data, settings) : [],
  deliveryType: '',
  deliveryTypeName: '',
  deliveryOperator: '',
  preSalesActivityType: '',
  printName: '',
  preSalesId: '',
  refundSalesId: '',
  goodsMoney: ({ data }) => moneyText(data.goodsMoney),
  payMoney: ({ data }) => moneyText(data.payMoney),
  payBalance: ({ data }) => moneyText(data.payBalance),
  refundMoney: ({ data }) => moneyText(data.refundMoney),
  preBalance: ({ data }) => moneyText(data.preBalance),
  mainTitle: ({ tplType, settings }) => (tplType === 'returnsales' ? settings.printSalesTitle : undefined),
  demandMoneyShowFlag: ({ settings }) => settings.demandMoneyShow,
  repaymentRemarks: '',
  repaymentBillId: '',
  repaymentGuideName: '',
  repaymentMoney: '',
  remainingMoney: '',
  creditName: '',
  repaymentShopName: '',
  id: '',
  withdrawMoney: '',
  info: '',
  shopName: '',
  // Takes its value from `points`; the record called `point` in the data feeds `memberPoint` and
  // `memberPointTotal` on a return.
  point: ({ data }) => data.points,
  payName: '',
  oriSalesNo: '',
  refundUser: ({ data, hasOwnGuides }) => (hasOwnGuides ? '--' : data.refundUser || '--'),
  refundAmount: ({ data }) => moneyText(data.refundAmount),
  salesAmount: ({ data }) => moneyText(data.salesAmount),
  exchangeDifference: ({ data }) => moneyText(data.exchangeDifference),
} satisfies Record<string, string | ((facts: Facts) => unknown)>;

type Variables = typeof variables;
type Name = keyof Variables;

export type PrintVariables = {
  /**
   * The result type follows the table: a function's variable has the type it returns, and a text's
   * variable is a `Figure` because the screen may replace it. An entry changed from text to
   * function therefore also leaves `GivenData`.
   */
  [N in Name]: Variables[N] extends (facts: never) => infer Value ? Value : Figure;
};

/** What a screen gives as it is to print. */
export type GivenData = { [N in Name as Variables[N] extends string ? N : never]?: Figure };

/**
 * Works out the shared facts once, then walks the table and calls each function with them or takes
 * the screen's value for a plain text.
 */
export function tplOption(
  data: PrintData,
  tplType: SlipType,
  surroundings: SlipSurroundings,
): PrintVariables {
  const facts = factsOf(data, tplType, surroundings);
  const textOf = (name: string, otherwise: string): Figure => {
    // `undefined`, `null` and empty text all bring in the default, while 0 is a value and prints.
    const given = (data as Record<string, Figure | undefined>)[name] ?? '';
    return given === '' ? otherwise : given;
  };
  const filled = Object.entries(variables).map(([name, made]) => [
    name,
    typeof made === 'string' ? textOf(name, made) : made(facts),
  ]);
  return Object.fromEntries(filled);
}

function factsOf(data: SlipData, tplType: SlipType, surroundings: SlipSurroundings): Facts {
  const { settings, lookups, now } = surroundings;
  const kind = slipKind(tplType);
  // Asked once and shared, since both the balance lines and the member's level use the answer.
  const balances = memberBalances(data, tplType, surroundings);
  const acctBookList = balances ? balanceLines(balances, data, tplType, settings) : [];
  if (balances) {
    const { printAcctBookInfo, posSalesprintIsAccountBookSetUp } = settings;
    const shown = [printAcctBookInfo, posSalesprintIsAccountBookSetUp, data.paytype, acctBookList];
    console.log('[Printer] 余额', tplType, ...shown);
  }
  const ways = payTexts(data, tplType, lookups, settings);
  // Pay lines are built by walking `shopPayWays`, so an empty list silently loses them; the
  // warning leaves a trace of why.
  if (kind.expectsPayWays && !data.shopPayWays?.length)
    console.warn(`单号：${data.salesNo},shopPayWays 支付方式为空，小票不会打印支付方式`);
  return {
    ...surroundings,
    data,
    tplType,
    slip: {
      tplType,
      settings,
      retail: settings.posSalesPrintSalesPrice && kind.retailPrices === true && data.goodsList !== undefined,
    },
    date: data.date || now,
    acctBookList,
    ways,
    points: pointsOf(data, tplType, kind, surroundings),
    memberLevel: memberLevel(data, tplType, balances, surroundings),
    reprintMark: data.isReprint ? markOfReprint(settings, now) : '',
    hasOwnGuides:
      data.goodsList !== undefined &&
      tplType !== 'deductionTicket' &&
      settings.posIdenticalPriceGoodsSupportDifferentSalesGuid &&
      settings.shopContainer,
  };
}

/**
 * Serves both `receM` and `total`. A cancelled take-out shows the amount with its sign turned:
 * 10000 becomes -1.00.
 */
function received({ data, tplType }: Facts): string {
  return moneyText(tplType === 'takeout_cancel' ? -Number(data.receivedPrice ?? 0) : data.receivedPrice);
}

/** The total that the slip's record carries for what it sells; a cancelled take-out gives it back. */
function slipTotal(data: SlipData, tplType: SlipType): number {
  const total = Number(data.totalPrice ?? 0);
  // Sold cards are checked first, so they keep the recorded total even if the slip also meets a
  // later condition.
  if (data.cardList || data.serviceList) return total;
  if (hasTakeoutFreight(data, tplType)) return tplType === 'takeout_cancel' ? -total : total;
  // A slip with neither cards, take-out freight nor a goods list has nothing to total and counts
  // as 0.
  return data.goodsList ? total : 0;
}

/** Asked only where the slip may show them. */
function memberBalances(
  data: SlipData,
  tplType: SlipType,
  { settings, lookups }: SlipSurroundings,
): MemberBalances | undefined {
  // The cheap conditions guard the lookup: there must be a member, the shop must be online, and at
  // least one balance must be printable on this kind of slip.
  const isWanted = data.memberId && settings.netOnline && canPrintBalance(tplType, settings);
  return isWanted ? lookups.memberBalances(data.memberId as string) : undefined;
}

function remark(data: SlipData, kind: SlipKind, settings: SlipSettings): string {
  // A kind of slip names one shop text, or two of which the presale type picks one, or none at
  // all.
  const key =
    kind.remark && typeof kind.remark === 'object'
      ? kind.remark[data.preSalesActivityType === 'pre_activity' ? 'preActivity' : 'preGoods']
      : kind.remark;
  const ofShop = key ? settings.shopText(key).replaceAll('\r\n', '') : '';
  if (!data.remark) return ofShop;
  // Real newlines are dropped and only `<br/>` breaks the line: "轻拿<br/>轻放" takes two rows. The
  // break before the shop's text is there even when that text is empty.
  return `${data.remark.replaceAll('\n', '').replaceAll('<br/>', lineBreak)}${lineBreak}${ofShop}`;
}

/**
 * Keyed by the shop's `posPrintType`; a type that isn't listed gets no mark.
 */
const reprintMarks: Record<string, string> = {
  58: '    ******* 重打印小票 *******',
  80: '     *********** 重打印小票 ***********',
};

function markOfReprint({ posPrintType }: SlipSettings, now: string): string {
  const mark = reprintMarks[posPrintType];
  return mark ? `${lineBreak}${mark}${lineBreak}打印时间:${now}` : '';
}

/**
 * Unlike `remark`, turns `<br/>` into a space, so the text stays in one row.
 */
const onOneLine = (text = ''): string => text.replaceAll('\n', '').replaceAll('<br/>', ' ');

function memberName({ memberName = '' }: SlipData, { printHideMemberName }: SlipSettings): string {
  // Spreading splits the name by code points, so a rare character stored as a surrogate pair isn't
  // cut in half. "欧阳娜" becomes "欧阳*", and a name of one character becomes "*" alone.
  const name = printHideMemberName && memberName ? `${[...memberName].slice(0, -1).join('')}*` : memberName;
  return name.replace(/\r?\n/g, '');
}

interface ShownPoints {
  memberPoint: Figure;
  memberPointTotal: Figure;
}

/**
 * Missing, `null` and empty points show dashes; 0 is a real number of points and stays.
 */
const shownPoints = (point?: Figure | null): Figure => (point === '' ? '----' : (point ?? '----'));

/** The points of this business and those left; "----" where nobody can tell. */
function pointsOf(
  data: SlipData,
  tplType: SlipType,
  kind: SlipKind,
  { settings, lookups }: SlipSurroundings,
): ShownPoints {
  // The return's own figures come first, before the shop's switch or any lookup is considered.
  if (tplType === 'returnsales' && data.point)
    return {
      memberPoint: shownPoints(data.point.memberPoint),
      memberPointTotal: shownPoints(data.point.memberPointTotal),
    };
  const { salesNo, exchangeNo, memberId, isReprint = false } = data;
  // The total on a reprint is withheld even when the lookup gives one, because it may have changed
  // since the sale.
  const answered = (points: Points | undefined): ShownPoints => ({
    memberPoint: shownPoints(points?.curPoint),
    memberPointTotal: isReprint ? '----' : shownPoints(points?.remainPointTotal),
  });
  if (settings.printPoint && memberId && kind.points === 'sale' && salesNo) {
    const points = answered(lookups.salePoints(salesNo, memberId, tplType));
    // A total other than zero in the slip's data replaces the looked-up one, and also the dashes
    // of a reprint.
    return Number(data.remainPointTotal) ? { ...points, memberPointTotal: data.remainPointTotal! } : points;
  }
  if (settings.printPoint && memberId && kind.points === 'exchange' && exchangeNo)
    return answered(lookups.exchangePoints(exchangeNo, memberId, isReprint));
  // Covers the remaining cases, such as the switch being off, no member or no number to ask by:
  // both values become dashes.
  return answered(undefined);
}

function memberLevel(
  { memberNo }: SlipData,
  tplType: SlipType,
  balances: MemberBalances | undefined,
  { settings, lookups }: SlipSurroundings,
): string {
  // The dashes are the placeholder for an absent number, so there is nobody to look up.
  if (!settings.isPrinterMemberLevel || !memberNo || memberNo === '----' || tplType === 'ticket')
    return '----';
  // Takes what stands in the brackets, "M001" from "138****8000(M001)", or the whole text without
  // them. Empty brackets give an empty number, which the next check stops.
  const number = /\((.*)\)/.exec(memberNo)?.[1] ?? memberNo;
  if (!number) return '----';
  try {
    // The order saves requests: the current member, then the record already fetched for the
    // balances, and a lookup of its own only when both are missing.
    const member = lookups.currentMember(number) ?? balances?.msMemberInfo ?? lookups.member(number);
    if (!member) return '----';
    // A super member is named as such without asking for a level, unless the shop has opened level
    // prices for super members.
    if (member.superMemberId && !settings.superMsLevelPriceOpen) return '超级会员';
    return lookups.levelName(member.levelId);
  } catch (failure) {
    // A level is worth less than the slip, so a failed lookup is logged and shown as dashes
    // instead of ending the print.
    console.error('会员等级打印错误日志', failure);
    return '----';
  }
}

/** The coupons of a package that points were exchanged for. */
const packageCoupons = ({ ticketList = [] }: SlipData, settings: SlipSettings): string[] =>
  ticketList.map((coupon) =>
    [
      `${separator(settings)}券名称：${coupon.name}`,
      `数量：${coupon.ticketNumber ?? ''}`,
      `使用规则：${coupon.info ?? ''}`,
      validity(coupon.startTime, coupon.endTime),
    ].join(lineBreak),
  );
