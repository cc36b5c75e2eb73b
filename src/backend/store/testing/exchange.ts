/** Exchanges as the till sends them. */

import { toJson } from '@/backend/contract';
import { EXCHANGES, GOODS } from '@/backend/contract/classes';
import type { ReturnHeader } from '@/backend/contract/returns';
import type { SalesInfo } from '@/backend/contract/settlement';
import { ask, type BackendCall } from '@/core/calls/backend';
import { lineOf } from './own-store';

/**
 * `taken` is priced from the store, while `units` follows the order of the old sale's lines.
 */
export interface Exchange {
  salesNo?: string;
  /** Units of each line that come back, and what is taken instead: barcode and units. */
  units: number[];
  taken: [string, number][];
  payWay?: string | Record<string, unknown>;
  requestId?: string;
  /** Yuan beyond what the old goods are worth. */
  tooMuch?: number;
}

const toExchange = (salesNo: string) =>
  ask([GOODS, 'queryReturnGoodsSalesDetailBySalesNo', salesNo, '', 'some', 'goodsExchange'])!;

/**
 * Values what comes back, prices what is taken at the store's shelf prices and settles the
 * difference. It asks the store twice over, so the old sale and the new goods must already be
 * there.
 */
export function exchangeOf(given: Exchange) {
  const { salesNo = 'TH0001', units, taken, payWay = 'cash', requestId = 'x1', tooMuch = 0 } = given;
  const { goodssales, goodssalesDetail, giftCouponsMap = {} } = toExchange(salesNo);
  // `units` goes by position: lines past its end return 0 units but stay in the list.
  const returned = goodssalesDetail.map((line, place) => ({ ...line, salesReturnNo: units[place] ?? 0 }));
  // A coupon counts with its full amount as soon as one unit of its line comes back.
  const gifts = returned.flatMap(({ id, salesReturnNo }) =>
    salesReturnNo ? Object.entries(giftCouponsMap[id] ?? {}) : [],
  );
  const worth = returned.reduce((sum, line) => sum + line.dealPrice * line.salesReturnNo, 0);
  // In ten-thousandths of a yuan: goods worth 79600, a coupon of 20000 and `tooMuch` of 1 give
  // 79600 - 20000 + 10000 = 69600.
  const credit = gifts.reduce((left, [, money]) => left - money, worth) + tooMuch * 10000;
  const lines = taken.map(([barCode, salesNumber]) => lineOf(barCode, salesNumber));
  const total = lines.reduce((sum, { totalPrice }) => sum + totalPrice, 0);
  // The spread comes first so that the negative amounts replace those of the old sale.
  const header: ReturnHeader = {
    ...goodssales,
    duePay: -worth,
    realPay: -credit,
    receivedMoney: -credit,
    gainsLoss: 0,
    discount: 0,
    useGiftCouponsIds: gifts.map(([no]) => no),
  };
  // New goods of 119400 against a credit of 69600 leave 49800 to pay. A larger credit leaves 0,
  // and `exchangePayMoney` still carries all of it.
  const sale: SalesInfo = {
    memberId: goodssales.memberId,
    memberNo: '',
    msMobile: '',
    guideId: null,
    realPay: total,
    duePay: total,
    receivedMoney: Math.max(0, total - credit),
    returnChange: 0,
    gainsLoss: 0,
    discount: 0,
    exchangePayMoney: credit,
    oriExchangeGoodsSales: header,
    oriExchangeGoodsSalesDetailList: returned,
  };
  return [
    EXCHANGES,
    'settlementRefundExchangeSales',
    requestId,
    toJson(sale),
    toJson(lines),
    toJson([]),
    toJson({}),
    ...(typeof payWay === 'string' ? [payWay, false] : [JSON.stringify(payWay), true]),
    '',
    'false',
    '',
    'PART',
    '',
  ] as unknown as BackendCall<typeof EXCHANGES, 'settlementRefundExchangeSales'>;
}
