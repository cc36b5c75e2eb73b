/*
 * Moves a file or folder into a target folder under its own name and answers whether that worked.
 * Files are renamed, while folders are merged entry by entry through recursion.
 */
import { existsSync, mkdirSync, readdirSync, rmdirSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { renamePatiently } from '../../scripts/rename.mjs';

/** A folder that is there already takes the new files in beside its own. */
export function moveFileOrDir(source: string, targetFolder: string): boolean {
  if (!existsSync(source)) {
    console.log('路径不存在，跳过移动操作');
    return false;
  }
  const target = join(targetFolder, basename(source));
  try {
    mkdirSync(targetFolder, { recursive: true });
    if (statSync(source).isDirectory()) {
      mkdirSync(target, { recursive: true });
      for (const entry of readdirSync(source)) moveFileOrDir(join(source, entry), target);
      // Removes only an empty folder: an entry that could not be moved makes this throw, so the
      // answer is false although other entries have moved.
      rmdirSync(source);
    } else {
      renamePatiently(source, target);
    }
    console.log(`已成功移动到: ${target}`);
    return true;
  } catch (failure) {
    console.error('移动时出错:', failure);
    return false;
  }
}
