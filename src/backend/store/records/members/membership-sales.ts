/** Sales of paid memberships, and the money that comes back for one that is given back. */
import dayjs from 'dayjs';
import type { MemberTicket } from '@/backend/contract/member-ticket';
import type {
  SuperMemberRefund,
  SuperMemberSaleRecord,
  SuperMemberSalesInfo,
} from '@/backend/contract/ms-super-member-util';
import { Refusal } from '../../answer';
import { all, change, type Db, first } from '../../database';
import { SHOP } from '../../example-shop/address';
import { FEN, units, YUAN } from '../../money';
import { holds } from '../../search';
import { differ } from '../payments/pay-lines';
import { giveTicketsBack } from '../promotions/member-tickets';
import { useSuperTicket } from '../promotions/ticket-use';
import { MEMBERSHIP_REFUND, type StoredRow, withPeople } from '../sales/sales-records';
import { addPayLines, type DocumentInfo, insertSale } from '../sales/settlement';
import { type SaleRow, saleOf } from '../sales/stored-documents';
import type { Shop } from '../shop/shop';
import { memberToChange } from './members';
import {
  gradeOf,
  type MembershipRow,
  membershipOf,
  membershipRow,
  termOf,
  validityText,
} from './memberships';

type Info = DocumentInfo & SuperMemberSalesInfo;

const infoOf = ({ infoJson }: Pick<SaleRow, 'infoJson'>): Info => JSON.parse(infoJson);

/**
 * The grade is read from the first line of the document, where refundMembership puts it as well.
 */
const gradeSold = ({ linesJson }: Pick<SaleRow, 'linesJson'>): string =>
  JSON.parse(linesJson)[0].superMemberId;

/** What is sold costs what its grade does, without what the coupon takes off. */
export function checkPurchase(db: Db, superMemberId: string, info: SuperMemberSalesInfo): void {
  const { memberId, realPay, gainsLoss, oriPay, goodsTicket } = info;
  const price = units(gradeOf(superMemberId).price);
  // Called for its refusals only: an unknown or frozen member can't buy.
  memberToChange(db, memberId);
  const off = goodsTicket ? useSuperTicket(db, goodsTicket.no, memberId, superMemberId).money : 0;
  // With a price of 300 and a coupon of 50, oriPay must be 300 and realPay less gainsLoss must be
  // 250. A coupon of 400 brings the second amount to 0, not to -100.
  if (differ(oriPay, price) || differ(realPay - gainsLoss, Math.max(0, price - off)))
    throw new Refusal('超级会员金额与等级价格不符');
}

/** The dates of a membership; nothing while it waits for its first use. */
export function validityOfSale(db: Db, salesNo: string): string | undefined {
  const sale = saleOf(db, salesNo);
  // Once the membership exists its own dates count. Before that, termOf works out the dates it
  // would get if it were made now.
  const made = first<MembershipRow>(db, 'select * from membership where salesNo = ?', salesNo);
  const isRenewal = infoOf(sale).superMemberSalesType === 'manualRenew';
  return validityText(made ?? termOf(db, sale.memberId, gradeOf(gradeSold(sale)), isRenewal)) || undefined;
}

function described(db: Db, row: StoredRow): SuperMemberSaleRecord {
  const info = infoOf(row);
  const { gradeName, atOnce, months, consumeLimit } = gradeOf(gradeSold(row));
  // No membership row may exist yet for a sale. The limit and the validity are then told from the
  // grade, and the dates stay undefined.
  const made = first<MembershipRow>(db, 'select * from membership where salesNo = ?', row.salesNo);
  return {
    saleType: info.superMemberSalesType,
    memberId: row.memberId,
    memberNo: row.memberNo ?? '',
    memberName: row.memberName ?? '',
    paySalesNo: row.salesNo,
    payDate: row.salesDate,
    price: info.realPay,
    consumeLimit: made?.consumeLimit ?? units(consumeLimit),
    gradeName,
    activeMode: atOnce ? 'immediately' : 'firstUse',
    validTime: (made && validityText(made)) || `${atOnce ? '购买' : '首次使用'}之日起${months}个月`,
    effectiveDate: made?.startDate.slice(0, 10),
    invalidateDate: made?.endDate,
    guideNo: row.guideNo,
    cashierNo: row.cashierNo ?? '',
    remarks: info.remarks,
    payStatus: row.completed ? '1' : '0',
  };
}

/**
 * The till code must begin with this shop's code, so sales of other shops are left out. The search
 * text is applied after the query, because it may match the sale number or the member's number,
 * name or mobile.
 */
export const membershipSales = (db: Db, text: string, begin: string, end: string): SuperMemberSaleRecord[] =>
  all<StoredRow>(
    db,
    `${withPeople} where kind = 'supermember' and cancelled = 0 and tillCode like ? || '%'
       and salesDate between ? and ? order by salesDate desc, sale.rowid desc`,
    SHOP.shopCode,
    begin,
    end,
  )
    .filter(({ salesNo, memberNo, memberName, memberMobile }) =>
      holds(text, salesNo, memberNo, memberName, memberMobile),
    )
    .map((row) => described(db, row));

/** Of what was paid, the share of the time that is left. */
function worthNow({ paid, startDate, endDate }: MembershipRow): number {
  // A membership that has not begun has used up none of its time, so it is worth what was paid.
  if (!startDate) return paid;
  // Days are counted with fractions and never below 0, so a membership past its end is worth
  // nothing.
  const days = (from: dayjs.ConfigType) => Math.max(0, dayjs(endDate).diff(from, 'day', true));
  // With 90 of 360 days left, a quarter of the payment remains, rounded down to a multiple of FEN.
  // The cap at 1 is for a renewal that starts later: 395 days to its end over a term of 365 would
  // otherwise give back more than was paid.
  return Math.floor((paid * Math.min(1, days(undefined) / days(startDate))) / FEN) * FEN;
}

/**
 * The checks shared by the preview and the refund itself: the membership must be the member's own,
 * not yet refunded, and sold by this shop. If its sale can't be found, it is refused like one from
 * another shop.
 */
function toGiveBack(db: Db, memberId: string, buyId: string): MembershipRow {
  const row = membershipRow(db, memberId, buyId);
  if (row.refundedBy) throw new Refusal('该超级会员卡已退卡');
  const sold = first<{ tillCode: string }>(db, 'select tillCode from sale where salesNo = ?', row.salesNo);
  if (!sold?.tillCode.startsWith(SHOP.shopCode))
    throw new Refusal('该超级会员卡由其他门店售出，请到原门店退卡');
  return row;
}

/**
 * Changes nothing. Its amounts are divided by YUAN, while refundMembership compares its money with
 * the stored amount directly.
 */
export function refundable(db: Db, memberId: string, buyId: string) {
  const row = toGiveBack(db, memberId, buyId);
  const goodsTicket: MemberTicket | null = infoOf(saleOf(db, row.salesNo)).goodsTicket ?? null;
  return { refundPayMoney: worthNow(row) / YUAN, oriPayMoney: row.paid / YUAN, goodsTicket };
}

interface MembershipRefund {
  memberId: string;
  buyId: string;
  guideId: string;
  /**
   * In the unit of the row's paid amount, and positive; the document gets it with a minus.
   */
  money: number;
  payWay: string;
  remarks: string;
}

/** Money that goes out is a document of the shift, as everywhere. */
export function refundMembership(shop: Shop, refund: MembershipRefund): SuperMemberRefund {
  const { memberId, buyId, guideId, money, payWay, remarks } = refund;
  const { db } = shop;
  return db
    .transaction(() => {
      // Checked again inside the transaction. As that one is immediate, it holds the write lock
      // from the start, and a second refund finds refundedBy already set.
      const row = toGiveBack(db, memberId, buyId);
      // Written as a negated range so that NaN is refused too. The upper bound is what was paid,
      // not the share that worthNow gives.
      if (!(money >= 0 && money <= row.paid)) throw new Refusal('退款金额超过实际销售金额');
      const { salesNo } = insertSale(shop, {
        kind: MEMBERSHIP_REFUND,
        requestId: `${MEMBERSHIP_REFUND}-${buyId}`,
        info: { realPay: -money, receivedMoney: -money, memberId, guideId, remarks },
        lines: [{ superMemberId: row.superMemberId }],
        goodsOut: [],
        payWay,
        combinationPay: false,
      });
      const line = { payWay, payMoney: -money, payName: '', info1: '', info4: '', openCardOfficeName: '' };
      // A refund of 0 still makes a document and ends the membership, but gets no pay line.
      if (money > 0) addPayLines(db, salesNo, [line]);
      change(db, 'update sale set completed = 1 where salesNo = ?', salesNo);
      // Must be set before membershipOf is asked below, which then passes over this membership and
      // answers with another that counts, or with nothing.
      change(db, 'update membership set refundedBy = ? where superInstanceId = ?', salesNo, buyId);
      // The coupons belong to the original sale, so its number is given and not that of the
      // refund.
      giveTicketsBack(db, row.salesNo);
      const { superMemberId, superInstanceId, superMemberStatus } = membershipOf(db, memberId);
      return { salesNo, memberId, superMemberId, superInstanceId, superMemberStatus };
    })
    .immediate();
}
