/**
 * A till that dies before a customer has paid leaves his sale open, and his goods are scanned anew: then they stand in
 * several sales, of which he pays one.
 */

import dayjs from 'dayjs';
import { GOODS } from '@/backend/contract/classes';
import type { GoodsSales } from '@/backend/contract/sales-record';
import { answerLater } from '@/core/calls/backend';
import { dayOf } from '@/core/dates';
import { isReturn } from '@/view/slips/stored-receipt';
import { tillDocuments } from './till-documents';

/** Sales that are no further apart than this may be one customer's. */
const minutes = 30;

/** This till's sales around a moment: those that are paid, or those that are open. Null: the store doesn't say. */
export async function salesAround(moment: dayjs.ConfigType, paid: boolean): Promise<GoodsSales[] | null> {
  const [begin, end] = [-minutes, minutes].map((apart) => dayjs(moment).add(apart, 'minute'));
  const answer = await answerLater(tillDocuments(dayOf(begin), dayOf(end), paid));
  if (answer.end !== 'done') return null;
  const isNear = ({ salesDate }: GoodsSales) => Math.abs(dayjs(salesDate).diff(moment, 'minute')) <= minutes;
  return (answer.data?.goodssales ?? []).filter((sale) => !isReturn(sale) && isNear(sale));
}

/** What was sold, in whatever order. Null: the store doesn't say. */
async function goodsOf({ salesNo, salesdepartId = '' }: GoodsSales): Promise<string | null> {
  const answer = await answerLater([
    GOODS,
    'queryGoodsSalesDetailBySalesNo',
    true,
    salesNo,
    salesdepartId,
    '',
  ]);
  const lines = answer.end === 'done' ? answer.data?.goodssalesDetail : undefined;
  if (!lines) return null;
  return lines
    .map(({ goodsId, salesNumber, dealPrice }) => [goodsId, salesNumber, dealPrice].join())
    .sort()
    .join(';');
}

/** Goods are scanned anew only after their first sale was left, and not for another member. */
const mayReplace = (sale: GoodsSales) => (other: GoodsSales) =>
  other.duePay === sale.duePay &&
  !dayjs(other.salesDate).isBefore(sale.salesDate) &&
  (!sale.memberId || !other.memberId || sale.memberId === other.memberId);

/** The sale that sold the same goods soon afterwards, and is paid. It may be this one itself. */
export async function paidInPlaceOf(sale: GoodsSales): Promise<GoodsSales | null> {
  const paid = (await salesAround(sale.salesDate, true)) ?? [];
  const itself = paid.find(({ salesNo }) => salesNo === sale.salesNo);
  if (itself) return itself;
  const alike = paid.filter(mayReplace(sale));
  const goods = alike.length > 0 ? await goodsOf(sale) : null;
  for (const each of alike) if (goods !== null && (await goodsOf(each)) === goods) return each;
  return null;
}
