import * as files from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { replaceFile } from './replace-file';

vi.mock('node:fs', async (original) => {
  const real = await original<typeof files>();
  return { ...real, renameSync: vi.fn(real.renameSync) };
});

test('a file that another program holds for a moment is replaced all the same', () => {
  const folder = files.mkdtempSync(join(tmpdir(), 'replace-'));
  const refused = () => {
    throw Object.assign(new Error('held'), { code: 'EPERM' });
  };
  vi.mocked(files.renameSync).mockImplementationOnce(refused).mockImplementationOnce(refused);
  replaceFile(join(folder, 'list.json'), '[]');
  expect(files.readdirSync(folder)).toEqual(['list.json']);
  files.rmSync(folder, { recursive: true });
});
