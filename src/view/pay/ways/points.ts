/** Points pay beside the chosen ways: how many may, what they are worth, and for which goods they count. */

import { toJson } from '@/backend/contract';
import { GOODS, MEMBERS } from '@/backend/contract/classes';
import { FREIGHT_LINE } from '@/backend/contract/goods-record';
import type { Member } from '@/backend/contract/member';
import { app } from '@/core/application';
import { answerTo, refusalIn, silentStore } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { convertToDBData, type Money, toFen, typedFigure } from '@/services/money';
import type { PayDialogState } from '../pay-dialog-state';
import type { PayDialog } from '../pay-screen';
import { dropShares, takeShares, toShare } from './pay-shares';
import { amountRefusal, limitsOf, mostToPay } from './point-limits';

/** The member's level may pay with points, or the paid membership that counts for the sale at hand. */
export function paysWithPoints(member: Member): boolean {
  const { id, memberTypeIdCfg, normalMemberLevelCfg, superMemberLevelCfg } = member;
  const isSuper = app.superMemberId && id === app.msMember?.id;
  return Boolean(memberTypeIdCfg && (normalMemberLevelCfg || (isSuper && superMemberLevelCfg)));
}

export const offersPoints = ({ screen, payable }: PayDialog): boolean => {
  const member = payable.member();
  return member !== null && screen.points?.mayPay(member) === true;
};

/** What the member can still pay with. */
export function pointsLeft({ screen, payable }: PayDialog): number {
  const { taken = 0, takenBack = 0 } = screen.points ?? {};
  return Math.max((payable.member()?.remainPointAmount ?? 0) - taken - takenBack, 0);
}

export function selectMemberPoint(pay: PayDialog): void {
  const { state } = pay;
  const wereOn = state.points !== null;
  clearPoints(state);
  state.paymentMessage = '';
  state.points = wereOn ? null : { typed: '', money: 0, most: mostToPay(limitsOf(pay)) };
}

/** What points may pay changes with what the books pay. */
export function followBooks(pay: PayDialog): void {
  if (pay.state.points) pay.state.points.most = mostToPay(limitsOf(pay));
}

/** Points that were used pay nothing any more, neither for the whole nor for a single line. */
export function clearPoints(state: PayDialogState): void {
  if (state.points) enterPoints(state, '');
}

/** A number that is being typed pays nothing until the store has said what it is worth. */
export function enterPoints(state: PayDialogState, typed: string): void {
  state.points = { typed, money: 0, most: state.points?.most ?? null };
  dropShares(state, 'pointpay');
}

/** A number was typed, and nobody has asked what it is worth, or it was refused. */
export const isUncounted = ({ points }: PayDialogState): boolean =>
  points !== null && points.money === 0 && Number(points.typed) !== 0;

/** A refused number goes, so that the next one doesn't join it. */
function refused(state: PayDialogState, text: string): string {
  enterPoints(state, '');
  return text;
}

/** Takes the typed number. Returns why not: then it pays nothing. */
export function changePoint(pay: PayDialog): string | null {
  const { state, payable } = pay;
  const member = payable.member();
  if (!state.points || !member) return null;
  const typed = state.points.typed.trim();
  enterPoints(state, typed);
  if (typed === '' || Number(typed) === 0) return null;
  const refusal = numberRefusal(pay, typed);
  if (refusal) return refused(state, refusal);
  const limits = limitsOf(pay);
  if (typeof limits === 'string') return limits;
  const credit = pay.screen.points?.worthBefore === 'credit' ? payable.due(state.bargain).credit : 0;
  const worth = answerTo([
    MEMBERS,
    'countSalesMemberPointAmount',
    toJson(member),
    limits.due + credit,
    Number(typed),
  ]);
  if (worth.end !== 'done') return refusalIn(worth);
  if (worth.data === null) return silentStore;
  const money = toFen(Number(convertToDBData(typedFigure(String(worth.data), 2))));
  state.points!.most = mostToPay(limits);
  if (money <= 0) return refused(state, `${typed}积分不能抵现，请重新输入积分`);
  const tooMuch = amountRefusal(money, limits);
  return tooMuch === null ? share(pay, money, Number(typed)) : refused(state, tooMuch);
}

function numberRefusal(pay: PayDialog, typed: string): string | null {
  const left = pointsLeft(pay);
  const points = Number(typed);
  const [least, most] = [setting('minPointNumber'), setting('maxPointNumber')];
  if (points > left)
    return pay.screen.points?.takenBack
      ? `抵扣积分不能大于可用积分${left.toFixed(2)}`
      : `抵扣积分不能大于已有积分${left}`;
  if (points < least) return `最小抵现积分${least}`;
  if (points > most) return `最大抵现积分${most}`;
  return /^\d+$/.test(typed) ? null : '积分值请输入整数';
}

/** The store shares the amount over goods and freight, beside what books pay for them. */
function share(pay: PayDialog, money: Money, points: number): string | null {
  const { state } = pay;
  const open = setting('isMsAcctUseFunc') ? null : toShare(pay);
  if (open) {
    const { lines, goods, freight } = open;
    const shares = answerTo([
      GOODS,
      'calPointExchangeList',
      lines.length > 0 ? toJson(lines) : null,
      toJson(money),
      points,
      toJson(goods),
      toJson(freight),
      toJson(state.shares.freight),
    ]);
    if (shares.end !== 'done') return refusalIn(shares);
    if (!shares.data) return silentStore;
    const told = shares.data.salesGoodsList;
    takeShares(state, 'pointpay', {
      lines: told.filter(({ id }) => id !== FREIGHT_LINE),
      freight: told.find(({ id }) => id === FREIGHT_LINE)?.goodsSalesPayDetailList,
    });
  }
  state.points!.money = money;
  return null;
}
