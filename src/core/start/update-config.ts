import { readConfigRecord } from '../config-files';

/** The installed versions and the debug switches; an unreadable file counts as empty. */
export function readUpdateConfig(): Record<string, unknown> {
  const switches = readConfigRecord('update.json');
  if (!switches) console.error('configUpdatePath read fail');
  return switches ?? {};
}
