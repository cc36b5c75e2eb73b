/*
 * Sends calls to the store backend as requests to the page's own host, and settles at start
 * whether that road or the debug service is used. Calls that block the page take their time limit
 * from `patienceNow` and tell it of a silence; asynchronous ones use `patienceWith` and tell it
 * nothing.
 */
import { askHost, askHostLater } from '../host';
import { type Bridge, type PlainCall, useBridge } from './bridge';
import { debugBridge, debugService } from './http-bridge-debug';
import { noteIfSilent, noteSilence, patienceNow, patienceWith } from './patience';
import { traceOf } from './submission-trace';

const sent = (
  [className, methodName, ...args]: PlainCall,
  patienceFor: typeof patienceWith,
  submission?: string,
) => ({ className, methodName, args, patience: patienceFor(methodName), submission });

/** The connection through the page's own host. */
const hostBridge: Bridge = {
  callSync(className, methodName, args, submission) {
    try {
      return askHost('/backend', sent([className, methodName, ...args], patienceNow, submission));
    } catch (failure) {
      noteIfSilent(failure);
      throw failure;
    }
  },
  callInTurn(calls) {
    const list = calls.map((call) => sent(call, patienceNow));
    // Without an answer the empty text makes `JSON.parse` raise, so a caller never takes silence
    // for an empty list.
    const answers = JSON.parse(askHost('/backend/list', list) ?? '');
    // Two answers to three calls count as a silence, so questions soon afterwards get a shorter
    // wait.
    if (answers.length < calls.length) noteSilence();
    return answers;
  },
  traceOf,
  callAsync: (className, methodName, args, completion, submission) => {
    askHostLater('/backend', sent([className, methodName, ...args], patienceWith, submission)).then(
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
