/*
 * Lets members exchange points for items, return what they exchanged and withdraw points. The
 * lists of items, of returnable exchanges and of withdrawable sales fetch past records into the
 * shop before they read. The other methods work on what is already there.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { PointsQuestions, PointWithdrawController } from '@/backend/contract/member-points';
import type { Answering } from '../answer';
import { fetchPastExchanges, fetchPastWithdrawal } from '../example-shop/past-points';
import { findMembers } from '../records/members/members';
import {
  checkReturn,
  exchange,
  exchangesToReturn,
  packageTickets,
  pointItems,
  pointsLog,
  takeBack,
} from '../records/members/point-exchanges';
import { paidOut, withdraw, withdrawableSales, withdrawalsOf } from '../records/members/point-withdrawals';
import type { Shop } from '../records/shop/shop';

/** What members can have for their points. */
export const pointsAnswers = (shop: Shop): Answering<PointsQuestions> => {
  const { db } = shop;
  return {
    queryPointExchangeEntity: (member, kind) => {
      fetchPastExchanges(shop);
      // Without a member null is passed on, so the items can be asked for before a member is
      // known.
      return pointItems(db, member ? fromJson(member) : null, kind);
    },
    pointExchangeEntity: (member, item) => exchange(shop, fromJson(member), fromJson(item)),
    queryPointExchangeReturnEntity: (query, kind) => {
      fetchPastExchanges(shop);
      return exchangesToReturn(db, fromJson(query), kind);
    },
    checkPointExchangeReturnEntity: (record) => {
      // Signals a problem by throwing. The return itself is a separate call,
      // pointExchangeReturnEntity.
      checkReturn(db, fromJson(record));
      return true;
    },
    pointExchangeReturnEntity: (record) => takeBack(shop, fromJson(record)),
    queryMsLoyaltyPointRecord: (memberId) => pointsLog(db, memberId),
    queryTicketPackage: packageTickets,
    // Drops the member id, so that the package id becomes the first argument. queryTicketPackage
    // hands its arguments to the same function as they are.
    queryExTicketPackage: (_memberId, packageId) => packageTickets(packageId),
    // The name is searched only when the mobile is empty.
    queryByMobileOrName: (mobile, name) => findMembers(db, mobile || name),
  };
};

/**
 * Keeps the whole shop, since fetching and withdrawing need more than the database. paidOut is
 * used directly and gets the caller's arguments unchanged.
 */
export const pointWithdrawController = (shop: Shop): Answering<PointWithdrawController> => ({
  pointWithdrawList: (query) => {
    fetchPastWithdrawal(shop);
    return withdrawableSales(shop.db, fromJson(query));
  },
  clacGainloss: paidOut,
  pointWithdrawSubmit: (withdrawal) => withdraw(shop, fromJson(withdrawal)),
  queryWithdrawRecord: (memberId) => withdrawalsOf(shop.db, memberId),
});
