import { getCurrentScope, onScopeDispose } from 'vue';

/** What a part of a screen offers in its setup goes with it; `takeBack` is for what ends sooner, or belongs to no part. */
export function endsWithPart(takeBack: () => void): () => void {
  if (getCurrentScope()) onScopeDispose(takeBack);
  return takeBack;
}
