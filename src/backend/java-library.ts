/**
 * The store backend as a Java library, in a JVM inside this process.
 *
 * The bridge to Java spoils texts that hold an emoji or a rare Chinese character: such an argument arrives
 * broken, and such an answer is lost, though the sale behind it is saved. So these arguments enter the JVM as
 * bytes, and every answer is turned into Base64 before it leaves.
 */
import java, { type UnknownJavaClass } from 'java-bridge';
import type { StoreConnection } from './connection';

interface Method {
  /** Takes the list of arguments, gives the answer text in Base64. */
  handle: UnknownJavaClass;
  /** Simple names of the parameters' types. */
  takes: string[];
}

export function openJavaLibrary(classPath: string[]): StoreConnection {
  java.ensureJvm({ classpath: classPath });
  const findMethod = methodFinder();
  const methods = new Map<string, Method>();
  const JavaList = java.importClass('java.util.ArrayList');
  const runtime = java.importClass('java.lang.Runtime').getRuntimeSync();
  // Making a Java object costs more than a call does, so the lists of arguments are used again.
  const idleLists: UnknownJavaClass[] = [];

  return {
    async call(className, methodName, args) {
      const key = `${className}.${methodName}(${args.map(kindOf)})`;
      const list = idleLists.pop() ?? new JavaList();
      try {
        const method = methods.get(key) ?? findMethod(className, methodName, args);
        methods.set(key, method);
        args.forEach((value, place) => {
          list.addSync(toJava(value, method.takes[place]));
        });
        const answer = Buffer.from(await method.handle.invokeWithArguments(list), 'base64').toString();
        return answer === 'null' ? null : answer;
      } catch (failure) {
        throw new Error(messageOf(failure), { cause: failure });
      } finally {
        list.clearSync();
        idleLists.push(list);
      }
    },
    jvmHeapInUse: () => Number(runtime.totalMemorySync() - runtime.freeMemorySync()) / 1024 / 1024,
    // Ends this process too, after the library has closed its database.
    close: () => java.importClass('java.lang.System').exitSync(0),
  };
}

/** The bridge puts the stack below the reason. */
const messageOf = (failure: unknown) => String((failure as Error).message).split('\n')[0];

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

function toJava(value: unknown, type = ''): unknown {
  if (Array.isArray(value)) {
    if (type === 'String') return toJava(JSON.stringify(value));
    const JavaList = java.importClass('java.util.ArrayList');
    const list = new JavaList();
    for (const each of value) list.addSync(toJava(each));
    return list;
  }
  if (typeof value === 'string' && /[\0\ud800-\udfff]/.test(value)) {
    const JavaText = java.importClass('java.lang.String');
    return new JavaText(Buffer.from(value), 'UTF-8');
  }
  const isLong = Number.isInteger(value) && (type === 'Long' || Math.abs(Number(value)) >= 2 ** 31);
  return isLong ? BigInt(Number(value)) : value;
}

function methodFinder() {
  const Handles = java.importClass('java.lang.invoke.MethodHandles');
  const MethodType = java.importClass('java.lang.invoke.MethodType');
  const Charset = java.importClass('java.nio.charset.Charset');
  const lookup = Handles.publicLookupSync();
  const loader = java.getClassLoader();

  const text = loader.loadClassSync('java.lang.String');
  const anything = loader.loadClassSync('java.lang.Object');
  const bytes = java.importClass('java.lang.Class').forNameSync('[B');

  const methodType = (answer: UnknownJavaClass, taken: UnknownJavaClass) =>
    MethodType.methodTypeSync(answer, taken);
  const inTurn = (...steps: UnknownJavaClass[]) =>
    steps.reduce((first, next) => Handles.filterReturnValueSync(first, next));

  const leaveAsBase64 = inTurn(
    lookup.findStaticSync(text, 'valueOf', methodType(text, anything)),
    Handles.insertArgumentsSync(
      lookup.findVirtualSync(text, 'getBytes', methodType(bytes, Charset.class)),
      1,
      [Charset.forNameSync('UTF-8')],
    ),
    lookup.bindSync(
      java.importClass('java.util.Base64').getEncoderSync(),
      'encodeToString',
      methodType(text, bytes),
    ),
  );

  const usualTypes: Record<string, UnknownJavaClass> = {
    number: java.importClass('java.lang.Integer').TYPE,
    boolean: java.importClass('java.lang.Boolean').TYPE,
    list: loader.loadClassSync('java.util.List'),
  };

  const Generator = loader.loadClassSync('java.util.function.IntFunction');
  const Proxies = java.importClass('java.lang.invoke.MethodHandleProxies');
  const objects = java.importClass('java.lang.Class').forNameSync('[Ljava.lang.Object;');
  /** Some methods take their lists as arrays. */
  const arrayFromList = (array: UnknownJavaClass): UnknownJavaClass => {
    const toArray = lookup.findVirtualSync(usualTypes.list, 'toArray', methodType(objects, Generator));
    const generator = Proxies.asInterfaceInstanceSync(Generator, Handles.arrayConstructorSync(array));
    return Handles.insertArgumentsSync(toArray, 1, [generator]).asTypeSync(methodType(array, anything));
  };

  /** Looking through all methods of a class is slow: it is left for those that take less usual types. */
  const choose = (owner: UnknownJavaClass, name: string, args: readonly unknown[]): UnknownJavaClass => {
    try {
      return owner.getMethodSync(
        name,
        args.map((value) => usualTypes[kindOf(value)] ?? text),
      );
    } catch {
      const methods: UnknownJavaClass[] = owner.getMethodsSync();
      const method = methods.find(
        (each) => each.getNameSync() === name && each.getParameterCountSync() === args.length,
      );
      if (method) return method;
      throw new Error(`${owner.getNameSync()} has no method ${name} with ${args.length} arguments`);
    }
  };

  return (className: string, name: string, args: readonly unknown[]): Method => {
    const method = lookup.unreflectSync(choose(loader.loadClassSync(className), name, args));
    const handle = args.reduce((taking: UnknownJavaClass, value, place) => {
      const taken = method.typeSync().parameterTypeSync(place);
      const isArray = Array.isArray(value) && taken.isArraySync();
      return isArray ? Handles.filterArgumentsSync(taking, place, [arrayFromList(taken)]) : taking;
    }, method);
    const type = handle.typeSync();
    return {
      handle: inTurn(handle.asTypeSync(type.changeReturnTypeSync(anything)), leaveAsBase64),
      takes: type
        .toStringSync()
        .replace(/^\(|\).*$/g, '')
        .split(','),
    };
  };
}
