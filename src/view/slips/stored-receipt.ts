/** The receipt of a sale as the store has kept it. */
import type { LastPrintData } from '@/backend/contract/goods-base-utils';
import type { GuideRecord } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import { app } from '@/core/application';
import { setting } from '@/core/settings';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import { discountOf } from '@/services/goods-discount';
import { storedPayMap } from '@/view/pay/stored-payment';
import { goodsToPrint } from './goods-to-print';
import { buyer, memberNo, type Slip } from './slip';

export interface StoredSale extends Omit<LastPrintData, 'networkFlag'> {
  pays: GoodsSalesPay[];
  guide?: Pick<GuideRecord, 'no' | 'name'> | null;
  /** Until when deposited goods have to be fetched. */
  depositInfo?: string;
  isReprint: boolean;
}

const isReturn = ({ salesType }: GoodsSales) => salesType === '2';

export const isDeposit = ({ salesChannelId }: GoodsSales): boolean =>
  salesChannelId === 'DEPOSIT' && app.netOnline;

export function storedReceipt(sale: StoredSale): Slip {
  const { goodssales, goodssalesDetail, msMember, pays, guide, depositInfo, isReprint } = sale;
  const { receivedMoney, realPay, remarks } = goodssales;
  const returnMemberMoney = pays.find((pay) => isChangeToCard(pay, goodssales))?.payMoney ?? 0;
  const noGuide = isReprint ? '---' : '';
  const data: PrintData = {
    ...goodsToPrint(goodssalesDetail),
    ...buyer(msMember.id ? (msMember as Member) : null),
    memberNo: msMember.mobile ? memberNo(msMember) : '----',
    promotion: discountOf(goodssalesDetail),
    dibsPrice: Math.max(0, receivedMoney - realPay - returnMemberMoney),
    receivedPrice: receivedMoney,
    totalPrice: realPay - (isReturn(goodssales) ? sumOf(pays, 'in_ticket_pay') : 0),
    gainsLoss: isReturn(goodssales) ? 0 : goodssales.gainsLoss,
    wxPromoAmount: channelPromotion(pays),
    salesNo: goodssales.salesNo,
    paytype: paidWays(goodssales, pays),
    shopPayWays: app.shopPayWays,
    user: guide ? numberAndName(guide.no, guide.name, setting('isPrinterGuideName')) : noGuide,
    cashier: numberAndName(goodssales.cashierNo, goodssales.cashierName, setting('isPrinterCashierName')),
    date: goodssales.salesDate,
    isReprint,
    isReturnMemberCard: returnMemberMoney > 0,
    returnMemberMoney,
    depositInfo,
    receivePersonName: goodssales.receivePersonName,
    receivePersonMoblie: goodssales.receivePersonMoblie,
    wholeAdress: goodssales.wholeAdress,
    salesRemarks: remarks,
    printRemarks: remarks,
    remark: isReturn(goodssales) ? remarks : '',
  };
  return { tplType: template(sale), data: { ...data, ...heading(sale) } };
}

const numberAndName = (no: string, name: string, both: boolean) => (both ? `[${no}]${name}` : no);

function template({ goodssales, isReprint }: StoredSale): string {
  if (!isReprint) return 'sales';
  if (goodssales.isSendHomeFlag === 'Y') return 'sendhome';
  if (isReturn(goodssales)) return 'returnsales';
  return setting('reSalesPrint') ? 'reSales' : 'sales';
}

function heading({ goodssales: sale, isReprint }: StoredSale): PrintData {
  const kind = (isDeposit(sale) && '(寄存)') || (sale.salesChannelId === 'PHONE' && '(电销)') || '';
  return {
    title: isReturn(sale) ? '商品退货小票' : setting('printSalesTitle') + kind,
    reprintRemark: isReprint && setting('reSalesPrint') ? '******* 重打印小票 *******' : undefined,
    sendHomeTime: sale.isSendHomeFlag === 'Y' ? sale.sendTiemTotal : undefined,
  };
}

const sumOf = (pays: GoodsSalesPay[], payWay: string) =>
  pays.reduce((sum, pay) => (pay.payWay === payWay ? sum + pay.payMoney : sum), 0);

/** The change that the customer had put on his card. */
const isChangeToCard = ({ info1 }: GoodsSalesPay, { returnChange }: GoodsSales) =>
  info1 === 'recharge' && returnChange !== 0;

/** What went back to the customer reads below zero. */
function paidWays(sale: GoodsSales, pays: GoodsSalesPay[]): PrintedWays {
  const paid = storedPayMap(pays, Math.abs(sale.returnChange));
  if (!isReturn(sale)) return paid;
  return Object.fromEntries(
    Object.entries(paid).map(([way, money]) => [
      way,
      Array.isArray(money) ? money.map((part) => ({ ...part, useMoney: -part.useMoney })) : -money,
    ]),
  );
}

/** What the channels of online payments gave off, in fen: "id|scope|amount", between commas. */
function channelPromotion(pays: GoodsSalesPay[]): number | undefined {
  const amounts = pays
    .filter(({ payWay }) => /wxpay|wyeth/.test(payWay))
    .flatMap(({ exField1 }) => (exField1 || '').split(','))
    .flatMap((promotion) => promotion.split('|')[2] || []);
  return amounts.length > 0 ? amounts.reduce((sum, amount) => sum + Number(amount), 0) : undefined;
}
