/** The shop's adverts, which the customer display reads from the local storage. */
import { nodeAjaxLater } from '@/core/calls/backend';

let asking = false;

export function getAdvert(): void {
  if (asking) return;
  asking = true;
  nodeAjaxLater(['com.qom.common.config.Global', 'getShopAdvert'], (reply) => {
    asking = false;
    if (reply?.result === 'success') localStorage.setItem('base_advert_data', JSON.stringify(reply.data));
  });
}
