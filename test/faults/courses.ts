/** A till at work while calls to the store and the provider fail, or while it is killed and started again. */
import dayjs from 'dayjs';
import { afterAll, afterEach, beforeEach, vi } from 'vitest';
import { bridge, useBridge } from '@/core/calls/bridge';
import { messageBoxes } from '@/core/screen/message-boxes';
import { type Fault, faultKinds } from '@/view/collect/checkout/checkout-fixture';
import { fromOutside, life, onlyDead, step } from './steps';

export interface Course {
  /** The n-th call to the store, and what befalls it. */
  failures?: { call: number; kind: Fault }[];
  diesAt?: number;
}

interface Work {
  /** The cashier serves his customer: to the end, or until the till dies. */
  serve(): Promise<void>;
  /** What comes between the till's death and the customer's next turn. */
  startAnew(): Promise<void> | void;
  disagreements(wasKilled: boolean): string[];
  /** Calls that no failure excuses. */
  wrongCall?(method: string, args: readonly unknown[]): string[];
}

interface Outcome {
  wrong: string[];
  steps: number;
  calls: number;
}

const total = { runs: 0, failures: 0, deaths: 0 };

/** Tests begin at noon: lists show one day, and the cashiers' waits add up to hours. */
const noon = () => dayjs().hour(12).toDate();

/** Lets the tests of a file wait without time passing, and says in the end how much of `what` they have seen. */
export function countCourses(what: string): void {
  // Between two attempts to move a file the till stands still.
  vi.stubGlobal('Atomics', Object.assign(Object.create(Atomics), { wait: () => 'timed-out' }));
  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: noon() });
  });
  afterEach(() => {
    vi.useRealTimers();
  });
  afterAll(() => {
    console.log(
      `${total.runs} ${what}, ${total.failures} failures of store and provider, ${total.deaths} tills killed`,
    );
  });
}

/** Gives what doesn't agree when the customer has been served. `faults` are those of the shop's connection. */
export async function runCourse(
  { failures = [], diesAt = Number.POSITIVE_INFINITY }: Course,
  faults: Record<string, Fault>,
  { serve, startAnew, disagreements, wrongCall = () => [] }: Work,
): Promise<Outcome> {
  const wrong: string[] = [];
  let calls = 0;
  const connection = bridge();
  const passing = <T>(method: string, args: readonly unknown[], call: () => T): T =>
    step(method, () => {
      const failure = life.counts && failures.find(({ call }) => call === calls);
      if (life.counts) calls++;
      if (failure) faults[method] = failure.kind;
      wrong.push(...fromOutside(() => wrongCall(method, args)));
      return call();
    });
  useBridge({
    traceOf: connection.traceOf,
    callSync: (...call) => passing(call[1], call[2], () => connection.callSync(...call)),
    callAsync(...call) {
      try {
        passing(call[1], call[2], () => connection.callAsync(...call));
      } catch (failure) {
        // Nobody waits for the answer to some calls.
        onlyDead(failure);
        call[3](failure as Error);
      }
    },
  });
  try {
    Object.assign(life, { counts: true, taken: 0, diesAt, dead: false, last: 'never' });
    await serve();
    const { taken, dead, last } = life;
    life.counts = false;
    if (dead) {
      life.dead = false;
      messageBoxes.length = 0;
      await startAnew();
      await serve();
    }
    wrong.push(...disagreements(dead));
    total.runs++;
    total.failures += failures.length;
    total.deaths += Number(dead);
    return { wrong: wrong.map((what) => `${what} (died ${last})`), steps: taken, calls };
  } finally {
    life.counts = false;
  }
}

/** Runs one course after the other, and gives what didn't agree, with what had failed. */
export async function runAll<C extends Course>(
  courses: C[],
  run: (course: C) => Promise<Outcome>,
): Promise<string[]> {
  const wrong: string[] = [];
  for (const course of courses) {
    vi.setSystemTime(noon());
    wrong.push(...(await run(course)).wrong.map((what) => `${what}: ${JSON.stringify(course)}`));
  }
  return wrong;
}

export const eachDeath = <C extends Course>(course: C, steps: number): C[] =>
  Array.from({ length: 2 * steps }, (_, diesAt) => ({ ...course, diesAt }));

/** One failure more than the course has, at each later call. */
export const eachFailure = <C extends Course>(course: C, calls: number): C[] => {
  const { failures = [] } = course;
  return Array.from({ length: calls }, (_, call) => call)
    .filter((call) => call > (failures.at(-1)?.call ?? -1))
    .flatMap((call) => faultKinds.map((kind) => ({ ...course, failures: [...failures, { call, kind }] })));
};
