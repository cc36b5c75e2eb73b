import { askHost, askHostLater } from '../host';
import { type Bridge, type PlainCall, useBridge } from './bridge';
import { debugBridge, debugService } from './http-bridge-debug';
import { patienceWith } from './patience';
import { traceOf } from './submission-trace';

const sent = ([className, methodName, ...args]: PlainCall, submission?: string) => ({
  className,
  methodName,
  args,
  patience: patienceWith(className, methodName),
  submission,
});

/** The connection through the page's own host. */
const hostBridge: Bridge = {
  callSync: (className, methodName, args, submission) =>
    askHost('/backend', sent([className, methodName, ...args], submission)),
  callInTurn: (calls) =>
    JSON.parse(
      askHost(
        '/backend/list',
        calls.map((call) => sent(call)),
      ) ?? '',
    ),
  traceOf,
  callAsync: (className, methodName, args, completion, submission) => {
    askHostLater('/backend', sent([className, methodName, ...args], submission)).then(
      (answer) => completion(null, answer),
      completion,
    );
  },
};

/** Settles the connection for the whole run, once, when the page loads. */
export function chooseBridge(switches: Record<string, unknown>): void {
  const service = debugService(switches);
  useBridge(service ? debugBridge(service) : hostBridge);
}
