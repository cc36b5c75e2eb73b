import { existsSync } from 'node:fs';
import { join } from 'node:path';

/** Why a package written in machine code doesn't open. Windows only says that something wasn't found. */
export function whyNotOpened(failure: unknown): unknown {
  const system = join(process.env.SystemRoot ?? 'C:\\Windows', 'System32');
  const lacksRuntime = process.platform === 'win32' && !existsSync(join(system, 'vcruntime140.dll'));
  if (!lacksRuntime) return failure;
  return new Error('本机缺少 Microsoft Visual C++ Redistributable (x64)，请安装后重新启动POS', {
    cause: failure,
  });
}
