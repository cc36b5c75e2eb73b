/*
 * Builds the slip of an exchange in two ways. printBill fetches the pay lines of a stored bill and
 * prints at once, while repaidExchangeReceipt makes a slip from what was sent for the second
 * payment and leaves the printing to its caller. Both lay billData over the data of a general
 * receipt, so the bill's numbers, names and remarks win. On a stored bill, the direction in which
 * money went decides which of the two documents supplies the payments.
 */
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales, GoodsSalesPay } from '@/backend/contract/sales-record';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import type { PrintData } from '@/printing/content/print-data';
import { fen } from '@/services/money';
import type { SentDocument } from '@/view/pay/sent-document';
import { depositNote } from '@/view/slips/deposit-note';
import { printSlips } from '@/view/slips/print-slips';
import { exchangeReceipt } from '@/view/slips/receipt';
import { copiesOf, type Slip } from '@/view/slips/slip';
import { numberAndName, storedReceipt } from '@/view/slips/stored-receipt';
import { type ExchangeBill, shownReturned } from './exchange-bill';

/** The customer got money back. */
const isPaidOut = ({ record }: ExchangeBill): boolean => record.exchangeDifference <= -fen;

/**
 * If the pay lines can't be read, the cashier gets a warning and nothing is printed. An answer
 * without data counts as no pay lines, and the slip is still printed.
 */
export function printBill(bill: ExchangeBill, isReprint: boolean): void {
  const { goodsSalesId, refundSalesId } = bill.record;
  // Payments are looked up on the document through which money moved: the return when the customer
  // got some back, otherwise the sale, also for an even exchange.
  const salesNo = isPaidOut(bill) ? refundSalesId : goodsSalesId;
  const pays = answerTo([GOODS, 'queryGoodsSalesPay', salesNo]);
  if (pays.end !== 'done') {
    warn(refusalIn(pays), { kind: 'error' });
    return;
  }
  if (isReprint) tellInPassing('正在打印...');
  const slip = billSlip(bill, pays.data ?? [], isReprint);
  printSlips(copiesOf(slip, isReprint ? 1 : setting('posPrintNum')));
}

/** In a shop with counters each line has a guide of its own. */
function guideText({ guideNo, guideName }: GoodsSales): string {
  if (setting('shopContainer')) return '';
  return guideNo ? numberAndName(guideNo, guideName ?? '', setting('isPrinterGuideName')) : '---';
}

const isDeposit = ({ sale }: ExchangeBill): boolean => sale.goodssales.salesChannelId === 'DEPOSIT';

/** What no other receipt has, and what the bill knows better than either of its documents. */
function billData(bill: ExchangeBill): PrintData {
  // These fields are spread over those of the receipt, and a key that is undefined here, such as
  // depositInfo outside a deposit, overwrites too.
  const { record, sale, refund } = bill;
  return {
    title: setting('printSalesTitle'),
    printName: `商品退换货小票${isDeposit(bill) ? '(寄存)' : ''}`,
    depositInfo: isDeposit(bill) ? depositNote(record.createDate) : undefined,
    promotion: 0,
    oriSalesNo: record.oriSalesNo,
    salesNo: record.goodsSalesId,
    refundSalesId: record.refundSalesId,
    exchangeNo: record.exchangeNo,
    user: guideText(sale.goodssales),
    refundUser: guideText(refund),
    cashier: record.cashierNo
      ? numberAndName(record.cashierNo, record.cashierName, setting('isPrinterCashierName'))
      : '',
    printRemarks: record.remarks,
  };
}

function billSlip(bill: ExchangeBill, pays: GoodsSalesPay[], isReprint: boolean): Slip {
  const { record, sale, refund } = bill;
  const { memberId: id, memberNo: no, memberName: name, memberMobile: mobile, remainPointAmount } = record;
  const paidOut = isPaidOut(bill);
  // Returned goods come first in the list, then the new ones. Lines paid by exchange_pay are left
  // out, since the old goods' worth stands on the slip as refundAmount.
  const { data } = storedReceipt({
    goodssales: paidOut ? refund : sale.goodssales,
    goodssalesDetail: [...shownReturned(bill), ...sale.goodssalesDetail],
    msMember: { id, no, name, mobile, remainPointAmount },
    pays: pays.filter(({ payWay }) => payWay !== 'exchange_pay'),
    reprint: isReprint && { delivered: 'sales', depositNeedsNetwork: false },
  });
  const { receivedMoney, realPay } = sale.goodssales;
  // The old goods' worth counts as received. With receivedMoney 200_000, refundAmount 70_000, no
  // returnMemberMoney and realPay 204_500, the change in dibsPrice is 65_500, or 6.55 yuan.
  const received = receivedMoney + record.refundAmount - Number(data.returnMemberMoney ?? 0);
  // On a payout refundAmount is worked out backwards so that the printed amounts add up: sales of
  // 20 and a difference of -10 give 30.
  return {
    tplType: 'goodsExchange',
    data: {
      ...data,
      ...billData(bill),
      dibsPrice: paidOut ? 0 : Math.max(0, received - realPay),
      totalPrice: realPay,
      date: record.exchangeDate,
      // At the first payment the rounding of what is paid out belongs to the goods that came back.
      refundAmount: paidOut ? record.salesAmount - record.exchangeDifference : record.refundAmount,
      salesAmount: record.salesAmount,
      exchangeDifference: record.exchangeDifference,
      salesRemarks: record.remarks,
      remark: '',
      reprintRemark: isReprint ? '******* 重打印小票 *******' : undefined,
    },
  };
}

/** From what was sent for the second payment. */
export function repaidExchangeReceipt(bill: ExchangeBill, sent: SentDocument): Slip {
  const { lines } = sent.payment;
  const goodsCards = { msAcctBookList: [], totalGoodsMoney: bill.sale.goodssales.msAcctBookGoodsMoney ?? 0 };
  // The guide is left empty here because billData fills in `user` and `refundUser` from the stored
  // documents.
  const paid = { ...sent, lines, guide: '', returned: shownReturned(bill), goodsCards };
  const { tplType, data } = exchangeReceipt(paid, { salesNo: bill.record.oriSalesNo, guide: '' });
  return { tplType, data: { ...data, ...billData(bill), date: sent.saved?.salesDate } };
}
