import { fieldOf, type Shape } from '@/backend/contract/shapes';
import { momentOf } from '../dates';
import { isRecord } from '../is-record';
import { Came, came, type Fields, numberIn } from './as-it-came';

const unknown: Shape = { needed: [], fields: new Map() };
const asSaid: Fields = Object.freeze({});

/**
 * A Java library writes null for an empty field, or leaves it out, some numbers as texts, some texts as numbers, and
 * dates as milliseconds. Where the contract says that the field is there, it is: as an empty text, list or record, as 0
 * or false. Other empty fields are missing. The record keeps what the store has really said.
 */
export function wholeData(value: unknown, shape = unknown): unknown {
  if (Array.isArray(value)) {
    const entries = value.map((entry) => wholeData(entry, shape.entry));
    return shape.entry ? entries.filter((entry) => entry !== null) : entries;
  }
  if (!isRecord(value)) return plain(value, shape);
  const record: Fields & { [came]?: Came } = {};
  let read: Fields | undefined;
  let lacksFields = false;
  for (const name in value) {
    const given = value[name];
    let field = given;
    // Most fields of long lists are plain.
    if (typeof given === 'object') {
      if (given !== null) field = wholeData(given, fieldOf(shape, name));
    } else {
      field = plain(given, fieldOf(shape, name), name);
      if (field !== given) {
        read ??= {};
        read[name] = field;
      }
    }
    if (field !== null) record[name] = field;
    else lacksFields = true;
  }
  if (shape.vital?.some((name) => record[name] === undefined)) return null;
  for (const { name, shape: kind, twins } of shape.needed) {
    if (record[name] !== undefined) continue;
    read ??= {};
    record[name] = read[name] = twins ? told(record, twins) : wholeData(kind.nothing, kind);
  }
  if (read || lacksFields) record[came] = new Came(value, read ?? asSaid);
  return record;
}

/** Smaller numbers are no milliseconds of our days. */
const isMoment = (value: number, name: string): boolean =>
  value > 1e11 && /(date|time|birthday|birth)$/i.test(name);

function plain(value: unknown, shape?: Shape, name = ''): unknown {
  if (typeof value === 'string' && shape?.always === 'number') return numberIn(value);
  if (typeof value !== 'number' || shape?.always !== 'text') return value;
  return isMoment(value, name) ? momentOf(value) : String(value);
}

const told = (record: Fields, [twin = '', ...factors]: string[]): unknown =>
  factors.reduce((value, factor) => Number(value) * Number(record[factor]), record[twin]);
