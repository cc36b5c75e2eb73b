/** Gift cards are sold: by one of their two numbers, or from the reader. */
import { CARDS } from '@/backend/contract/classes';
import type { GiftCard } from '@/backend/contract/ms-card-utils';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { cleanCode } from '@/services/goods/codes';
import { choose } from '../cart/add-to-cart';
import type { Cashier } from '../cashier';
import { mayBuy, refuse } from '../refused-entry';
import type { Sale } from '../sale-state';

/** Enter in the entry field. */
export async function queryCardBase(cashier: Cashier): Promise<void> {
  const cardNo = cleanCode(cashier.screen.barCode);
  if (cardNo && mayBuy(cashier)) addCard(cashier, answerTo([CARDS, 'queryCardByCardNo', cardNo, 'buy']));
}

/** The card on the reader. */
export function readCardSuccess(cashier: Cashier): void {
  if (mayBuy(cashier)) addCard(cashier, answerTo([CARDS, 'readMsCard', 'buy']));
}

/** A card has two numbers: whether it is on the list already, only the card itself says. */
function addCard(cashier: Cashier, answer: Answer<GiftCard>): void {
  const { sale, screen } = cashier;
  const card = answer.end === 'done' ? answer.data : null;
  const isListed = sale.cardGoodsList.some(({ cardCert }) => card && cardCert === card.cardCert);
  if (!card || isListed) {
    const text = card ? '该卡已添加，请勿重复添加！' : (refusalIn(answer) ?? '没有查找到数据');
    refuse(cashier, { title: '操作提示', text, kind: 'warning' });
    return;
  }
  sale.lastOrder = null;
  sale.cardGoodsList.push({ ...card });
  choose(sale, sale.cardGoodsList.at(-1));
  Object.assign(screen, { barCode: '', notice: '' });
}

export function removeCard(sale: Sale): void {
  const place = sale.cardGoodsList.findLastIndex(({ checked }) => checked);
  if (place < 0) return;
  sale.cardGoodsList.splice(place, 1);
  choose(sale, sale.cardGoodsList[Math.min(place, sale.cardGoodsList.length - 1)]);
}
