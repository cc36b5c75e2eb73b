/*
 * Shows a last message in a window of its own, then ends the process with code 1. The browser
 * profile is a new folder with a random name under the system's temporary one, so a till that is
 * already open doesn't block it. If the window fails too, both failures go to the console.
 */
import { randomUUID } from 'node:crypto';
import { rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { findBrowser } from '../../scripts/browser.mjs';
import type { Log } from './log';

/** Says on screen why the till can't start, in a window that needs none of its folders, and ends. */
export async function endWithReason(message: string, failure: unknown, log: Log): Promise<never> {
  log(message, failure);
  const end = () => process.exit(1);
  const profile = join(tmpdir(), `till-${randomUUID()}`);
  try {
    const { openMainWindow } = await import('./till-windows');
    const window = await openMainWindow({
      engine: findBrowser() ?? '',
      profile,
      developerTools: false,
      log,
      onMessage: () => {},
      onCrash: end,
      onLost: end,
    });
    const detail = `${String(failure)}\n请联系管理员`;
    await window.ask({ title: 'POS收银系统', message, detail, button: '关闭POS' });
    // A browser that doesn't close delays the end by three seconds at most.
    await Promise.race([window.close(), wait(3000)]);
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  } catch (noWindow) {
    console.error(message, failure, noWindow);
  }
  return end();
}
