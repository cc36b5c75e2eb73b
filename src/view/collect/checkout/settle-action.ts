/** The cashier asks to be paid: the cart is checked, then the pay dialog opens. */
import { reactive, watch } from 'vue';
import { app } from '@/core/application';
import { openDialogs } from '@/core/screen/dialogs';
import { agreesTo, showBox } from '@/core/screen/message-boxes';
import { runIfOffered, runOperation } from '@/core/screen/operations';
import type { Authoriser } from '@/global/authorisation';
import { moneyText } from '@/services/money';
import { initFirstDesShop } from '@/services/places/pick-up-shops';
import { isCharged, owedWay } from '@/view/pay/online/charge';
import { book } from '@/view/pay/online/online-booking';
import { closePayDialog, currentPayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialog } from '@/view/pay/pay-screen';
import { isLocked } from '@/view/pay/sent-document';
import { settlePayment } from '@/view/pay/settle-payment';
import { openRecords } from '@/view/records/leads-to';
import { orPayOut } from '@/view/refund/pay-out';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import type { Cashier } from '../cashier';
import { goExchangeSales } from '../returns/exchange';
import { leaveSentExchange, leaveToExchangeRecords } from '../returns/leave-exchange';
import { settleReturn } from '../returns/sale-return';
import { serveNextCustomer } from '../sale-endings';
import {
  getBaseList,
  isAnyDeposit,
  isPreSale,
  type PreSalesOrder,
  restoreBaseList,
  type Sale,
  sellsGoods,
} from '../sale-state';
import { completeSale } from '../saving/complete-sale';
import { lastStoredOrder } from '../saving/last-order';
import { saleBooking, saleCharge } from '../saving/pay-sale-online';
import { cartText, paymentState, type SaleStage } from '../saving/sale-stage';
import type { ClosingMarks } from '../saving/sales-order-request';
import { type CartCheck, type Stop, told } from './cart-check';
import { cartChecks } from './cart-checks';
import { businessName, salePayable, salePayScreen } from './cashier-pay-screen';

/** A second press within this time is the same press. */
const guardTime = 3000;

/** An order that was closed before is closed the same way now. */
const newClosingMarks = (order: PreSalesOrder | null = null): ClosingMarks => ({
  isShopMode: order?.exField11 === 'POS',
  isO2oMode: order?.exField11 === 'O2O',
  isSalesPointMode: false,
  isSalesRebateMode: false,
});

function lastStoredText(): string {
  const last = lastStoredOrder();
  return last ? `本机最近保存的一单：${last.salesDate}，${moneyText(last.totalPrice)}元。` : '';
}

/** The sales records have it; the other kinds have lists of their own. */
const isOrdinary = (sale: Sale): boolean => sellsGoods(sale) && !isPreSale(sale);

const numberOf = ({ document }: SaleStage): string => document.saved?.salesNo ?? '';

/** The store has the sale, and a customer's phone was to pay for it. */
const owesOnline = ({ document, sale }: SaleStage): boolean =>
  document.saved !== null && owedWay(document, saleCharge(sale)) !== undefined;

/** The sales records hold goods that were sold. Of any other document the cashier has to keep the number. */
const leftWhere = (sale: Sale, inRecords: string): string =>
  isOrdinary(sale) ? inRecords : '请记下单号，以便核对';

/** Where the document is found from now on. */
function leftText(stage: SaleStage): string {
  const kind = isOrdinary(stage.sale) ? '销售单' : saleCharge(stage.sale).purpose;
  const left = leftWhere(stage.sale, '已留在销售记录中');
  return `${kind}${numberOf(stage)}${paymentState(stage)}，${left}`;
}

/** What is known of the sale that was sent before the cart changed, and what the cashier can do. */
function earlierSaleText(stage: SaleStage, charged: boolean): string {
  const number = numberOf(stage);
  const { saved, online } = stage.document;
  if (charged) return `上一单${number}已经收款，请先完成该单。之后改动的商品请重新录入。`;
  if (owesOnline(stage) && !online.uncertain)
    return (
      `销售单${number}已经保存，尚未付款，之后商品有改动。\n` +
      '按原来的商品付款：请取消，把商品恢复原样后再收款。\n' +
      `按现在的商品付款：请继续，将另存一张新单，${leftWhere(stage.sale, '原单留在销售记录中处理')}。`
    );
  const known = online.uncertain ? paymentState(stage) : '已经保存，但没有确认付款';
  const state = saved ? known : '可能已经保存';
  return `上一单${number}${state}，请先核对。${lastStoredText()}继续收款将另存一张新的销售单。`;
}

export function useSettleAction(cashier: Cashier, paid: (word: string) => void) {
  const { sale } = cashier;
  const marks = reactive(newClosingMarks());
  let guard: ReturnType<typeof setTimeout> | undefined;
  /** Holds until the next press, also while the cashier is asked for something else. */
  let skipsPromotions = false;

  /**
   * A press comes without the argument, or with who lent its right. A run that goes on after a question brings it,
   * and passes the guard.
   */
  function settlementModal(skipSelectPromotion?: boolean | Authoriser): void {
    const goesOn = typeof skipSelectPromotion === 'boolean';
    const free = openDialogs.length === 0 && !currentPayDialog() && app.canSales;
    if (!goesOn && !free) return;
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
    settleKindOfSale();
    const { stage } = sale;
    if (!stage) check();
    else if (cartText(stage.sale) === cartText(sale)) goOn();
    else askAboutEarlierSale(stage);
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
  function settleKindOfSale(): void {
    const { handOver, stage } = sale;
    if (isAnyDeposit(sale)) handOver.isSalesPick = false;
    handOver.isEnterPickPrinter = true;
    // What was sent goes home as it was agreed on.
    handOver.delivery = stage?.sale.handOver.delivery ?? null;
  }

  /** Where nothing can be entered any more, the press that asks for the money finishes what was sent. */
  function goOn(): void {
    const pay = openPayment();
    if (pay && isLocked(pay.holder)) settlePayment(pay);
  }

  /** The cart has changed since it was sent, so only the cashier can know whether this is another sale. */
  async function askAboutEarlierSale(stage: SaleStage): Promise<void> {
    const { document } = stage;
    if (sale.returned) {
      await askToFinishExchange(stage);
      return;
    }
    const charged = document.saved !== null && (await isCharged(document, saleCharge(stage.sale)));
    const confirm = charged ? '完成上一单' : '继续收款';
    const text = earlierSaleText(stage, charged);
    const goesOn = await agreesTo({ title: '操作提示', text, kind: 'warning', confirm, cancel: '取消' });
    openGuard();
    if (!goesOn) return;
    if (charged) {
      restoreBaseList(sale, stage.sale);
      goOn();
      return;
    }
    sale.stage = null;
    settle();
  }

  /** What was handed back pays for one sale only. */
  async function askToFinishExchange(stage: SaleStage): Promise<void> {
    const text = '换货已经提交，之后改动的商品不能加入。请先完成换货，改动的商品请重新录入。';
    const buttons = { confirm: '完成换货', cancel: '取消' };
    const goesOn = await agreesTo({ title: '操作提示', text, kind: 'warning', ...buttons });
    openGuard();
    if (!goesOn) return;
    restoreBaseList(sale, stage.sale);
    goOn();
  }

  // An emptied cart is another customer's. What the last one may have paid all the same is asked and booked now.
  watch(
    () => getBaseList(sale).length === 0,
    (empty) => {
      const { stage } = sale;
      if (!empty || !stage) return;
      if (sale.returned) {
        leaveSentExchange(sale);
        return;
      }
      sale.stage = null;
      tellOfLeftSale(stage);
    },
  );

  async function tellOfLeftSale(stage: SaleStage): Promise<void> {
    const { document } = stage;
    const number = numberOf(stage);
    const known = document.saved ? '已经' : '可能已经';
    let text = `清空的商品${known}保存为销售单${number}，请先核对上一单，不要重复收款。`;
    let stored = true;
    if (owesOnline(stage)) {
      const charged = await isCharged(document, saleCharge(stage.sale));
      if (!charged && !document.online.uncertain) {
        // It goes on holding its goods and coupons, until somebody cancels it.
        const then = isOrdinary(stage.sale) ? '，不再需要时请在那里取消' : '';
        cashier.screen.notice = leftText(stage) + then;
        return;
      }
      stored = charged && (await book(saleBooking(stage.sale)).run(document)) === null;
      const end = stored
        ? '顾客已付款，已经入账'
        : `${paymentState(stage)}，${leftWhere(stage.sale, '请在销售记录中处理')}`;
      text = `上一单${number}${end}。`;
    }
    if (stored) sale.lastOrder = lastStoredOrder();
    else findUnbookedPayments();
    showBox({ title: '操作提示', text, kind: 'warning' });
  }

  /** Where nobody answers a check, the key must not seem dead. */
  function stopOf(cartCheck: CartCheck): Stop | null {
    try {
      return cartCheck(sale, skipsPromotions);
    } catch (failure) {
      console.error(failure);
      return told('操作提示', '请求失败，请稍后再收款');
    }
  }

  function check(): void {
    for (const cartCheck of cartChecks) {
      const stop = stopOf(cartCheck);
      if (stop) {
        refuse(stop);
        return;
      }
    }
    openPayment();
  }

  function openPayment(): PayDialog | null {
    Object.assign(marks, newClosingMarks(sale.preSalesOrder));
    if (isAnyDeposit(sale)) sale.handOver.pickUp ??= initFirstDesShop();
    const wayOut = sale.returned
      ? { name: '转退换货记录处理', leave: () => leaveToExchangeRecords(sale) }
      : { name: '转销售记录处理', leave: redirectRepeatPay };
    const payable = salePayable(sale);
    const screen = orPayOut(salePayScreen(sale, marks), payable, businessName(sale));
    const pay = openPayDialog(screen, payable, { paid: complete, wayOut });
    openGuard();
    return pay;
  }

  function complete(): void {
    const stage = sale.stage!;
    completeSale(sale, stage);
    paid(stage.request.type === 'exchange' ? '换货成功' : '收款成功');
  }

  /** The saved sale is paid or cancelled among the records of its kind, and no longer here. */
  function redirectRepeatPay(): void {
    const { stage } = sale;
    const isInRecords = isOrdinary(sale);
    const notice = stage ? leftText(stage) : '';
    closePayDialog();
    serveNextCustomer(sale, 'records');
    cashier.screen.notice = notice;
    if (isInRecords) openRecords('/pay/sale-data', 'orderSalesId', stage ? numberOf(stage) : '');
    findUnbookedPayments();
  }

  async function refuse({ box, opens, asksMember, keepsGuard, goesOn }: Stop): Promise<void> {
    if (!goesOn && !keepsGuard) openGuard();
    opens?.();
    const answer = box ? await showBox(box).answer : 'confirm';
    if (asksMember) runIfOffered('resetAccount');
    if (!goesOn || answer !== 'confirm') return;
    if (goesOn === 'atOnce') {
      settle();
      return;
    }
    sale.guide.inputStaff = '';
    sale.collectContinue = true;
    runOperation('selectStaff');
  }

  return { settlementModal, marks };
}
