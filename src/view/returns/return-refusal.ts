/** Whether a sale can be returned at all. Asked before it is loaded, and once more before money goes back. */
import { GOODS } from '@/backend/contract/classes';
import type { ReturnChoice, ReturnPurpose, ReturnRefusal } from '@/backend/contract/returns';
import { app } from '@/core/application';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { daysAgo, minuteOf, today } from '@/core/dates';
import { has } from '@/core/rights';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { moneyText } from '@/services/money';
import { wayName } from '@/view/refund/refund-entries';
import { isReturn } from '@/view/slips/stored-receipt';
import { tillDocuments } from '@/view/stored-sales/till-documents';

/** The store's codes for two refusals: goods that were taken for points, and a return whose money is still open. */
const POINTS_EXCHANGE = '202311231537';
const UNFINISHED_RETURN = '202402211506';

/** Null: it can. A box may lead to the screen where the cashier can go on. */
export function returnRefusal(
  salesNo: string,
  choice: ReturnChoice,
  purpose: ReturnPurpose,
): BoxOptions | null {
  const answer = answerTo([GOODS, 'validReturnSalesOrder', salesNo, choice, purpose]);
  if (answer.end === 'done') return null;
  if (answer.end === 'unknown')
    return { text: `${refusalIn(answer)}，没有核对销售单${salesNo}`, kind: 'error' };
  const text = refusalIn(answer);
  const refusal = answer.data as ReturnRefusal | null;
  const isForPoints = refusal?.errorCode === POINTS_EXCHANGE && purpose === 'refund';
  if (isForPoints && setting('posExchangeReturnPoints'))
    return leadingTo('/point/exchange', { ...refusal, type: 'pointReturn' }, '去[积分兑换退还]退货', '取消', {
      title: '操作提示',
      text,
    });
  if (refusal?.errorCode !== UNFINISHED_RETURN)
    return returnedBefore(salesNo, text) ?? { text, kind: 'warning' };
  const box = { title: text, kind: 'error' } as const;
  return refusal.salesId && mayOpenRecords()
    ? leadingTo('/pay/sale-data', { ...refusal, type: 'salesReturn' }, '去处理失败退货单', '关闭', box)
    : { ...box, confirm: '关闭' };
}

export const mayOpenRecords = () => setting('posSalesIsSalesMenu') && has('salesQuery');

/**
 * The goods have come back already, perhaps when this till died. Whoever asks for his money learns whether he has got
 * it. Null: the till knows of no such return.
 */
function returnedBefore(salesNo: string, title: string): BoxOptions | null {
  const days = Math.min(setting('posSalesRefundDays'), 365);
  const found = answerTo(tillDocuments(daysAgo(days), today()));
  const documents = (found.end === 'done' && found.data?.goodssales) || [];
  const made = documents.find((each) => isReturn(each) && each.oriSalesNo === salesNo);
  if (!made) return null;
  const detail = answerTo([GOODS, 'querySalesDetails', true, made.salesNo]);
  const pays = (detail.end === 'done' && detail.data?.salesPayAmountList) || [];
  const ways = pays.map(({ payWay, payName }) => wayName(app.shopPayWays, payWay, payName)).join('、');
  const money = moneyText(Math.abs(made.receivedMoney));
  const text = `退货单${made.salesNo}\n${minuteOf(made.salesDate)} 已退款${money}元${ways && `（${ways}）`}`;
  const model = { salesId: made.salesNo, type: 'salesReturn', isFinished: true };
  return mayOpenRecords()
    ? leadingTo('/pay/sale-data', model, '查看退货单', '关闭', { title, text })
    : { title, text, kind: 'warning', confirm: '关闭' };
}

export function leadingTo(
  address: string,
  model: object,
  confirm: string,
  cancel: string,
  box: BoxOptions,
): BoxOptions {
  const onConfirm = () =>
    runOperation('redirectPath', `${address}?model=${encodeURIComponent(JSON.stringify(model))}`, true);
  return { kind: 'warning', ...box, confirm, cancel, cancelFirst: true, onConfirm };
}

/** False, and the cashier knows why. */
export function isReturnable(salesNo: string, choice: ReturnChoice, purpose: ReturnPurpose): boolean {
  const refusal = returnRefusal(salesNo, choice, purpose);
  if (refusal) showBox(refusal);
  return refusal === null;
}
