import { readConfigRecord } from './config-files';

/** The installed versions and the debug switches; an unreadable file counts as empty. */
export const readUpdateConfig = (): Record<string, unknown> => readConfigRecord('update.json') ?? {};
