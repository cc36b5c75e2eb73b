/** The same goods don't come back a second time, for money or for others, before it is known what became of the first. */
import { exchangeOnce } from '@/view/exchange/left-exchange';
import { exchangedOnce } from '@/view/goods-exchange/exchanged-once';
import type { Refusal } from '@/view/pay/pay-screen';
import { givenUp } from '@/view/pay/settle-run';
import { type Kinds, seeToUnanswered } from '@/view/unbooked/finish-unanswered';
import { goodsReturnOnce } from './left-return';
import type { Refund, RefundCheck } from './refund';

const forMoney = [goodsReturnOnce, exchangeOnce];

const isKnownOf = async (kinds: Kinds, { sale }: Pick<Refund, 'sale'>): Promise<Refusal | null> =>
  sale && (await seeToUnanswered(kinds, sale.salesNo)) ? givenUp : null;

export const notLeftOpen: RefundCheck = (refund) => isKnownOf([...forMoney, exchangedOnce], refund);

/** Whoever swaps goods learns by himself what became of an earlier swap. */
export const notLeftOpenForMoney = (swap: Pick<Refund, 'sale'>) => isKnownOf(forMoney, swap);
