/** What the shop lets its people bargain away, and what of it they have used. */
import type { BargainingRecord } from '@/backend/contract/goods-base-utils';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { YUAN } from '../../money';

/** Nothing for an operator without credit: his rights alone limit him. */
export const discountLimit = (db: Db, operatorId: string): BargainingRecord | null =>
  first<BargainingRecord>(
    db,
    `select id, discussType, goodsAmountLimit, goodsRateLimit, orderAmountLimit, orderRateLimit,
       discountAccount.balance as shopCreditLimitBalance, discountCredit.balance as userCreditLimitBalance
     from discountAccount join discountCredit on accountId = id where operatorId = ?`,
    operatorId,
  ) ?? null;

/**
 * Gives null for unknown goods as well as for a kind that has no line discount set.
 */
export const lineDiscountOf = (db: Db, goodsId: string): string | null =>
  first<{ lineDiscount: string }>(
    db,
    'select lineDiscount from goods join goodsKind using (kindCode) where id = ?',
    goodsId,
  )?.lineDiscount ?? null;

/**
 * Gathers all the lines that are too cheap before it refuses, so that the cashier sees them in one
 * message.
 */
export function checkLowestPrices(db: Db, prices: { goodsId: string; dealPrice: number }[]): void {
  const refused = prices.flatMap(({ goodsId, dealPrice }) => {
    // A row comes back only if the lowest price is above the deal price. A price equal to the
    // lowest one passes, and so do goods that the table doesn't know.
    const goods = first<{ goodsName: string; lowestPrice: number }>(
      db,
      'select goodsName, lowestPrice from goods where id = ? and lowestPrice > ?',
      goodsId,
      dealPrice,
    );
    return goods ? [`【${goods.goodsName}】最低售价<b>${(goods.lowestPrice / YUAN).toFixed(2)}</b>元`] : [];
  });
  // Goods on several lines give the same text, which the set reduces to one.
  if (refused.length > 0) throw new Refusal([...new Set(refused)].join('<br/>'));
}

/** A paid sale uses up the credit of those who granted its discounts. */
export function useDiscountCredit(db: Db, { linesJson }: { linesJson: string }): void {
  // Takes the money off twice: from the account as a whole and from the credit that this operator
  // has in it. Without an account nobody granted anything, and nothing changes.
  const use = (accountId: string | undefined, operatorId = '', money: number) => {
    if (!accountId) return;
    change(db, 'update discountAccount set balance = balance - ? where id = ?', money, accountId);
    change(
      db,
      'update discountCredit set balance = balance - ? where accountId = ? and operatorId = ?',
      money,
      accountId,
      operatorId,
    );
  };
  for (const line of JSON.parse(linesJson) as Partial<SalesGoodsLine>[]) {
    const { salesNumber = 0, disValue, exField16 = 0 } = line;
    // The discount is per piece: 50 off on 3 pieces uses up 150. Number is needed because the
    // value may be stored as text.
    use(line.discountAccountId, line.discountUserId, Number(disValue ?? 0) * salesNumber);
    // A line can carry a second discount, granted from an account of its own. Each is charged
    // separately, so if both name the same account it pays both sums.
    use(line.zDiscountAccountId, line.zDiscountUserId, exField16 * salesNumber);
  }
}
