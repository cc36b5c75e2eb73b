/*
 * Follows stored sales after the till has left them: an unpaid sale that is settled later, and a
 * return whose refund hangs at the payment provider. Each test starts from `leaveUnpaid`, has the
 * provider charge a scanned code, and then settles or books with the transaction id it got. The
 * store counts money with four decimals and the provider with two, so 35000 here and 350 there are
 * the same 3.50.
 */
import { expect, test } from 'vitest';
import { type ClassName, type MethodName, toJson } from '@/backend/contract';
import { GOODS, PAYMENT } from '@/backend/contract/classes';
import type { PayQuery, PayRefund, ScanPayRequest } from '@/backend/contract/pay-ment';
import type { ReturnHeader } from '@/backend/contract/returns';
import type { RepaidSale } from '@/backend/contract/stored-sales';
import { answerTo, ask, type BackendCall } from '@/core/calls/backend';
import { book, goodsOf, lineOf, sell, useStore } from './testing/own-store';

useStore();

const MILK = '6999010100043';
const milk = () => goodsOf(MILK)[0]!;

/** One bottle for 3.50, where a phone was to pay. */
function leaveUnpaid() {
  const due = 35000;
  const lines = [lineOf(MILK, 1, due)];
  return sell({ info: { realPay: due, receivedMoney: due, duePay: due }, lines, payWay: 'wxpay' }).salesNo;
}

const detail = (salesNo: string) => ask([GOODS, 'queryGoodsSalesDetailBySalesNo', true, salesNo, '', ''])!;

/**
 * The dates and the page size are wide enough to cut nothing off, so only the text and the
 * finished flag decide which sales are listed.
 */
const numbers = (finished: 'true' | 'false', text = '') =>
  ask([
    GOODS,
    'queryGoodsSalesInfoList',
    true,
    '',
    text,
    '',
    '',
    '2000-01-01',
    '2100-01-01',
    0,
    2000,
    '',
    true,
    finished,
  ] as unknown as BackendCall<typeof GOODS, 'queryGoodsSalesInfoList'>)!.goodssales.map(
    ({ salesNo }) => salesNo,
  );

/**
 * Gives the reason of a refusal and otherwise how the call ended, so that success reads "done" and
 * can stand in the same table as the reasons.
 */
function refusalOf<C extends ClassName, M extends MethodName<C>>(call: BackendCall<C, M>): string {
  const answer = answerTo(call);
  return answer.end === 'refused' ? answer.info : answer.end;
}

test('an unpaid sale is paid after all: once, and by phone only with money that the provider holds', () => {
  const salesNo = leaveUnpaid();
  const repay = (requestId: string, payWay: string, payId = '', tradeId = '') => {
    // Reads the sale anew for each try, so the header and lines sent are those now stored.
    const { goodssales, goodssalesDetail } = detail(salesNo);
    return refusalOf([
      GOODS,
      'repeatSettlementSales',
      requestId,
      toJson(goodssales as RepaidSale),
      payWay,
      false,
      '',
      tradeId,
      '',
      payId,
      '',
      'false',
      toJson(goodssalesDetail),
    ] as unknown as BackendCall<typeof GOODS, 'repeatSettlementSales'>);
  };
  expect([numbers('true', salesNo), numbers('false', salesNo)]).toEqual([[], [salesNo]]);
  expect(repay('r1', 'wxpay', 'p2', 'made up')).toBe('支付平台没有该笔收款');

  const charge = {
    reqsn: salesNo,
    payWay: 'wxpay',
    payId: 'p2',
    trxamt: 350,
    authcode: '130000000000000001',
  };
  const { trxid } = ask([PAYMENT, 'scanpay', toJson(charge as ScanPayRequest)])!;
  // The transaction is real but was charged under `p2`; the payment id has to match too.
  expect(repay('r1', 'wxpay', 'p3', trxid)).toBe('支付平台没有该笔收款');
  expect(repay('r1', 'wxpay', 'p2', trxid)).toBe('done');
  // Repeating the request that paid is harmless, while a new request meets a sale already paid.
  expect([repay('r1', 'wxpay', 'p2', trxid), repay('r2', 'cash')]).toEqual(['done', '单据已支付完成']);
  expect([numbers('true', salesNo), numbers('false', salesNo)]).toEqual([[salesNo], []]);
  expect(ask([GOODS, 'queryGoodsSalesAllGoodsSalesPay', salesNo])).toMatchObject([
    { id: 'p2', info2: trxid, payMoney: 35000 },
  ]);
  expect(refusalOf([GOODS, 'cancelSettlementSalesNoPay', salesNo])).toBe('单据已支付，不能取消');
});

// The end of the scanned code decides how the refund turns out. Only with 98 does the money reach
// the customer, and then the return can no longer be revoked.
test.each([
  ['98', '0000', '款项已退回顾客，不能撤销'],
  ['99', '4', 'done'],
  ['90', '1', 'done'],
])(
  'a refund to a phone that ends in %s hangs, then is "%s"; revoking the return: %s',
  (ending, later, end) => {
    const salesNo = leaveUnpaid();
    const payId = `${salesNo}-1`;
    const charge = {
      reqsn: salesNo,
      payWay: 'wxpay',
      payId,
      trxamt: 350,
      authcode: `1300000000000000${ending}`,
    };
    const { trxid } = ask([PAYMENT, 'scanpay', toJson(charge as ScanPayRequest)])!;
    ask(book(salesNo, trxid));
    const shelf = milk().quantity!;

    const found = ask([GOODS, 'queryReturnGoodsSalesDetailBySalesNo', salesNo, '', 'all', 'refund'])!;
    // A return carries its amounts as negative numbers.
    const money = { duePay: -35000, realPay: -35000, receivedMoney: -35000, gainsLoss: 0, discount: 0 };
    const header: ReturnHeader = { ...found.goodssales, ...money };
    const lines = found.goodssalesDetail.map((line) => ({ ...line, salesReturnNo: 1 }));
    const request = [
      GOODS,
      'refundSettlementSales',
      'back',
      toJson(header),
      toJson(lines),
      false,
      'wxpay',
      'FULL',
      '1',
    ] as unknown as BackendCall<typeof GOODS, 'refundSettlementSales'>;
    const back = ask(request)!;
    // Asks under the number of the return, together with the transaction id of the original
    // payment.
    const query = { reqsn: back.salesNo, payWay: 'wxpay', payId: '', oldtrxid: trxid!, salesDate: '' };
    ask([
      PAYMENT,
      'refund',
      toJson({ ...query, trxamt: 350, salesRefundOrderNo: back.salesNo } as PayRefund),
    ] as unknown as BackendCall<typeof PAYMENT, 'refund'>);
    // The first query must find the refund still open; only the next one brings the final state.
    expect(ask([PAYMENT, 'queryManyRefund', toJson(query as PayQuery)])?.trxstatus).not.toBe('0000');
    const told = ask([PAYMENT, 'queryRefund', toJson(query as PayQuery)])!;
    expect(told.trxstatus === '0000' ? told.trxstatus : told.payStatus).toBe(later);

    // The bottle is back on the shelf at once, while the return itself stays unfinished until the
    // money is settled.
    expect([milk().quantity, numbers('false', back.salesNo)]).toEqual([shelf + 1, [back.salesNo]]);
    expect(refusalOf([GOODS, 'cancelRefundSettlementSalesNoPay', back.salesNo])).toBe(end);
    if (end !== 'done') return;
    // Revoking takes the bottle off the shelf again. The request id stays with the revoked return,
    // but the original sale may be returned anew.
    expect([milk().quantity, numbers('false', back.salesNo)]).toEqual([shelf, []]);
    expect(refusalOf(request)).toBe('退货单已撤销');
    expect(refusalOf([GOODS, 'validReturnSalesOrder', salesNo, 'all', 'refund'])).toBe('done');
  },
);
