/** What prints after a receipt: the goods on their way or picked at once, and the coupons that the sale gave. */

import { PRE_SALES, SEND_HOME } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { SentTicket, SettlementResult } from '@/backend/contract/settlement';
import { attempt } from '@/core/attempt';
import { ask } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { dict } from '@/services/display-filters';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import type { PayDialogState } from '@/view/pay/pay-dialog-state';
import { printAlike } from './print-alike';
import { printSlips } from './print-slips';
import { buyer, copiesOf, type Slip } from './slip';

/** The document to which the slips belong. */
interface Sold {
  salesNo: string;
  date: string;
  member: Partial<Member> | null;
}

/** The store takes its time over these slips. The customer gets receipt and change first. */
export function afterReceipt(print: () => void): void {
  setTimeout(() => attempt('小票', print), 100);
}

/** The driver's slips of a sale that is finished later. They bear the member's number as its receipt does. */
export const printDelivery = (
  sold: Sold,
  memberNo: PrintData['memberNo'],
  copies = setting('posPrintNum'),
): void => afterReceipt(() => printSlips(deliverySlips(sold, copies, { memberNo })));

/** Without an answer the cashier is told, and the slip stays out. */
const asked = { alert: true, needData: true, unreachable: (failure: unknown) => console.error(failure) };

/** How many slips for the driver the cashier wants. */
export const driverCopies = ({
  isEnterSendPrinter,
  printSendNum,
}: Pick<PayDialogState, 'isEnterSendPrinter' | 'printSendNum'>): number =>
  isEnterSendPrinter ? printSendNum : 0;

export function deliverySlips(sold: Sold, copies: number, more?: PrintData): Slip[] {
  if (copies === 0) return [];
  const slip = deliverySlip(sold, 'querySendGoodsOrderInfo', more);
  return slip ? copiesOf(slip, copies) : [];
}

/** Reads the delivery of a sale, that of a bill for several sales, or one that is named itself. */
type DeliveryMethod =
  'querySendGoodsOrderInfo' | 'querySendGoodsOrderInfoByTakeOut' | 'querySendGoodsOrderInfoBySendDefId';

/** `more`: remarks of the document, the mark of a reprint. Without a date the slip bears that of the delivery. */
export function deliverySlip(
  { salesNo, date, member }: Omit<Sold, 'date'> & Partial<Sold>,
  method: DeliveryMethod,
  more: PrintData = {},
): Slip | null {
  const sent = ask([SEND_HOME, method, salesNo], asked);
  if (!sent) return null;
  const order = sent.msSendGoodsOrderDef;
  const { deliveryMode = '' } = order;
  const data: PrintData = {
    ...buyer(member),
    title: '派送单小票',
    salesNo: order.id,
    date: date ?? order.createDate,
    sendGoodsList: sent.goodsSalesDetailList,
    sendHomeTime: order.sendTiemTotal,
    receivePersonName: order.receivePersonName,
    receivePersonMoblie: order.receivePersonMoblie,
    wholeAdress: order.wholeAdress,
    logisticsBill: order.logisticsBill,
    logisticsCompany: order.logisticsCompanyName,
    dockingWay: order.exField2,
    deliveryMode,
    deliveryModeName: ['logistics', 'shop'].includes(deliveryMode)
      ? dict(deliveryMode, 'logistics_mode')
      : '',
    logisticsSendTypeName: order.exField5 === '2' ? '小时达' : '普通快递',
    printRemarks: order.remarks,
    stockUpRemarks: order.stockUpRemarks,
  };
  return { tplType: 'sendhome', data: { ...data, ...more } };
}

/** The driver's slips of a bill for several sales. All copies are alike. */
export const printDrivers = (bill: Sold, copies: number, more?: PrintData): void =>
  afterReceipt(() => {
    if (copies === 0) return;
    const slip = deliverySlip(bill, 'querySendGoodsOrderInfoByTakeOut', more);
    if (slip) printAlike(slip, copies);
  });

/** What a customer fetches of goods that he ordered ahead; `date` is when he does. */
export function pickUpSlips(
  { salesNo, date, member }: Sold,
  prePickId: string,
  { name, activityType }: PreSaleModel,
  copies: number,
): Slip[] {
  const picked = ask([PRE_SALES, 'queryPreSalesOrderPickInfo', prePickId], asked);
  if (!picked) return [];
  const data: PrintData = {
    ...buyer(member),
    title: setting('printSalesTitle'),
    printName: `${name}提货单`,
    salesNo: prePickId,
    date,
    pickGoodsList: picked.pickGoodsList,
    preSalesId: salesNo,
    preSalesActivityType: activityType,
  };
  return copiesOf({ tplType: 'prepick', data }, copies);
}

type Granted = Pick<SettlementResult, 'sendTicketList' | 'promotionSendTicketList'>;

export function couponSlips(
  { sendTicketList = [], promotionSendTicketList = [] }: Granted,
  member: PrintData['memberNo'],
  daysOf?: Parameters<typeof couponSlip>[2],
): Slip[] {
  const ofPromotions = setting('posPrintPromotionTicket') ? promotionSendTicketList : [];
  const printed = [...sendTicketList.filter(({ print }) => print === '1'), ...ofPromotions];
  return printed.map((ticket) => couponSlip(ticket, member, daysOf));
}

type CouponDays = Pick<SentTicket, 'startTime' | 'endTime'>;

const daysAlone = ({ startTime, endTime }: CouponDays): string =>
  [startTime, endTime].flatMap((time) => dayOf(time) || []).join('~');

/** `daysOf` says on which days the coupon can be used. Where that is empty, it prints as always valid. */
export function couponSlip(
  ticket: SentTicket,
  memberNo: PrintData['memberNo'],
  daysOf: (ticket: CouponDays) => string = daysAlone,
): Slip {
  const { name, no, money, info } = ticket;
  const data: PrintData = {
    title: name,
    ticketName: name,
    memberNo,
    ticketId: no,
    ticketMoney: money,
    ticketInfo: info,
    ticketTime: daysOf(ticket),
  };
  return { tplType: 'ticket', data };
}
