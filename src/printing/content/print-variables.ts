/** The flat record of texts that fills one slip's template. */
import type { Operator } from '@/core/application';
import { moneyText } from '@/services/money';
import {
  depositedGoods,
  goodsCount,
  hasTakeoutFreight,
  pickedGoods,
  retailTotal,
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
import type { Figure, PrintData } from './print-data';
import { type SlipKind, slipKind } from './slip-kinds';
import type { MemberBalances, Points, SlipLookups } from './slip-lookups';
import type { SlipSettings } from './slip-settings';
import { lineBreak, plainNumber, ruleLine, separator, validity } from './slip-text';

export type PrintVariables = ReturnType<typeof tplOption>;

export interface SlipSurroundings {
  user: Operator;
  settings: SlipSettings;
  lookups: SlipLookups;
  /** Date and time as slips write them. */
  now: string;
}

/** The fields stand in the order in which they fill the template: a value may hold a later placeholder. */
export function tplOption(data: PrintData, tplType: string, surroundings: SlipSurroundings) {
  const { user, settings, lookups, now } = surroundings;
  const kind = slipKind(tplType);
  const slip = {
    tplType,
    settings,
    retail: settings.posSalesPrintSalesPrice && kind.retailPrices === true && data.goodsList !== undefined,
  };
  const balances = memberBalances(data, tplType, surroundings);
  const acctBookList = balances ? balanceLines(balances, data, tplType, settings) : [];
  if (balances) {
    const { printAcctBookInfo, posSalesprintIsAccountBookSetUp } = settings;
    const shown = [printAcctBookInfo, posSalesprintIsAccountBookSetUp, data.paytype, acctBookList];
    console.log('[Printer] 余额', tplType, ...shown);
  }
  const { paytype, payway } = payTexts(data, tplType, lookups, settings);
  if (kind.expectsPayWays && !data.shopPayWays?.length)
    console.warn(`单号：${data.salesNo},shopPayWays 支付方式为空，小票不会打印支付方式`);

  const reprintMark = data.isReprint ? markOfReprint(settings, now) : '';
  const hasOwnGuides =
    data.goodsList !== undefined &&
    tplType !== 'deductionTicket' &&
    settings.posIdenticalPriceGoodsSupportDifferentSalesGuid &&
    settings.shopContainer;
  const date = data.date || now;
  const received = moneyText(
    tplType === 'takeout_cancel' ? -Number(data.receivedPrice ?? 0) : data.receivedPrice,
  );
  const points = pointsOf(data, tplType, kind, surroundings);
  const change = moneyText(data.dibsPrice);

  return {
    user: hasOwnGuides ? '--' : data.user || '--',
    guider: !data.guider || data.guider === 'null' ? '--' : data.guider,
    cashier: data.cashier || (settings.isPrinterCashierName ? `[${user.no}]${user.name}` : user.no),
    title: data.title,
    shopno: user.shopCode,
    shopname: user.shopName,
    paymentsNum: data.paymentsNum,
    refundsNum: data.refundsNum,
    shopphone:
      (user.shopPhone ?? '') +
      (kind.markedOnTop ? reprintMark : '') +
      (tplType === 'o2osales' && data.deliveryType && !settings.printDisableLine ? ruleLine(settings) : ''),
    salesNo: data.salesNo,
    dibsM: data.isReturnMemberCard ? `${change}(转存:${moneyText(data.returnMemberMoney)})` : change,
    receM: received,
    numbers: plainNumber(goodsCount(data, settings) + serviceCardCount(data)),
    memberNo: settings.isNotPrinterMemberNo ? data.memberNo?.split('(')[0] : data.memberNo,
    memberName: memberName(data, settings),
    memberLevel: memberLevel(data, tplType, balances, surroundings),
    memberPoint: points.memberPoint,
    currentMemberPoint:
      (!data.isReprint && Number(data.currentMemberPoint) && data.currentMemberPoint) || '----',
    memberPointTotal: points.memberPointTotal,
    realM: moneyText(
      slip.retail ? retailTotal(data, slip) : slipTotal(data, tplType) - Number(data.gainsLoss ?? 0),
    ),
    lessM: moneyText(-Number(data.gainsLoss ?? 0)),
    total: received,
    operType: data.operType,
    acctOperType: data.acctOperType,
    voucherPrice: data.voucherPrice === undefined ? '' : Number(data.voucherPrice).toFixed(2),
    balance: data.balance,
    paySeq: data.paySeq,
    serverName: data.serverName || '会员充值',
    footerInfo: data.footerInfo || '谢谢您的惠顾！',
    goodsList: [...soldGoods(data, slip), ...sentGoods(data, slip)],
    pickGoodsList: pickedGoods(data, slip),
    phone: data.phone ?? '',
    redirectUrl: data.url,
    paytype,
    payway,
    promotion: moneyText(data.promotion),
    remark: remark(data, kind, settings) + reprintMark,
    printRemarks: onOneLine(data.printRemarks),
    stockUpRemarks: onOneLine(data.stockUpRemarks),
    qrCodeImage: settings.printQrImg,
    netLogo: settings.isPrintLogo ? lookups.logoAddress() : '',
    date,
    ticketName: data.ticketName ?? '',
    ticketMoney: moneyText(data.ticketMoney),
    ticketInfo: data.ticketInfo ?? '',
    ticketId: data.ticketId ?? '',
    ticketTime: data.ticketTime || '使用时间：永久有效',
    ticketNo: data.ticketId ?? '',
    demandList: takingsLines(data),
    demandId: data.demandId,
    machineCode: data.machineCode,
    demandTotal: data.demandTotal,
    salesTotal: data.salesTotal,
    demandStartTime: data.demandStartTime,
    printTime: data.printTime || date,
    acctBookList,
    cardList: giftCardLines(data, settings),
    serviceList: serviceCardLines(data, settings),
    promotionList: data.promotionList,
    goodsNumberList: depositedGoods(data, slip),
    serviceNo: data.serviceNo,
    serviceName: data.serviceName,
    serviceType: data.serviceType,
    serviceAmount: data.serviceAmount,
    serviceAmountBalance: data.serviceAmountBalance,
    serviceExpireTime: data.serviceExpireTime,
    exchangeEntity: data.exchangeEntity,
    exchangePoint: data.exchangePoint,
    exchangeNumber: data.exchangeNumber,
    exchangeGuideName: data.exchangeGuideName || '--',
    userName: data.userName,
    pointExchangeValue: data.pointExchangeValue ?? '',
    pointExchangeTime: data.pointExchangeTime ?? '',
    superMemberName: data.superMemberName,
    activeMode: data.activeMode,
    validtime: data.validtime,
    gradePrice: data.gradePrice,
    consumeLimit: data.consumeLimit,
    realpay: data.realpay,
    disvalue: data.disvalue,
    cardNo: data.cardNo ?? '',
    logisticsInfo: data.logisticsInfo ?? '',
    serviceSeqNo: data.serviceSeqNo,
    depositInfo: data.depositInfo ?? '',
    receivePersonName: data.receivePersonName ?? '',
    receivePersonMoblie: data.receivePersonMoblie ?? '',
    wholeAdress: data.wholeAdress ?? '',
    salesRemarks: data.salesRemarks ?? '',
    sendHomeTime: data.sendHomeTime ?? '',
    exchangeNo: data.exchangeNo ?? '',
    exchangeNum: data.exchangeNum,
    reprintRemark: data.reprintRemark ?? '',
    gwdTotalPrice: data.gwdTotalPrice ?? 0,
    mobile: data.mobile ?? '',
    logisticsCompany: data.logisticsCompany || ' ',
    logisticsBill: data.logisticsBill || ' ',
    deliveryMode: data.deliveryMode ?? '',
    deliveryModeName: data.deliveryModeName ?? '',
    logisticsSendTypeName: data.logisticsSendTypeName ?? '',
    dockingWay: data.dockingWay ?? '',
    salesNoType: settings.salesNoTypeFlag,
    salesId: data.salesNo,
    shopAddress: !user.shopAddress || user.shopAddress === 'undefined' ? '--' : user.shopAddress,
    posSalesPrintSalesPrice: data.goodsList && settings.posSalesPrintSalesPrice,
    printTplType: tplType,
    pickSalesNo: data.pickSalesNo,
    ticketList: tplType === 'pointExchange' ? packageCoupons(data, settings) : [],
    deliveryType: data.deliveryType ?? '',
    deliveryTypeName: data.deliveryTypeName ?? '',
    deliveryOperator: data.deliveryOperator ?? '',
    preSalesActivityType: data.preSalesActivityType,
    printName: data.printName,
    preSalesId: data.preSalesId,
    refundSalesId: data.refundSalesId,
    goodsMoney: moneyText(data.goodsMoney),
    payMoney: moneyText(data.payMoney),
    payBalance: moneyText(data.payBalance),
    refundMoney: moneyText(data.refundMoney),
    preBalance: moneyText(data.preBalance),
    mainTitle: tplType === 'returnsales' ? settings.printSalesTitle : undefined,
    demandMoneyShowFlag: settings.demandMoneyShow,
    repaymentRemarks: data.repaymentRemarks ?? '',
    repaymentBillId: data.repaymentBillId,
    repaymentGuideName: data.repaymentGuideName ?? '',
    repaymentMoney: data.repaymentMoney,
    remainingMoney: data.remainingMoney,
    creditName: data.creditName,
    repaymentShopName: data.repaymentShopName,
    id: data.id,
    withdrawMoney: data.withdrawMoney,
    info: data.info ?? '',
    shopName: data.shopName,
    point: data.points,
    payName: data.payName,
    oriSalesNo: data.oriSalesNo ?? '',
    refundUser: hasOwnGuides ? '--' : data.refundUser || '--',
    refundAmount: moneyText(data.refundAmount),
    salesAmount: moneyText(data.salesAmount),
    exchangeDifference: moneyText(data.exchangeDifference),
  };
}

/** The total that the slip's record carries for what it sells; a cancelled take-out gives it back. */
function slipTotal(data: PrintData, tplType: string): number {
  const total = Number(data.totalPrice ?? 0);
  if (data.cardList || data.serviceList) return total;
  if (hasTakeoutFreight(data, tplType)) return tplType === 'takeout_cancel' ? -total : total;
  return data.goodsList ? total : 0;
}

/** Asked only where the slip may show them. */
function memberBalances(
  data: PrintData,
  tplType: string,
  { settings, lookups }: SlipSurroundings,
): MemberBalances | undefined {
  const isWanted = data.memberId && settings.netOnline && canPrintBalance(tplType, settings);
  return isWanted ? lookups.memberBalances(data.memberId as string) : undefined;
}

function remark(data: PrintData, kind: SlipKind, settings: SlipSettings): string {
  const key =
    kind.remark && typeof kind.remark === 'object'
      ? kind.remark[data.preSalesActivityType === 'pre_activity' ? 'preActivity' : 'preGoods']
      : kind.remark;
  const ofShop = key ? settings.shopText(key).replaceAll('\r\n', '') : '';
  if (!data.remark) return ofShop;
  return `${data.remark.replaceAll('\n', '').replaceAll('<br/>', lineBreak)}${lineBreak}${ofShop}`;
}

const reprintMarks: Record<string, string> = {
  58: '    ******* 重打印小票 *******',
  80: '     *********** 重打印小票 ***********',
};

function markOfReprint({ posPrintType }: SlipSettings, now: string): string {
  const mark = reprintMarks[posPrintType];
  return mark ? `${lineBreak}${mark}${lineBreak}打印时间:${now}` : '';
}

const onOneLine = (text = ''): string => text.replaceAll('\n', '').replaceAll('<br/>', ' ');

function memberName({ memberName = '' }: PrintData, { printHideMemberName }: SlipSettings): string {
  const name = printHideMemberName && memberName ? `${[...memberName].slice(0, -1).join('')}*` : memberName;
  return name.replace(/\r?\n/g, '');
}

interface ShownPoints {
  memberPoint: Figure;
  memberPointTotal: Figure;
}

const shownPoints = (point?: Figure | null): Figure => (point === '' ? '----' : (point ?? '----'));

/** The points of this business and those left; "----" where nobody can tell. */
function pointsOf(
  data: PrintData,
  tplType: string,
  kind: SlipKind,
  { settings, lookups }: SlipSurroundings,
): ShownPoints {
  if (tplType === 'returnsales' && data.point)
    return {
      memberPoint: shownPoints(data.point.memberPoint),
      memberPointTotal: shownPoints(data.point.memberPointTotal),
    };
  const { salesNo, exchangeNo, memberId, isReprint = false } = data;
  const answered = (points: Points | undefined): ShownPoints => ({
    memberPoint: shownPoints(points?.curPoint),
    memberPointTotal: isReprint ? '----' : shownPoints(points?.remainPointTotal),
  });
  if (settings.printPoint && memberId && kind.points === 'sale' && salesNo) {
    const points = answered(lookups.salePoints(salesNo, memberId, tplType));
    return Number(data.remainPointTotal) ? { ...points, memberPointTotal: data.remainPointTotal! } : points;
  }
  if (settings.printPoint && memberId && kind.points === 'exchange' && exchangeNo)
    return answered(lookups.exchangePoints(exchangeNo, memberId, isReprint));
  return answered(undefined);
}

function memberLevel(
  { memberNo }: PrintData,
  tplType: string,
  balances: MemberBalances | undefined,
  { settings, lookups }: SlipSurroundings,
): string {
  if (!settings.isPrinterMemberLevel || !memberNo || memberNo === '----' || tplType === 'ticket')
    return '----';
  const number = /\((.*)\)/.exec(memberNo)?.[1] ?? memberNo;
  if (!number) return '----';
  try {
    const member = lookups.currentMember(number) ?? balances?.msMemberInfo ?? lookups.member(number);
    if (!member) return '----';
    if (member.superMemberId && !settings.superMsLevelPriceOpen) return '超级会员';
    return lookups.levelName(member.levelId);
  } catch (failure) {
    console.error('会员等级打印错误日志', failure);
    return '----';
  }
}

/** The coupons of a package that points were exchanged for. */
const packageCoupons = ({ ticketList = [] }: PrintData, settings: SlipSettings): string[] =>
  ticketList.map((coupon) =>
    [
      `${separator(settings)}券名称：${coupon.name}`,
      `数量：${coupon.ticketNumber ?? ''}`,
      `使用规则：${coupon.info ?? ''}`,
      validity(coupon),
    ].join(lineBreak),
  );
