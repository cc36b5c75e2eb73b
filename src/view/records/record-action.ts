import { type Operations, runOperation } from '@/core/screen/operations';
import type { FunctionId } from '@/core/screen/shortcuts';

/** What can be done with the chosen record, once its details are there. */
export interface RecordAction {
  name: FunctionId & keyof Operations;
  text: string;
  isMain?: boolean;
}

export const runAction = (name: keyof Operations): unknown => runOperation(name as 'escape');

export const offers = (actions: RecordAction[], name: string): boolean =>
  actions.some((action) => action.name === name);
