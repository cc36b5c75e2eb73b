/** A stored sale has been paid after all: its records, slips and notices. None of them makes it unpaid again. */

import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { attempt } from '@/core/attempt';
import { slipTime } from '@/core/dates';
import { showBox } from '@/core/screen/message-boxes';
import { dealMemberTicketSms } from '@/global/coupon-notices';
import { forgetProofAfter } from '@/global/member-proof/proofs';
import { hiddenMilldeMobile } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import { fileProofs } from '@/view/pay/account-proofs';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { paidBack } from '@/view/pay/payment-figures';
import type { SentDocument } from '@/view/pay/sent-document';
import { tellPaid } from '@/view/pay/tell-paid';
import { fetchedBefore } from '@/view/slips/fetched-before';
import { finishFoundSale } from '@/view/slips/found-sale';
import { driverCopies, printDelivery } from '@/view/slips/further-slips';
import { printSlips } from '@/view/slips/print-slips';
import { receipt } from '@/view/slips/receipt';
import { copiesOf, type Slip } from '@/view/slips/slip';
import { settleOrders } from './scan-to-buy-orders';

/** What follows the payment of any stored sale. */
export function completeRepaid(
  sent: SentDocument,
  { business, finish, finishFound }: { business: string; finish(): void; finishFound(): void },
): void {
  attempt('扫码购', () => settleOrders(sent.payment.documentNo));
  if (!sent.isBookedUnseen) attempt('认证记录', () => fileProofs(sent, business));
  if (sent.found) {
    finishFound();
    showBox({ text: '支付成功,订单自动更新', kind: 'success' });
  } else {
    finish();
    tellChange(sent.payment);
  }
  forgetProofAfter('sales', sent.payment.member);
}

/** What differs between a plain sale and that of an exchange, once it is paid. */
interface Completion {
  /** The name under which the store keeps how the member proved himself. */
  business: string;
  /** From what was sent. */
  receipt(): Slip;
  /** Prints from the store's records, after a payment that was found. */
  printFound?(): void;
}

export function completeRepaidSale(
  sale: StoredSaleDetail,
  sent: SentDocument,
  { business, receipt, printFound }: Completion,
): void {
  const { member, lines, documentNo } = sent.payment;
  completeRepaid(sent, {
    business,
    finish() {
      attempt('小票', () => print(sale, sent, receipt()));
      dealMemberTicketSms(member?.id ?? '', 'sales', 'Y', documentNo, lines);
    },
    finishFound: () => finishFoundSale(sale, printFound).catch((failure) => console.error(failure)),
  });
}

/** The dialog is gone, and what the customer gets still has to be counted out. `done`: how it has ended. */
export function tellChange(payment: ReadyPayment, done?: string): void {
  const back = paidBack(payment);
  if (back) {
    const text = `退款 ${moneyText(back.money)}（${back.way}）`;
    showBox({ title: done ?? '结算完成', text, kind: 'success' });
    return;
  }
  tellPaid(payment, done);
}

function print(sale: StoredSaleDetail, sent: SentDocument, receipt: Slip): void {
  const { date, member, entered } = sent.payment;
  const { salesNo, sendHomeFlag } = sale.goodssales;
  printSlips(copiesOf(receipt, entered.isEnterPrinter ? entered.printNum : 0));
  if (sendHomeFlag)
    printDelivery({ salesNo, date: slipTime(date), member }, receipt.data.memberNo, driverCopies(entered));
}

/** The advance of a pre-sale order stands beside what was paid now. */
export function repaidReceipt({ goodssales, preSalesOrder }: StoredSaleDetail, sent: SentDocument): Slip {
  const { payment } = sent;
  const { credit, paytype, receivedMoney } = payment;
  const now = typeof paytype === 'string' ? { [paytype]: receivedMoney } : paytype;
  const printRemarks = payment.entered.remarks || goodssales.remarks;
  const totalGoodsMoney = goodssales.msAcctBookGoodsMoney ?? 0;
  const advance = {
    paytype: { ...now, pre_pay: credit },
    receivedPrice: receivedMoney + totalGoodsMoney + credit,
  };
  const goodsCards = { msAcctBookList: [], totalGoodsMoney };
  const paid = { ...sent, lines: payment.lines, guide: goodssales.guideNo ?? '', goodsCards };
  return receipt({ ...paid, hidden: hiddenMilldeMobile }, 'sales', {
    printRemarks,
    remark: fetchedBefore(preSalesOrder),
    ...(credit > 0 && advance),
  });
}
