/** The slip of a delivery that the customer pays for himself: whatever the freight cost, and whenever it prints. */
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import type { Money } from '@/services/money';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { countedOut } from '@/view/pay/payment-figures';
import { buyer, type Slip } from './slip';

export interface TakeOut {
  salesNo: string;
  date: string;
  member: Partial<Member> | null;
  /** What is brought of each line. */
  goods: PrintData['sendGoodsList'];
  /** To whom and when. */
  note: Pick<PrintData, 'sendHomeTime' | 'receivePersonName' | 'receivePersonMoblie' | 'wholeAdress'>;
  freight: Money;
  /** What coupons have taken off it. */
  freightDiscount: Money;
  paid: PaidFreight;
  remarks?: string;
  isReprint?: true;
}

/** What was given for the freight, or given back. */
export interface PaidFreight {
  total: Money;
  received: Money;
  /** Counted out, and put on the member's card. */
  change: Money;
  toCard: Money;
  gainsLoss: Money;
  ways: PrintedWays;
}

export const freightForFree: PaidFreight = {
  total: 0,
  received: 0,
  change: 0,
  toCard: 0,
  gainsLoss: 0,
  ways: {},
};

export const freightPaidBy = (payment: ReadyPayment): PaidFreight => ({
  total: payment.total,
  received: payment.receivedMoney,
  change: countedOut(payment),
  toCard: payment.returnMemberMoney,
  gainsLoss: payment.gainsLoss,
  ways: payment.paytype,
});

export function takeOutSlip(bill: TakeOut): Slip {
  const { paid, freight, freightDiscount } = bill;
  const data: PrintData = {
    ...buyer(bill.member),
    title: '送货上门提取单',
    salesNo: bill.salesNo,
    date: bill.date,
    sendGoodsList: bill.goods,
    ...bill.note,
    freightPrice: freight,
    freightDiscount,
    promotion: freightDiscount,
    totalPrice: paid.total,
    receivedPrice: paid.received,
    dibsPrice: paid.change,
    isReturnMemberCard: paid.toCard > 0,
    returnMemberMoney: paid.toCard,
    gainsLoss: paid.gainsLoss,
    paytype: paid.ways,
    shopPayWays: app.shopPayWays,
    printRemarks: bill.remarks,
    isReprint: bill.isReprint,
  };
  return { tplType: 'takeout', data };
}

/** The delivery was given up, and its freight paid back. The template turns the sign of all but the coupons' amount. */
export function cancelledTakeOutSlip(bill: TakeOut): Slip {
  const { data } = takeOutSlip(bill);
  const more = { title: '送货上门提取取消', promotion: -bill.freightDiscount };
  return { tplType: 'takeout_cancel', data: { ...data, ...more } };
}
