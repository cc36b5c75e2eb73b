import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import { warn } from '../screen/message-boxes';
import { answerTo, type BackendCall, refusalIn } from './backend';

/** The data of a good answer. Undefined after any other: the cashier has read why. */
export function askAloud<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
): MethodData<C, M> | null | undefined {
  const answer = answerTo(call);
  if (answer.end === 'done') return answer.data;
  warn(refusalIn(answer), { kind: 'error' });
  return undefined;
}
