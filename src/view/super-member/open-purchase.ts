/** A membership whose phone payment was left open: the provider is asked, and what he has taken is booked. */
import { GOODS, MEMBERSHIPS } from '@/backend/contract/classes';
import type { Member } from '@/backend/contract/member';
import type { SuperMemberSaleRecord } from '@/backend/contract/ms-super-member-util';
import { attempt } from '@/core/attempt';
import { answerLater, answerTo, refusalIn } from '@/core/calls/backend';
import { tellInPassing } from '@/core/screen/passing-notice';
import type { PrintData, PrintedWays } from '@/printing/content/print-data';
import { moneyText } from '@/services/money';
import { tracesOf } from '@/services/payments/payment-traces';
import { newMemberships, queryMsMemberById, setMsMember } from '@/services/people/current-member';
import { storedPayMap } from '@/view/pay/later/stored-payment';
import { heardAsPaid, holderOf, type SentDocument } from '@/view/pay/sent-document';
import { printSlips } from '@/view/slips/print-slips';
import type { Slip } from '@/view/slips/slip';
import {
  type Changed,
  firstRefusal,
  noRoomOnDisk,
  type OpenDocument,
} from '@/view/stored-sales/open-document';
import { membershipKinds } from './membership-kinds';
import { membershipSlip, namedOwner, notifyOwner, withoutTime } from './membership-slip';
import { purchaseHolder } from './purchase';

/** Whether it is paid, as far as the store knows. A record without a state is both: it may be either. */
export const isUnpaid = ({ payStatus }: SuperMemberSaleRecord): boolean => String(payStatus ?? '0') === '0';
/**
 * Any state but 0 counts as paid, whether it comes as a number or as text, because both sides are
 * compared as strings. A record with state '2' is paid here and not unpaid above.
 */
export const isPaid = ({ payStatus }: SuperMemberSaleRecord): boolean => String(payStatus ?? '1') !== '0';

/**
 * Brings the flat sale record into the shape that the slip and the notification take for a grade;
 * what the record calls `price` is `gradePrice` there.
 */
const gradeOf = ({ gradeName, price, consumeLimit, activeMode }: SuperMemberSaleRecord) => ({
  gradeName,
  gradePrice: price,
  consumeLimit,
  activeMode,
});

/** Where the store has a purchase as paid, only the last answer was lost: nobody has to see to it any more. */
export function readPurchase(row: SuperMemberSaleRecord): SuperMemberSaleRecord {
  // The test is `!isUnpaid` and not `isPaid`, since a record without a state passes both. Its
  // traces must stay, as the payment may still be open.
  if (!isUnpaid(row) && tracesOf(row.paySalesNo).length > 0) heardAsPaid(row.paySalesNo);
  return row;
}

/**
 * `more` is spread last, so whatever a caller passes replaces the value taken from the record. Any
 * sale type other than 'manualRenew' gets the title of a plain sale.
 */
function recordSlip(row: SuperMemberSaleRecord, more: PrintData): Slip {
  const { slip } = membershipKinds[row.saleType === 'manualRenew' ? 'manualRenew' : 'sale'];
  return membershipSlip(gradeOf(row), {
    date: row.payDate,
    title: slip.title,
    user: row.guideNo ?? '',
    cashier: row.cashierNo,
    realpay: moneyText(row.price),
    disvalue: 0,
    salesNo: row.paySalesNo,
    printRemarks: row.remarks ?? '',
    ...more,
  });
}

export function reprintPurchase(row: SuperMemberSaleRecord): void {
  const { memberNo: no, memberName: name, effectiveDate, invalidateDate, validTime, activeMode } = row;
  const term = `${effectiveDate ?? ''}~${invalidateDate ?? ''}`;
  // The times are dropped only for a membership that began at once and has a `validTime`.
  // Otherwise the term stays as joined, and with neither date it is a bare '~'.
  const validtime = activeMode === 'immediately' && validTime ? withoutTime(term) : term;
  const owner = namedOwner(no ? { no, mobile: no, name } : null);
  // `memberName` stands after the owner's fields so that it wins over them; an empty name prints
  // as '----'.
  printSlips([recordSlip(row, { ...owner, memberName: name || '----', validtime, isReprint: true })]);
}

/** A single way is told by its name; of several the slip says what each has paid. */
function paidWays({ found = [] }: SentDocument): PrintedWays {
  // Without any payment found `only` is undefined, so the map is built from an empty list.
  const [only, ...more] = found;
  return only && more.length === 0 ? only.payWay : (storedPayMap(found) as PrintedWays);
}

function complete(row: SuperMemberSaleRecord, sent: SentDocument, member: Member | null): void {
  const { booked } = sent;
  // `booked` is what the booking answered, and its type is open. It is taken as the term only when
  // it is a text with something in it; otherwise the record's own `validTime` is printed, or
  // nothing.
  const isTold = row.activeMode === 'immediately' && typeof booked === 'string' && booked !== '';
  const validtime = isTold ? booked : (row.validTime ?? '');
  attempt('凭证', () =>
    printSlips([recordSlip(row, { ...namedOwner(member), validtime, paytype: paidWays(sent) })]),
  );
  attempt('通知', () => notifyOwner(member, gradeOf(row), validtime));
  newMemberships.add(row.memberId);
  tellInPassing('收款成功');
  setMsMember(null);
}

export function openPurchase(row: SuperMemberSaleRecord, changed: Changed): OpenDocument {
  const { paySalesNo: no, memberId, saleType } = row;
  const own = purchaseHolder(memberId);
  // Shared by two callbacks: `mayGoOn` fills it and `paid` reads it. A call that fails leaves the
  // earlier buyer in place, while one that is done without a member sets null.
  let buyer: Member | null = null;

  // Null means that the payment may go on; a text is the reason why not.
  function mayGoOn(): string | null {
    const call = [MEMBERSHIPS, 'checkSuperMemberBuy'] as const;
    const answer = answerTo([...call, saleType, memberId]);
    if (answer.end !== 'done') return refusalIn(answer);
    buyer = answer.data?.msMember ?? null;
    return buyer ? null : '没有查找到数据';
  }

  return {
    kind: 'superMember',
    no,
    memberId,
    // What this till has begun for the member may be another purchase.
    holder: own.sent?.saved?.salesNo === no ? own : holderOf(no),
    asked: { no, payWay: '', money: 0 },
    notFound: '系统未查询到支付成功信息,请稍后再试',
    async payLines() {
      const lines = await answerLater([GOODS, 'queryAllGoodsSalesPay', no]);
      // Null stands for a failed call, so that it isn't mistaken for an empty list of payments.
      return lines.end === 'done' ? lines.data : null;
    },
    // An amount of 0 is still sent as `settlementAmount`; only an undefined one leaves the
    // parameters empty.
    booking: ({ actualAmount }) => ({
      type: 'supermember',
      purpose: '订单支付',
      documentNo: no,
      parameters: actualAmount === undefined ? {} : { settlementAmount: actualAmount },
    }),
    mayAsk: () => firstRefusal(noRoomOnDisk, mayGoOn),
    asksCashier: false,
    booksAtOnce: true,
    firstMustBeOver: false,
    payAnew: null,
    cancel: null,
    // If no check has found the buyer, the member is looked up by id. When that fails too,
    // `complete` has to manage with null.
    paid: (sent) => complete(row, sent, buyer ?? queryMsMemberById(memberId) ?? null),
    changed,
  };
}
