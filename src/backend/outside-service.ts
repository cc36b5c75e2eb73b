/** For trying and testing: another program is asked over HTTP in place of the store's library. */
import { request } from 'node:http';
import { text } from 'node:stream/consumers';

const path = '/posjava/call-static-method-sync';

/** The service's reply as it came. An unreachable service raises. */
export const askOutsideService = (host: string, port: number, call: string): Promise<string> =>
  new Promise((resolve, reject) => {
    const sending = request(
      { host, port, path, method: 'POST', agent: false, headers: { 'content-type': 'application/json' } },
      (response) => text(response).then(resolve, reject),
    );
    sending.on('error', reject);
    sending.end(call);
  });
