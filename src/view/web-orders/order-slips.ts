/** The paper of orders from outside. */
import type { O2oOrderDetail, O2oOrderLine, O2oSalesOrder } from '@/backend/contract/outside-orders';
import type { Courier } from '@/backend/contract/send-home';
import { datafomat } from '@/core/dates';
import { tellInPassing } from '@/core/screen/passing-notice';
import { parameterItem, setting } from '@/core/settings';
import { goodsToPrint } from '@/view/slips/goods-to-print';
import { printSlips } from '@/view/slips/print-slips';
import type { Slip } from '@/view/slips/slip';
import { numberAndName } from '@/view/slips/stored-receipt';
import { receiverOf } from './receiver';

const PAID_ONLINE = 'app_pay';

export function mallSlip(
  lines: O2oOrderLine[],
  order: O2oSalesOrder,
  isReprint: boolean,
  couriers: Courier[],
): Slip {
  const logisticsInfo = (order.logisticsInfo ?? '').replace(/&nbsp;/gi, ' ');
  const { sendUser, tele, address, exressOrderNo, exressWho } = receiverOf(logisticsInfo);
  const company = exressWho || order.logisticsType || '';
  const { realPay, receivedMoney, guideNo, guideName, pickDate, deliveryType } = order;
  return {
    tplType: parameterItem('qom-pos.print', 'pos.print.o2osales.tpl')?.itemValue ? 'o2osales' : 'sales',
    data: {
      ...goodsToPrint(lines),
      dibsPrice: receivedMoney - realPay,
      receivedPrice: receivedMoney,
      totalPrice: realPay,
      memberNo: order.memberNo ?? '',
      memberName: order.msName ?? '',
      salesNo: order.salesNo,
      paytype: PAID_ONLINE,
      user: numberAndName(guideNo ?? '', guideName ?? '', setting('printGuideName')),
      date: pickDate ? datafomat(pickDate, 'YYYY-MM-DD HH:mm:ss') : undefined,
      isReprint,
      logisticsInfo,
      receivePersonName: sendUser,
      receivePersonMoblie: tele,
      wholeAdress: address,
      logisticsBill: exressOrderNo || (order.logisticsNo ?? ''),
      logisticsCompany: couriers.find(({ value }) => value === company)?.name ?? company,
      deliveryType: deliveryType ?? '',
      deliveryTypeName: order.deliveryTypeName ?? '',
      deliveryOperator: order.selfDeliveryOperatorInfo ?? '',
      title: deliveryType ? '配送小票' : 'O2O取货小票',
      pickSalesNo: order.pickSalesNo ?? '',
    },
  };
}

export const printMallSlip = (...slip: Parameters<typeof mallSlip>): void => printSlips([mallSlip(...slip)]);

/** For an order that was found by its customer's number. */
export function printPickUp({ goodssales, goodssalesDetail }: O2oOrderDetail): void {
  const { realPay, memberNo, msName: memberName, salesNo } = goodssales;
  const data = {
    ...goodsToPrint(goodssalesDetail),
    ...{ dibsPrice: 0, receivedPrice: realPay, totalPrice: realPay },
    ...{ memberNo, memberName, salesNo, paytype: PAID_ONLINE, title: 'O2O取货小票' },
  };
  tellInPassing('开始打印小票...');
  printSlips([{ tplType: 'sales', data }]);
}
