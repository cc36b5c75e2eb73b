/*
 * Turns the return types of a TypeScript contract into a table of shapes and serves it as a
 * virtual module. On load, the contract's files are hashed; a kept text with the same hash is
 * reused, otherwise the compiler's types are walked. The walk shares two collections: `placeOf`
 * gives a type its index in `shapes` and notes it in `places`, while `describe` and
 * `describeFields` fill the shape and call `placeOf` for what lies inside. A type that leaves open
 * what a missing needed value means throws, and so fails the load.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { renamePatiently } from './rename.mjs';

const at = (path) => fileURLToPath(new URL(path, import.meta.url));
const contract = at('../src/backend/contract');
const kept = at('../node_modules/.cache/answer-shapes.json');
const moduleName = 'virtual:answer-shapes';

/** Gives the program what the contract's types say of the store's answers: `src/backend/contract/shapes.ts` reads it. */
export const answerShapes = () => ({
  name: 'answer-shapes',
  // By Rollup's convention, the leading `\0` keeps other plugins from taking the id for a file.
  resolveId: (id) => (id === moduleName ? `\0${moduleName}` : undefined),
  async load(id) {
    if (id !== `\0${moduleName}`) return undefined;
    const files = readdirSync(contract).map((name) => join(contract, name));
    for (const file of files) this.addWatchFile(file);
    // This module is hashed too, so a changed rule in it makes the kept shapes stale. The shapes
    // are JSON text already; the second `stringify` makes them a string literal for the generated
    // code.
    return `export default JSON.parse(${JSON.stringify(await shapesOf([...files, at(import.meta.url)]))})`;
  },
});

/** The compiler takes half a second: it is only asked when one of the files has changed. */
async function shapesOf(files) {
  const hash = createHash('sha1');
  for (const file of files) hash.update(readFileSync(file));
  const key = hash.digest('hex');
  try {
    // Two lines are enough: `JSON.stringify` without indentation escapes line breaks, so the
    // shapes never hold one.
    const [itsKey, shapes] = readFileSync(kept, 'utf8').split('\n');
    if (itsKey === key) return shapes;
  } catch {
    // The first time.
  }
  const shapes = JSON.stringify(await readContract());
  mkdirSync(dirname(kept), { recursive: true });
  // The process number keeps two runs from writing the same file, and only a finished file is
  // renamed to the kept name.
  const fresh = `${kept}.${process.pid}`;
  writeFileSync(fresh, `${key}\n${shapes}`);
  renamePatiently(fresh, kept);
  return shapes;
}

async function readContract() {
  const { default: ts } = await import('typescript');
  const { SymbolFlags, TypeFlags } = ts;
  const index = join(contract, 'index.ts');
  const program = ts.createProgram([index], {
    strict: true,
    module: ts.ModuleKind.ESNext,
    moduleResolution: ts.ModuleResolutionKind.Bundler,
    // The contract takes little else from the language than its lists.
    lib: ['lib.es5.d.ts'],
    types: [],
  });
  const checker = program.getTypeChecker();
  const shapes = [];
  const places = new Map();

  const partsOf = (type) => (type.isUnion() ? type.types : [type]);
  // A branded text such as `string & { brand: 1 }` counts as text, so it must be tested before
  // `isRecord`, which takes any intersection.
  const isText = (type) =>
    (type.flags & TypeFlags.StringLike) !== 0 || (type.isIntersection() && type.types.some(isText));
  const isList = (type) => checker.isArrayType(type) || checker.isTupleType(type);
  const isRecord = ({ flags }) => (flags & (TypeFlags.Object | TypeFlags.Intersection)) !== 0;
  const isPlain = (type) => partsOf(type).every((part) => isText(part) || !isRecord(part));
  const mayMiss = TypeFlags.Null | TypeFlags.Undefined | TypeFlags.Void | TypeFlags.Unknown;
  /** Whether a value is always of this kind where it isn't missing. */
  const alwaysIs = (kind) => (type) => {
    // `number | null` is a number here. The length is checked because `every` is true of an empty
    // list, and `null` alone would pass as any kind.
    const said = partsOf(type).filter(({ flags }) => !(flags & mayMiss));
    return said.length > 0 && said.every(kind);
  };
  const isNumber = alwaysIs(({ flags }) => flags & TypeFlags.NumberLike);
  const isOnlyText = alwaysIs(isText);

  /** The text behind a tag of the field's comment. */
  function tagOf(field, name) {
    const tag = field.getJsDocTags().find((each) => each.name === name);
    return tag && ts.displayPartsToString(tag.text).trim();
  }

  /** Equal types share a shape, so a record may hold others of its own kind. */
  function placeOf(type, name) {
    const known = places.get(type);
    if (known !== undefined) return known;
    const shape = isNumber(type) ? { always: 'number' } : isOnlyText(type) ? { always: 'text' } : {};
    // `push` returns the new length, so the first shape gets place 0. The place must be noted
    // before the parts are described, or a type that holds itself would recurse without end.
    const place = shapes.push(shape) - 1;
    places.set(type, place);
    for (const part of partsOf(type)) describe(part, shape, name);
    return place;
  }

  function describe(type, shape, name) {
    if (type.flags & TypeFlags.Any) throw new Error(`The contract doesn't say what ${name} is.`);
    // Texts set '' even over an earlier part's value, while the other kinds keep what is there.
    // `'a' | 'b'` gets no `nothing`; `'a' | ''` gets ''.
    if (isText(type)) {
      // Of texts with certain values only those may be empty that list '' among them.
      if (!type.isStringLiteral() || type.value === '') shape.nothing = '';
    } else if (type.flags & TypeFlags.NumberLike) shape.nothing ??= 0;
    else if (type.flags & TypeFlags.BooleanLike) shape.nothing ??= false;
    else if (isList(type)) {
      shape.nothing ??= [];
      const [entry] = checker.getTypeArguments(type);
      if (entry) shape.entry = placeOf(entry, `an entry of ${name}`);
    } else if (isRecord(type)) {
      describeFields(type, shape, name);
      if (!shape.vital) shape.nothing ??= {};
    }
  }

  function describeFields(type, shape, name) {
    for (const field of type.getProperties()) {
      const fieldType = checker.getTypeOfSymbol(field);
      const isOptional =
        field.flags & SymbolFlags.Optional || partsOf(fieldType).some(({ flags }) => flags & mayMiss);
      // An optional `boolean` is left out, for there is nothing to say of it; an optional `string`
      // stays, because its shape has `always`.
      if (isOptional && isPlain(fieldType) && !isNumber(fieldType) && !isOnlyText(fieldType)) continue;
      const place = placeOf(fieldType, `${field.name} of ${name}`);
      const fields = isOptional ? 'optional' : 'needed';
      shape[fields] = { ...shape[fields], [field.name]: place };
      if (isOptional) continue;
      const twins = tagOf(field, 'otherwise')?.split(' * ');
      if (tagOf(field, 'vital') !== undefined) shape.vital = [...(shape.vital ?? []), field.name];
      else if (twins?.every((twin) => type.getProperty(twin)))
        shape.twins = { ...shape.twins, [field.name]: twins };
      else if (twins || shapes[place].nothing === undefined)
        throw new Error(`The contract doesn't say what it means when ${field.name} of ${name} is missing.`);
    }
    const infos = checker.getIndexInfosOfType(type);
    if (infos.length === 0) return;
    shape.others = placeOf(infos[0].type, `an entry of ${name}`);
    // "memberPrice3": the number behind the name is all that differs.
    const names = infos.flatMap(({ keyType }) => keyType.texts?.[0] ?? []);
    // The prefix of a template key becomes the pattern: `^(?:memberPrice)\d+$` fits "memberPrice3"
    // but not "memberPrice". Plain `string` keys have no texts and get no pattern.
    if (names.length > 0) shape.othersNamed = `^(?:${names.join('|')})\\d+$`;
  }

  const exported = checker.getExportsOfModule(checker.getSymbolAtLocation(program.getSourceFile(index)));
  const backend = exported.find(({ name }) => name === 'StoreBackend');
  const answers = {};
  for (const itsClass of checker.getDeclaredTypeOfSymbol(backend).getProperties()) {
    const methods = checker.getTypeOfSymbol(itsClass).getProperties();
    answers[itsClass.name] = Object.fromEntries(
      methods.map((method) => {
        const name = `${itsClass.name}.${method.name}`;
        // Only the first signature counts where a method has overloads.
        const [call] = checker.getTypeOfSymbol(method).getCallSignatures();
        if (!call) throw new Error(`The contract doesn't say what ${name} answers.`);
        return [method.name, placeOf(call.getReturnType(), `what ${name} answers`)];
      }),
    );
  }
  return { shapes, answers };
}
