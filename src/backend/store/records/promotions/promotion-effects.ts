/** What promotions cost and bring when a sale is paid: uses, paper coupons and points go, coupons and stored value come. */
import { randomUUID } from 'node:crypto';
import type { PromotionRelation } from '@/backend/contract/goods-package-controller';
import type { PromotionAcctBookGift } from '@/backend/contract/promotion';
import type { SalesInfo } from '@/backend/contract/settlement';
import { Refusal } from '../../answer';
import { dateTimeText } from '../../clock';
import { change, type Db, first, insert } from '../../database';
import { SHOP } from '../../example-shop/address';
import { logChange } from '../members/account-log';
import { putIntoBook, storedValue } from '../members/member-books';
import { addPoints, addTicket, memberById } from '../members/members';
import { booksOf } from './promoted-cart';
import { isRunning, isUsedUp, promotionsIn, usedUp } from './promotions';

/**
 * One promotion can have several relations with the same number, as `promotedCart` writes one for
 * each line it adds. The set makes each paper coupon count once.
 */
const paperOf = (relations: PromotionRelation[]): string[] => [
  ...new Set(relations.flatMap(({ ticketNo }) => (ticketNo ? [String(ticketNo)] : []))),
];

/**
 * With a `promotionId` the coupon must belong to that promotion; without one it only has to exist
 * and be unused. `usedBy` is filled by `settlePromotions` with the number of the sale.
 */
export function checkPaper(db: Db, ticketNo: string, promotionId?: string): void {
  const coupon = first<{ promotionId: string; usedBy: string }>(
    db,
    'select promotionId, usedBy from paperCoupon where no = ?',
    ticketNo,
  );
  if (!coupon || (promotionId && coupon.promotionId !== promotionId)) throw new Refusal('纸质券号不正确');
  if (coupon.usedBy) throw new Refusal('该纸质券已使用');
}

export function checkUses(db: Db, relations: PromotionRelation[]): void {
  // Relations without a promotion, such as those of packages, are skipped by `promotionsIn`. The
  // limit is tested before the dates, so a promotion that is both used up and over reports the
  // limit.
  for (const promotion of promotionsIn(db, relations)) {
    if (isUsedUp(promotion)) throw new Refusal(usedUp(promotion));
    if (!isRunning(promotion)) throw new Refusal(`【${promotion.name}】已结束`);
  }
  for (const ticketNo of paperOf(relations)) checkPaper(db, ticketNo);
}

const bookOf = (db: Db, memberId: string, name: string) =>
  storedValue(db, memberId).find((book) => book.name === name);

/** Nothing can be put into a book that has expired. */
export function checkBooks(db: Db, gifts: PromotionAcctBookGift[]): void {
  for (const { name, memberId } of gifts) {
    // No member or no such book passes: `giveValue` opens a new book when none is found. The end
    // is compared as text, which needs it in the same form as `dateTimeText`.
    const book = memberId ? bookOf(db, String(memberId), name) : undefined;
    if (book?.useEndtime && book.useEndtime < dateTimeText()) throw new Refusal(`会员的${name}已过期`);
  }
}

interface PromotedSale {
  salesNo: string;
  info: Partial<SalesInfo>;
  relations: PromotionRelation[];
}

/** Points go only with a promotion that takes them. */
function pointsTaken(db: Db, { info, relations }: PromotedSale): number {
  // If no promotion of the sale has a `pointRatio`, the points named in the request are ignored.
  // An empty amount counts as 0.
  const takes = promotionsIn(db, relations).some(({ pointRatio }) => pointRatio > 0);
  return takes ? Number(info.usedPointAmount || 0) : 0;
}

/** Before a sale is saved. */
export function checkPromotions(db: Db, sale: PromotedSale): void {
  checkUses(db, sale.relations);
  const points = pointsTaken(db, sale);
  const { memberId = '', salesMemberPoint = 0 } = sale.info;
  // The balance must bear both sums at once: 100 points are too few for 60 taken here and a
  // `salesMemberPoint` of 50. The member is looked up only when points are taken, so a sale
  // without one passes.
  if (points > 0 && (memberById(db, memberId).remainPointAmount ?? 0) < points + salesMemberPoint)
    throw new Refusal('会员积分不足');
}

/** Once for each sale, with its payment. */
export function settlePromotions(db: Db, sale: PromotedSale): void {
  const { salesNo, info, relations } = sale;
  const promotions = promotionsIn(db, relations);
  // Each promotion loses one use per sale, however many relations name it. A null `usesLeft` means
  // no limit and stays null. The limit itself isn't tested here but in `checkUses`.
  for (const { id } of promotions)
    change(db, 'update promotion set usesLeft = usesLeft - 1 where id = ? and usesLeft is not null', id);
  for (const no of paperOf(relations))
    change(db, 'update paperCoupon set usedBy = ? where no = ?', salesNo, no);
  const { memberId } = info;
  // Uses and paper coupons are spent without a member too, so they come before this exit. All that
  // follows needs an account.
  if (!memberId) return;
  addPoints(db, memberId, -pointsTaken(db, sale));
  for (const { id, ticketName, ticketMoney, tickets } of promotions) {
    const lowered = relations.find(({ promotionId }) => promotionId === id)?.ticketMoney;
    // The worth of a coupon is looked for in three places: the amount in the relation under the
    // coupon's name, then that of the promotion, then what was paid. With 5 in the relation and 10
    // in the promotion it is 5. An amount of 0 is kept, as only a missing one falls through.
    const money = (lowered as Record<string, number> | undefined)?.[ticketName] ?? ticketMoney;
    for (let given = 0; given < tickets; given++)
      addTicket(db, memberId, ticketName, { money: money ?? info.realPay, salesNo });
  }
  // The request only picks among the books that the promotions open here. A gift whose name or
  // amount differs from the stored one is passed over without a refusal.
  const opened = booksOf(db, promotions).filter(({ opensHere }) => opensHere);
  for (const gift of (info.promotionAcctBookList ?? []) as PromotionAcctBookGift[])
    if (opened.some(({ name, amount }) => name === gift.name && amount === gift.giftAmount))
      giveValue(db, memberId, gift);
}

/** Stored value that the sale gave, by the books that hold it now. */
export function givenValue(db: Db, { memberId, promotionAcctBookList = [] }: Partial<SalesInfo>) {
  if (!memberId) return [];
  return (promotionAcctBookList as PromotionAcctBookGift[]).flatMap(({ name, giftAmount }) => {
    const book = bookOf(db, memberId, name);
    // `left` is what the book holds now in both parts: 100 of its own and 20 given make 120. A
    // book that can't be found is left out.
    return book
      ? [{ acctBookId: book.id, name, giftAmount, left: book.balance + (book.giftBalance ?? 0) }]
      : [];
  });
}

/** All goods of the sale have come back: so do the points that it took, and what it gave. */
export function undoPromotions(db: Db, sale: PromotedSale): void {
  const { memberId } = sale.info;
  if (memberId) addPoints(db, memberId, pointsTaken(db, sale));
  for (const { acctBookId: bookId, giftAmount } of givenValue(db, sale.info)) {
    // Only the given part shrinks; the 0 leaves the member's own money as it is.
    putIntoBook(db, bookId, 0, -giftAmount);
    logChange(db, { memberId, bookId, salesNo: sale.salesNo, operType: 'PR', own: 0, gift: -giftAmount });
  }
}

function giveValue(db: Db, memberId: string, { name, giftAmount }: PromotionAcctBookGift): void {
  const book = bookOf(db, memberId, name);
  // The id is settled before the branch, so that the log names the right book whether it was there
  // or is opened now. Gifts go into the given part in both cases.
  const bookId = book?.id ?? randomUUID();
  if (book) putIntoBook(db, bookId, 0, giftAmount);
  else
    insert(db, 'memberBook', {
      id: bookId,
      memberId,
      name,
      acctType: 'recharge',
      entityType: 'ALL',
      giftBalance: giftAmount,
      createDate: dateTimeText(),
      openCardOfficeName: SHOP.shopName,
    });
  logChange(db, { memberId, bookId, operType: 'P', own: 0, gift: giftAmount });
}
