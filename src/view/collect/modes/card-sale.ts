/** Gift cards are sold: by one of their two numbers, or from the reader. */
import type { GiftCard } from '@/backend/contract/ms-card-utils';
import { app } from '@/core/application';
import { type Answer, answerTo, refusalIn } from '@/core/calls/backend';
import { showBox } from '@/core/screen/message-boxes';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { choose } from '../cart/add-to-cart';
import type { Cashier } from '../cashier';
import { cleanCode } from '../goods/scanned-code';
import type { Sale } from '../sale-state';

const CARDS = 'com.qom.pos.card.MsCardUtils';

/** Enter in the entry field. */
export async function queryCardBase(cashier: Cashier): Promise<void> {
  const cardNo = cleanCode(cashier.screen.barCode);
  if (!cardNo || !(await isMemberKnown())) return;
  addCard(cashier, answerTo([CARDS, 'queryCardByCardNo', cardNo, 'buy']));
}

/** The card on the reader. */
export async function readCardSuccess(cashier: Cashier): Promise<void> {
  if (await isMemberKnown()) addCard(cashier, answerTo([CARDS, 'readMsCard', 'buy']));
}

async function isMemberKnown(): Promise<boolean> {
  if (!setting('isMustMemberSales') || app.msMember) return true;
  await showBox({ title: '操作提示', text: '请先输入会员', kind: 'warning' }).answer;
  runIfOffered('resetAccount');
  return false;
}

/** A card has two numbers: whether it is on the list already, only the card itself says. */
function addCard({ sale, screen }: Cashier, answer: Answer<GiftCard>): void {
  const card = answer.end === 'done' ? answer.data : null;
  const isListed = sale.cardGoodsList.some(({ cardCert }) => card && cardCert === card.cardCert);
  const refusal = isListed
    ? '该卡已添加，请勿重复添加！'
    : card
      ? ''
      : (refusalIn(answer) ?? '没有查找到数据');
  screen.notice = refusal;
  if (!card || refusal) {
    showBox({ title: '操作提示', text: refusal, kind: 'warning' });
    return;
  }
  sale.lastOrder = null;
  sale.cardGoodsList.push({ ...card });
  choose(sale, sale.cardGoodsList.at(-1));
  screen.barCode = '';
}

export function removeCard(sale: Sale): void {
  const place = sale.cardGoodsList.findLastIndex(({ checked }) => checked);
  if (place < 0) return;
  sale.cardGoodsList.splice(place, 1);
  choose(sale, sale.cardGoodsList[Math.min(place, sale.cardGoodsList.length - 1)]);
}
