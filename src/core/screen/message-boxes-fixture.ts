/** A cashier who answers what the till tells and asks him. For tests. */
import { vi } from 'vitest';
import { answerBox, messageBoxes, type OpenBox } from './message-boxes';

/** Answers each box that comes until the work is over. Gives the work's result, and the texts of the boxes. */
export async function answering<T>(
  work: Promise<T>,
  answer: 'confirm' | 'cancel' = 'confirm',
): Promise<[T, string[]]> {
  const texts: string[] = [];
  let over = false;
  work.finally(() => {
    over = true;
  });
  while (!over || messageBoxes.length > 0) {
    const box = messageBoxes.at(-1);
    if (box) {
      texts.push(box.text);
      answerBox(box.id, answer);
    }
    await new Promise((passed) => setTimeout(passed));
  }
  return [await work, texts];
}

/** Answers each box that comes within nine seconds of a clock that the test moves: yes to all but the title `no`. */
export async function answeredBoxes(no?: string): Promise<OpenBox[]> {
  const answered: OpenBox[] = [];
  for (let turn = 0; turn < 30; turn++) {
    await vi.advanceTimersByTimeAsync(300);
    const box = messageBoxes.at(-1);
    if (!box) continue;
    answered.push(box);
    answerBox(box.id, box.title === no ? 'cancel' : 'confirm');
  }
  return answered;
}
