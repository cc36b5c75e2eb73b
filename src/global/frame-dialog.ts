import { nextTick, type ShallowRef, shallowRef } from 'vue';

/** A dialog of the frame that every screen can ask like a message box. */
interface FrameDialog<About, Answer> {
  /** What it asks about; the dialog is open while there is something. */
  readonly asked: ShallowRef<About | null>;
  ask(about: About): Promise<Answer>;
  /** Without an answer the question is given up. */
  end(answer?: Answer): Promise<void>;
}

export function frameDialog<About, Answer>(givenUp: Answer): FrameDialog<About, Answer> {
  const asked: ShallowRef<About | null> = shallowRef(null);
  let tell: (answer: Answer) => void = () => {};
  return {
    asked,
    ask(about) {
      // A second question is given up: the cashier is still reading the first.
      if (asked.value) return Promise.resolve(givenUp);
      asked.value = about;
      return new Promise((resolve) => {
        tell = resolve;
      });
    },
    async end(answer = givenUp) {
      const answered = tell;
      asked.value = null;
      // The dialog goes first: what the answer opens must not lose the cursor to it.
      await nextTick();
      answered(answer);
    },
  };
}
