/*
 * Chooses the bridge by the update configuration, then lays bridge, host and message boxes on
 * `window`, where a test can reach them from outside the page.
 */
import { bridge } from '@/core/calls/bridge';
import { chooseBridge } from '@/core/calls/http-bridge';
import { host } from '@/core/host';
import { messageBoxes } from '@/core/screen/message-boxes';
import { readUpdateConfig } from '@/core/start/update-config';

declare global {
  interface Window {
    bridge: typeof bridge;
    host: typeof host;
    messageBoxes: typeof messageBoxes;
  }
}

chooseBridge(readUpdateConfig());
Object.assign(window, { bridge, host, messageBoxes });
