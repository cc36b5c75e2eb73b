/** Who answers for a discount, and the limits that the back office set him. */
import { USERS } from '@/backend/contract/classes';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { SmsAuthoriser } from '@/backend/contract/user-controller';
import { app } from '@/core/application';
import { ask } from '@/core/calls/backend';
import type { Authoriser } from '@/global/authorisation';
import { checkDisValue, type DiscountVerdict, type DiscountWish } from '@/services/goods/bargaining-limits';

/** The operator himself, or who lent him the right. */
export interface DiscountUser {
  id: string;
  /** He let it through by SMS from another shop, where the limits of this one don't reach. */
  fromElsewhere: SmsAuthoriser | null;
}

export const discountUser = (by: Authoriser | null): DiscountUser => ({
  id: by?.id ?? app.currentUser?.id ?? '',
  fromElsewhere: by?.sms && !isOfThisShop(by.sms) ? by.sms : null,
});

/** Where the store can't say, he counts as one of this shop. */
function isOfThisShop({ officeId }: SmsAuthoriser): boolean {
  const operator = ask([USERS, 'currentUser'], {
    unreachable: (failure) => console.error(failure),
  });
  return !operator?.officeId || operator.officeId === officeId;
}

/** Nothing where no limit holds, or where nobody can be asked: selling goes on without a network. */
export const verdictFor = (
  { id, fromElsewhere }: DiscountUser,
  wish: Omit<DiscountWish, 'discountUserId'>,
): DiscountVerdict | undefined =>
  fromElsewhere ? undefined : checkDisValue({ ...wish, discountUserId: id });

/** Who bears a discount, as its line tells the store. */
interface Bearer {
  account?: string;
  user?: string;
  stranger: Pick<SalesGoodsLine, 'discussRemark' | 'smsAuth'>;
}

export function bearerOf({ id, fromElsewhere }: DiscountUser, verdict: DiscountVerdict | undefined): Bearer {
  if (verdict?.status) return { account: verdict.id, user: id, stranger: {} };
  if (!fromElsewhere) return { stranger: {} };
  const { no, name } = fromElsewhere;
  const discussRemark = `短信授权人：【${no}】${name}`;
  return { account: `P${id}`, user: id, stranger: { discussRemark, smsAuth: true } };
}
