import { silentStore } from '@/core/calls/silent-store';

/** Gives up after so many seconds, if a number is given. What comes later reaches nobody. */
export async function inTime<T>(seconds: number | undefined, answer: Promise<T>): Promise<T> {
  if (seconds === undefined) return answer;
  let timer: NodeJS.Timeout | undefined;
  const silence = new Promise<never>((_, giveUp) => {
    timer = setTimeout(() => giveUp(new Error(silentStore)), seconds * 1000);
  });
  return Promise.race([answer, silence]).finally(() => clearTimeout(timer));
}
