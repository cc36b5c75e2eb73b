/** A store of its own for each test, asked as the till asks it, and sales for it. */

import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach } from 'vitest';
import type { ClassName, MethodName } from '@/backend/contract';
import { toJson } from '@/backend/contract';
import { GOODS, PAYMENT } from '@/backend/contract/classes';
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { TicketRelations } from '@/backend/contract/member-ticket';
import type { PayQuery, ScanPayRequest } from '@/backend/contract/pay-ment';
import type { SalesInfo, SoldLine } from '@/backend/contract/settlement';
import { type Answer, ask, type BackendCall, refusalIn } from '@/core/calls/backend';
import { useBridge } from '@/core/calls/bridge';
import { openStore, type Store } from '../index';
import { newShopFolder } from './new-shop';

/** Call it once in a test file. */
export function useStore() {
  // Both are set anew before each test. The functions below read them when they are called, not
  // when `useStore` runs.
  let folder: string;
  let store: Store;
  const open = () => {
    store = openStore({ dataFolder: folder, programVersion: '1.0.0' });
  };
  // The bridge looks up `store` on each call, so it reaches the new one after `restart` without
  // being set again. Asynchronous calls are dropped and get no answer.
  beforeEach(() => {
    folder = newShopFolder();
    open();
    useBridge({
      callSync: (className, methodName, args) => store.call(className, methodName, [...args]),
      callAsync: () => {},
    });
  });
  // The store is closed first, because its database file lies in the folder that goes.
  afterEach(() => {
    store.close();
    rmSync(folder, { recursive: true });
  });
  // To be called from within a test: before the first `beforeEach` there is neither folder nor
  // store.
  return {
    databaseFile: () => join(folder, 'store.db'),
    restart() {
      // The same folder is opened again, so what was written to disk is still there and what only
      // the old store object held is gone.
      store.close();
      open();
    },
  };
}

/** Why the store refuses a call; undefined when it doesn't. */
export function refusal<C extends ClassName, M extends MethodName<C>>(
  call: BackendCall<C, M>,
): string | undefined {
  // Relies on `ask` calling the handler before it returns, which the synchronous bridge makes
  // possible.
  let reason: string | undefined;
  ask(call, {
    error: ({ info }) => {
      reason = info;
    },
  });
  return reason;
}

/** The data of an answer; a refusal fails the test. */
export function told<D>(answer: Answer<D>): NonNullable<D> {
  // Data that are null, 0 or an empty text fail as well, with "no data" where there is no refusal
  // to quote.
  if (answer.end !== 'done' || !answer.data) throw new Error(refusalIn(answer) ?? 'no data');
  return answer.data;
}

export const goodsOf = (code: string) => ask([GOODS, 'queryGoodsByCondition', code, 'true', '', ''])!;

/** Goods as they lie in a cart, at the shelf's price where no other is given. */
export function lineOf(code: string, salesNumber: number, price?: number): SalesGoodsLine {
  // The first match counts. The code must be known to the store: its shelf price is read from that
  // match.
  const [goods] = goodsOf(code);
  const dealPrice = price ?? goods!.salesPrice;
  // The cart's own fields come last and win over those of the goods. Two units at 39800 make a
  // total of 79600.
  return { ...goods!, salesNumber, dealPrice, totalPrice: dealPrice * salesNumber };
}

export const APPLE = '1184';

/**
 * These amounts fit `twoApples`: 2 × 39800 = 79600. They aren't worked out from the lines, so a
 * sale of other goods has to bring its own.
 */
const info = (changes: Partial<SalesInfo> = {}): SalesInfo => ({
  memberId: '',
  memberNo: '',
  msMobile: '',
  guideId: null,
  realPay: 79600,
  receivedMoney: 79600,
  returnChange: 0,
  gainsLoss: 0,
  duePay: 79600,
  discount: 0,
  ...changes,
});

/**
 * A function, since the goods can be asked for only while a test's store is open. The price is
 * fixed to keep the total at 79600 whatever the shelf says.
 */
export const twoApples = (): SoldLine[] => [lineOf(APPLE, 2, 39800)];

export interface Sale {
  requestId?: string;
  info?: Partial<SalesInfo>;
  payWay?: string | Record<string, unknown>;
  heldSaleId?: string;
  lines?: SoldLine[];
  promotions?: PromotionRelation[];
  coupons?: TicketRelations;
}

/**
 * Builds the call without sending it, so that it can go to `refusal` as well as to `ask`. Sales
 * that leave out `requestId` all carry "r1"; give another where the requests must differ. A pay
 * way given as a record goes as JSON text, with true after it.
 */
export const saleOf = ({
  requestId = 'r1',
  info: changes,
  payWay = 'cash',
  heldSaleId = '',
  lines = twoApples(),
  promotions = [],
  coupons = {},
}: Sale) =>
  [
    GOODS,
    'settlementSales',
    requestId,
    toJson(info(changes)),
    toJson(lines),
    toJson(promotions),
    toJson(coupons),
    ...(typeof payWay === 'string' ? [payWay, false] : [JSON.stringify(payWay), true]),
    heldSaleId,
    'false',
    '',
  ] as unknown as BackendCall<typeof GOODS, 'settlementSales'>;

export const sell = (sale: Sale = {}) => ask(saleOf(sale))!;

/**
 * Cut down to pairs of pay way and amount, which are short to compare.
 */
export const payLines = (salesNo: string) =>
  ask([GOODS, 'queryGoodsSalesPay', salesNo])!.map(({ payWay, payMoney }) => [payWay, payMoney]);

/** The customer shows this code. */
export const scan = (
  sale: { salesNo: string; paySeqWay: Record<string, string> },
  authcode: string,
  trxamt = 796,
) => {
  // Paying and querying share these fields, so both mean the same payment, the first in
  // `paySeqWay`. The amount is in hundredths of a yuan: 796 for a sale of 79600. Nothing is sent
  // until `pay` or `query` is called.
  const query = { reqsn: sale.salesNo, payId: Object.keys(sale.paySeqWay)[0]!, payWay: 'wxpay', trxamt };
  return {
    pay: () => ask([PAYMENT, 'scanpay', toJson({ ...query, authcode } as ScanPayRequest)])!,
    query: () => ask([PAYMENT, 'queryManyScanpay', toJson({ ...query, oldtrxid: '' } as PayQuery)])!,
  };
};

/**
 * The arguments go by position. The pay way is the same "wxpay" that `scan` uses.
 */
export const book = (salesNo: string, tradeId = '') =>
  [
    GOODS,
    'updateSalesPayParam',
    toJson({}),
    salesNo,
    '',
    tradeId,
    'wxpay',
    'sales',
    '订单支付',
    toJson({}),
    '',
  ] as unknown as BackendCall<typeof GOODS, 'updateSalesPayParam'>;
