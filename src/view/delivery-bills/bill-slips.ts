/** All paper of a delivery's bill, from what the store has of it. */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSalesPay } from '@/backend/contract/sales-record';
import type { GoodsTakeOut } from '@/backend/contract/take-out';
import { answerTo, refusalIn } from '@/core/calls/backend';
import type { Money } from '@/services/money';
import { tellRefusal } from '@/view/delivery/tell-refusal';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import { deliverySlip } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';
import type { Slip } from '@/view/slips/slip';
import {
  cancelledTakeOutSlip,
  freightForFree,
  type PaidFreight,
  type TakeOut,
  takeOutSlip,
} from '@/view/slips/take-out-slip';
import { isCancelled } from './bill-actions';
import type { TakeOutBill } from './bill-records';

export const memberOfBill = ({
  memberId: id,
  memberNo: no,
  memberName: name,
  memberMobile: mobile,
}: GoodsTakeOut) => ({
  id,
  no,
  name,
  mobile,
});

/** What its slip says, whatever was paid for it. */
export const takeOut = ({ bill, lines, sale }: TakeOutBill): Omit<TakeOut, 'paid'> => ({
  salesNo: bill.id,
  date: bill.createDate,
  member: memberOfBill(bill),
  goods: lines,
  note: {
    sendHomeTime: sale?.sendTiemTotal ?? '',
    receivePersonName: bill.receivePersonName,
    receivePersonMoblie: bill.receivePersonMoblie,
    wholeAdress: bill.wholeAdress,
  },
  freight: bill.dueFreight,
  freightDiscount: bill.discountMoney,
  remarks: bill.remarks,
});

/** Null: nobody can tell how it was paid, and the cashier knows why. */
function payLinesOf({ id, realFreight, gainsLoss = 0 }: GoodsTakeOut): GoodsSalesPay[] | null {
  if (realFreight <= 0 && gainsLoss <= 0) return [];
  const answer = answerTo([GOODS, 'queryGoodsSalesPay', id]);
  if (answer.end === 'done') return answer.data ?? [];
  tellRefusal(refusalIn(answer), '操作提示');
  return null;
}

/**
 * The change that the customer got into his hand. An amount below 0 is as the till has sent it, together with what went
 * onto his card.
 */
export const changeInHand = ({ returnChange = 0, transferMoney = 0 }: GoodsTakeOut): Money =>
  returnChange < 0 ? Math.max(0, -returnChange - transferMoney) : returnChange;

/** By the store's own pay lines: what a voucher has paid stands nowhere else. */
export function storedFreight(bill: GoodsTakeOut, lines: GoodsSalesPay[]): PaidFreight {
  const { realFreight: total, transferMoney = 0, gainsLoss = 0 } = bill;
  const change = changeInHand(bill);
  const toCard = Math.round(transferMoney);
  const paid = lines.filter(({ payMoney }) => payMoney >= 0);
  const ways = storedPayMap(paid, change + toCard);
  return { total, received: total + change + toCard, change, toCard, gainsLoss, ways };
}

/** What coupons had paid isn't given back. The template turns the amounts. */
export function givenBack({ realFreight }: GoodsTakeOut, lines: GoodsSalesPay[]): PaidFreight {
  const back = lines
    .filter(({ payMoney }) => payMoney <= 0)
    .map((line) => ({ ...line, payMoney: -line.payMoney }));
  const coupons = back.reduce(
    (sum, { payWay, payMoney }) => sum + (payWay === 'in_ticket_pay' ? payMoney : 0),
    0,
  );
  const total = realFreight - coupons;
  return { ...freightForFree, total, received: total, ways: storedPayMap(back) };
}

export function rePrintTakeOut(detail: TakeOutBill): void {
  const { bill } = detail;
  const lines = payLinesOf(bill);
  if (!lines) return;
  const again = { ...takeOut(detail), isReprint: true } as const;
  const slip: Slip = isCancelled(bill)
    ? cancelledTakeOutSlip({ ...again, paid: givenBack(bill, lines) })
    : takeOutSlip({ ...again, paid: storedFreight(bill, lines) });
  printSlips([slip]);
}

/** The driver's slip of one sender, without what was noted while the goods were packed. */
export function rePrintSendOrder({ bill }: TakeOutBill, deliveryId: string): void {
  const delivery = { salesNo: deliveryId, member: memberOfBill(bill) };
  const more = { printRemarks: bill.remarks, stockUpRemarks: undefined, isReprint: true };
  const slip = deliverySlip(delivery, 'querySendGoodsOrderInfoBySendDefId', more);
  if (slip) printSlips([slip]);
}
