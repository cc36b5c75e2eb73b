/*
 * Builds two tables of answers about members' accounts around one shop: the first lists books,
 * rewards, quotes, logs and open payments and posts finished changes, the second opens a change
 * that still has to be paid. Requests that arrive as JSON text are decoded here and handed to the
 * record functions, which do the work on the database. Several answers first call addPastTopUps,
 * so that the example history is in the tables before they are read. The list made by books serves
 * two answers, which must agree on what a member holds.
 */
import type { AccountOpenings, AccountQuestions, MsAcctBookDef } from '@/backend/contract/account-changes';
import { fromJson } from '@/backend/contract/json-text';
import type { Answering } from '../answer';
import { all } from '../database';
import { addLeftPayments, addPastTopUps } from '../example-shop/past-top-ups';
import { rewardFor } from '../example-shop/top-up-rewards';
import { memberLog } from '../records/members/account-log';
import { memberBooks } from '../records/members/member-books';
import { memberById } from '../records/members/members';
import { refundQuote, usedCoupons } from '../records/members/refund-quotes';
import {
  giveUpPayment,
  MEMBER_CARD,
  noteFailure,
  openCardPayment,
  openChange,
  openPayments,
  postRefund,
  postTopUp,
} from '../records/members/top-ups';
import type { Shop } from '../records/shop/shop';

/**
 * The id is split off before such a row is shown as a book: there it becomes acctConfigId.
 */
type BookKind = Pick<MsAcctBookDef, 'name' | 'acctType' | 'entityType' | 'creditLimit'> & { id: string };
/**
 * rewardValue is text in the table whatever the reward type, and is converted on the way out.
 */
type Reward = { baseValue: number; rewardType: string; rewardValue: string; rewardNum: number };

/** What the store answers about members' accounts, and puts onto them. */
export const accountAnswers = (shop: Shop): Answering<AccountQuestions> => {
  const { db } = shop;
  // Puts the member card first, then the books held, then the kinds the member has not opened yet.
  const books = (memberId: string): MsAcctBookDef[] => {
    addPastTopUps(db);
    // A book without a kind goes by its own id. A limit of 50000 with 12000 used leaves 38000, and
    // a missing amount counts as 0.
    const held = memberBooks(db, memberId).map(({ bookKindId, ...book }) => ({
      ...book,
      acctConfigId: bookKindId || book.id,
      availableCredit: (book.creditLimit ?? 0) - (book.usedCredit ?? 0),
    }));
    // This has to follow the held books, since a kind already among them is dropped. The null id
    // marks an entry as not opened.
    const open = all<BookKind>(db, 'select * from bookKind where id > 2 order by id')
      .filter(({ id }) => held.every(({ acctConfigId }) => acctConfigId !== id))
      .map(({ id, ...kind }) => ({
        ...kind,
        id: null,
        acctConfigId: id,
        balance: 0,
        giftBalance: 0,
        usedCredit: 0,
        availableCredit: kind.creditLimit,
        createDate: '',
        openCardOfficeName: '',
      }));
    const { balance = 0, exchangeBalance = 0, createDate = '' } = memberById(db, memberId);
    const card = {
      id: null,
      acctConfigId: MEMBER_CARD,
      type: 'MEMBER',
      name: '会员卡',
      acctType: 'recharge',
    };
    const own = { balance, giftBalance: exchangeBalance, createDate, openCardOfficeName: '', entityType: '' };
    return [{ ...card, ...own }, ...held, ...open];
  };
  return {
    queryMsMemberById: (memberId) => memberById(db, memberId),
    getMsMemberAcctBook: (memberId) => ({ useMsAcctBookDeflist: books(memberId) }),
    // With type 'M' the text '500' becomes the number 500. With type 'T' the text stays and is
    // repeated as ticketName.
    getMsRewardRuleConfig: (kind) =>
      all<Reward>(db, 'select * from topUpReward where bookKindId = ? order by rowid', String(kind)).map(
        (reward) => ({
          ...reward,
          ticketName: reward.rewardType === 'T' ? reward.rewardValue : null,
          rewardValue: reward.rewardType === 'M' ? Number(reward.rewardValue) : reward.rewardValue,
        }),
      ),
    rechargePromotion: (_requestId, _member, money) => rewardFor(Number(money)),
    rechargeForMember: (requestId, change) => postTopUp(shop, requestId, fromJson(change)),
    refundForMember: (requestId, change) => postRefund(shop, requestId, fromJson(change)),
    getMsRefundInfo: (_isCard, bookId, memberId, kind) => {
      addPastTopUps(db);
      return refundQuote(db, memberId, bookId, kind);
    },
    selectGoodsTicketList: (_memberId, topUpId) => usedCoupons(db, topUpId),
    queryMemberCardLog: (memberId) => {
      addPastTopUps(db);
      return memberLog(db, memberId);
    },
    // Both fillers write before openPayments reads, otherwise their rows would be absent from the
    // first answer.
    selectMsMemberOnlinePayRefund: (thisTill, _shopId, member, begin, end) => {
      addPastTopUps(db);
      addLeftPayments(shop);
      const tillCode = thisTill ? shop.tillCode : '';
      return { memberOnlineData: openPayments(db, { tillCode, member, begin, end }) };
    },
    // Entries with a null id are skipped, so the card and unopened kinds are never found. A given
    // bookId decides alone, and kind counts only without one.
    queryMsMemberAndAcctBookDefByCondition: (memberId, kind, bookId) => ({
      msMember: memberById(db, memberId),
      msAcctBook:
        books(memberId).find(
          ({ id, acctConfigId }) => id && (bookId ? id === bookId : acctConfigId === kind),
        ) ?? null,
    }),
    cancelMemberPayRefund: (onlinePayId) => {
      giveUpPayment(db, onlinePayId);
      return true;
    },
    addMemberPayRefundRemarks: (onlinePayId, text) => {
      noteFailure(db, onlinePayId, text);
      return true;
    },
  };
};

/**
 * Top-up and refund reach openChange with the same arguments, so only the contents of payment and
 * change can tell it the direction.
 */
export const accountOpenings = (shop: Shop): Answering<AccountOpenings> => ({
  saveCombinationRechargeAndOnline: (payment, change) =>
    openChange(shop, fromJson(payment), fromJson(change)),
  saveCombinationRefundAndOnline: (payment, change) => openChange(shop, fromJson(payment), fromJson(change)),
  saveSalesPay: (payment) => openCardPayment(shop, fromJson(payment)),
});
