/** The connection to an outside service that plays the store backend, for trying and testing; `update.json` opens it. */
import { GLOBAL } from '@/backend/contract/classes';
import { isLoopback } from '@/host/loopback';
import { askHost, askHostLater } from '../host';
import { warn } from '../screen/message-boxes';
import type { Bridge } from './bridge';
import { maskedText } from './masked-call';
import { noteIfSilent, patienceNow, patienceWith } from './patience';
import { type TracedCall, traceOf } from './submission-trace';

interface Request {
  className: string;
  methodName: string;
  args: unknown[];
  /** For the page's host alone. */
  patience?: number;
  submission?: string;
}

interface Reply {
  /** 0 for success. */
  code: number;
  msg: string;
  data: unknown;
}

interface Service {
  host: string;
  port: string;
}

/** Where the service listens, or null when the store backend itself is to be called. */
export function debugService(settings: Record<string, unknown>): Service | null {
  const { javaDebug, javaDebugHost, javaDebugPort } = settings;
  const host = String(javaDebugHost || '127.0.0.1');
  const isOn = javaDebug === true || javaDebug === 'true';
  return isOn && isLoopback(host) ? { host, port: String(javaDebugPort || 8179) } : null;
}

export function debugBridge({ host, port }: Service): Bridge {
  // The browser doesn't let the page speak to another port: its host passes the calls on.
  const path = `/backend?${new URLSearchParams({ host, port })}`;
  return {
    callSync: (className, methodName, args, submission) => {
      const request = buildRequest(className, methodName, args, patienceNow, submission);
      if (!request) return null;
      const { answer, fault } = readReply(askQuietly(path, request));
      if (fault) warn(fault);
      return answer;
    },
    /** Where the service itself answers with a fault, nobody knows what the call has done. */
    traceOf(submission) {
      const trace = traceOf(submission);
      const read = (call: TracedCall): TracedCall => {
        const { answer, fault } = readReply(call.answer);
        return { ...call, answer, end: fault ? 'lost' : 'answered' };
      };
      return (
        trace && { ...trace, calls: trace.calls.map((call) => (call.end === 'answered' ? read(call) : call)) }
      );
    },
    callAsync: (className, methodName, args, completion, submission) => {
      const request = buildRequest(className, methodName, args, patienceWith, submission);
      if (!request) return;
      askHostLater(path, request).then((reply) => {
        const { answer, fault } = readReply(reply);
        if (!fault) return completion(null, answer);
        warn(`异步${fault}`);
        completion(new Error(fault));
      }, completion);
    },
  };
}

/** An unreachable service counts as one that gives no reply. */
function askQuietly(path: string, request: Request): string | null {
  try {
    return askHost(path, request);
  } catch (failure) {
    noteIfSilent(failure);
    console.error(failure);
    return null;
  }
}

function readReply(text: string | null): { answer: string | null; fault?: string } {
  const reply = readRecord(text);
  if (!reply) return { answer: null, fault: 'Web方式调用接口错误:没有任何数据返回' };
  const { code, msg, data } = reply as Reply;
  if (code !== 0) return { answer: null, fault: `Web方式调用接口错误:${msg}` };
  return { answer: typeof data === 'string' ? data : data == null ? null : JSON.stringify(data) };
}

function readRecord(text: string | null): object | null {
  try {
    const reply: unknown = JSON.parse(text ?? '');
    return isRecord(reply) ? reply : null;
  } catch {
    return null;
  }
}

function buildRequest(
  className: string,
  methodName: string,
  args: readonly unknown[],
  patienceFor: typeof patienceWith,
  submission?: string,
): Request | null {
  if (!className || !methodName) {
    warn('Web方式调用接口错误:参数不能少于2个');
    return null;
  }
  const isParameterLoad = className === GLOBAL && methodName === 'initGlobalCfg';
  return {
    className,
    methodName,
    patience: patienceFor(methodName),
    submission,
    args: args.map((argument, place) => {
      if (isParameterLoad && place === 0) return null;
      if (isRecord(argument))
        console.error('收到object参数:', place, className, methodName, maskedText(JSON.stringify(argument)));
      return argument;
    }),
  };
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;
