/**
 * The same goods don't come back a second time, for money or for other goods, before it is known what became of the
 * first return.
 */
import { doneSince } from '@/services/sent-once';
import { exchangeOnce } from '@/view/exchange/left-exchange';
import { exchangedOnce } from '@/view/goods-exchange/exchanged-once';
import { inBox, type Refusal } from '@/view/pay/pay-screen';
import { givenUp } from '@/view/pay/settle-run';
import { hangsOn, type Kinds, seeToUnanswered } from '@/view/submissions/finish-unanswered';
import { goodsReturnOnce } from './left-return';
import type { Refund, RefundCheck } from './refund';

/** Goods of a sale as the screen has read them: those that have come back since still stand among them. */
export interface ReadGoods {
  /** What `donePlace` said when they were read. */
  readAt: number;
}

const forMoney = [goodsReturnOnce, exchangeOnce];

async function isKnownOf(
  kinds: Kinds,
  { readAt }: ReadGoods,
  { sale }: Pick<Refund, 'sale'>,
): Promise<Refusal | null> {
  if (!sale) return null;
  if (doneSince(readAt).some(hangsOn(kinds, sale.salesNo)))
    return inBox('该销售单刚办理过退货或换货，可退数量已经变化。请退出后重新选择该销售单。', 'warning');
  return (await seeToUnanswered(kinds, sale.salesNo)) ? givenUp : null;
}

export const notLeftOpen =
  (read: ReadGoods): RefundCheck =>
  (refund) =>
    isKnownOf([...forMoney, exchangedOnce], read, refund);

/** An exchange of goods finds out by itself what became of an earlier one, so only returns for money are looked at. */
export const notLeftOpenForMoney = (swap: ReadGoods & Pick<Refund, 'sale'>) =>
  isKnownOf(forMoney, swap, swap);
