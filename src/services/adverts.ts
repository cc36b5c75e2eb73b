/** The shop's adverts, which the customer display reads from the local storage. */
import { GLOBAL } from '@/backend/contract/classes';
import { nodeAjaxLater } from '@/core/calls/backend';

let asking = false;

export function getAdvert(): void {
  if (asking) return;
  asking = true;
  nodeAjaxLater([GLOBAL, 'getShopAdvert'], (reply) => {
    asking = false;
    if (reply?.result === 'success') localStorage.setItem('base_advert_data', JSON.stringify(reply.data));
  });
}
