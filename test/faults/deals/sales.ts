/*
 * Two deals paid in cash through the pay dialog: goods from the cart, and the renewal of a
 * membership. The dialog and the cart outlive a single press, so each press first looks whether a
 * dialog is open and goes on with it. What is still open afterwards decides between done and open.
 * The membership deal also clears away a purchase of another grade that is locked for the same
 * buyer.
 */
import { MEMBERS } from '@/backend/contract/classes';
import { ask } from '@/core/calls/backend';
import { payBy } from '@/view/collect/checkout/checkout-fixture';
import { saleOnce } from '@/view/collect/checkout/sale-once';
import { giveUpDocument } from '@/view/pay/give-up';
import { closePayDialog, currentPayDialog } from '@/view/pay/open-pay-dialog';
import { isLocked } from '@/view/pay/sent-document';
import { finishPurchase } from '@/view/super-member/finish-purchase';
import { payPurchase, purchaseOnce } from '@/view/super-member/membership-pay-screen';
import {
  gradesToRenew,
  noOffer,
  purchaseHolder,
  purchaseOf,
  unfinishedPurchases,
} from '@/view/super-member/purchase';
import { useTillOfShop } from '../memberships';
import type { Deal } from './deal';

/**
 * The two prices also serve as marks: open knows its cart by dealPrice, and booked finds the sales
 * by duePay.
 */
const prices = { this: 123400, other: 234500 };

const guide = { id: 'op-2001', no: '2001', name: '孙丽', officeId: 's1', loginName: '2001' };
/** His last membership has run out. */
const BUYER = 'm80000012';

/** A purchase that the store has all the same can only be paid. */
async function giveUpPurchase(): Promise<void> {
  // Needs an open dialog. If the document is given up, neither payment nor closing happens here.
  const pay = currentPayDialog()!;
  if ((await giveUpDocument(pay.state, pay.holder, purchaseOnce)) === null) return;
  if (isLocked(pay.holder)) await payBy(pay, 'cash');
  closePayDialog();
}

export const deals: Record<string, Deal> = {
  'goods for cash': {
    once: saleOnce,
    method: 'settlementSales',
    open(shop, which) {
      // Goods of the right price still in the cart are left there with their dialog. Otherwise the
      // old dialog is closed before new goods go in.
      if (shop.sale.salesGoodsList[0]?.dealPrice !== prices[which]) {
        closePayDialog();
        shop.putInCart(prices[which]);
      }
      return async () => {
        if (!currentPayDialog()) shop.settle();
        // Looks every 100 ms, 20 times at most, so for about two seconds, until the dialog is
        // there and isEnterAccount is set.
        for (let waits = 0; waits < 20 && !currentPayDialog()?.state.isEnterAccount; waits++)
          await new Promise((resolve) => setTimeout(resolve, 100));
        const pay = currentPayDialog();
        if (pay) await payBy(pay, 'cash');
        return shop.sale.salesGoodsList.length === 0 ? 'done' : 'open';
      };
    },
    booked(db) {
      const sales = db
        .prepare(
          `select count(*) from sale where completed = 1 and requestId <> salesNo
             and json_extract(infoJson, '$.duePay') = ?`,
        )
        .pluck();
      return [sales.get(prices.this) as number, sales.get(prices.other) as number];
    },
  },
  'a membership for cash': {
    method: 'settlementSupperMember',
    records: 'querySuperMemberByOfficeId',
    open(shop, which) {
      useTillOfShop(shop);
      const member = ask([MEMBERS, 'queryMsMemberByMemberId', BUYER])!;
      const offer = gradesToRenew(member.id, noOffer());
      // The first grade offered is for this, the second for other, so the deal counts on an offer
      // of at least two.
      const [one, other] = (offer.end === 'done' && offer.data?.grades) || [];
      const grade = which === 'this' ? one! : other!;
      return async () => {
        // The dialog is read directly after payPurchase, without waiting, so payPurchase has to
        // open it before it returns.
        if (!currentPayDialog())
          payPurchase(
            member,
            () => ({ kind: 'manualRenew', grade, coupon: null, guide }),
            (holder) => ({ paid: () => finishPurchase(holder.sent!) }),
          );
        const pay = currentPayDialog()!;
        const { sent } = purchaseHolder(BUYER);
        // The buyer has one holder for both variants. A locked purchase of the other grade is
        // dealt with first, and the press says earlier without buying its own grade.
        if (sent && isLocked({ sent }) && purchaseOf(sent).grade.id !== grade.id) {
          await giveUpPurchase();
          return 'earlier';
        }
        await payBy(pay, 'cash');
        // Taken before the dialog may be closed below, or a purchase that wasn't paid would count
        // as done. A locked purchase keeps its dialog for the next press.
        const isOpen = currentPayDialog() !== null;
        if (!isLocked(purchaseHolder(BUYER))) closePayDialog();
        return isOpen ? 'open' : 'done';
      };
    },
    async clearUp() {
      if (unfinishedPurchases().length > 0) await giveUpPurchase();
      return unfinishedPurchases().length;
    },
    booked(db) {
      const rows = db
        .prepare(`select superMemberId from membership where memberId = ? and salesNo not like 'CJ%'`)
        .pluck()
        .all(BUYER);
      // Splits the buyer's memberships into grade-1 and all the rest, leaving out those whose
      // salesNo begins with CJ.
      return [rows.filter((id) => id === 'grade-1').length, rows.filter((id) => id !== 'grade-1').length];
    },
  },
};
