/** What the screen offers to bring the chosen sale to an end that was left unpaid. */
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { answerTo, reasonOf } from '@/core/calls/backend';
import { runWithRight } from '@/global/authorisation';
import { addSalesGrantPermissionsRecord, delSalesGrantPermissionsRecord } from '@/global/grant-records';
import { secondPayScreen } from '@/view/pay/later/second-payment';
import { type FirstPayment, headOf } from '@/view/pay/later/unfinished-payment';
import { holderOf } from '@/view/pay/sent-document';
import { firstRefusal, noRoomOnDisk, type OpenDocument, otherTill } from '@/view/stored-sales/open-document';
import { completeRepaidSale, repaidReceipt } from '@/view/stored-sales/repaid-sale';
import { unpaidOperations } from '@/view/stored-sales/unpaid-operations';
import { unpaidSale, unpaidSaleChecks, usedCouponsRefusal } from '@/view/stored-sales/unpaid-sale';

/** The right that cancelling takes, where the shop has it in use. */
const CANCELS = 'cancelSettlSales';

const notUnpaid = '当前订单不存在或订单状态异常！';

const usedBrandCoupon = ({ salesPayAmountList = [] }: StoredSaleDetail): boolean =>
  salesPayAmountList.some(({ payWay }) => payWay === 'brand_coupon');

function openSale(detail: StoredSaleDetail, done: () => void): OpenDocument {
  const { goodssales, preSalesOrder } = detail;
  const { salesNo, memberId } = goodssales;
  const paidByCoupon = usedBrandCoupon(detail);
  const freezeCoupon = () =>
    paidByCoupon
      ? reasonOf(answerTo(['com.qom.pos.sales.BrandCouponController', 'couponFreeze', salesNo]))
      : null;
  const first: FirstPayment = { kind: 'sale', no: salesNo, booking: () => headOf('sale', salesNo) };
  return {
    ...first,
    memberId,
    holder: holderOf(salesNo),
    inCarts: [salesNo, ...(preSalesOrder?.id ? [preSalesOrder.id] : [])],
    mayAsk: (purpose) =>
      firstRefusal(
        otherTill(salesNo, purpose),
        ...(purpose === 'repeat' ? [freezeCoupon, noRoomOnDisk, () => usedCouponsRefusal(detail)] : []),
      ),
    asksCashier: !paidByCoupon,
    booksAtOnce: false,
    firstMustBeOver: false,
    payAnew: {
      checks: unpaidSaleChecks(detail, notUnpaid),
      asSent(member) {
        const document = unpaidSale(detail, member);
        return { document, screen: (firstIsOver) => secondPayScreen(document, first, firstIsOver) };
      },
    },
    cancel: {
      question: `销售单${salesNo}\n是否确定取消订单?`,
      run() {
        const answer = answerTo(['com.qom.pos.goods.GoodsBaseUtils', 'cancelSettlementSalesNoPay', salesNo]);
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
    done,
  };
}

/** `chosen` gives nothing while the details are missing; `done` loads the list anew. */
export function finishingOperations(chosen: () => StoredSaleDetail | null, done: () => void) {
  const operations = unpaidOperations(() => {
    const detail = chosen();
    return detail && openSale(detail, done);
  }, notUnpaid);
  // A right that was lent counts for this sale alone.
  const cancel = () =>
    operations.cancelSettlementSales().finally(() => delSalesGrantPermissionsRecord(CANCELS));
  return {
    ...operations,
    cancelSettlementSales: () =>
      app.usableTokenList.includes(CANCELS) ? runWithRight(CANCELS, cancel) : cancel(),
  };
}
