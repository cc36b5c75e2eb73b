import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import { answerTo, type BackendCall, refusalIn } from '@/core/calls/backend';
import { warn } from '@/core/screen/message-boxes';

/** What the store knows. Undefined: it doesn't say, and the cashier has read why. */
export function askAloud<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
): MethodData<C, M> | undefined {
  const answer = answerTo(call);
  if (answer.end === 'done') return answer.data ?? undefined;
  warn(refusalIn(answer), { kind: 'error' });
  return undefined;
}
