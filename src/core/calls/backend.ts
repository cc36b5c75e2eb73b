/** The one entry through which the screens call the store backend, with its rules for every kind of answer. */

import type { ClassName, MethodArguments, MethodData, MethodName } from '@/backend/contract';
import { PAYMENT, SERVICES, VOUCHERS } from '@/backend/contract/classes';
import { answerShape } from '@/backend/contract/shapes';
import { isRecord } from '../is-record';
import { showBusy } from '../screen/busy-overlay';
import { type BoxKind, type BoxOptions, showBox, toldOnce } from '../screen/message-boxes';
import { sendToShell } from '../shell';
import { startTiming } from './backend-timing';
import { bridge, type PlainCall } from './bridge';
import { maskedCall, maskedText } from './masked-call';
import { isQuiet } from './quiet-calls';
import { silentStore } from './silent-store';
import { wholeData } from './whole-data';

/** The backend's answer. Some services add fields of their own beside these three. */
export interface BackendReply<D = unknown> {
  result: string;
  data: D;
  info: string;
  [more: string]: unknown;
}

export interface NodeAjaxOptions<D> {
  /** A good answer. */
  success?: (reply: BackendReply<D | null>) => void;
  /** An error answer; an answer that can't be read arrives as its raw text, without `info`. */
  error?: (reply: BackendReply<unknown>) => void;
  /** A good answer with an empty list or text. */
  callback?: (reply: BackendReply<unknown>) => void;
  /** The connection to the backend failed, so nobody knows what became of the call. Without it the failure is raised. */
  unreachable?: (failure: unknown) => void;
  /** Show message boxes for failures. */
  alert?: boolean;
  /** With `alert`: an answer without data is a failure too. */
  needData?: boolean;
  /** Mends an answer that isn't JSON as it came. Without this, raw line feeds and tabs are dropped. */
  cleaned?: (answer: string) => string;
}

export interface LoadingOption {
  openloading: boolean;
  text: string;
  /** The text replaces the overlay's whole line. */
  cover?: boolean;
}

export type BackendCall<C extends ClassName, M extends MethodName<C>> = readonly [
  C,
  M,
  ...MethodArguments<C, M>,
];

/**
 * Calls the backend. Without `loading` everything, handlers included, is over when this returns; with it the
 * call runs behind the busy overlay a second later.
 */
export function nodeAjax<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  options: NodeAjaxOptions<MethodData<C, M>> = {},
  loading?: LoadingOption,
): void {
  const plain = call as unknown as PlainCall;
  const handlers = options as NodeAjaxOptions<unknown>;
  if (!loading) {
    perform(plain, handlers);
    return;
  }
  if (loading.openloading !== true) return;
  let end = () => {};
  setTimeout(() => {
    end = showBusy(loading.text, loading.cover);
  }, 10);
  setTimeout(() => perform(plain, handlers, overTheBridge, () => setTimeout(end)), 1000);
}

/**
 * How a call ended. After `unknown` the store may still have done what it was told: `info` is there where it has
 * answered neither yes nor no, and empty where it gave no words to it.
 */
export type Answer<D> =
  | { end: 'done'; data: D | null; info: string }
  | { end: 'refused'; data: unknown; info: string }
  | { end: 'unknown'; info?: string };

/** Refused, or without a clear answer. */
export type Undone = Exclude<Answer<unknown>, { end: 'done' }>;

export { silentStore };

/** What to tell the cashier when the store hasn't done it, as far as anybody knows; null when it has. */
export function refusalIn(answer: Undone): string;
export function refusalIn(answer: Answer<unknown>): string | null;
export function refusalIn(answer: Answer<unknown>): string | null {
  if (answer.end === 'done') return null;
  return answer.info || (answer.end === 'refused' ? '请求失败' : silentStore);
}

/** Under this name the page's host keeps what becomes of a call that can't be taken back. */
export interface Named {
  submission?: string;
}

/** Calls the backend, and shows nothing: whoever asks says what the end means. */
export const answerTo = <C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  { cleaned, submission }: Pick<NodeAjaxOptions<unknown>, 'cleaned'> & Named = {},
): Answer<MethodData<C, M>> => {
  const road: Road = (plain) => overTheBridge(plain, submission);
  return withNewStart(call, answerOver(road, call, { cleaned }));
};

/** Not all that went out was answered: the store is at work, or may be. */
interface Unanswered {
  end: 'running' | 'lost';
  /** Since the last unanswered call went out. */
  seconds: number;
}

/**
 * What has become of the calls that went out under a name; null where the host doesn't know it. A refusal counts only
 * where all of them were refused: the store may have done what a lost call asked for, or do it yet.
 */
export function fateOf<D>(submission: string): Answer<D> | Unanswered | null {
  const trace = bridge().traceOf?.(submission);
  if (!trace) return null;
  const { className, methodName, calls } = trace;
  const asked = [className, methodName] as unknown as BackendCall<ClassName, never>;
  const answers = calls
    .filter(({ end }) => end === 'answered')
    .map(({ answer }) => answerOver(() => answer, asked) as Answer<D>);
  const done = answers.find(({ end }) => end === 'done');
  if (done) return done;
  const unanswered = calls.filter(({ end }) => end !== 'answered');
  if (unanswered.length > 0)
    return {
      end: unanswered.some(({ end }) => end === 'running') ? 'running' : 'lost',
      seconds: Math.min(...unanswered.map(({ seconds }) => seconds)),
    };
  return answers.findLast(({ end }) => end === 'unknown') ?? answers.at(-1) ?? null;
}

/** As `answerTo`, for methods that answer with a bare text unless they refuse. */
export const textAnswerTo = <C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
): Answer<MethodData<C, M>> => withNewStart(call, answerOver(asRecord, call));

/** Several questions at once: answers in their order, up to the first that nobody answered. */
export function answersTo<C extends ClassName, M extends MethodName<C>>(
  calls: readonly BackendCall<C, M>[],
): Answer<MethodData<C, M>>[] {
  const road = bridge().callInTurn ? oneRequest(calls as unknown as PlainCall[]) : overTheBridge;
  const answers: Answer<MethodData<C, M>>[] = [];
  for (const call of calls) {
    const answer = withNewStart(call, answerOver(road, call));
    answers.push(answer);
    if (answer.end === 'unknown') break;
  }
  return answers;
}

/** Fetches a call's answer text. */
type Road = (call: PlainCall) => string | null;

const overTheBridge = ([className, methodName, ...args]: PlainCall, submission?: string) =>
  bridge().callSync(className, methodName, args, submission);

function asRecord(call: PlainCall): string | null {
  const text = overTheBridge(call);
  return !text || text.startsWith('{') ? text : JSON.stringify({ result: 'success', data: text });
}

function oneRequest(calls: PlainCall[]): Road {
  let answers: (string | null)[];
  return () => {
    answers ??= bridge().callInTurn!(calls);
    if (answers.length === 0) throw new Error(silentStore);
    return answers.shift()!;
  };
}

function answerOver<C extends ClassName, M extends MethodName<C>>(
  road: Road,
  call: BackendCall<C, M>,
  { cleaned }: Pick<NodeAjaxOptions<unknown>, 'cleaned'> = {},
): Answer<MethodData<C, M>> {
  let answer = { end: 'unknown' } as Answer<MethodData<C, M>>;
  const take = (reply: BackendReply<unknown>) => {
    answer = endOf(call, reply);
  };
  const unreachable = (failure: unknown) => console.error(call[1], failure);
  const taken = { success: take, callback: take, error: take, unreachable, cleaned };
  perform(call as unknown as PlainCall, taken, road);
  return answer;
}

/** For a line beside the box of `withNewStart`, which tells it already. */
export const lineOf = (answer: Undone): string =>
  answer.end === 'refused' && asksForNewStart(answer.info) ? '' : refusalIn(answer);

/** Each caller tells a refusal in his own way. Where the store wants a new start, the till begins it after that. */
export function withNewStart<D>(call: Parameters<typeof isQuiet>[0], answer: Answer<D>): Answer<D> {
  if (answer.end === 'refused' && asksForNewStart(answer.info) && !isQuiet(call))
    toldOnce({ title: '操作提示', text: answer.info, kind: 'error' }).then(relaunchSoon);
  return answer;
}

/** As `answerTo`, in the background: the cashier goes on meanwhile. */
export const answerLater = <C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  named?: Named,
): Promise<Answer<MethodData<C, M>>> =>
  new Promise((resolve) =>
    nodeAjaxLater(call, (reply) => resolve(reply ? endOf(call, reply) : { end: 'unknown' }), named),
  );

/** These methods say `success` beside each good answer. */
const saysSuccess = ([className, methodName]: readonly unknown[]): boolean =>
  className === VOUCHERS || (className === SERVICES && methodName === 'saveChange');

/** Some answers refuse by a `success` of their own. The payment provider's verdict stands in the data alone. */
function endOf<D>(call: readonly [string, ...unknown[]], reply: BackendReply<unknown>): Answer<D> {
  const [className] = call;
  const { result, success, data, info, actualAmount } = reply;
  // When a payment is looked up, what the provider has really taken stands beside the data.
  const isBeside = className === PAYMENT && isRecord(data) && typeof actualAmount === 'number';
  const told = { data: isBeside ? { ...data, actualAmount } : (data ?? null), info: formatErrorInfo(info) };
  if (result === 'error' || (success === false && className !== PAYMENT)) return { end: 'refused', ...told };
  if (result !== 'success') {
    const said = told.info || formatErrorInfo(reply.errmsg);
    return { end: 'unknown', ...((said || result) && { info: said }) };
  }
  return saysSuccess(call) && success !== true ? { end: 'unknown' } : ({ end: 'done', ...told } as Answer<D>);
}

/** The data of a good answer, or undefined without any, after an error or without an answer. */
export function ask<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  options: Pick<NodeAjaxOptions<unknown>, 'alert' | 'needData' | 'error' | 'unreachable'> = {},
): MethodData<C, M> | undefined {
  let data: MethodData<C, M> | undefined;
  nodeAjax(call, {
    ...options,
    success: (reply) => {
      data = reply.data ?? undefined;
    },
  });
  return data;
}

/** Whether the backend did what it was told. What else it answers doesn't matter. */
export function succeeds<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  options: Pick<NodeAjaxOptions<unknown>, 'alert' | 'unreachable'> = {},
): boolean {
  let done = false;
  const take = (reply: BackendReply) => {
    done = reply.result === 'success';
  };
  nodeAjax(call, { ...options, success: take, callback: take });
  return done;
}

/** Null: nobody knows what became of the call, or its answer can't be read. */
type LaterReply<D> = BackendReply<D | null | undefined> | null;

/**
 * The call in the background: no boxes, and the page goes on meanwhile. `failure` is set when the connection to the
 * backend failed.
 */
export function nodeAjaxLater<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
  answered: (reply: LaterReply<MethodData<C, M>>, failure: Error | null) => void,
  { submission }: Named = {},
): void {
  const [className, methodName, ...args] = call as unknown as PlainCall;
  const read = (failure: Error | null, answer?: string | null) => {
    if (failure) console.error(methodName, failure);
    answered(failure ? null : readLater(call, answer ?? ''), failure);
  };
  bridge().callAsync(className, methodName, args, read, submission);
}

function readLater<D>(call: readonly [string, string, ...unknown[]], answer: string): LaterReply<D> {
  try {
    return decodeAnswer(call, answer);
  } catch (failure) {
    console.error(call[1], maskedText(answer), failure);
    return null;
  }
}

function perform(
  call: PlainCall,
  options: NodeAjaxOptions<unknown>,
  road = overTheBridge,
  answered?: () => void,
): void {
  if (!call) {
    showBox({ title: '程序错误', text: '未传入参数', kind: 'error' });
    answered?.();
    return;
  }
  const [className, methodName] = call;
  const started = Date.now();
  const finishTiming = startTiming(className, methodName);
  try {
    let answer: string | null;
    try {
      answer = road(call);
    } catch (failure) {
      if (!options.unreachable) throw failure;
      options.unreachable(failure);
      return;
    } finally {
      answered?.();
    }
    settle(call, answer ?? '', options, started);
  } finally {
    finishTiming();
  }
}

function settle(call: PlainCall, answer: string, options: NodeAjaxOptions<unknown>, started: number): void {
  const [className, methodName] = call;
  if (answer === '') {
    settleNothing(methodName, options);
    return;
  }
  if (answer.includes('$ref')) logFaultyAnswer(call, answer);

  let reply: BackendReply | null;
  try {
    reply = decodeAnswer(call, answer, options.cleaned);
  } catch (failure) {
    console.error(`${className}.${methodName}:${Date.now() - started}`, maskedText(answer), failure);
    options.error?.(answer as unknown as BackendReply);
    if (options.alert) boxAfter(500, { text: silentStore, kind: 'warning' });
    return;
  }

  if (reply === null) settleNothing(methodName, options);
  else if (reply.result === 'error') settleError(methodName, reply, options);
  else if (reply.result === 'success') settleSuccess(methodName, reply, options);
  else options.success?.(reply);
}

const withoutControls = (answer: string): string => answer.replace(/[\n\r\f\t\b]/g, '');

/** Some answers hold raw line feeds and tabs inside their texts: these are dropped on a second attempt. */
export function decodeAnswer<D = unknown>(
  [className, methodName]: readonly [string, string, ...unknown[]],
  answer: string,
  cleaned = withoutControls,
): BackendReply<D> {
  const reply = parse(answer, cleaned);
  if (!isRecord(reply)) return reply;
  const shape = reply.result === 'error' ? undefined : answerShape(className, methodName);
  return { ...reply, data: wholeData(reply.data, shape) } as BackendReply<D>;
}

function parse(answer: string, cleaned: typeof withoutControls) {
  try {
    return JSON.parse(answer);
  } catch {
    return JSON.parse(cleaned(answer));
  }
}

function settleNothing(methodName: string, options: NodeAjaxOptions<unknown>): void {
  if (options.alert) {
    boxAfter(500, { title: '', text: '请求失败', kind: 'warning' });
    return;
  }
  console.warn(`${methodName}请求失败`);
  const nothing = '' as unknown as BackendReply;
  options.callback?.(nothing);
  options.success?.(nothing);
}

function settleError(methodName: string, reply: BackendReply, options: NodeAjaxOptions<unknown>): void {
  options.error?.(reply);
  if (!options.alert) return;
  const text = formatErrorInfo(reply.info) || '请求失败';
  const kind: BoxKind = methodName === 'queryGoodsByCondition' ? 'warning' : 'error';
  boxAfter(1000, { title: '操作提示', text, kind }, () => asksForNewStart(text) && relaunchSoon());
}

const asksForNewStart = (text: string) => text.includes('重新启动登录');
const relaunchSoon = () => setTimeout(() => sendToShell('relaunch-main-window'), 1000);

function settleSuccess(methodName: string, reply: BackendReply, options: NodeAjaxOptions<unknown>): void {
  const { data } = reply;
  const absent = data === undefined || data === null;
  const empty = data === '' || (Array.isArray(data) && data.length === 0);
  if (!absent && !empty) {
    options.success?.(reply);
    return;
  }

  const mustHaveData = options.alert && options.needData;
  if (mustHaveData) boxAfter(500, { title: '操作提示', text: '没有查找到数据', kind: 'warning' });
  else console.warn(methodName + (absent ? '没有返回data,' : '有返回data,但是数据为空'));

  if (empty) options.callback?.(reply);
  else if (!mustHaveData) options.success?.(reply);
}

function boxAfter(milliseconds: number, box: BoxOptions, closed?: () => void): void {
  setTimeout(() => showBox(box).answer.then(closed), milliseconds);
}

/** The backend's reason as a text, whatever it sent. */
export function formatErrorInfo(info: unknown): string {
  if (info === undefined || info === null) return '';
  return typeof info === 'string' ? info : JSON.stringify(info);
}

/** An answer with "$ref" lost part of its data on the way. Passwords and codes stay out of the log. */
function logFaultyAnswer(call: PlainCall, answer: string): void {
  console.error('JAVA端返回结果数据存在错误，含有$ref');
  console.error('接口以及入参====>>', JSON.stringify(maskedCall(call)));
  console.error('接口返回====>>', maskedText(answer));
}
