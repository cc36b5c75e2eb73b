// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { createApp, h } from 'vue';
import { type BoxAnswer, messageBoxes, showBox } from '@/core/screen/message-boxes';
import MessageBox from './MessageBox.vue';

test('whoever agrees sees that his press was taken before the page waits for the store; a no leads on at once', async () => {
  const ended: BoxAnswer[] = [];
  // Each press asks a new question and mounts the first box in the list, so no earlier one may
  // still stand there.
  const press = async (caption: string) => {
    const question = showBox({ text: '是否确认？', cancel: '取消' });
    question.answer.then((how) => ended.push(how));
    const [box] = messageBoxes;
    const app = createApp(() => h(MessageBox, { box: box! }));
    app.mount(document.body.appendChild(document.createElement('div')));
    const button = [...document.querySelectorAll('button')].find(({ textContent }) =>
      textContent.includes(caption),
    )!;
    button.click();
    // One turn of the microtasks is enough for an answer already given to reach `ended`.
    await Promise.resolve();
    // Copied and read before the answer is awaited, because `ended` goes on growing.
    const shown = [[...ended], button.textContent.trim(), button.disabled];
    await question.answer;
    app.unmount();
    return shown;
  };
  expect(await press('确定')).toEqual([[], '请稍候..', true]);
  // `ended` serves both presses, so the 'confirm' of the first stands before the 'cancel', which
  // is there after a single turn.
  expect((await press('取消'))[0]).toEqual(['confirm', 'cancel']);
});
