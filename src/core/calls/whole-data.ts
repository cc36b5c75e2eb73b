import type { Shape } from '@/backend/contract/shapes';
import { isRecord } from '../is-record';

const unknown: Shape = { needed: [], fields: new Map() };

/**
 * A Java library writes null for an empty field, or leaves it out. Where the contract says that the field is there, it
 * is: as an empty text, list or record, as 0 or false. All others are missing.
 */
export function wholeData(value: unknown, shape = unknown): unknown {
  if (Array.isArray(value)) {
    const entries = value.map((entry) => wholeData(entry, shape.entry));
    return shape.entry ? entries.filter((entry) => entry !== null) : entries;
  }
  if (!isRecord(value)) return value;
  const record: Record<string, unknown> = {};
  for (const name in value) {
    const given = value[name];
    // Most fields of long lists are plain.
    const field =
      typeof given === 'object' ? wholeData(given, shape.fields.get(name) ?? shape.others) : given;
    if (field !== null) record[name] = field;
  }
  if (shape.vital?.some((name) => record[name] === undefined)) return null;
  for (const { name, shape: kind, twins } of shape.needed) {
    record[name] ??= twins ? told(record, twins) : wholeData(kind.nothing, kind);
  }
  return record;
}

const told = (record: Record<string, unknown>, [twin = '', ...factors]: string[]): unknown =>
  factors.reduce((value, factor) => Number(value) * Number(record[factor]), record[twin]);
