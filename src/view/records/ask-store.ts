import type { ClassName, MethodData, MethodName } from '@/backend/contract';
import {
  type Answer,
  answerLater,
  answerTo,
  type BackendCall,
  refusalIn,
  withNewStart,
} from '@/core/calls/backend';
import { behind } from '@/core/screen/busy-overlay';
import { warn } from '@/core/screen/message-boxes';
import type { Answered } from './record-list';

/**
 * Null when the store hasn't answered; then the cashier was told. Records of other tills and shops take longer: they
 * are fetched behind the busy overlay, which shows the text `slow`.
 */
export function askStore<C extends ClassName, M extends MethodName<C>, R>(
  slow: null,
  call: BackendCall<C, M>,
  take: (data: MethodData<C, M> | null) => R | null,
): R | null;
export function askStore<C extends ClassName, M extends MethodName<C>, R>(
  slow: string | null,
  call: BackendCall<C, M>,
  take: (data: MethodData<C, M> | null) => R | null,
): Answered<R>;
export function askStore<C extends ClassName, M extends MethodName<C>, R>(
  slow: string | null,
  call: BackendCall<C, M>,
  take: (data: MethodData<C, M> | null) => R | null,
): Answered<R> {
  const told = (answer: Answer<MethodData<C, M>>): R | null => {
    if (answer.end === 'done') return take(answer.data);
    warn(refusalIn(answer) ?? '', { kind: 'error' });
    return null;
  };
  if (slow === null) return told(answerTo(call));
  return behind(slow, answerLater(call)).then((answer) => told(withNewStart(call, answer)));
}
