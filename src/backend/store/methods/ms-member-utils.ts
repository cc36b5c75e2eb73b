/*
 * Answers questions about members and carries out changes to them, from lookup and tickets to
 * contacts, registration, faces and addresses. The methods parse the caller's JSON text, hand it
 * to the records with the shop's database and shape the result. A plain value is the answer's
 * data, while a Reply carries further fields beside it. The answers on accounts, credit and points
 * are built elsewhere from the same shop and spread into this object.
 */
import { fromJson } from '@/backend/contract/json-text';
import type { Member } from '@/backend/contract/member';
import type { MsMemberUtils } from '@/backend/contract/ms-member-utils';
import { type Answering, Refusal, Reply } from '../answer';
import { PLATINUM } from '../example-shop/dictionaries';
import { FROZEN } from '../example-shop/members';
import { REGISTRATION_GIFTS, SOURCES } from '../example-shop/registration';
import { YUAN } from '../money';
import { changeDelivery, otherReceiver } from '../records/deliveries/stored-deliveries';
import { creditStatus } from '../records/members/credit-orders';
import {
  bindRfCard,
  creditToRepay,
  memberBooks,
  payingBooks,
  readRfCard,
  storedValue,
} from '../records/members/member-books';
import { memberDetails } from '../records/members/member-details';
import { bindFace, strangeFaces } from '../records/members/member-faces';
import { contactChoices, contactsOf, saveContacts } from '../records/members/member-family';
import { checkFreeMobile } from '../records/members/member-mobile';
import { changeMobile, edit, potentialMember, register } from '../records/members/member-registration';
import {
  findMembers,
  memberById,
  memberByMobile,
  memberByNo,
  memberToChange,
} from '../records/members/members';
import { deliveriesFor, saveAddress } from '../records/members/send-addresses';
import { worthOfPoints } from '../records/payments/funds';
import { takeMerchantTicket, ticketsOf } from '../records/promotions/member-tickets';
import { fileRecord } from '../records/shop/filed-records';
import { pocketMoneyOf } from '../records/shop/shift-cycles';
import type { Shop } from '../records/shop/shop';
import { accountAnswers } from './account-answers';
import { creditAnswers } from './credit-answers';
import { pointsAnswers } from './points-answers';

export const msMemberUtils = (shop: Shop): Answering<MsMemberUtils> => {
  const { db } = shop;
  // One hit is returned as the bare member, but none or several as an array. Callers have to tell
  // the shapes apart: no hit gives [], two hits give a list of two.
  const look = (condition: string): Member | Member[] => {
    const found = findMembers(db, condition);
    return found.length === 1 ? found[0]! : found;
  };
  return {
    getCompanyLogoUrl: () => ({ companyLogoUrl: '', netChecked: true }),
    getCompanyLogo: () => '',

    queryMsMemberByCondition: look,
    queryMsMemberByConditionSync: look,
    queryServiceMsMemberByCondition: look,
    authMember: (memberId) => memberById(db, memberId),
    queryMsMemberByMemberId: (memberId) => memberById(db, memberId),
    queryMsMemberByNo: (memberNo) => memberByNo(db, memberNo),
    queryMsTicket: (memberId) => ticketsOf(db, memberId),
    queryMsTicketCondition: (memberId) => ({ goodsTicketList: ticketsOf(db, memberId).goodsTicketList }),
    verifySalesGoodsTicket: (ticket) => {
      // The success reply is built after the ticket has been taken, so an exception here reaches
      // the caller instead of the message.
      takeMerchantTicket(db, fromJson(ticket));
      return new Reply(true, { info: '核销成功' });
    },
    queryMemberTicketCount: (memberId) => {
      // The id is split off and doesn't appear in the msMember that is answered. A member without
      // a ticket count is reported with 0.
      const { id, ...msMember } = memberById(db, memberId);
      return { memberTicketCount: msMember.ticketCount ?? 0, msMember };
    },

    getCycleMemberCardAmount: (slipId) => pocketMoneyOf(db, slipId),
    getMsMemberAcctBookRemain: (memberId) => storedValue(db, memberId),
    getMemberCash: (memberId) => memberBooks(db, memberId),
    queryCardPayWithMbr: (memberId) => ({
      msMemberInfo: memberById(db, memberId),
      msAcctBookList: memberBooks(db, memberId),
    }),
    queryMemberCardPay: (memberId) => payingBooks(db, memberId),
    // The member and the sum due play no part. The worth follows from the points alone and is
    // divided by YUAN to be answered in yuan.
    countSalesMemberPointAmount: (_member, _due, points) => worthOfPoints(points) / YUAN,
    queryMemberCreditRmainderMoney: (memberId) => ({ remainderMoney: creditToRepay(db, memberId) }),
    isCreditPay: (salesNo) => creditStatus(db, salesNo),
    readMemberRfCard: (memberId, cardNo) => readRfCard(db, memberId, cardNo),
    bindMemberRfCard: (memberId, typedNo, cardSeq) => bindRfCard(db, memberId, typedNo, cardSeq),

    // Contacts are looked up by member id, so the mobile is first resolved to its member.
    getMsMemberLinkman: (mobile) => contactChoices(db, memberByMobile(db, mobile).id),
    getMsMemberLinkman2: (mobile) => {
      const msMember = memberByMobile(db, mobile);
      return { msMember, linkmanList: contactsOf(db, msMember.id) };
    },
    getMsMemberRelation: (memberId) => new Reply(contactsOf(db, memberId), { success: true }),
    editMsMemberLinkman: (memberId, contacts) => {
      // The member is fetched before the transaction opens, because the mobile has to go along to
      // saveContacts; a missing one becomes an empty text.
      const { mobile = '' } = memberToChange(db, memberId);
      // db.transaction only builds a function, and the last pair of brackets runs it. The contacts
      // are parsed and saved inside, so an exception on the way undoes the writes already made.
      db.transaction(() => saveContacts(db, memberId, mobile, fromJson(contacts)))();
      return true;
    },

    initAddMemberInfo: () => ({ hearfrom: SOURCES, reward: REGISTRATION_GIFTS }),
    checkMsMobile: (mobile) => {
      checkFreeMobile(db, mobile);
      return true;
    },
    modifyMemberMobileToYZCheck: (memberId, mobile) => {
      memberToChange(db, memberId);
      // The member's id goes along here, unlike in checkMsMobile, so the check can tell whose
      // number is being changed.
      checkFreeMobile(db, mobile, memberId);
      return true;
    },
    msMemberMobile: (mobile) => {
      const { id, name = '' } = memberByMobile(db, mobile);
      return { id, name };
    },
    addPotentialMsMember: (mobile) => potentialMember(db, mobile),
    addNewMsMember: (member, babies, gifts) =>
      register(db, fromJson(member), fromJson(babies), fromJson(gifts)),
    updateMsMember: (memberId, cardNo, member, babies) => {
      edit(db, memberId, cardNo, fromJson(member), fromJson(babies));
      // The answer holds the id alone; a caller who wants the edited member has to ask for it
      // again.
      return { id: memberId };
    },
    updateMsMobile: (memberId, cardNo, mobile) => {
      // The member is looked up with the card number before changeMobile starts, so an exception
      // there leaves the mobile untouched. The member is then read afresh, and the answer shows
      // the state after the change.
      changeMobile(db, memberToChange(db, memberId, cardNo), mobile);
      return memberById(db, memberId);
    },

    showMsMember: (superMemberId, memberId) =>
      new Reply(memberDetails(db, memberId, superMemberId), { success: true }),
    queryMemberApprove: (condition) => {
      const [member, ...others] = findMembers(db, condition);
      // Exactly one hit is accepted. No hit leaves member undefined, two hits leave one entry in
      // others, and both cases end in the same refusal.
      if (!member || others.length > 0) throw new Refusal('未找到该会员信息');
      const isPlatinum = member.levelId === PLATINUM;
      // The platinum level alone decides the flag and the status. The edit permission depends on
      // the member's own status and is the text 'true' or 'false', not a boolean: a frozen member
      // gets 'false'.
      return {
        platinumFlag: isPlatinum ? 'Y' : 'N',
        status: isPlatinum ? 'approved' : 'waiting',
        msMemberNameEdit: String(member.status !== FROZEN),
      };
    },

    queryCurrFace: () => strangeFaces(db),
    updateFaceId: (memberId, uid) => {
      bindFace(db, memberId, uid);
      return true;
    },

    queryMsOfftenUseAddress: (memberId, yuan) => deliveriesFor(db, memberId, yuan),
    saveSendAddress: (delivery) => {
      saveAddress(db, fromJson(delivery));
      return true;
    },
    updateSendAddress: (sent) => {
      const receiver = fromJson(sent);
      // The same object serves twice: its id names the delivery to change, and otherReceiver takes
      // the new details from it.
      changeDelivery(db, receiver.id, otherReceiver(receiver));
      return new Reply(true, { info: '收货信息修改成功' });
    },

    ...accountAnswers(shop),
    ...creditAnswers(shop),
    ...pointsAnswers(shop),

    // The text is filed as it came, without being parsed. Standing after the spreads, this entry
    // would win over a spread one of the same name, whereas the entries above them would lose.
    addMsMemberCertificationRecord: (record) => fileRecord(db, 'certification', record),
  };
};
