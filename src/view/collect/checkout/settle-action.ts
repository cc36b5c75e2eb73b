/** The cashier asks to be paid: the cart is checked, then the pay dialog opens. */
import { reactive, watch } from 'vue';
import { app } from '@/core/application';
import { attempt } from '@/core/attempt';
import { silentStore } from '@/core/calls/backend';
import { openDialogs } from '@/core/screen/dialogs';
import { type BoxOptions, showBox } from '@/core/screen/message-boxes';
import { runIfOffered, runOperation } from '@/core/screen/operations';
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
import type { Cashier } from '../cashier';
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
  /** Holds until the next press, also while the cashier is asked for something else. */
  let skipsPromotions = false;

  /**
   * A press passes nothing, or who lent the right for it. A run that goes on after a question passes a boolean, and
   * isn't stopped by the guard.
   */
  function settlementModal(skipSelectPromotion?: boolean | Authoriser): void {
    const goesOn = typeof skipSelectPromotion === 'boolean';
    const free = openDialogs.length === 0 && !currentPayDialog() && app.canSales;
    if (!goesOn && (!free || screen.memberSearch.text || screen.typedFields.some((lookUp) => lookUp())))
      return;
    if (sale.mode === 'return') {
      if (sale.returned?.exchange) goExchangeSales(cashier);
      else settleReturn(cashier);
      return;
    }
    skipsPromotions = skipSelectPromotion === true || (goesOn && skipsPromotions);
    settle();
  }

  function settle(): void {
    closeGuard();
    sale.collectContinue = false;
    const { stage } = sale;
    if (!stage) checkCart();
    else if (isAsSent(sale)) goOn(stage);
    else askAndGoOn(stage);
  }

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
    check(cartChecks);
  }

  /** Where nothing can be entered any more, the press that asks for the money finishes what was sent. */
  function goOn(stage: SaleStage): void {
    takeAsSent(sale, stage);
    const pay = openPayment();
    if (pay && isLocked(pay.holder)) settlePayment(pay);
  }

  async function askAndGoOn(stage: SaleStage): Promise<void> {
    const wish = await askAboutEarlierSale(sale, stage);
    openGuard();
    if (wish === 'finish') goOn(stage);
    else if (wish === 'anew') {
      closeGuard();
      checkCart();
    }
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

  function check(checks: CartCheck[]): void {
    for (const [place, cartCheck] of checks.entries()) {
      const stop = stopOf(cartCheck);
      if (stop) {
        refuse(stop, checks.slice(place + 1));
        return;
      }
    }
    if (sale.stage) leaveForAnother(sale, sale.stage);
    openPayment();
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

  async function refuse(stop: Stop, rest: CartCheck[]): Promise<void> {
    const { box, opens, asksMember, keepsGuard, goesOn } = stop;
    if (!goesOn && !keepsGuard) openGuard();
    // The member who is asked for now buys these goods, and isn't to pay for the sale that was sent.
    if (asksMember && sale.stage) leaveForAnother(sale, sale.stage);
    opens?.();
    const answer = box ? await showBox(goesOn ? box : withWayBack(box)).answer : 'confirm';
    if (asksMember) runIfOffered('resetAccount');
    if (!goesOn || answer !== 'confirm') return;
    if (goesOn === 'withTheRest') {
      closeGuard();
      check(rest);
      return;
    }
    sale.guide.inputStaff = '';
    sale.collectContinue = true;
    runOperation('selectStaff');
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
