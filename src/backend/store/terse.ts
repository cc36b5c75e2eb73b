/** A store that says as little as it may: it leaves out whatever the till takes for said. */
import type { NeededField, Shape } from '../contract/shapes';

type Fields = Record<string, unknown>;

const unknown: Shape = { needed: [], fields: new Map() };

/** Of the `data` of a good answer. Who has found nothing says nothing. */
export const tersely = (data: unknown, shape?: Shape): unknown =>
  Array.isArray(data) && data.length === 0 ? null : shortened(data, shape);

function shortened(value: unknown, shape = unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => shortened(entry, shape.entry));
  if (!isRecord(value)) return value;
  const record: Fields = {};
  for (const [name, field] of Object.entries(value)) {
    const said = shortened(field, shape.fields.get(name) ?? shape.others);
    const needed = shape.needed.find((each) => each.name === name);
    const isKnown = needed ? isRestored(value, said, needed) : saysNothing(value, name, said);
    if (!isKnown || shape.vital?.includes(name)) record[name] = said;
  }
  return record;
}

/** The till fills in just this. */
function isRestored(record: Fields, field: unknown, { shape: { nothing }, twins }: NeededField): boolean {
  if (!twins) return isNothing(field) && typeof field === typeof nothing;
  const [first, ...factors] = twins.map((twin) => record[twin]);
  return field === factors.reduce((product, factor) => Number(product) * Number(factor), first);
}

/** Of fields that may be missing: some say the same as another. */
const doubles: Record<string, string> = {
  goodsFullName: 'goodsName',
  memberPrice1: 'memberPrice',
  barcode: 'barCode',
  ordertrxid: 'trxid',
};

/** A price of 0 and a limit that lets nothing through say something, and a pay way without its kind is none. */
const countsWhenEmpty = /price|limit|fullMoney|^ext1$/i;

const saysNothing = (record: Fields, name: string, field: unknown): boolean =>
  (isNothing(field) && !(countsWhenEmpty.test(name) && (field === 0 || field === ''))) ||
  (name in doubles && field === record[doubles[name]!]);

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Null and undefined, an empty text, list or record, 0 and false. */
const isNothing = (value: unknown): boolean =>
  !value || (typeof value === 'object' && Object.keys(value).length === 0);
