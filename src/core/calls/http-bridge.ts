import { askHost, askHostLater } from '../host';
import { type Bridge, useBridge } from './bridge';
import { debugBridge, debugService } from './http-bridge-debug';

interface Reply {
  code: number;
  msg: string;
  data: string | null;
}

function answerOf({ code, msg, data }: Reply): string | null {
  if (code !== 0) throw new Error(msg);
  return data;
}

/** The connection through the page's own host. */
const hostBridge: Bridge = {
  callSync: (className, methodName, args) => answerOf(askHost('/backend', { className, methodName, args })),
  callAsync: (className, methodName, args, completion) => {
    askHostLater<Reply>('/backend', { className, methodName, args })
      .then(answerOf)
      .then(
        (answer) => completion(null, answer),
        (failure) => completion(failure),
      );
  },
};

/** Settles the connection for the whole run, once, when the page loads. */
export function chooseBridge(switches: Record<string, unknown>): void {
  const service = debugService(switches);
  useBridge(service ? debugBridge(service) : hostBridge);
}
