/** What gift cards and service cards must pass before they may be paid. */

import { toJson } from '@/backend/contract';
import { CARDS, SERVICES } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo, refusalIn, type Undone } from '@/core/calls/backend';
import { leave } from '@/core/screen/navigation';
import { runOperation } from '@/core/screen/operations';
import type { ServiceLine } from '../sale-state';
import { type CartCheck, guideMissing, memberWanted, type Stop, told } from './cart-check';

/**
 * Null for a sale of another mode, so the check can stand in the list for all carts. The tests
 * that need only the cart come first: the store is asked about a cart that has cards, a guide
 * where one is wanted, and no number twice.
 */
export const cardSaleFits: CartCheck = (sale) => {
  const { cardGoodsList: cards, mode } = sale;
  if (mode !== 'card') return null;
  if (cards.length === 0) return told('', '当前没有订单，请先输入礼品卡!', 'warning');
  const guide = guideMissing(sale, 'card');
  if (guide) return guide;
  // A card is a repeat if its number first occurs at an earlier place. For 1, 1, 2, 2 the last
  // repeat is at place 3, so 2 is named.
  const twice = cards.findLast(
    (card, place) => cards.findIndex((each) => each.cardNo === card.cardNo) < place,
  );
  if (twice) return told('', `卡号:${twice.cardNo} 相同不能重复销售`);
  return heldCards(cards);
};

/** An unpaid order may hold the cards: it is paid or cancelled in the list of card orders. */
function heldCards(cards: unknown[]): Stop | null {
  // Without an answer the cards can't be known to be free, so silence stops the sale just as a
  // refusal does.
  const held = answerTo([CARDS, 'queryCardListByCardInfo', toJson(cards)]);
  if (held.end !== 'done') return told('', refusalOf(held));
  const { data } = held;
  if (!data) return null;
  const onConfirm = () => {
    leave('showCurrentMachine', 'false');
    leave('notPayCardNos', data.cardNos);
    runOperation('redirectPath', '/pay/card-list');
  };
  const buttons = { confirm: '去重试或取消订单', cancel: '关闭', cancelFirst: true, onConfirm };
  // There is no `goesOn`: confirming leads to the card orders and not on to the payment.
  return { box: { text: data.salesErrInfo, kind: 'error', ...buttons } };
}

/** After silence the cashier may simply try again. */
const refusalOf = (answer: Undone): string =>
  `${refusalIn(answer)}${answer.end === 'unknown' ? '：未能核对，请再次收款' : ''}`;

/**
 * The member comes before the store's limit, which is asked for by his id.
 */
export const serviceSaleFits: CartCheck = (sale) => {
  const { salesServiceList: services, mode } = sale;
  if (mode !== 'service') return null;
  if (services.length === 0) return told('', '当前没有订单，请先选购服务!', 'warning');
  const member = app.msMember;
  if (!member) return memberWanted('', '请输入会员信息');
  const guide = guideMissing(sale, 'service');
  if (guide) return guide;
  const limit = purchaseLimit(member.id, services);
  if (limit) return told('操作提示', limit, 'warning');
  // The flag is a text, so only 'true' counts.
  const membersOnly = services.findLast(({ limitMemberPurchase }) => limitMemberPurchase === 'true');
  if (membersOnly && member.typeId === '00')
    return told('', `服务${membersOnly.cardName}限制会员购买,${member.mobile}为潜在会员,请先补充会员信息`);
  const beyond = services.map(stockLimit).find(Boolean);
  return beyond ? told('', beyond) : null;
};

/**
 * An empty text means no objection. A successful answer refuses too if its `info` has words, and
 * these are shown as they are.
 */
function purchaseLimit(memberId: string, services: ServiceLine[]): string {
  const limit = answerTo([SERVICES, 'checkServerLimitSaleCount', memberId, toJson(services)]);
  return limit.end === 'done' ? limit.info : refusalOf(limit);
}

/** Services at an automatic discount are limited for each member and for the shop. */
function stockLimit({ id, cardName, cardNumber, autoDiscount, ...limits }: ServiceLine): string {
  if (!autoDiscount) return '';
  // A missing limit and 0 both mean that the member is not limited.
  const forMember = Number(limits.memberLimitNum ?? 0);
  if (forMember && forMember < cardNumber)
    return `服务卡${id}[${cardName}]会员单次可购买数量为${forMember}张`;
  // Here 0 means sold out, so a missing figure becomes infinity and not 0. With 2 left and 3
  // wanted, the text names the 2.
  const inShop = Number(limits.officeLimitBalanceNum ?? Number.POSITIVE_INFINITY);
  if (inShop <= 0) return `服务卡${id}[${cardName}]门店可售数量已经售完`;
  return inShop < cardNumber ? `服务卡${id}[${cardName}]门店可售数量只剩下${inShop}张` : '';
}
