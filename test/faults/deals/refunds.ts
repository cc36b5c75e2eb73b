/*
 * Three deals that give cash back: for returned goods, for an order and for a cancelled delivery.
 * The builder deal makes each from a way to sell and a way to begin the refund. All three share
 * the one refund that currentRefund gives, so a refund left open by another sale has to go before
 * a new one begins. The numbers of the two sales are kept for each store in sold, where open
 * writes them and booked reads them.
 */
import type { Db } from '@/backend/store/sqlite.mjs';
import { sell } from '@/backend/store/testing/own-store';
import { beginReturn } from '@/view/collect/returns/return-mode';
import { newSale, replaceSale } from '@/view/collect/sale-state';
import { cancelDelivery } from '@/view/delivery-bills/cancel-delivery';
import { giveUpDocument, mayBeGivenUp } from '@/view/pay/give-up';
import { isLocked } from '@/view/pay/sent-document';
import { stateOf } from '@/view/pre-sales/order-actions';
import { finishOrderRefund, refundOrder } from '@/view/pre-sales/order-refund';
import { goodsReturnOnce } from '@/view/refund/left-return';
import { closeRefund, currentRefund, settle } from '@/view/refund/open-refund';
import { paidNo } from '@/view/refund/refund';
import { openRefunds, refundHolderOf } from '@/view/refund/refund-holder';
import { filing } from '@/view/refund/settle-refund';
import { returnRefusal } from '@/view/returns/return-refusal';
import { earlyAccess, orderAhead, orderInList } from '../ordered-ahead';
import { bringHome, listedBill } from '../paid-freight';
import type { Deal, Shop } from './deal';

/**
 * The builder uses sell and begin itself; only the remaining fields are passed on into the Deal.
 */
interface RefundDeal extends Pick<Deal, 'once'> {
  method: string;
  records: string;
  sell(id: string): string;
  /** The press that opens the dialog. Null: there is nothing to do. */
  begin(shop: Shop, no: string): (() => Promise<unknown>) | null;
}

/** What each shop has sold. */
const sold = new WeakMap<Db, Record<'this' | 'other', string>>();

/**
 * Returns at once if the document could be given up. Otherwise a locked refund is settled before
 * closeRefund, which also runs when no refund is open.
 */
async function giveUp(): Promise<void> {
  const open = currentRefund();
  if (
    open &&
    mayBeGivenUp(open.screen.holder) &&
    (await giveUpDocument(open.state, open.screen.holder, filing(open.screen))) === null
  )
    return;
  // The store has the refund all the same, and its money goes back.
  if (open && isLocked(open.screen.holder)) await settle(open);
  closeRefund();
}

const deal = ({ sell, begin, ...calls }: RefundDeal): Deal => ({
  ...calls,
  open(shop, which) {
    // The database object is the key in sold, and booked finds the numbers only if it is handed
    // the same object. Both sales are made at the first open, so that booked can ask for both
    // whichever variant was opened.
    const books = shop.read((db) => db);
    if (!sold.has(books)) sold.set(books, { this: sell('this'), other: sell('other') });
    const no = sold.get(books)![which];
    const open = currentRefund();
    // Another sale's refund is in the way. This press only clears it and says earlier; the refund
    // asked for has not begun by then and needs another open.
    if (open && paidNo(open.refund) !== no)
      return async () => {
        await giveUp();
        return 'earlier';
      };
    // A refund already open for this sale is not begun a second time; the press goes straight on
    // to settle it.
    const press = open ? async () => {} : begin(shop, no);
    if (!press) return null;
    return async () => {
      await press();
      // Read again after the press, which may have opened a refund. It is done only if there was
      // one and settling closed it; if none opened, the answer is open.
      const opened = currentRefund();
      if (opened) await settle(opened);
      return opened && !currentRefund() ? 'done' : 'open';
    };
  },
  async clearUp() {
    await giveUp();
    return openRefunds().length;
  },
  booked(db) {
    const refunds = db.prepare('select count(*) from sale where returnOf = ? and completed = 1').pluck();
    const { this: one = '', other = '' } = sold.get(db) ?? {};
    return [refunds.get(one) as number, refunds.get(other) as number];
  },
});

export const deals: Record<string, Deal> = {
  'cash back for goods': deal({
    once: goodsReturnOnce,
    method: 'refundSettlementSales',
    records: 'queryGoodsSalesInfoList',
    sell: (requestId) => sell({ requestId }).salesNo,
    begin(shop, no) {
      if (returnRefusal(no, 'all', 'refund')) return null;
      return async () => {
        // A cart that already returns this sale is kept, so pressing again goes on with the same
        // return.
        if (shop.sale.returned?.sale?.salesNo !== no) {
          replaceSale(shop.sale, newSale());
          await beginReturn(shop.sale, 'all', no);
        }
        shop.settle();
        // Nothing here waits for shop.settle itself. The three seconds give the refund time to
        // open before currentRefund is read.
        await new Promise((resolve) => setTimeout(resolve, 3000));
      };
    },
  }),
  'cash back for an order': deal({
    method: 'refundPreSalesOrder',
    records: 'queryPreSalesOrderDetailBySalesNo',
    sell: (id) => orderAhead('cash', id),
    begin(_, no) {
      const stored = orderInList(no);
      // A given-up order with a locked refund still has to be finished; without the lock there is
      // nothing left to do, hence null.
      const isGivenUp = stateOf(stored.order) === 'givenUp';
      if (isGivenUp && !isLocked(refundHolderOf(no))) return null;
      const finish = isGivenUp ? finishOrderRefund : refundOrder;
      return () => finish(earlyAccess, stored, { ended() {}, givenUp() {} });
    },
  }),
  'cash back for a delivery': deal({
    method: 'refundSettlementSales',
    records: 'queryTakeOutList',
    sell: (id) => bringHome('cash', id).salesNo,
    begin(_, no) {
      const bill = listedBill(no);
      // Null only for a cancelled bill whose refund is not locked. If the bill isn't listed, the
      // press does nothing and the deal ends as open.
      if (bill?.bill.status === 'cancel' && !isLocked(refundHolderOf(no))) return null;
      return async () => bill && (await cancelDelivery(bill));
    },
  }),
};
