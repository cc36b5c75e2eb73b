/** A cashier presses on until nothing is left to do, while the store and the provider fail or the till dies. */
import { expect, vi } from 'vitest';
import { answerBox, messageBoxes } from '@/core/screen/message-boxes';
import { openCheckout, setParameters } from '@/view/collect/checkout/checkout-fixture';
import { type Course, eachDeath, eachFailure, runAll, runCourse } from './courses';
import { life } from './steps';

export type Shop = ReturnType<typeof openCheckout>;

export interface Road {
  /** The cashier's next press; false when there is nothing left to do. */
  press(): boolean;
  startAnew(): void;
  disagreements(): string[];
}

async function walk(course: Course, open: (shop: Shop) => Road) {
  const shop = openCheckout();
  setParameters({ posRepeatTimes: '1' });
  const { press, startAnew, disagreements } = open(shop);
  try {
    return await runCourse(course, shop.faults, { serve: () => serve(press), startAnew, disagreements });
  } finally {
    startAnew();
    shop.close();
  }
}

/** He says yes to every question. */
async function serve(press: Road['press']): Promise<void> {
  for (let presses = 0; presses < 60 && !life.dead; presses++) {
    const box = messageBoxes.at(-1);
    if (box) answerBox(box.id, 'confirm');
    else if (!press()) break;
    await vi.advanceTimersByTimeAsync(3500);
  }
}

export async function expectNothingTwice(open: (shop: Shop) => Road): Promise<void> {
  const run = (course: Course) => walk(course, open);
  const { steps, calls, wrong } = await run({});
  expect(wrong).toEqual([]);
  expect(await runAll([...eachDeath({}, steps), ...eachFailure({}, calls)], run)).toEqual([]);
}

export const onShelf = (shop: Shop, barCode: string) =>
  shop.read(
    (db) => db.prepare('select quantity from goods where barCode = ?').pluck().get(barCode) as number,
  );

export const compare = (found: unknown, wanted: unknown): string[] =>
  JSON.stringify(found) === JSON.stringify(wanted) ? [] : [JSON.stringify(found)];
