/** The page's reader and writer of the files in the configuration folder. */
import { parseConfigRecord } from '@/host/config-record';
import { host } from './host';

/** The record that a file holds; null when it is missing, damaged or not a record. */
export function readConfigRecord(name: string): Record<string, unknown> | null {
  try {
    return parseConfigRecord(host().readConfigFile(name) ?? '');
  } catch (failure) {
    console.error(`${name}: `, failure);
    return null;
  }
}

export function writeConfigRecord(name: string, record: object): void {
  host().writeConfigFile(name, JSON.stringify(record));
}
