/** The last checks of a refund, once its ways and amounts are chosen. */

import { GOODS } from '@/backend/contract/classes';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { ask } from '@/view/pay/settle-run';
import { returnButtons } from './opening-checks';
import { type ConfirmCheck, paidNo, type ReadyRefund, returnedLines } from './refund';
import { refundHeader } from './refund-request';

/** Money on a book that has expired is lost to the member. */
export const expiredBooks: ConfirmCheck = async ({ refund, entries }) => {
  const no = paidNo(refund);
  if (!no) return null;
  const answer = answerTo([GOODS, 'returnDisableAccountBook', no, 'getDisabledAccountBook']);
  if (answer.end !== 'done') return inBox(refusalIn(answer), 'error');
  const books = answer.data?.msAcctBookDefList ?? [];
  const named = ['储值账本', '信用账本'].map((type) => {
    const hit = books.filter(
      ({ id, acctTypeName }) => acctTypeName === type && entries.some(({ part }) => part === id),
    );
    return hit.length > 0 ? type + hit.map(({ name }) => `【${name}】`).join('') : '';
  });
  const names = named.join('');
  return names
    ? ask({ text: `${names}已经过期，退回到这些账本的金额将无法使用，是否继续？`, cancelFirst: true })
    : null;
};

const lastReturn = 'lastReturnGoodsSalesInfo';

/** What tells two returns apart. A field that both lack counts as the same. */
function recordOf(ready: ReadyRefund): string {
  const { memberId, realPay, duePay, salesNo } = refundHeader(ready);
  const returnGoodsSalesDetail = returnedLines(ready.refund).map((line) => ({
    id: line.id,
    salesNumber: line.salesNumber,
    dealPrice: line.dealPrice,
    goodsId: line.goodsId,
    salesReturnNo: line.salesReturnNo,
    salesNo: line.salesNo,
  }));
  return JSON.stringify({ memberId, realPay, duePay, salesNo, returnGoodsSalesDetail });
}

const mayBeRepeated = ({ refund }: ReadyRefund): boolean =>
  setting('posGoodsSalesReturnRepeat') && Boolean(refund.sale?.salesNo);

/** The same goods of one sale twice in a row may be one return. */
export const notRepeated: ConfirmCheck = async (ready) =>
  mayBeRepeated(ready) && localStorage.getItem(lastReturn) === recordOf(ready) ? askAgain(ready) : null;

/** A return that the cashier goes ahead with counts as the last one, also where the store refuses it. */
export function rememberLast(ready: ReadyRefund): void {
  if (mayBeRepeated(ready)) localStorage.setItem(lastReturn, recordOf(ready));
}

async function askAgain({ facts }: ReadyRefund): Promise<Refusal | null> {
  const text = '当前销售单的退货商品信息和上一笔一致，请确认是否继续退货？';
  const refusal = await ask({ text, ...returnButtons, cancelFirst: true });
  const notice = facts.rebate?.question;
  return refusal ?? (notice ? ask({ text: notice, ...returnButtons }) : null);
}

const lastWithoutSale = 'returnGoodsFlagValue';

/** Without a sale only the time of the dialog tells two returns apart. */
export const notPaidBefore: ConfirmCheck = async ({ refund, entered }) =>
  !refund.sale?.salesNo && localStorage.getItem(lastWithoutSale) === entered.openedAt
    ? inBox('请勿重复操作退货', 'error')
    : null;

/** Called once the store has the return. */
export function rememberReturn({ refund, entered }: ReadyRefund): void {
  if (!refund.sale?.salesNo) localStorage.setItem(lastWithoutSale, entered.openedAt);
}
