/** The checks of a payment that every screen makes. What only one screen asks stands in its own setting. */
import type { ShopPayWay } from '@/core/application';
import { setting } from '@/core/settings';
import { firstWay, missingText, proofWays } from '@/global/member-proof/proof-uses';
import { totallength } from '@/services/display-filters';
import { moneyText } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import { asksProof, unprovedWay } from './account-proofs';
import { codeRefusal } from './online/payment-code';
import { chosenWays } from './pay-dialog-state';
import { inBox, inLine, type PayDialog, type Refusal, type SettleCheck } from './pay-screen';
import { keysOf } from './payable';
import { dueNow, moneyOf, pointsMoney, receivedRefusal, toPay } from './received-money';
import { fromBooks, mostOfBooks, newSplit, onlyFreightLeft, takeSplit } from './ways/pay-from-books';
import { partsKind, partsWay, theirSumDiffers } from './ways/pay-parts';
import { sharedOverGoods } from './ways/pay-shares';
import { chosenOnlineWay, chosenWaysOf, isChosen, isOnline } from './ways/pay-way-choice';
import { changePoint } from './ways/points';
import { comesTo } from './ways/static-code-receipts';

/** Nothing is received while money goes back, and so nothing is asked about it. */
export function receivedMoneyFits(pay: PayDialog): Refusal | null {
  const refusal = pay.screen.paysBack ? null : receivedRefusal(pay);
  if (refusal === null) return null;
  // Cash is rounded: points that paid all of it may be more than a phone has to pay.
  const tooManyPoints = pointsMoney(pay.state) > 0 && toPay(pay) < 0 ? changePoint(pay) : null;
  return inLine(tooManyPoints ?? refusal);
}

/** What one of the chosen pay ways still lacks; null for nothing. */
export type WayCheck = (pay: PayDialog, way: ShopPayWay) => string | null;

/** All chosen ways are asked, in the order of choice; of what they lack the cashier is told the last. */
export const eachWay =
  (...checks: WayCheck[]): SettleCheck =>
  (pay) => {
    const ways = chosenWaysOf(pay);
    const lacking = keysOf(chosenWays(pay.state))
      .flatMap((key) => ways.filter(({ type }) => type === key))
      .flatMap((way) => checks.map((check) => check(pay, way)))
      .findLast((text) => text !== null);
    return lacking ? inLine(lacking) : null;
  };

const notes: Record<string, string> = {
  moneyticket: '请输入代金券供货商或使用品牌备注或代金券号',
  app_pay: '请输入网上订单交易号',
};

/** Vouchers and web orders can only be traced by what the cashier notes about them. */
export const remarksGiven: WayCheck = ({ state }, { type }) =>
  state.remarks.trim() ? null : (notes[type] ?? null);

/** A phone that has nothing to pay needs no code. */
export const paymentCodeFits: WayCheck = (pay, way) =>
  isOnline(way) && moneyOf(pay, way.type) > 0 ? codeRefusal(pay, way, pay.state.authcode) : null;

/** Some shops take gift cards beside anything but a phone. */
export const cardsBesidePhone: WayCheck = (pay, { type }) =>
  type === 'card_pay' && setting('posCardPayAndOnlinePay') && chosenOnlineWay(pay)
    ? '礼金卡支付不能与在线支付组合支付,请选择其他支付方式'
    : null;

/** The store's records take so many characters; a Chinese one counts as two. `told` is what the cashier reads. */
export const remarksWithin =
  (length: number, told = length): SettleCheck =>
  ({ state }) =>
    totallength(state.remarks) > length ? inBox(`备注信息不能超出${told}字`, 'warning') : null;

/** A member's money is taken from nobody else. */
export const memberKnown: WayCheck = ({ payable }, { type }) =>
  isMembersMoney(type) && !payable.member() ? '请先输入会员信息!' : null;

/** Where the shop wants that, a member proves himself before his money is taken. */
export const memberProved: SettleCheck = (pay) => {
  const way = unprovedWay(pay);
  const use = way && asksProof(pay, way);
  if (!use) return null;
  const offered = proofWays(use, pay.payable.member()!);
  return inLine(missingText(use, firstWay(use, offered) ?? offered[0]!));
};

/** Amounts that were typed last are shared among the books before anything is counted. */
export const booksShared: SettleCheck = (pay) => {
  for (const way of chosenWaysOf(pay).filter((each) => partsKind(each) === 'books')) {
    const split = newSplit(pay, way);
    if (typeof split === 'string') return inLine(split);
    if (split && split.money < moneyOf(pay, way.type)) return inLine(mostOfBooks(split));
    if (split) takeSplit(pay, way, split);
  }
  return null;
};

/** A way that is paid in parts has all of them. */
export const partsComplete: WayCheck = (pay, way) => {
  const kind = partsKind(way);
  const parts = pay.state.parts[way.type] ?? [];
  const money = moneyOf(pay, way.type);
  const lacks = kind ? partsWay(kind).lacks(parts, money, way) : null;
  const differs = kind === 'receipts' && pay.screen.receipts?.exactly && !comesTo(pay, money, parts);
  return lacks ?? (differs ? theirSumDiffers : null);
};

/** No stored value but that of the member's card pays for the freight, also where points have paid for the goods. */
export const booksPayNoFreight: SettleCheck = (pay) =>
  fromBooks(pay.state) > dueNow(pay).total - sharedOverGoods(pay.state, 'pointpay')
    ? inLine(onlyFreightLeft)
    : null;

/**
 * What points may pay changes with the other ways, so they are counted once more. Where they are worth another amount
 * now, the cashier reads it first: the customer pays what he was told.
 */
export const pointsFit: SettleCheck = (pay) => {
  const { points } = pay.state;
  if (!points) return null;
  const refusal = Number(points.typed) === 0 ? '请输入抵扣积分!' : changePoint(pay);
  if (refusal !== null) return inLine(refusal);
  const money = pointsMoney(pay.state);
  const isSeen = money === points.money;
  const changed = isSeen ? null : inLine(`积分现在抵${moneyText(money)}元，请核对待收金额后再确认`);
  return receivedMoneyFits(pay) ?? changed;
};

const leastSelfPay = 50;

export const selfPayWorth: SettleCheck = (pay) =>
  isChosen(pay, 'self_pay') && moneyOf(pay, 'self_pay') < leastSelfPay
    ? inLine('线下自助付款支付方式金额必须大于0元')
    : null;

/** One way is no combination, unless it is made of parts. */
export function severalWays(pay: PayDialog): Refusal | null {
  const ways = chosenWaysOf(pay);
  const isComplete = !pay.state.combinationPay || ways.length > 1 || ways.some(partsKind);
  return isComplete ? null : inLine('请选择至少两种支付方式!');
}
