import { bridge } from '@/core/bridge';
import { host } from '@/core/host';
import { chooseBridge } from '@/core/http-bridge';
import { messageBoxes } from '@/core/message-boxes';
import { readUpdateConfig } from '@/core/update-config';

declare global {
  interface Window {
    bridge: typeof bridge;
    host: typeof host;
    messageBoxes: typeof messageBoxes;
  }
}

chooseBridge(readUpdateConfig());
Object.assign(window, { bridge, host, messageBoxes });
