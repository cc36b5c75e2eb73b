/** A conversion as it goes to the store, with a freight that was paid or without. */
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { ConvertedSales, DeliveredLine } from '@/backend/contract/send-home';
import type { FreightSalesInfo } from '@/backend/contract/settlement';
import { app } from '@/core/application';
import { asItCame } from '@/core/calls/as-it-came';
import { setting } from '@/core/settings';
import type { SalesOrderRequest } from '@/services/payments/settlement-service';
import {
  type Delivery,
  freightFields,
  freightOf,
  salesDeliveryModeList,
  saveSendParams,
} from '@/view/delivery/delivery';
import { severalSenders } from '@/view/delivery/senders';
import { deliveryFields, withSentUnits } from '@/view/delivery/sent-delivery';
import { paidFreight } from '@/view/pay/freight-payment';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { payWayText } from '@/view/pay/payment-figures';
import type { Conversion } from './conversion';
import type { SalesSearch } from './deliverable-sales';

/** What a bill says of itself. It is frozen with the payment of its freight. */
export interface BillHeader {
  sales: GoodsSales[];
  search: SalesSearch;
  lines: DeliveredLine[];
  delivery: Delivery;
}

/** Each line with what every sender brings of it. */
export const billHeader = ({ sales, search, lines, delivery }: Conversion): BillHeader => ({
  sales,
  search,
  lines: withSentUnits(lines, delivery),
  delivery,
});

const memberFields = (member: Conversion['member']) => ({
  memberId: member?.id ?? '',
  memberNo: member?.no ?? '',
  msMobile: member?.mobile ?? '',
});

/** The paid membership that the till knows of is that of the customer whom it serves. */
function membershipOf(member: Conversion['member']) {
  const isServed = member !== null && member.id === app.msMember?.id;
  const { superMemberId, superInstanceId } = app;
  return isServed ? { superMemberId, superInstanceId } : { superMemberId: '', superInstanceId: '' };
}

function freightSalesInfo(payment: ReadyPayment, { sales, delivery }: BillHeader): FreightSalesInfo {
  const { freight, freightDiscount } = freightOf(delivery);
  return {
    ...memberFields(payment.member),
    ...membershipOf(payment.member),
    ...paidFreight(payment, freight, freightDiscount),
    adjust: null,
    exField10: '',
    ...deliveryFields(delivery, ''),
    goodsSalesList: sales,
  };
}

export function freightRequest(payment: ReadyPayment, header: BillHeader): SalesOrderRequest {
  return {
    type: 'freight',
    requestId: payment.entered.requestId,
    salesInfoJson: asItCame(freightSalesInfo(payment, header)),
    paytype: payWayText(payment),
    combinationPay: typeof payment.paytype !== 'string',
    isReturnMemberCard: String(payment.returnMemberMoney > 0),
    salesGoodsList: asItCame(header.lines),
  };
}

/** The request for a delivery that costs nothing. */
export function convertedSales(
  member: Conversion['member'],
  { sales, delivery }: BillHeader,
): ConvertedSales {
  const { defaultDeliveryModeWms, ...freight } = freightFields(delivery);
  return {
    ...memberFields(member),
    ...freight,
    realPay: 0,
    saveSendParams: saveSendParams(delivery),
    salesDeliveryModeList: salesDeliveryModeList(delivery),
    coordinationSalesSendFlag: severalSenders(),
    prepareGoods: setting('posPrepareGoods'),
    goodsSalesList: sales,
    ...(severalSenders() && { defaultDeliveryModeWms }),
  };
}
