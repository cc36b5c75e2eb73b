/** What prints after the receipt: the goods on their way or picked at once, and the coupons that the sale gave. */
import type { SentTicket } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { dict } from '@/services/display-filters';
import { buyer, copiesOf, type Slip } from '@/view/slips/slip';
import type { Sale } from '../../sale-state';
import type { SavedSale } from '../sale-stage';

/**
 * Expects a saved sale, since both queries go by numbers from its document. A query without an
 * answer drops its own slip and the others still print.
 */
export const furtherSlips = (sale: Sale, saved: SavedSale): Slip[] => [
  ...(sale.handOver.isSendHome ? deliverySlips(saved) : []),
  ...(sale.handOver.isSalesPick ? pickUpSlips(saved) : []),
  ...couponSlips(saved),
];

/** Without an answer the cashier is told, and the slip stays out. */
const asked = { alert: true, needData: true, unreachable: (failure: unknown) => console.error(failure) };

/**
 * The order's details come from the store, while the buyer is whoever app.msMember holds at the
 * moment of printing.
 */
function deliverySlips({ document, date }: SavedSale): Slip[] {
  const sent = ask(['com.qom.pos.goods.MsSendHomeUtils', 'querySendGoodsOrderInfo', document.salesNo], asked);
  if (!sent) return [];
  const order = sent.msSendGoodsOrderDef;
  // A missing mode becomes an empty text, which is in neither case below and so leaves the mode's
  // name empty too.
  const { deliveryMode = '' } = order;
  const data: PrintData = {
    ...buyer(app.msMember),
    title: '派送单小票',
    salesNo: order.id,
    date,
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
  };
  // The number of copies is the shop's setting, the same as for pick-up slips, and not the
  // cashier's entry.
  return copiesOf({ tplType: 'sendhome', data }, setting('posPrintNum'));
}

function pickUpSlips({ document, date }: SavedSale): Slip[] {
  const { prePickId = '', salesNo } = document;
  const picked = ask(
    ['com.qom.pos.goods.PreSalesOrderUtils', 'queryPreSalesOrderPickInfo', prePickId],
    asked,
  );
  if (!picked) return [];
  // Mind the two numbers: salesNo carries the pick-up number here, and the number of the sale
  // itself goes into preSalesId.
  const data: PrintData = {
    ...buyer(app.msMember),
    title: setting('printSalesTitle'),
    printName: '活动提前享提货单',
    salesNo: prePickId,
    date,
    pickGoodsList: picked.pickGoodsList,
    preSalesId: salesNo,
    preSalesActivityType: 'pre_activity',
  };
  return copiesOf({ tplType: 'prepick', data }, setting('posPrintNum'));
}

function couponSlips({ document }: SavedSale): Slip[] {
  const { sendTicketList = [], promotionSendTicketList = [] } = document;
  const ofPromotions = setting('posPrintPromotionTicket') ? promotionSendTicketList : [];
  // Coupons of the sale need print '1'. Those of promotions are not checked for it, as the setting
  // above lets them in or out together.
  const printed = [...sendTicketList.filter(({ print }) => print === '1'), ...ofPromotions];
  return printed.map((ticket) => ({ tplType: 'ticket', data: couponData(ticket) }));
}

function couponData({ name, no, money, info, startTime, endTime }: SentTicket): PrintData {
  // Cuts each time to its day and skips a missing one: '2024-01-06 00:00:00' and '2024-02-05
  // 23:59:59' give '2024-01-06~2024-02-05', an end alone gives just its day, and neither gives
  // undefined.
  const days = [startTime, endTime].flatMap((time) => (time ? [time.slice(0, 10)] : []));
  return {
    ...{ title: name, ticketName: name, memberNo: buyer(app.msMember).memberNo, ticketId: no },
    ...{ ticketMoney: money, ticketInfo: info, ticketTime: days.length > 0 ? days.join('~') : undefined },
  };
}
