/*
 * Answers what a member owes on credit books and which repayments are still open. The credit
 * answers start from a member or a book id and read the records, after the example data they
 * depend on has been filled in. Giving up a failed repayment goes through the same giveUpPayment
 * as top-ups do.
 */
import type { CreditQuestions } from '@/backend/contract/credit-orders';
import type { Answering } from '../answer';
import { first } from '../database';
import { addLeftRepayments, fetchCreditSales } from '../example-shop/past-credit';
import { fetchServiceSales } from '../example-shop/service-sales';
import {
  creditOrderLines,
  creditOrders,
  openRepayments,
  repaymentsOf,
} from '../records/members/credit-orders';
import { memberBooks } from '../records/members/member-books';
import { findMembers, memberById } from '../records/members/members';
import { giveUpPayment } from '../records/members/top-ups';
import type { Shop } from '../records/shop/shop';

/** What the store answers about credit, and how it is repaid. */
export const creditAnswers = (shop: Shop): Answering<CreditQuestions> => {
  const { db } = shop;
  return {
    // A member id wins over the search condition.
    getMsMemberHaveCreditAcct: (memberId, condition) => {
      const found = memberId ? [memberById(db, memberId)] : findMembers(db, condition ?? '');
      const [msMember] = found;
      // Several matches are answered like none, so the caller never gets an arbitrary member's
      // debts.
      if (!msMember || found.length > 1) return { creditAcctList: [], msMember: null };
      // Of the member's books only credit ones remain. A limit of 30000 with 4500 used leaves
      // 25500 available.
      const creditAcctList = memberBooks(db, msMember.id)
        .filter(({ acctType }) => acctType === 'credit')
        .map(({ id, name, acctType, bookKindId, creditLimit = 0, usedCredit = 0 }) => ({
          id,
          name,
          acctType,
          acctConfigId: bookKindId || id,
          creditLimit,
          usedCredit,
          availableCredit: creditLimit - usedCredit,
        }));
      return { creditAcctList, msMember };
    },
    // Both fetches come before the read, as they supply sales that the list draws on.
    getMsMemberCreditAcctOrder: (bookId) => {
      fetchServiceSales(db);
      fetchCreditSales(db);
      return { creditAcctOrderList: creditOrders(db, bookId) };
    },
    getMsMemberCreditAcctOrderDetail: (salesNo) => ({
      creditAcctOrderDetailList: creditOrderLines(db, salesNo),
    }),
    getCreditRepaymentLogList: (bookId) => ({ creditRepaymentLogList: repaymentsOf(db, bookId) }),
    getCreditOrderRepaymentFailList: (bookId) => {
      addLeftRepayments(shop);
      return { creditOrderRepaymentFailList: openRepayments(db, bookId) };
    },
    cancelMemberCreditRechargeFail: (repaymentId) => {
      // The caller knows the repayment by its salesNo, while giveUpPayment wants the payment's own
      // id.
      const payment = first<{ id: string }>(
        db,
        'select id from accountPayment where salesNo = ?',
        repaymentId,
      );
      giveUpPayment(db, payment?.id ?? '');
      return true;
    },
  };
};
