/** Whether a sale can be returned at all. Asked before it is loaded, and once more before money goes back. */
import type { ReturnChoice, ReturnPurpose, ReturnRefusal } from '@/backend/contract/returns';
import { answerTo } from '@/core/calls/backend';
import { has } from '@/core/rights';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { hasScreen } from '@/core/screen/navigation';
import { runOperation } from '@/core/screen/operations';
import { setting } from '@/core/settings';

/** Why not: goods that were taken for points, and a return whose money is still open. */
const POINTS_EXCHANGE = '202311231537';
const UNFINISHED_RETURN = '202402211506';

/** Null: it can. A box may lead to the screen where the cashier can go on. */
export function returnRefusal(
  salesNo: string,
  choice: ReturnChoice,
  purpose: ReturnPurpose,
): BoxOptions | null {
  const answer = answerTo([
    'com.qom.pos.goods.GoodsBaseUtils',
    'validReturnSalesOrder',
    salesNo,
    choice,
    purpose,
  ]);
  if (answer.end === 'done') return null;
  if (answer.end === 'unknown') return { text: `请求失败：没有核对销售单${salesNo}`, kind: 'error' };
  const text = answer.info || '请求失败';
  const refusal = answer.data as ReturnRefusal | null;
  const isForPoints = refusal?.errorCode === POINTS_EXCHANGE && purpose === 'refund';
  if (isForPoints && setting('posExchangeReturnPoints'))
    return leadingTo('/point/exchange', { ...refusal, type: 'pointReturn' }, '去[积分兑换退还]退货', '取消', {
      title: '操作提示',
      text,
    });
  if (refusal?.errorCode !== UNFINISHED_RETURN) return { text, kind: 'warning' };
  const isOffered = refusal.salesId && setting('posSalesIsSalesMenu') && has('salesQuery');
  const box = { title: text, kind: 'error' } as const;
  return isOffered
    ? leadingTo('/pay/sale-data', { ...refusal, type: 'salesReturn' }, '去处理失败退货单', '关闭', box)
    : { ...box, confirm: '关闭' };
}

/** What is left out while the till hasn't that screen. */
function leadingTo(
  address: string,
  model: object,
  confirm: string,
  cancel: string,
  box: BoxOptions,
): BoxOptions {
  if (!hasScreen(address)) return { kind: 'warning', ...box, confirm: cancel };
  const onConfirm = () =>
    runOperation('redirectPath', `${address}?model=${encodeURIComponent(JSON.stringify(model))}`, true);
  return { kind: 'warning', ...box, confirm, cancel, onConfirm };
}

/** False, and the cashier knows why. */
export function isReturnable(salesNo: string, choice: ReturnChoice, purpose: ReturnPurpose): boolean {
  const refusal = returnRefusal(salesNo, choice, purpose);
  if (refusal) showBox(refusal);
  return refusal === null;
}
