import { fromJson } from '@/backend/contract/json-text';
import type { PayMent } from '@/backend/contract/pay-ment';
import type { Answering } from '../answer';
import { askAbout, askAboutRefund, charge, refund } from '../records/payments/payment-provider';
import type { Shop } from '../records/shop/shop';

export const payMent = ({ db }: Shop): Answering<PayMent> => ({
  scanpay: (request) => charge(db, fromJson(request)),
  queryManyScanpay: (request) => askAbout(db, fromJson(request), false),
  query: (request) => askAbout(db, fromJson(request), true),
  refund: (request) => refund(db, fromJson(request)),
  queryManyRefund: (request) => askAboutRefund(db, fromJson(request), false),
  queryRefund: (request) => askAboutRefund(db, fromJson(request)),
});
