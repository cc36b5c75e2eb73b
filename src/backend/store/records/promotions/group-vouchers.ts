/** Vouchers that customers bought on another platform, and what the shop gives for them. */
import type {
  GroupVerifyRequest,
  GroupVerifyResult,
  GroupVoucherItem,
} from '@/backend/contract/third-platform-group-utils';
import { Refusal } from '../../answer';
import { change, type Db, first } from '../../database';
import { GROUP_VOUCHERS, type GroupVoucher, TICKET_TERMS } from '../../example-shop/tickets';
import { addTicket, memberById } from '../members/members';
import { ticketsByNo } from './member-tickets';

/**
 * Turns voucher codes from another platform into coupons of a member. The terms of a code come
 * from the fixed list GROUP_VOUCHERS, while the table groupVoucher holds only how many of its
 * certificates are redeemed; a code without a row counts as 0. voucherItems shows what is left,
 * and redeemVoucher raises the count and adds the coupons in one transaction.
 */
function redeemed(db: Db, code: string): number {
  const row = first<{ redeemed: number }>(db, 'select redeemed from groupVoucher where code = ?', code);
  return row?.redeemed ?? 0;
}

function voucher(code: string, platformType: string): GroupVoucher {
  const found = GROUP_VOUCHERS[code];
  // An unknown code has no platform and gets the same refusal as a code of a different platform.
  if (found?.platform !== platformType) throw new Refusal('团购券码不存在');
  return found;
}

const kindOf = (name: string) => ({ name, classifyMode: TICKET_TERMS[name]!.classifyMode });

export function voucherItems(db: Db, code: string, platformType: string): GroupVoucherItem[] {
  const { tickets, certificates, goods } = voucher(code, platformType);
  // Certificates are used up from the front: of 5 with 2 redeemed, 3 are left, and they are listed
  // below with the endings 3 to 5.
  const left = certificates - redeemed(db, code);
  if (left === 0) throw new Refusal('该团购券已核销');
  // A single coupon is shown by itself and several as a pack with a list. With no coupon at all,
  // the name of the goods takes their place.
  const [only, ...others] = tickets.map(kindOf);
  return [
    {
      entityType: goods ? 'G' : 'T',
      entitySubType: others.length > 0 ? 'TP' : 'T',
      ...(others.length > 0
        ? { detail: { name: '优惠券包' }, subDetailList: [only!, ...others] }
        : { detail: only ?? { name: goods } }),
      certificates: Array.from({ length: left }, (_, place) => `${code}-${certificates - left + place + 1}`),
      verifyToken: code,
      orderId: `order-${code}`,
      extProdDefId: `product-${code}`,
    },
  ];
}

export function redeemVoucher(db: Db, request: GroupVerifyRequest): GroupVerifyResult {
  const { memberId, platformType, verifyItems } = request;
  // If one item is refused, the counts and coupons of the items before it are rolled back as well.
  return db
    .transaction(() => {
      const { id } = memberById(db, memberId);
      const numbers = verifyItems.flatMap(({ verifyToken: code, verifyCount }) => {
        const { tickets, certificates } = voucher(code, platformType);
        // Read anew for each item, so a code that appears twice in a request is checked against
        // what its first item has left.
        const before = redeemed(db, code);
        if (!(verifyCount >= 1 && verifyCount <= certificates - before))
          throw new Refusal('核销券数量不正确');
        change(db, 'insert or replace into groupVoucher values (?, ?)', code, before + verifyCount);
        // Each certificate gives the full set of coupons: 2 certificates with 3 coupons each add
        // 6.
        return Array.from({ length: verifyCount }, () => tickets)
          .flat()
          .map((name) => addTicket(db, id, name, { money: TICKET_TERMS[name]!.money }));
      });
      return { entityType: 'T', sendTicketList: ticketsByNo(db, numbers) };
    })
    .immediate();
}
