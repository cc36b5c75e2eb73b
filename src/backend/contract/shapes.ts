/** What the contract's types say of the store's answers, for the program while it runs. */
import written from 'virtual:answer-shapes';

/** A field that is always there. Where a store leaves it out, its twins tell it: one, or several to be multiplied. */
export interface NeededField {
  name: string;
  shape: Shape;
  twins?: string[];
}

export interface Shape {
  /** What a missing one is read as: an empty text, list or record, 0 or false. */
  nothing?: unknown;
  /** Of a record; those with twins come last. */
  needed: NeededField[];
  /** Without these there is no such record. */
  vital?: string[];
  /** These and others, as far as their own fields are known. */
  fields: ReadonlyMap<string, Shape>;
  /** Fields that go by ids or numbers. */
  others?: Shape;
  /** What a list holds. */
  entry?: Shape;
}

const shapes: Shape[] = written.shapes.map(({ nothing }) => ({ nothing, needed: [], fields: new Map() }));

const named = (fields: Record<string, number> = {}) =>
  Object.entries(fields).map(([name, place]): [string, Shape] => [name, shapes[place]!]);

written.shapes.forEach(({ needed, optional, twins = {}, vital, others = -1, entry = -1 }, place) => {
  const itsNeeded = named(needed).map(([name, shape]) => ({ name, shape, twins: twins[name] }));
  Object.assign(shapes[place]!, {
    needed: itsNeeded.sort((one, other) => Number(Boolean(one.twins)) - Number(Boolean(other.twins))),
    fields: new Map([...named(needed), ...named(optional)]),
    vital,
    others: shapes[others],
    entry: shapes[entry],
  });
});

/** Of the `data` of a good answer. */
export const answerShape = (className: string, methodName: string): Shape | undefined =>
  shapes[written.answers[className]?.[methodName] ?? -1];
