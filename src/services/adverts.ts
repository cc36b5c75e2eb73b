/** The shop's adverts, which the customer display reads from the local storage. */
import { decodeAnswer } from '@/core/backend';
import { bridge } from '@/core/bridge';

let asking = false;

export function getAdvert(): void {
  if (asking) return;
  asking = true;
  bridge().callAsync('com.qom.common.config.Global', 'getShopAdvert', [], (failure, answer) => {
    asking = false;
    if (failure || !answer) return;
    const { result, data } = decodeAnswer(answer);
    if (result === 'success') localStorage.setItem('base_advert_data', JSON.stringify(data));
  });
}
