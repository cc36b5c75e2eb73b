/*
 * Serves two update feeds from a local HTTP server and downloads an installer from each into a
 * temporary program folder. The node written to `posRegister.json` selects the feed, and the test
 * polls the download's state until it shows a file or a failure.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { installerDownload } from './installer-download';
import { listen } from './listen';

const installer = 'the new program';
/**
 * A SHA-512 digest in Base64 has 88 characters, so the wrong sum can match no file.
 */
const sums = { good: createHash('sha512').update(installer).digest('base64'), wrong: 'AAAA' };

/** The feeds of two nodes: one describes its installer rightly, the other doesn't. */
const server = createServer(({ url = '' }, response) => {
  // "/good/latest.yml" gives the node "good" and the file "latest.yml"; any other file name is
  // answered with the installer.
  const [, node, file] = url.split('/') as [string, keyof typeof sums, string];
  response.end(
    file === 'latest.yml' ? `version: 9.0.0\npath: till%20setup.exe\nsha512: ${sums[node]}\n` : installer,
  );
});

const program = mkdtempSync(join(tmpdir(), 'till-program-'));
const download = installerDownload({
  programFolder: program,
  programVersion: '1.0.0',
  pageFolder: program,
  configFolder: program,
  dataFolder: program,
});

afterAll(() => server.close());

const fetchFrom = async (node: string) => {
  writeFileSync(join(program, 'posRegister.json'), JSON.stringify({ 'pos.node': node }));
  download.startInstallerDownload();
  await vi.waitFor(async () => {
    const { file, failure } = await download.installerDownload();
    // Both are null while the download runs, so the first one set ends the waiting.
    expect(file ?? failure).not.toBeNull();
  });
  return download.installerDownload();
};

test('the operator gets the installer that the feed describes, and no other', async () => {
  // Without the feed's description the call raises at once, before any download starts.
  expect(() => download.startInstallerDownload()).toThrow('app-update.yml');

  const resources = join(program, 'resources');
  mkdirSync(resources);
  writeFileSync(join(resources, 'app-update.yml'), `url: http://127.0.0.1:${await listen(server)}/`);
  expect(await fetchFrom('good')).toEqual({
    received: installer.length,
    total: installer.length,
    address: expect.stringContaining('/good/till%20setup.exe'),
    file: { folder: resources, file: 'till setup.exe' },
    failure: null,
  });
  const place = join(resources, 'till setup.exe');
  expect(readFileSync(place, 'utf8')).toBe(installer);

  expect(await fetchFrom('wrong')).toMatchObject({
    file: null,
    failure: expect.stringContaining('not what'),
  });
  // The wrong feed uses the same file name, so the installer of the first download must be gone as
  // well.
  expect(existsSync(place)).toBe(false);
});
