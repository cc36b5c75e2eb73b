/** Whether the till reaches anybody outside, without asking the store backend. */
import { app } from '../application';
import { hostLater } from '../host';
import { setting } from '../settings';

const mostTried = 3;

export async function PingCheck(): Promise<void> {
  app.netOnline = true;
  const hosts = setting('checkIpList').slice(0, mostTried);
  for (const name of hosts) {
    try {
      await hostLater().ping(name);
      console.log(`${name}:success`);
      // The next outage is worth a new notice.
      Object.assign(app, { netOnline: true, hideWifi: false });
      return;
    } catch (failure) {
      console.log(`${name}: `, failure);
      console.log(`${name}:error`);
    }
  }
  if (hosts.length > 0) app.netOnline = false;
}
