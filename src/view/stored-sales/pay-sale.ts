/** The customer's money is looked for. Found, the sale is complete; otherwise he pays now. */
import { toJson } from '@/backend/contract';
import type { StoredSaleDetail } from '@/backend/contract/stored-sales';
import { app } from '@/core/application';
import { answerTo, reasonOf } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { setting } from '@/core/settings';
import { linesUnread, onlineLine } from '@/view/pay/later/unfinished-payment';
import { paymentKind } from '@/view/pay/online/online-payment';
import { isLocked } from '@/view/pay/sent-document';
import {
  allAgree,
  askAboutMoney,
  finishPayment,
  isFromHere,
  type KnownMoney,
  memberOf,
  type OpenSale,
  onlyGoesOn,
  openPayment,
  warn,
} from './open-sale';

/**
 * Both fields are compared as text, so the number 0 and the string '0' count alike.
 */
const isUnpaid = ({ goodssales: { salesType, payStatus } }: StoredSaleDetail): boolean =>
  ['0', '1'].includes(String(salesType)) && String(payStatus) === '0';

/**
 * A payment that is locked and no longer uncertain skips the checks and the question: asking again
 * could lead to a second payment for the same sale.
 */
export async function paySale(sale: OpenSale): Promise<void> {
  if (onlyGoesOn(sale)) return finishPayment(sale);
  if (!(await mayLookForMoney(sale))) return;
  // A coupon counts as a yes. Null has to leave before the branches below, where it would pass for
  // a no and lead on to a new payment.
  const hasPaid = sale.paidByCoupon || (await askCashier());
  if (hasPaid === null) return;
  // Asked whatever the cashier said, since both branches need the verdict. It may also clear
  // `holder.sent` when the till's own charge turns out to have failed.
  const known = await askAboutMoney(sale);
  if (known.end === 'unread') await warn(linesUnread);
  else if (hasPaid) await lookedFor(sale, known);
  else await notPaid(sale, known);
}

function mayLookForMoney(sale: OpenSale): Promise<boolean> {
  const { goodssales, goodssalesDetail } = sale.detail;
  const used = () =>
    answerTo([
      ...(['com.qom.pos.promotion.GoodsTicketService', 'validateUseTicketStatusByRepeatPay'] as const),
      toJson(goodssalesDetail),
    ]);
  // The checks are passed as functions because the first refusal ends the walk: the store isn't
  // asked about coupons once an earlier check has refused.
  return allAgree(
    isFromHere(sale, 'repeat'),
    sale.barred,
    () => reasonOf(answerTo(['com.qom.common.config.Global', 'isHaveFreeSpace'])),
    () => (goodssales.useTicketFlag ? reasonOf(used()) : null),
  );
}

/** Null: he hasn't answered. */
async function askCashier(): Promise<boolean | null> {
  const answer = await showBox({
    title: '请确认客户是否支付成功?',
    text: '请根据客户实际支付情况,进行选择!',
    kind: 'warning',
    confirm: '支付成功',
    cancel: '支付失败',
    noEscape: true,
  }).answer;
  return answer === 'closed' ? null : answer === 'confirm';
}

const notFound = '系统未查询到支付成功信息,请稍后再试,并保留客户支付凭据(如支付截图等)';

/** The customer says that he has paid. Nothing else is taken. */
async function lookedFor(sale: OpenSale, known: KnownMoney): Promise<void> {
  // No branch here opens the dialog for a new payment. An unpaid verdict, or an open one that has
  // its numbers, ends with the request to keep the proof and try later.
  if (known.end === 'taken') await finishPayment(sale, known.found);
  else if (known.end === 'none') tellInPassing('该单没有手机支付，无需查询');
  else if (known.end === 'open' && known.noNumbers) await warn(paymentKind.noNumbers, { kind: 'error' });
  else await warn(notFound);
}

/** He says that he hasn't. The cashier learns what the provider says, and the dialog opens. */
async function notPaid(sale: OpenSale, known: KnownMoney): Promise<void> {
  if (known.end === 'taken') {
    if (sale.booksAtOnce) await finishPayment(sale, known.found);
    else openPayment(sale, { found: known.found });
    return;
  }
  // With 'none' no phone payment can have failed, so the message is skipped and the sale goes
  // straight to `payAnew`.
  if (known.end === 'unpaid' || known.end === 'open') {
    const next = known.end === 'unpaid' ? '请在原单重新支付!' : '确认收款时会再次查询';
    const text = `${phoneWay(sale.detail)}(原支付)查询失败:${known.text}, ${next}`;
    if ((await warn(text, { title: '', noEscape: true })) !== 'confirm') return;
  }
  // A charge begun by the till is still uncertain, so the dialog opens with that same payment and
  // without the checks for a new one. Otherwise 'unpaid' and 'none' pass `firstIsOver` as true,
  // and 'open' passes false.
  if (known.end === 'open' && known.begun) openPayment(sale);
  else await payAnew(sale, known.end !== 'open');
}

const phoneWay = ({ salesPayAmountList = [] }: StoredSaleDetail): string => {
  const line = onlineLine(salesPayAmountList);
  return app.shopPayWays.find(({ type }) => type === line?.payWay)?.name ?? '';
};

async function payAnew(sale: OpenSale, firstIsOver: boolean): Promise<void> {
  const { detail, salesNo } = sale;
  const { id = salesNo, memberId, externalSaleNo = '' } = detail.goodssales;
  const codes = () =>
    answerTo(['com.qom.pos.goods.GoodsSalesDetailExtendUtils', 'checkReSalesRepeatBottomCode', id]);
  // Null comes through `&&` unchanged, and `allAgree` reads it as consent.
  const promotions = () => {
    const controller = 'com.qom.pos.promotion.GoodsSalesController';
    const used = answerTo([controller, 'checkedPromMemberUseLimit', id, memberId, externalSaleNo]);
    const refusal = reasonOf(used);
    return refusal && `系统未查询到支付成功信息,由于${refusal},不支持继续操作结算`;
  };
  // A sale that isn't unpaid skips the code check, but with a member its promotions are still
  // checked first, and their refusal is the one shown.
  const mayOpen = await allAgree(
    () => (isUnpaid(detail) && setting('checkSalesRepeatBottomCodeFlag') ? reasonOf(codes()) : null),
    () => (memberId ? promotions() : null),
    () => (isUnpaid(detail) ? null : sale.texts.notUnpaid),
  );
  // The member is looked up only after all checks agree, as `memberOf` may show a warning itself.
  // A null document opens nothing.
  const document = mayOpen && (await sale.newPayment(memberOf(sale)));
  if (document) openPayment(sale, { firstIsOver, document });
}

/** Without the question nobody knows what became of the first payment: the dialog asks about it. */
export async function openWithoutQuestion(sale: OpenSale): Promise<void> {
  // What is locked stays the payment of the dialog. Otherwise false says that the first payment
  // may still come in.
  if (isLocked(sale.holder)) openPayment(sale);
  else await payAnew(sale, false);
}
