/**
 * Points become coupons or money, and come back, while store and till fail. They go out without a number by which the
 * store would know a second press: no point goes twice.
 */
import { expect, test, vi } from 'vitest';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout } from '@/view/collect/checkout/checkout-fixture';
import { movedOnce, type Posting, pointsMoved, postings } from '@/view/points/points-fixture';
import { type Course, countCourses, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { fromOutside, life, onlyDead } from './steps';

vi.mock('node:fs', async (original) => (await import('./steps')).filesInSteps(await original()));
vi.mock('@/printing/print-entry', () => ({ printerPos: () => {} }));

countCourses('points');

interface Posted extends Course {
  posting: Posting;
}

async function post({ posting, ...course }: Posted) {
  const shop = openCheckout();
  let isDone = false;
  try {
    return await runCourse(course, shop.faults, {
      async serve() {
        // What the screen shows when it opens tells whether it was done.
        const press = fromOutside(postings[posting]);
        if (!press) isDone = true;
        for (let presses = 0; presses < 20 && !isDone && !life.dead; presses++) {
          press!()
            .then((done) => {
              isDone ||= done && !life.dead;
            })
            .catch(onlyDead);
          const box = messageBoxes.at(-1);
          if (box) answerBox(box.id, 'cancel');
          await vi.advanceTimersByTimeAsync(5000);
        }
      },
      startAnew: () => shop.startAnew(),
      disagreements() {
        const found = JSON.stringify([isDone, shop.read(pointsMoved(posting))]);
        return found === JSON.stringify([true, movedOnce(posting)]) ? [] : [found];
      },
    });
  } finally {
    shop.close();
  }
}

test.each(Object.keys(postings) as Posting[])(
  '%s is done once, whatever fails and wherever the till is killed',
  async (posting) => {
    const plain: Posted = { posting };
    const { steps, calls, wrong } = await post(plain);
    expect(wrong).toEqual([]);
    expect(await runAll([...eachDeath(plain, steps), ...eachFailure(plain, calls)], post)).toEqual([]);
  },
);
