/** A document whose online payment failed is paid again only when the till has room and the cashier wants it. */
import type { ClassName, MethodName } from '@/backend/contract';
import { type BackendCall, nodeAjax } from '@/core/backend';
import { showBox } from '@/core/message-boxes';

export async function wantsToPayAgain(): Promise<boolean> {
  if (!agrees(['com.qom.common.config.Global', 'isHaveFreeSpace'])) return false;
  const question = showBox({
    title: '操作提示',
    text: '是否继续重新支付',
    kind: 'warning',
    cancel: '取消',
  });
  return (await question.answer) === 'confirm';
}

/** Whether the store says yes. A refusal is shown to the cashier. */
export function agrees<C extends ClassName, M extends MethodName<C>>(call: BackendCall<C, M>): boolean {
  let agreed = false;
  nodeAjax(call, {
    alert: true,
    success: ({ result }) => {
      agreed = result === 'success';
    },
  });
  return agreed;
}
