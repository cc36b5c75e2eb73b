/** A sale whose goods are brought home, with a bill for the freight. */

import { SEND_HOME } from '@/backend/contract/classes';
import type { DeliveredLine } from '@/backend/contract/send-home';
import type { FreightSalesInfo, SalesInfo, SettlementResult } from '@/backend/contract/settlement';
import { sell, told } from '@/backend/store/testing/own-store';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo } from '@/core/calls/backend';
import { daysAgo } from '@/core/dates';
import { billRecords, newBillFilter, type TakeOutBill } from '@/view/delivery-bills/bill-records';
import { openBill } from '@/view/delivery-bills/open-bill';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { fromOutside } from './steps';

export const FREIGHT = 60000;

/** Sold in cash. A phone that is to pay the freight hasn't been asked yet. */
export function bringHome(payWay: 'cash' | 'wxpay', id = 'f'): SettlementResult {
  const memberId = 'm80000002';
  sell({ requestId: `sold ${id}`, info: { memberId } });
  const today = daysAgo(0);
  const sales = told(
    answerTo([SEND_HOME, 'queryGoodsSalesSendHomeList', '', '', '', '', today, today, 0, 100]),
  ).goodssales.filter((sale) => sale.memberId === memberId);
  const lines = told(
    answerTo([SEND_HOME, 'queryGoodsSalesSendHomeDetailInfo', '', asItCame(sales), today]),
  ).goodsSalesDetail;
  const info: Partial<SalesInfo> = {
    memberId,
    sendHomeFlag: true,
    saveSendParams: {
      linkPerson: '林芳',
      linkTele: '1',
      wholeAdress: '西湖区',
      district: '330106',
      deliveryMode: 'shop',
    },
    freightPrice: FREIGHT,
    realPay: FREIGHT,
    receivedMoney: FREIGHT,
  };
  return told(
    answerTo([
      SEND_HOME,
      'settlementFreightSales',
      id,
      asItCame({ ...info, goodsSalesList: sales } as FreightSalesInfo),
      asItCame(lines as DeliveredLine[]),
      payWay,
      false,
      'false',
    ]),
  );
}

/** The bill as the list has it. Null while the store doesn't say. */
export const listedBill = (no: string): TakeOutBill | null =>
  fromOutside(() => {
    const bills = billRecords.query({ ...newBillFilter(), text: no });
    return Array.isArray(bills) && bills[0] ? (billRecords.detail(bills[0]) as TakeOutBill | null) : null;
  });

/** A freight that was left unpaid is finished in the list of bills. */
export const unfinishedFreight = (salesNo: string, done = () => {}) =>
  unpaidOperations(() => {
    const bill = listedBill(salesNo);
    return bill && openBill(bill, { ended: done, givenUp: done });
  }, '');
