/** What the contract's types say of the store's answers, for the program while it runs. */
import written from 'virtual:answer-shapes';

/** A field that is always there. Where a store leaves it out, it is its twin's value, or the product of several. */
export interface NeededField {
  name: string;
  shape: Shape;
  twins?: string[];
}

export interface Shape {
  /** What a missing value is read as: an empty text, list or record, 0 or false. */
  nothing?: unknown;
  /** The only type that the value can have, though a number may come as a text, and a text as a number. */
  always?: 'number' | 'text';
  /** The fields that a record always has; those with twins come last. */
  needed: NeededField[];
  /** Without these there is no such record. */
  vital?: string[];
  /** All fields that the contract knows by name, the needed ones too. */
  fields: ReadonlyMap<string, Shape>;
  /** The shape of fields that are named by ids or numbers, and the pattern of these names where not all count. */
  others?: Shape;
  othersNamed?: RegExp;
  /** What a list holds. */
  entry?: Shape;
}

const shapes: Shape[] = written.shapes.map(({ nothing, always }) => ({
  nothing,
  always,
  needed: [],
  fields: new Map(),
}));

const named = (fields: Record<string, number> = {}) =>
  Object.entries(fields).map(([name, place]): [string, Shape] => [name, shapes[place]!]);

written.shapes.forEach((shape, place) => {
  const { needed, optional, twins = {}, vital, others = -1, othersNamed, entry = -1 } = shape;
  const itsNeeded = named(needed).map(([name, shape]) => ({ name, shape, twins: twins[name] }));
  Object.assign(shapes[place]!, {
    needed: itsNeeded.sort((one, other) => Number(Boolean(one.twins)) - Number(Boolean(other.twins))),
    fields: new Map([...named(needed), ...named(optional)]),
    vital,
    others: shapes[others],
    othersNamed: othersNamed && new RegExp(othersNamed),
    entry: shapes[entry],
  });
});

/** Undefined: the contract doesn't know this field. */
export const fieldOf = ({ fields, others, othersNamed }: Shape, name: string): Shape | undefined =>
  fields.get(name) ?? (others && othersNamed?.test(name) !== false ? others : undefined);

/** The shape of the `data` of a good answer. */
export const answerShape = (className: string, methodName: string): Shape | undefined =>
  shapes[written.answers[className]?.[methodName] ?? -1];
