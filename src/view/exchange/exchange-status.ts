/** Whether a sale is being exchanged already, and where that goes on. */
import { EXCHANGES } from '@/backend/contract/classes';
import { app, ownShopId } from '@/core/application';
import { answerLater, answerTo } from '@/core/calls/backend';
import { has } from '@/core/rights';
import type { BoxOptions } from '@/core/screen/message-boxes';
import { leadsTo } from '@/view/records/leads-to';

export const unpaidExchangeText = '此销售单已生成商品退换货记录，但支付异常，请先取消或重新支付。';

export const mayOpenRecords = (): boolean =>
  app.usableTokenList.includes('salesExchangeRecord') && has('salesExchangeRecord');

/** A cashier who may not open these records only reads of the exchange. */
export const toUnpaidExchange = (exchangeNo?: string): BoxOptions =>
  mayOpenRecords() ? leadsTo('exchange', exchangeNo) : { confirm: '关闭' };

/** "fail": the store has a bill for goods of this sale that nobody has paid. */
export const exchangeStatus = (salesNo: string) =>
  answerTo([EXCHANGES, 'checkGoodsSalesRefundExchangeStatus', salesNo]);

/**
 * The bill whose new goods this sale is; empty when it belongs to none, null when nobody says. The store finds bills by
 * numbers of their own, so all of them are looked through.
 */
export async function billOf(salesNo: string, isPaid: boolean): Promise<string | null> {
  const answer = await answerLater([
    EXCHANGES,
    'queryGoodsSalesRefundExchangeList',
    ownShopId(),
    '',
    '',
    '',
    '',
    '',
    '',
    0,
    2000,
    isPaid ? 'true' : 'false',
    'false',
  ]);
  if (answer.end !== 'done') return null;
  const bills = answer.data?.goodsSalesList ?? [];
  return bills.find(({ goodsSalesId }) => goodsSalesId === salesNo)?.exchangeNo ?? '';
}
