/** What the screen offers to finish a chosen sale that was left unpaid. */
import { BRAND_COUPONS, GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { datafomat, dayOf, today } from '@/core/dates';
import { agreesTo } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { runWithRight } from '@/global/authorisation';
import { addSalesGrantPermissionsRecord, delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { secondPayScreen } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf } from '@/view/pay/later/unfinished-payment';
import { holderOf } from '@/view/pay/sent-document';
import { paidInPlaceOf } from '@/view/stored-sales/alike-sales';
import { cancelDocument } from '@/view/stored-sales/cancel-document';
import {
  bookedText,
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
  otherTill,
  type PayAnew,
} from '@/view/stored-sales/open-document';
import { payDocument } from '@/view/stored-sales/pay-document';
import { completeRepaidSale, repaidReceipt } from '@/view/stored-sales/repaid-sale';
import { tillDocuments } from '@/view/stored-sales/till-documents';
import { onUnpaid } from '@/view/stored-sales/unpaid-operations';
import { unpaidSale, unpaidSaleChecks, usedCouponsRefusal } from '@/view/stored-sales/unpaid-sale';

/** The right that cancelling takes, where the shop has it in use. */
const CANCELS = 'cancelSettlSales';

/**
 * Serves two places: the checks before a sale is paid anew, and onUnpaid, which gets it beside a
 * callback that may yield no sale.
 */
const notUnpaid = '当前订单不存在或订单状态异常！';

/**
 * Merged into the shared Operations interface, so this adds a type only; the function behind it
 * comes from finishingOperations.
 */
declare module '@/core/screen/operations' {
  interface Operations {
    /** The chosen sale, which a brand coupon was to pay in part, is paid whole in other ways. */
    repeatPayModel(): void;
  }
}

/**
 * After a brand coupon nobody is asked whether the customer has paid: what his phone paid beside it is looked for at
 * once.
 */
export const usedBrandCoupon = ({ salesPayAmountList = [] }: StoredSaleDetail): boolean =>
  salesPayAmountList.some(({ payWay }) => payWay === 'brand_coupon');

/** The customer may have paid for his goods already: here, or in a sale that was entered anew. */
async function mayBePaid({ goodssales }: StoredSaleDetail, changed: Changed): Promise<boolean> {
  // Three outcomes: no paid sale found lets payment go on; this very sale found paid ends it here;
  // another sale with the same goods leaves the decision to the cashier.
  const { salesNo } = goodssales;
  const paid = await paidInPlaceOf(goodssales);
  if (!paid) return true;
  if (paid.salesNo === salesNo) {
    tellInPassing(bookedText({ kind: 'sale', no: salesNo }));
    // The screen must hear that the sale is over before false goes back, since asNew turns that
    // false into a bare null which carries no reason.
    changed.ended(salesNo);
    return false;
  }
  const time = datafomat(paid.salesDate, 'HH:mm');
  const text = `同样的商品已由${time}的销售单${paid.salesNo}收款。是同一位顾客时，请取消这一单。`;
  const buttons = { confirm: '继续收款', cancel: '不收款', cancelFirst: true } as const;
  return agreesTo({ title: '操作提示', text, kind: 'warning', ...buttons });
}

/**
 * Three answers, not two: null means the list could not be had, so it must not be read as
 * "unpaid". A list that came back without data counts as empty and gives false.
 */
function isListedAsPaid({ salesNo, salesDate }: GoodsSales): boolean | null {
  const answer = answerTo(tillDocuments(dayOf(salesDate), today(), true, salesNo));
  if (answer.end !== 'done') return null;
  return (answer.data?.goodssales ?? []).some((sale) => sale.salesNo === salesNo);
}

function openSale(detail: StoredSaleDetail, changed: Changed): OpenDocument {
  const { goodssales, preSalesOrder } = detail;
  const { salesNo, memberId } = goodssales;
  const paidByCoupon = usedBrandCoupon(detail);
  const freezeCoupon = () => refusalIn(answerTo([BRAND_COUPONS, 'couponFreeze', salesNo]));
  const first: FirstPayment = { kind: 'sale', no: salesNo, booking: () => headOf('sale', salesNo) };
  // Builds the document once per call and hands the same object to the second pay screen, so what
  // is shown and what is sent cannot differ. It asks nothing about earlier payment; asNew does
  // that first.
  const asSent: PayAnew['asSent'] = (member) => {
    const document = unpaidSale(detail, member);
    return { document, screen: (firstIsOver) => secondPayScreen(document, first, firstIsOver) };
  };
  return {
    ...first,
    memberId,
    holder: holderOf(salesNo),
    inCarts: [salesNo, ...(preSalesOrder?.id ? [preSalesOrder.id] : [])],
    // The checks grow with the purpose. For 'repeat' on a sale with a brand coupon there are four:
    // other till, coupon freeze, disk room, used coupons. With inOtherWays the freeze drops out,
    // leaving three, because the coupon is no longer to pay. Any purpose but 'repeat' has the till
    // check alone.
    mayAsk: (purpose, inOtherWays) =>
      firstRefusal(
        otherTill(salesNo, purpose),
        ...(purpose === 'repeat' && paidByCoupon && !inOtherWays ? [freezeCoupon] : []),
        ...(purpose === 'repeat' ? [noRoomOnDisk, () => usedCouponsRefusal(detail)] : []),
      ),
    isListedAsPaid: () => isListedAsPaid(goodssales),
    asksCashier: !paidByCoupon,
    booksAtOnce: false,
    firstMustBeOver: false,
    payAnew: {
      checks: unpaidSaleChecks(detail, notUnpaid),
      asSent,
      // Null stands for "do not pay": the sale is already paid or the cashier declined. Otherwise
      // the result is exactly that of asSent.
      asNew: async (member) => ((await mayBePaid(detail, changed)) ? asSent(member) : null),
    },
    cancel: {
      question: `销售单${salesNo}\n是否确定取消订单?`,
      run() {
        const answer = answerTo([GOODS, 'cancelSettlementSalesNoPay', salesNo]);
        // Only a cancellation that went through is recorded under the right; a failed one leaves
        // no record, yet its answer is still returned to the caller.
        if (answer.end === 'done') addSalesGrantPermissionsRecord(CANCELS, salesNo);
        return answer;
      },
      done: `销售单${salesNo}已取消`,
    },
    paid: (sent) =>
      completeRepaidSale(detail, sent, {
        business: 'repeatSales',
        receipt: () => repaidReceipt(detail, sent),
      }),
    changed,
  };
}

/** `chosen` gives nothing while the details are missing. */
export function finishingOperations(chosen: () => StoredSaleDetail | null, changed: Changed) {
  // The sale is looked up inside the callback, and a missing detail passes through as null before
  // openSale could read its fields.
  const run = onUnpaid(() => {
    const detail = chosen();
    return detail && openSale(detail, changed);
  }, notUnpaid);
  // A right that was lent counts for this sale alone.
  const cancel = () => run(cancelDocument)().finally(() => delSalesGrantPermissionsRecord(CANCELS));
  return {
    repeatPayModel: run((open) => payDocument(open, true)),
    repeatSettlementSales: run(payDocument),
    // The right is asked for only where the shop's token list holds it; elsewhere cancelling
    // starts directly. Both ways run the same cancel, so the lent right is dropped at the end even
    // after a failure.
    cancelSettlementSales: () =>
      app.usableTokenList.includes(CANCELS) ? runWithRight(CANCELS, cancel) : cancel(),
  };
}
