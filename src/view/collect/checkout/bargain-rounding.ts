/**
 * In the pay dialog cashier and customer agree on a sum. What it takes off the goods belongs to this payment: it is
 * shared over their lines, and the cart never sees it.
 */
import { showBox } from '@/core/screen/message-boxes';
import { setting } from '@/core/settings';
import type { Authoriser } from '@/global/authorisation';
import type { DiscountVerdict } from '@/services/goods/bargaining-limits';
import { ownCostOf } from '@/services/goods/goods-cost';
import { preSaleModel } from '@/services/goods/pre-sale-models';
import { fen, type Money, moneyscale, moneyText, toFen } from '@/services/money';
import { openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { orPayOut } from '@/view/refund/pay-out';
import { bearerOf, type DiscountUser, discountUser, verdictFor } from '../discounts/discount-user';
import { paidBefore, type Sale, type SalesGoodsLine } from '../sale-state';
import { businessName } from './cashier-pay-screen';

/** Sales of goods that are paid whole may be bargained over, where the shop wants that. */
export const isBargainOffered = ({ mode }: Sale): boolean =>
  setting('zeroDiscountEnable') &&
  !['return', 'card', 'service'].includes(mode) &&
  preSaleModel(mode)?.paidInFull !== false;

/** What a sum is agreed on for, as long as its dialog is open. */
export interface Bargaining {
  user: DiscountUser;
  /** What the goods cost, without the part that the member's cards pay. */
  amount: Money;
  /** Nobody gives more than this away. */
  most: Money;
}

const mostOfOneSale = (): Money => setting('posSingleGainslossMoney') * moneyscale();

/** Whether the operator who grants the bargain has credit for it beside the discounts of the cart. */
const creditFor = (sale: Sale, user: DiscountUser, money: Money): DiscountVerdict | undefined =>
  setting('isOpenDiscountPrice')
    ? verdictFor(user, {
        discountType: 'zero',
        beforeDiscountValue: sale.totals.totalPrice,
        discountValue: money,
        goodsList: sale.salesGoodsList,
      })
    : undefined;

/** Null: there is nothing to give away any more, and the cashier has been told. */
export function beginBargaining(sale: Sale, pay: PayDialog, by: Authoriser | null): Bargaining | null {
  const user = discountUser(by);
  const most = mostOfOneSale();
  const credit = Number.isFinite(most) ? creditFor(sale, user, 0) : undefined;
  if (credit?.status === false) {
    showBox({ text: credit.message });
    return null;
  }
  return { user, amount: pay.payable.due(null).exact, most: Math.min(most, credit?.value ?? most) };
}

/** The payment begins anew with the sum agreed on. Returns why not: then it goes on as it was. */
export function agreeOn(
  sale: Sale,
  pay: PayDialog,
  { user, amount }: Bargaining,
  sum: Money | '',
  remarks: string,
): string | null {
  if (sum === '') return '请输入抹零后金额';
  const money = amount - sum;
  if (money - mostOfOneSale() >= fen) return '抹零金额不能大于最大可抹零金额！';
  if (setting('isMustDiscountRemark') && !remarks.trim()) return '请填入备注信息';
  if (sale.returned?.exchange && setting('refundExchangeMoneyFlag') && paidBefore(sale) - sum >= fen)
    return '议价抹零后，商品退换货的销售金额必须大于等于退货金额！';
  const credit = creditFor(sale, user, money);
  if (credit?.status === false) return credit.message;

  const lines = pay.payable.lines(null);
  const given = sharedOver(lines, money);
  if (typeof given === 'string') return given;
  const { account, user: userId, stranger } = bearerOf(user, credit);
  const changes = given.map(({ line, base, share, perUnit }) => [
    line.id,
    {
      amountInZDis: base,
      exField16: perUnit,
      exField17: remarks,
      dealPrice: line.dealPrice - perUnit,
      totalPrice: line.totalPrice - share,
      zDiscountAccountId: account,
      zDiscountUserId: userId,
      ...stranger,
    },
  ]);
  const { remarks: ofSale, isEnterPrinter, proved } = pay.state;
  const bargain = { money, lines: Object.fromEntries(changes), remarks };
  // What was paid before may be more than the sum.
  const screen = orPayOut(pay.screen, pay.payable, businessName(sale), bargain);
  openPayDialog(screen, pay.payable, pay.events, { remarks: ofSale, isEnterPrinter, proved, bargain });
  return null;
}

interface GivenByLine {
  line: SalesGoodsLine;
  /** What the line costs without its coupons and promotions. */
  base: Money;
  share: Money;
  /** Whole money units, so that many of them may miss the share by a little. */
  perUnit: Money;
}

/**
 * Each line gives its part in whole fen, and the last one the rest; none gives more than it costs. What the last can't
 * bear goes to the others. A text: they can't bear it together.
 */
export function sharedOver(lines: readonly SalesGoodsLine[], money: Money): GivenByLine[] | string {
  const given = lines
    .map((line) => ({ line, base: ownCostOf(line), share: 0 }))
    .filter(({ line, base }) => line.dealPrice > 0 && base > 0);
  if (given.length === 0) return '没有可以抹零的商品！';
  const whole = given.reduce((sum, { base }) => sum + base, 0);
  let left = money;
  const take = (from: { base: Money; share: Money }, wanted: Money) => {
    const more = Math.min(wanted, left, from.base - from.share);
    from.share += more;
    left -= more;
  };
  for (const each of given.slice(0, -1)) take(each, toFen((money * each.base) / whole));
  take(given.at(-1)!, left);
  for (const each of given) if (left > 0) take(each, left);
  if (left >= fen) return `商品最多可抹零${moneyText(money - left)}元`;
  return given.map((each) => ({ ...each, perUnit: Math.round(each.share / each.line.salesNumber) }));
}
