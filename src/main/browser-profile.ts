import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { replaceFile } from '@/host/replace-file';

type Settings = Record<string, boolean | Record<string, boolean>>;

/** The engine must not offer to translate, nor to keep the operators' passwords or what is typed into the till. */
const preferences: Settings = {
  translate: { enabled: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

/** Puts the till's settings among those that the engine keeps in its profile. The engine must not run meanwhile. */
export function settleProfile(profile: string, developerTools: boolean): void {
  settle(join(profile, 'Default', 'Preferences'), preferences);
  // Some systems offer the task manager in the menu of the window's frame: nobody may end the till there.
  settle(join(profile, 'Local State'), { task_manager: { end_process_enabled: developerTools } });
}

function settle(file: string, ours: Settings): void {
  const kept = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  for (const [name, value] of Object.entries(ours)) {
    kept[name] = typeof value === 'object' ? { ...kept[name], ...value } : value;
  }
  mkdirSync(dirname(file), { recursive: true });
  replaceFile(file, JSON.stringify(kept));
}
