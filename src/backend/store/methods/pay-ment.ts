/*
 * Parses payment and refund requests and passes them to the payment provider's functions along
 * with the database. The questions about many payments go through the same functions as those
 * about one, told apart by the last argument.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { PayMent } from '@/backend/contract/pay-ment';
import { type Answering, Reply } from '../answer';
import { askAbout, askAboutRefund, charge, refund } from '../records/payments/payment-provider';
import type { Shop } from '../records/shop/shop';

export const payMent = ({ db }: Shop): Answering<PayMent> => ({
  scanpay: (request) => charge(db, fromJson(request)),
  queryManyScanpay: (request) => askAbout(db, fromJson(request), false),
  // What was really taken stands beside the answer's data.
  query: (request) => {
    const told = askAbout(db, fromJson(request), true);
    // Only the status '0000' puts the settled amount beside the data; any other status is answered
    // as it came.
    return told.trxstatus === '0000' ? new Reply(told, { actualAmount: told.settlementAmount }) : told;
  },
  refund: (request) => refund(db, fromJson(request)),
  queryManyRefund: (request) => askAboutRefund(db, fromJson(request), false),
  queryRefund: (request) => askAboutRefund(db, fromJson(request)),
});
