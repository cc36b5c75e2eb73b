/** Out of an exchange that was sent: its bill is paid or given up among the exchange records. */
import { warn } from '@/core/screen/message-boxes';
import { mayOpenRecords } from '@/view/exchange/exchange-status';
import { closePayDialog } from '@/view/pay/open-pay-dialog';
import { openRecords } from '@/view/records/leads-to';
import type { Sale } from '../sale-state';
import { endReturn } from './return-mode';
import { leftExchange } from './sent-exchange';

/** For when the new goods were taken out of the cart. */
export function leaveSentExchange(sale: Sale): void {
  const left = leftExchange(sale);
  endReturn(sale);
  if (left) warn(left.text);
}

/** Opens the exchange records. A cashier who may not open them is told that the exchange waits there. */
export function leaveToExchangeRecords(sale: Sale): void {
  closePayDialog();
  if (!mayOpenRecords()) {
    leaveSentExchange(sale);
    return;
  }
  const { exchangeNo } = leftExchange(sale) ?? {};
  endReturn(sale);
  openRecords('exchange', exchangeNo);
}
