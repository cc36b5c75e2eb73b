/** The cashier asks to be paid: the cart is checked, then the pay dialog opens. */
import { nextTick, onScopeDispose, reactive, watch } from 'vue';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { silentStore } from '@/core/calls/backend';
import { openDialogs } from '@/core/screen/dialogs';
import { listenToKeys } from '@/core/screen/keys';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { uncovered } from '@/core/screen/uncovered';
import type { Authoriser } from '@/global/authorisation';
import { initFirstDesShop, pickTypeRemark } from '@/services/places/pick-up-shops';
import { currentPayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { refundPayWay } from '@/view/pay/payment-figures';
import { isLocked } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { tellPaid } from '@/view/pay/tell-paid';
import { orPayOut } from '@/view/refund/pay-out';
import { isForNow, openCardsOfSale } from '@/view/service-cards/cards-of-sale';
import { type Cashier, typedEntry } from '../cashier';
import { askForMember } from '../member/ask-for-member';
import { goExchangeSales } from '../returns/exchange';
import { leaveToExchangeRecords } from '../returns/leave-exchange';
import { settleReturn } from '../returns/sale-return';
import { isAnyDeposit, type PreSalesOrder } from '../sale-state';
import { isAsSent, takeAsSent } from '../saving/as-sent';
import { completeSale } from '../saving/complete-sale';
import { stillOwed } from '../saving/last-order';
import type { SaleStage } from '../saving/sale-stage';
import type { ClosingMarks } from '../saving/sales-order-request';
import { type CartCheck, type Stop, told } from './cart-check';
import { cartChecks } from './cart-checks';
import { businessName, salePayable, salePayScreen } from './cashier-pay-screen';
import { askAboutEarlierSale, followEmptiedCart } from './earlier-sale';
import { leaveForAnother, wayBackTo, wayOutOf } from './left-sale';
import { leaveSent, noteSaved } from './sale-once';

/** A second press within this time is the same press. */
const guardTime = 3000;

/** What was sold for a single use is written off right away, once the change is counted out. */
async function useNow({ document: { payment, saved } }: SaleStage): Promise<void> {
  await tellPaid(payment);
  const { mobile } = payment.member ?? {};
  if (mobile) openCardsOfSale({ mobile, salesNo: saved!.salesNo });
}

function wordFor(stage: SaleStage): string {
  if (stage.request.type === 'exchange') return '换货成功';
  return refundPayWay(stage.document.payment) ? '退款成功' : (stillOwed(stage) ?? '收款成功');
}

/** An order that was closed before is closed the same way now. */
const newClosingMarks = (order: PreSalesOrder | null = null): ClosingMarks => ({
  isShopMode: order?.exField11 === 'POS',
  isO2oMode: order?.exField11 === 'O2O',
  isSalesPointMode: false,
  isSalesRebateMode: false,
});

export function useSettleAction(cashier: Cashier, paid: (word: string) => void) {
  const { sale, screen } = cashier;
  const marks = reactive(newClosingMarks());
  let guard: ReturnType<typeof setTimeout> | undefined;
  /** These hold until the next press, also while the cashier is asked for something else. */
  let skipsPromotions = false;
  let leavesSent = false;
  /** What is in the way of the payment, as long as the cashier wishes to be paid. */
  let inTheWay: Promise<boolean> | null = null;

  /**
   * A press passes nothing, or who lent the right for it. A run that goes on after a question passes a boolean, and
   * isn't stopped by the guard.
   */
  function settlementModal(skipSelectPromotion?: boolean | Authoriser): void {
    const goesOn = typeof skipSelectPromotion === 'boolean';
    const free = openDialogs.length === 0 && !currentPayDialog() && app.canSales;
    if (!goesOn && !free) return;
    skipsPromotions = skipSelectPromotion === true || (goesOn && skipsPromotions);
    leavesSent = goesOn && leavesSent;
    settle();
  }

  function settle(): void {
    inTheWay = null;
    sale.collectContinue = false;
    const { stage } = sale;
    const isSent = stage !== null && isAsSent(sale);
    const isReturn = sale.mode === 'return';
    const entry = typedEntry(screen) ?? (isSent || isReturn ? null : screen.joining());
    if (entry) {
      goOnAfter(entry);
      return;
    }
    if (isReturn) {
      if (sale.returned?.exchange) goExchangeSales(cashier);
      else settleReturn(cashier);
      return;
    }
    closeGuard();
    if (isSent) goOn(stage);
    else if (stage && !leavesSent) goOnAfter(askAbout(stage));
    else checkCart();
  }

  /**
   * The wish to be paid outlives what is in its way: once that is seen to, and nothing lies over the screen any more, all
   * is looked at anew. False ends it, and so does Escape.
   */
  async function goOnAfter(step: Promise<boolean>): Promise<void> {
    inTheWay = step;
    if (!(await step)) return;
    // What follows from the step may be told in a box.
    await nextTick();
    await uncovered();
    if (inTheWay === step) settle();
  }

  const giveUp = () => {
    inTheWay = null;
    return false;
  };
  listenToKeys({ place: 'always', keys: { escape: giveUp } });
  onScopeDispose(giveUp);

  function closeGuard(): void {
    app.canSales = false;
    clearTimeout(guard);
    guard = setTimeout(openGuard, guardTime);
  }

  function openGuard(): void {
    clearTimeout(guard);
    app.canSales = true;
  }

  /** Goods that stay in the shop aren't picked up now. Whether the others are sent home, the payment asks. */
  function checkCart(): void {
    const { handOver } = sale;
    if (isAnyDeposit(sale)) handOver.isSalesPick = false;
    if (handOver.delivery) handOver.wantedBy = handOver.delivery.receiver;
    handOver.delivery = null;
    for (const cartCheck of cartChecks) {
      const stop = stopOf(cartCheck);
      if (stop) {
        goOnAfter(passes(stop));
        return;
      }
    }
    if (sale.stage) leaveForAnother(sale, sale.stage);
    openPayment();
  }

  /** Where nothing can be entered any more, the press that asks for the money finishes what was sent. */
  function goOn(stage: SaleStage): void {
    takeAsSent(sale, stage);
    const pay = openPayment();
    if (pay && isLocked(pay.holder)) settlePayment(pay);
  }

  /** True: the cart is sold anew. */
  async function askAbout(stage: SaleStage): Promise<boolean> {
    const wish = await askAboutEarlierSale(sale, stage);
    openGuard();
    if (wish === 'finish') goOn(stage);
    leavesSent = wish === 'anew';
    return leavesSent;
  }

  /** Where nobody answers a check, the key must not seem dead. */
  function stopOf(cartCheck: CartCheck): Stop | null {
    try {
      return cartCheck(sale, skipsPromotions);
    } catch (failure) {
      console.error(failure);
      return told('操作提示', `${silentStore}，请稍后再收款`);
    }
  }

  function openPayment(): PayDialog | null {
    Object.assign(marks, sale.stage?.marks ?? newClosingMarks(sale.preSalesOrder));
    if (isAnyDeposit(sale)) sale.handOver.pickUp ??= initFirstDesShop();
    const wayOut = sale.returned
      ? { name: '转退换货记录处理', leave: () => leaveToExchangeRecords(sale) }
      : wayOutOf(sale);
    const payable = salePayable(sale);
    const screen = orPayOut(salePayScreen(sale, marks), payable, businessName(sale));
    const pay = openPayDialog(screen, payable, { paid: complete, wayOut });
    // The pick-up was chosen when the dialog was open before, perhaps for another address: its remark is written anew.
    if (pay && !sale.stage && isAnyDeposit(sale) && sale.handOver.pickUp?.pickType === '1')
      pay.state.remarks = pickTypeRemark('1', app.msMember);
    openGuard();
    return pay;
  }

  function complete(): void {
    const stage = sale.stage!;
    completeSale(sale, stage);
    const { mode, salesServiceList } = stage.sale;
    // Services that wait beside goods or gift cards haven't been bought.
    if (mode === 'service' && isForNow(salesServiceList)) useNow(stage);
    else paid(wordFor(stage));
  }

  /** A cart that can't be sold as it is now may still be the sale that was sent before. */
  function withWayBack(box: BoxOptions): BoxOptions {
    return sale.stage ? { ...box, text: [box.text, wayBackTo(sale.stage)].filter(Boolean).join('\n') } : box;
  }

  /** True: the cashier has seen to what had stopped him. */
  async function passes({ box, opens, asksMember, keepsGuard, goesOn }: Stop): Promise<boolean> {
    if (!keepsGuard) openGuard();
    // The member who is asked for now buys these goods, and isn't to pay for the sale that was sent.
    if (asksMember && sale.stage) leaveForAnother(sale, sale.stage);
    opens?.();
    const ask = asksMember ? askForMember : (told: BoxOptions) => showBox(told).answer;
    const answer = box ? await ask(goesOn ? box : withWayBack(box)) : 'confirm';
    return answer === 'confirm' && (await goesOn?.()) === true;
  }

  followEmptiedCart(sale);
  watch(
    () => sale.lastOrder,
    (order) => order?.salesDate && noteSaved(order.salesDate),
    { immediate: true, flush: 'sync' },
  );
  watch(
    () => sale.stage,
    (stage, before) => {
      // Slips and the next customer come first.
      if (!stage && before) setTimeout(() => attempt('保存记录', () => leaveSent(before)), 100);
    },
  );
  return { settlementModal, marks };
}
