/** How the store's classes answer. */

/** Why the store refuses a request. Thrown, so that whatever the request had begun is taken back. */
export class Refusal extends Error {
  constructor(
    message: string,
    /** What the till needs to lead the cashier on. */
    readonly data: unknown = null,
  ) {
    super(message);
  }
}

/** An answer that says more than its data. */
export class Reply<D> {
  constructor(
    readonly data: D,
    readonly more: { result?: string; info?: string; [field: string]: unknown },
  ) {}
}

/** A class of the contract as the store answers it: each method gives its data, or raises a refusal. */
export type Answering<C> = {
  [M in keyof C]: C[M] extends (...args: infer A) => infer D ? (...args: A) => D | Reply<D> : never;
};

/** For the fields that a Java library leaves empty while it has nothing to put in. */
export const unlessEmpty = <T>(list: T[]): T[] | undefined => (list.length > 0 ? list : undefined);

/** `worded` may drop from a good answer what the till knows without it. */
export function answerText(answer: () => unknown, worded = (data: unknown) => data): string {
  try {
    const given = answer();
    const { data, more } = given instanceof Reply ? given : new Reply(given, {});
    return JSON.stringify({ result: 'success', data: worded(data), info: null, ...more }, nothingAsNull);
  } catch (failure) {
    const { message } = failure as Error;
    if (failure instanceof Refusal) return errorText(message, failure.data);
    console.error(failure);
    return errorText(`门店数据处理失败：${message}`);
  }
}

/** As a Java library writes a field that it leaves empty. */
const nothingAsNull = (_name: string, value: unknown) => value ?? null;

const errorText = (info: string, data: unknown = null) => JSON.stringify({ result: 'error', data, info });
