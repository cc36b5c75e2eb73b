import { getCurrentScope, onScopeDispose } from 'vue';

/** Calls `takeBack` when the part of the screen goes. What ends sooner, or belongs to no part, calls it by itself. */
export function endsWithPart(takeBack: () => void): () => void {
  if (getCurrentScope()) onScopeDispose(takeBack);
  return takeBack;
}
