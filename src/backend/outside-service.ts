/** A service of its own that answers the store backend's calls over HTTP, for trying and testing. */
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
