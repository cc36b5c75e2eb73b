import { type InjectionKey, inject, onBeforeUnmount } from 'vue';

/** Takes what was typed. True: it is looked up first, and the store is asked afterwards. */
type TakeTyped = () => unknown;

/** The list beside which criteria are typed. */
export interface CriteriaList {
  typing: TakeTyped | null;
  /** What was looked for in the list's own field narrows nothing any more. */
  forgetText(): void;
}

export const criteriaOf: InjectionKey<CriteriaList> = Symbol('criteria');

/** A field beside a list. Its text counts when the store is asked, at the latest when the cursor leaves it. */
export function useCriterion(take: TakeTyped, search: () => void) {
  const list = inject(criteriaOf)!;
  const forget = () => {
    if (list.typing === take) list.typing = null;
  };
  onBeforeUnmount(forget);
  return {
    type: () => {
      list.typing = take;
    },
    leave: () => {
      if (list.typing === take) search();
    },
  };
}
