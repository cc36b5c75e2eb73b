/*
 * Sells, lists and refunds memberships. A purchase is saved as a document of the kind
 * 'supermember', and the validity of what was bought is then read back under the new sales number.
 * The two searches by text fetch membership sales before they read, so that fetched sales can be
 * found. Prices are added up in the unit they arrive in and divided by YUAN for the answer.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { MsSuperMemberUtil } from '@/backend/contract/ms-super-member-util';
import { type Answering, Refusal } from '../answer';
import { fetchMembershipSales } from '../example-shop/memberships';
import { YUAN } from '../money';
import { findMembers, memberById, memberToChange } from '../records/members/members';
import {
  checkPurchase,
  membershipSales,
  refundable,
  refundMembership,
  validityOfSale,
} from '../records/members/membership-sales';
import {
  gradesFor,
  membershipLimit,
  membershipRow,
  membershipsOf,
  periodsOf,
} from '../records/members/memberships';
import { saveDocument } from '../records/sales/settlement';
import type { Shop } from '../records/shop/shop';

export const msSuperMemberUtil = (shop: Shop): Answering<MsSuperMemberUtil> => {
  const { db } = shop;
  return {
    validateSuperMemberBalance: (memberId, _superInstanceId, lines) => {
      // A line without a price counts as 0, and so does an empty list.
      const total = fromJson(lines).reduce(
        (sum, { superSalesPrice, salesNumber }) => sum + (superSalesPrice ?? 0) * salesNumber,
        0,
      );
      const limit = membershipLimit(db, memberId);
      // The limit is reported only when the total lies above it. With a limit of 500 yuan, a total
      // of 500 leaves outLimit undefined, while 501 sets it to 500.
      return { superPriceTotal: total / YUAN, outLimit: total > limit ? limit / YUAN : undefined };
    },

    queryMsSupperMember: () => gradesFor(({ renewsOnly }) => !renewsOnly),
    queryRenewSuperMemberInfo: (memberId) => {
      const msMemberSuperInfo = membershipsOf(db, memberId);
      const renews = msMemberSuperInfo.length > 0;
      // The condition is false for every grade when the member has no membership, so there is
      // nothing to renew; otherwise it follows the grade's atOnce.
      return { msMemberSuperInfo, superMemberList: gradesFor(({ atOnce }) => renews && atOnce) };
    },
    settlementSupperMember: (requestId, superMemberId, membership, payWay, combinationPay) => {
      const info = fromJson(membership);
      const { goodsTicket } = info;
      const saved = saveDocument(shop, {
        kind: 'supermember',
        requestId,
        payWay,
        combinationPay,
        info,
        lines: [{ superMemberId, ticketId: goodsTicket?.id }],
        goodsOut: [],
        // The purchase is checked as part of saving and doesn't depend on
        // validateSuperMemberBalance having been called.
        check: () => checkPurchase(db, superMemberId, info),
      });
      // The sales number comes from the saved document, so the validity can't be read any earlier.
      return { ...saved, validTime: validityOfSale(db, saved.salesNo) };
    },
    ValidMsSuperMemberInstance: (memberId) => {
      memberToChange(db, memberId);
      return true;
    },

    querySuperMemberByOfficeId: (text, begin, end) => {
      fetchMembershipSales(db);
      return membershipSales(db, text, begin, end);
    },
    checkSuperMemberBuy: (_saleType, memberId) => ({ msMember: memberToChange(db, memberId) }),

    querySuperMemberInfo: (text, memberId) => {
      fetchMembershipSales(db);
      // A member id wins over the text, which is searched only without an id. The list then has
      // one entry, so the refusal for several members can only follow a search.
      const [found, ...others] = memberId ? [memberById(db, memberId)] : findMembers(db, text);
      if (!found) throw new Refusal('未找到该会员信息');
      if (others.length > 0) throw new Refusal('查询到多个会员，请输入会员卡号或手机号');
      return { msMember: found, msMemberSuperInfo: membershipsOf(db, found.id) };
    },
    querySuperMemberAcctList: (memberId, buyId) => periodsOf(db, memberId, buyId),
    querySuperMemberReward: (memberId, buyId) => membershipRow(db, memberId, buyId).rewardsUsed,
    refundSuperMemberPayMoney: (memberId, buyId) => refundable(db, memberId, buyId),
    // The money arrives as text and is made a number here, before the refund sees it.
    refundSuperMember: (guideId, memberId, buyId, money, payWay, remarks) =>
      refundMembership(shop, { guideId, memberId, buyId, money: Number(money), payWay, remarks }),
  };
};
