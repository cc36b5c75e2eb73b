/*
 * Compiles a small Java class into a temporary folder, names that folder to the host as its Java
 * library, and calls the class from a browser page. The tests share one page and the JVM behind
 * it, and check values, lists, failures, calls that hang and calls in the background. Most go
 * through callSync, which runs the bridge's method of that name inside the page.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type BridgePage, openBridgePage } from './bridge-page';

/**
 * The two echo methods differ in their number of arguments, so a call must find the right one by
 * what it is given. hang is static and synchronized: the first call holds the class's lock for an
 * hour and later ones wait for it, while echo needs no lock and can still answer.
 */
const source = `
package com.qom.pos;

public class TinyStore {
    public static String echo(String name, int pieces, long fen, Boolean member, String none) {
        return name + "|" + pieces + "|" + fen + "|" + member + "|" + none;
    }
    public static String echo(String name) {
        return name;
    }
    public static String fail(String reason) {
        throw new IllegalStateException(reason);
    }
    public static void stay() {
    }
    public static String list(java.util.List<String> ids, String[] names) {
        return ids + "|" + String.join(",", names);
    }
    public static synchronized String hang() throws InterruptedException {
        Thread.sleep(3_600_000);
        return "";
    }
    public static String sleep(int milliseconds) throws InterruptedException {
        Thread.sleep(milliseconds);
        return "醒了";
    }
}
`;

/**
 * When javac can't be started the status is null, which counts as no JDK. The suite is then
 * skipped, except where CI is set: there it runs and fails instead of passing unnoticed.
 */
const hasJdk = spawnSync('javac', ['-version']).status === 0;

/** From the page through its host into a real JVM and back. */
describe.runIf(hasJdk || process.env.CI !== undefined)(
  `the Java library${hasJdk ? '' : ' (not tried: there is no JDK on this machine)'}`,
  () => {
    let opened: BridgePage;
    // evaluate hands over a single argument, so the method's name and its arguments travel as one
    // pair.
    const callSync = (method: string, ...args: unknown[]) =>
      opened.page.evaluate(
        ([name, given]) => window.bridge().callSync('com.qom.pos.TinyStore', name, given as never[]),
        [method, args] as const,
      );

    beforeAll(async () => {
      const library = mkdtempSync(join(tmpdir(), 'till-java-'));
      writeFileSync(join(library, 'TinyStore.java'), source);
      // The source holds Chinese text, so its encoding is named instead of being left to the
      // machine's default. With -d the class lands in the folders of its package, com/qom/pos.
      const compiled = spawnSync('javac', [
        '-encoding',
        'UTF-8',
        '-d',
        library,
        join(library, 'TinyStore.java'),
      ]);
      // A successful javac prints nothing. If it couldn't be started, stderr is null, and the text
      // 'null' fails here as well.
      expect(String(compiled.stderr)).toBe('');
      opened = await openBridgePage({ 'backend.json': { javaLibrary: library } });
    }, 60_000);
    afterAll(() => opened?.close());

    test('values arrive as they were sent', async () => {
      // 600,000,000,000 doesn't fit into a Java int, which ends at 2,147,483,647, and the apple
      // and 𠮷 each take two UTF-16 units, so a cut number or a split character would show.
      expect(await callSync('echo', '王芳🍎𠮷', 3, 600_000_000_000, true, null)).toBe(
        '王芳🍎𠮷|3|600000000000|true|null',
      );
      expect(await callSync('echo', '', -1, 5, false, '"')).toBe('|-1|5|false|"');
      // An object sent where echo takes a String comes back as null, not as an error. A void
      // method answers null too.
      expect(await callSync('echo', { a: 'record' })).toBeNull();
      expect(await callSync('stay')).toBeNull();
    });

    test('lists arrive as lists, also where the method takes an array', async () => {
      expect(await callSync('list', ['a', '🍎'], ['王芳', '𠮷'])).toBe('[a, 🍎]|王芳,𠮷');
    });

    test('calls that never end stand in nobody’s way', async () => {
      const statuses = await opened.page.evaluate(() => {
        // Sent with fetch and not through callSync, so that a hundred calls can wait at once, each
        // with its own short patience, and their status can be read.
        const call = { className: 'com.qom.pos.TinyStore', methodName: 'hang', args: [], patience: 0.1 };
        const headers = { 'till-key': new URLSearchParams(location.search).get('key')! };
        const ask = () => fetch('/backend', { method: 'POST', headers, body: JSON.stringify(call) });
        return Promise.all(Array.from({ length: 100 }, async () => (await ask()).status));
      });
      // The set shrinks to one member only if all hundred were given up with 502. The echo after
      // them shows that the calls still stuck in the JVM don't keep a new one from being answered.
      expect(new Set(statuses)).toEqual(new Set([502]));
      expect(await callSync('echo', '还在')).toBe('还在');
    });

    test('a failure raised there is raised in the page, with its reason', async () => {
      await expect(callSync('fail', '库存不足')).rejects.toThrow('java.lang.IllegalStateException: 库存不足');
      await expect(callSync('unknown')).rejects.toThrow('TinyStore has no method unknown');
    });

    test('while a slow call runs in the background the page is answered', async () => {
      const order = await opened.page.evaluate(async () => {
        const happened: unknown[] = [];
        const slow = new Promise<void>((resolve) => {
          window.bridge().callAsync('com.qom.pos.TinyStore', 'sleep', [1000], (failure, answer) => {
            // The callback gets the failure first and the answer second. Both are pushed, so
            // success leaves null and then '醒了', after the '先答' of the call made meanwhile.
            happened.push(failure, answer);
            resolve();
          });
        });
        // Leaves before the page is blocked by the next call.
        await new Promise((resolve) => setTimeout(resolve, 100));
        happened.push(window.bridge().callSync('com.qom.pos.TinyStore', 'echo', ['先答']));
        await slow;
        return happened;
      });
      expect(order).toEqual(['先答', null, '醒了']);
    });

    test('an object that a call returned answers for itself: the JVM tells its memory', async () => {
      const megabytes = await opened.page.evaluate(() => window.host().jvmHeapInUse());
      // Heap use varies from run to run, so the bounds are wide, but a number given in bytes would
      // still be far above 1000.
      expect(megabytes).toBeGreaterThan(0.1);
      expect(megabytes).toBeLessThan(1000);
    });
  },
);
