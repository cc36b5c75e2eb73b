/** A discount that was typed: limits are looked at first, and the cart changes when nobody refuses. */

import { toJson } from '@/backend/contract';
import { GOODS } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { answerTo } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import type { DiscountVerdict } from '@/services/goods/bargaining-limits';
import { fen, type Money, moneyText } from '@/services/money';
import { newReleased, type Sale, type SalesGoodsLine } from '../sale-state';
import { billPrices } from './bill-discount';
import { bearerOf, type DiscountUser, discountUser, verdictFor } from './discount-user';
import type { Discount } from './open-discount';

interface DiscountRemark {
  /** One of the shop's remarks, by its key. */
  chosen: string;
  typed: string;
}

/** Gives the chosen line, or the bill, its new price. Returns why not: then the cart is as it was. */
export function grantDiscount(
  sale: Sale,
  discount: Discount,
  price: Money,
  remark: DiscountRemark,
): string | null {
  const remarks = remarkText(remark);
  if (setting('isMustDiscountRemark') && !remarks) return '请填入备注信息';
  const refusal = aboveSoldPrice(sale, discount, price) ?? belowOwnRight(discount, price);
  if (refusal !== null) return refusal;
  const user = discountUser(discount.by);
  const verdict = limitOf(sale, discount, price, user);
  if (verdict?.status === false) return verdict.message;

  const { entry, lines } = discount;
  const prices =
    entry.of === 'line'
      ? [price]
      : billPrices(
          lines.map(({ base }) => base),
          price,
        );
  const { account, user: userId, stranger } = bearerOf(user, verdict);
  const borne = {
    discountAccountId: account,
    // Services name who answers for the discount also where no limit holds.
    discountUserId: sale.mode === 'service' ? user.id : userId,
    discussRemark: undefined,
    ...stranger,
  };
  const common = {
    ...(entry.borneByPartner ? {} : borne),
    remarks,
    exField5: setting('isMustDiscountRemarkSelect') ? remark.chosen : undefined,
  };
  const changes = new Map<unknown, Partial<SalesGoodsLine>>(
    lines.map(({ line, priced }, place) => [line, { ...priced(prices[place]!, entry.of), ...common }]),
  );
  const tooLow = belowLowestPrice(sale.salesGoodsList.map((line) => ({ ...line, ...changes.get(line) })));
  if (tooLow !== null) return tooLow;
  for (const [line, fields] of changes) Object.assign(line as object, fields);
  sale.released = newReleased();
  return null;
}

/** The shop may have its reasons in a list; the cashier adds what they don't say. */
function remarkText({ chosen, typed }: DiscountRemark): string {
  const listed = setting('isMustDiscountRemarkSelect') && app.mapDict.discount_remark?.[chosen];
  return `${listed || ''}${typed.trim()}`;
}

/** Whoever hands goods back never gets more for them than they were sold for. */
const aboveSoldPrice = ({ mode }: Sale, { base }: Discount, price: Money): string | null =>
  mode === 'return' && price - base.price >= fen
    ? `退货金额不能高于售出金额${moneyText(base.price)}元`
    : null;

/** Where another operator has lent his right, only the back office knows the limit. */
function belowOwnRight({ entry, by, base }: Discount, price: Money): string | null {
  if (by || (entry.limit === 'guest' && !setting('posCustomerDiscountIsTokenImpact'))) return null;
  const ratio = Number.parseFloat(String(app.userToken[entry.lowest ?? entry.right])) || 0;
  const least = Math.round(base.price * ratio);
  return least - price >= fen ? `超出您的折扣权限，最低可改为${moneyText(least)}元` : null;
}

function limitOf(
  { salesGoodsList }: Sale,
  { entry, lines, base }: Discount,
  price: Money,
  user: DiscountUser,
): DiscountVerdict | undefined {
  if (!entry.limit) return undefined;
  const chosen = entry.of === 'line' ? lines[0]!.line : null;
  return verdictFor(user, {
    discountType: entry.limit,
    beforeDiscountValue: base.price,
    discountValue: base.price - price,
    goodsList: salesGoodsList.filter((line) => line !== chosen),
    ...(chosen && { selectGoods: { salesNumber: base.units } }),
  });
}

/** The store names the goods and their lowest prices. Without its answer every price passes. */
function belowLowestPrice(lines: SalesGoodsLine[]): string | null {
  const prices = lines
    .filter(({ dealPrice, ispromotion }) => dealPrice > 0 && ispromotion !== '1')
    .map(({ goodsId, dealPrice }) => ({ goodsId, dealPrice }));
  if (prices.length === 0) return null;
  const answer = answerTo([GOODS, 'batchCheckMinPrice', toJson(prices)]);
  if (answer.end !== 'refused') return null;
  return answer.info.replace(/<br\s*\/?>/gi, '\n').replace(/<[^>]*>/g, '') || '低于商品最低售价';
}
