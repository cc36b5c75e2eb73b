/** The sale at hand is sent home: what its delivery wants of the shared panel and dialogs, and when it may be saved. */
import { app } from '@/core/application';
import { runIfOffered } from '@/core/screen/operations';
import { setting } from '@/core/settings';
import { memberDeliveries } from '@/view/delivery/address-book';
import { type Delivery, freightOf, newDelivery } from '@/view/delivery/delivery';
import {
  courierChosen,
  courierKindTicked,
  goodsShared,
  missingIn,
  receiverKnown,
  senderChosen,
  sendersComplete,
  timeChosen,
} from '@/view/delivery/delivery-checks';
import { type DeliverableLine, type DeliveryScreen, deliverableLine } from '@/view/delivery/delivery-screen';
import { moreThanBought, moreThanDeliverable } from '@/view/delivery/delivery-split';
import { quotedNow } from '@/view/delivery/freight-quote';
import { severalSenders } from '@/view/delivery/senders';
import { unfetched } from '@/view/delivery/unfetched';
import { inBox, inLine, type PayDialog, type SettleCheck } from '@/view/pay/pay-screen';
import { selectCombinationPay } from '@/view/pay/ways/pay-way-choice';
import { clearPoints } from '@/view/pay/ways/points';
import { useAcctBookFlag } from '../goods-cards/goods-cards';
import { isAnyDeposit, type Sale } from '../sale-state';

function unitsToBring({ preSalesOrder, salesGoodsList }: Sale): DeliverableLine[] {
  const units = unfetched(preSalesOrder, salesGoodsList);
  return salesGoodsList.flatMap((line, place) => {
    const salesNumber = units[place]!;
    const isBrought = !line.ticketId && line.dealPrice >= 0 && salesNumber > 0;
    return isBrought ? deliverableLine({ ...line, salesNumber }, place) : [];
  });
}

/** Goods that are sold now, and of which none stays in the shop. */
export const canBeSentHome = (sale: Sale): boolean =>
  setting('isOpenSendHome') &&
  sale.mode === 'goods' &&
  !sale.returned &&
  !isAnyDeposit(sale) &&
  unitsToBring(sale).length > 0;

export const saleDelivery = (
  sale: Sale,
  couriers: DeliveryScreen['couriers'] = () => [],
): DeliveryScreen => ({
  member: () => app.msMember,
  lines: () => unitsToBring(sale),
  amount: () => sale.totals.totalPrice,
  couriers: (kind) => (app.msMember ? couriers(kind) : []),
  stockFor: '',
  presetsWarehouse: (rule) => ['1', '2'].includes(rule),
  tooMany: sale.preSalesOrder ? moreThanDeliverable : moreThanBought,
  freight: {
    atEachStep: false,
    untypedIsCommon: false,
    couponRefusal: () => {
      if (useAcctBookFlag(sale)) return '使用储值卡支付，不能再使用优惠券';
      return app.netOnline ? null : '';
    },
  },
});

/** A delivery to the sale's member, or why he can't have anything sent. */
export function newSaleDelivery({ totals, storedValue }: Sale): Delivery | string {
  const member = app.msMember;
  const terms = memberDeliveries(member?.id ?? '', totals.totalPrice - storedValue.totalGoodsMoney);
  return typeof terms === 'string' ? terms : newDelivery(member, terms);
}

/**
 * Where this changes the freight, what was entered to pay the old sum is cleared. The cash that a customer has handed
 * over is still there: change or what is missing follows from it.
 */
export function takeDelivery(sale: Sale, pay: PayDialog, delivery: Delivery | null): void {
  const due = () => Object.values(freightOf(sale.handOver.delivery)).join();
  const before = due();
  sale.handOver.delivery = delivery;
  if (due() === before) return;
  const { state } = pay;
  clearPoints(state);
  // An emptied field offers the new sum.
  Object.assign(state, { points: null, receivedMoney: state.receivedMoney || null, paymentMessage: '' });
  if (state.combinationPay) selectCombinationPay(pay, false);
}

const oneSender = [receiverKnown, courierKindTicked, courierChosen, senderChosen, timeChosen];
const sharedGoods = [receiverKnown, goodsShared, sendersComplete(true)];

/** What the cashier still has to enter. */
export const missingInSale = (delivery: Delivery): string | null =>
  missingIn(delivery, severalSenders() ? sharedGoods : oneSender);

/** Nothing is missing, and the freight is still right: a changed one is shown, and waits for another press. */
export const deliveryStands =
  (sale: Sale): SettleCheck =>
  (pay) => {
    const { delivery } = sale.handOver;
    if (!delivery) return null;
    const missing = missingInSale(delivery);
    if (missing) return { ...inBox(missing, 'error', ''), opens: () => runIfOffered('editDelivery') };
    const quoted = quotedNow(delivery, saleDelivery(sale));
    if (typeof quoted === 'string') return inBox(quoted, 'error');
    takeDelivery(sale, pay, quoted.delivery);
    return quoted.told === null ? null : inLine(quoted.told);
  };
