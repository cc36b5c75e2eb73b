import { bridge } from '@/core/bridge';
import { host } from '@/core/host';
import { chooseBridge } from '@/core/http-bridge';
import { messageBoxes } from '@/core/message-boxes';

declare global {
  interface Window {
    bridge: typeof bridge;
    host: typeof host;
    messageBoxes: typeof messageBoxes;
  }
}

chooseBridge();
Object.assign(window, { bridge, host, messageBoxes });
