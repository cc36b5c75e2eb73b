import { createHmac, randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { replaceFile } from '@/host/replace-file';
import { callHolder, hold, nameIn } from '../../scripts/one-holder.mjs';
import type { Log } from './log';

/** A till that is about to end keeps its place a few seconds more. */
const patience = 5000;

/**
 * One till for each data folder: a later start calls the first, which comes forward, and ends. Answers how to let
 * the place go, or null when another till has it.
 *
 * The two find each other by a name that every user of the machine can take. So the first proves that it can read
 * this data folder; a program that can't doesn't keep the till from starting.
 */
export async function becomeFirst(
  dataFolder: string,
  log: Log,
  comeForward: () => boolean,
): Promise<(() => void) | null> {
  const name = nameIn('first', dataFolder);
  const secretFile = join(dataFolder, 'first-till');
  const proof = (question: string) => {
    const secret = existsSync(secretFile) && readFileSync(secretFile);
    return secret ? createHmac('sha256', secret).update(question).digest('hex') : '';
  };

  const givesUpAt = performance.now() + patience;
  while (performance.now() < givesUpAt) {
    const letGo = await hold(name, (caller) => {
      caller.once('data', (question) => comeForward() && caller.end(proof(String(question))));
    });
    if (letGo) {
      // Whoever calls now is heard only after this.
      keepSecret(secretFile, log);
      return letGo;
    }
    const question = randomBytes(32).toString('hex');
    const answer = await callHolder(name, { question, patience: givesUpAt - performance.now() });
    if (answer) {
      if (answer === proof(question)) return null;
      break;
    }
    await wait(100);
  }
  log(`Another program holds ${name}: a second start won't find this till`);
  return () => {};
}

function keepSecret(file: string, log: Log): void {
  try {
    if (!existsSync(file)) replaceFile(file, randomBytes(32));
  } catch (failure) {
    log("A second start won't find this till", String(failure));
  }
}
