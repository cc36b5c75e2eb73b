/** Gift cards pay one after the other: each what is left, up to its balance. */
import { CARDS } from '@/backend/contract/classes';
import type { GiftCard } from '@/backend/contract/ms-card-utils';
import type { PayCardEntry } from '@/backend/contract/pay-parts';
import type { ShopPayWay } from '@/core/application';
import { askAloud } from '@/core/calls/ask-aloud';
import { showBox } from '@/core/screen/message-boxes';
import type { PayDialog } from '../pay-screen';
import { restToPay } from '../received-money';
import { enterPart } from './pay-parts';

/** The card on the reader. */
export const readAndAdd = (pay: PayDialog, way: ShopPayWay): void =>
  add(pay, way, askAloud([CARDS, 'readMsCard', 'pay']));

/** False: there is no such card, and the cashier has been told. */
export function searchAndAdd(pay: PayDialog, way: ShopPayWay, cardNo: string): boolean {
  const card = cardNo ? askAloud([CARDS, 'queryCardByCardNo', cardNo, 'pay']) : null;
  if (!cardNo) showBox({ text: '请输入卡号' });
  add(pay, way, card);
  return Boolean(card);
}

function add(pay: PayDialog, way: ShopPayWay, card: GiftCard | null | undefined): void {
  if (!card) return;
  const { cardNo, id, amount, giftAmount, balance } = card;
  if (pay.state.parts[way.type]?.some(({ key, useMoney }) => key === cardNo && useMoney > 0)) {
    showBox({ text: '该卡已添加，请勿重复添加！' });
    return;
  }
  const record: Omit<PayCardEntry, 'useMoney'> = {
    no: cardNo,
    cardNo,
    id,
    faceValue: amount,
    giftMoney: giftAmount,
    balanceMoney: balance,
  };
  enterPart(pay.state, way, { key: cardNo, name: cardNo, useMoney: restToPay(pay), most: balance, record });
}
