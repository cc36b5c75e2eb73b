import { computed, reactive, shallowReactive } from 'vue';
import { painted } from './painted';

/** What the page is busy with, the newest last. */
const tasks = shallowReactive<{ text: string }[]>([]);

/** The page's one busy overlay. The newest text is read; it is shown until the last task has ended. */
export const busyOverlay = reactive({
  shown: computed(() => tasks.length > 0),
  text: computed(() => tasks.at(-1)?.text ?? ''),
});

const leadIn = '请稍候，预计需等待';

/**
 * `cover` puts the text in place of the whole line; otherwise it follows the fixed lead-in. Whoever shows it ends it
 * with the returned function, and ends nobody else's.
 */
export function showBusy(text: string, cover = false): () => void {
  const task = { text: cover ? text : leadIn + text };
  tasks.push(task);
  return () => {
    const place = tasks.indexOf(task);
    if (place >= 0) tasks.splice(place, 1);
  };
}

/** For a press that has failed: nothing else can be pressed under the overlay, so what is still shown was its own. */
export const endLeftBusy = (): void => {
  tasks.length = 0;
};

/** The store takes its own time: the page shows meanwhile what it waits for. */
export async function behind<T>(text: string, answer: Promise<T>): Promise<T> {
  const end = showBusy(text, true);
  return answer.finally(end);
}

/**
 * As `behind`, for a call that the page stands still for: the text is drawn before it, and what somebody has typed
 * meanwhile goes with the overlay.
 */
export const whileWaiting = <T>(text: string, call: () => T): Promise<T> =>
  behind(
    text,
    painted()
      .then(call)
      .finally(() => new Promise((typed) => setTimeout(typed))),
  );
