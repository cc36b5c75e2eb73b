/*
 * Puts a shell script called `ping` first in the PATH to see exactly which arguments `ping` hands
 * over.
 */
import { chmodSync, existsSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { ping } from './ping';

test.skipIf(process.platform === 'win32')(
  'the host is one argument of the program, whatever it holds',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'till-ping-'));
    const program = join(folder, 'ping');
    writeFileSync(program, '#!/bin/sh\n[ "$#" = 5 ] && [ "$5" = "127.0.0.1" ]\n');
    chmodSync(program, 0o755);
    vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);

    await ping('127.0.0.1');
    const trace = join(folder, 'trace');
    // A shell would run the part after the semicolon and make the file.
    await expect(ping(`127.0.0.1; touch ${trace}`)).rejects.toThrow("doesn't answer");
    expect(existsSync(trace)).toBe(false);
    await expect(ping('-f')).rejects.toThrow('not a host');
    // With the PATH cut short no `ping` is found, which has to reject as well.
    vi.stubEnv('PATH', folder.slice(0, 4));
    await expect(ping('127.0.0.1')).rejects.toThrow();
  },
);
