import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import { answerTo, type BackendCall, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';

/** Undefined when the store doesn't give it; then the cashier was told, and the screen goes on without. */
export function askAloud<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
): MethodData<C, M> | null | undefined {
  const answer = answerTo(call);
  if (answer.end === 'done') return answer.data;
  warn(refusalIn(answer), { kind: 'error' });
  return undefined;
}
