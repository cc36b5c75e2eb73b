import { askHost, askHostLater } from '../host';
import { type Bridge, type PlainCall, useBridge } from './bridge';
import { debugBridge, debugService } from './http-bridge-debug';
import { patienceWith } from './patience';

const sent = ([className, methodName, ...args]: PlainCall) => ({
  className,
  methodName,
  args,
  patience: patienceWith(className, methodName),
});

/** The connection through the page's own host. */
const hostBridge: Bridge = {
  callSync: (className, methodName, args) => askHost('/backend', sent([className, methodName, ...args])),
  callInTurn: (calls) => JSON.parse(askHost('/backend/list', calls.map(sent)) ?? ''),
  callAsync: (className, methodName, args, completion) => {
    askHostLater('/backend', sent([className, methodName, ...args])).then(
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
