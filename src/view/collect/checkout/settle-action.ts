/** The cashier asks to be paid: the cart is checked, then the pay dialog opens. */
import { reactive, watch } from 'vue';
import { app } from '@/core/application';
import { openDialogs } from '@/core/screen/dialogs';
import { showBox } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';
import { moneyText } from '@/services/money';
import { initFirstDesShop } from '@/services/pick-up-shops';
import { closePayDialog, currentPayDialog, openPayDialog } from '@/view/pay/open-pay-dialog';
import type { PayDialogState } from '@/view/pay/pay-dialog-state';
import type { ReadyPayment } from '@/view/pay/pay-screen';
import { findUnbookedPayments } from '@/view/unbooked/unbooked-payments';
import type { Cashier } from '../cashier';
import { serveNextCustomer } from '../sale-endings';
import { getBaseList, isAnyDeposit } from '../sale-state';
import { completeSale } from '../saving/complete-sale';
import { lastStoredOrder } from '../saving/last-order';
import { isCharged, paySaleOnline, unpaidOnlineWay } from '../saving/pay-sale-online';
import { cartText, type SavedSale } from '../saving/sale-stage';
import type { ClosingMarks } from '../saving/sales-order-request';
import { confirmPaid } from '../saving/save-sale';
import type { Stop } from './cart-check';
import { cartChecks } from './cart-checks';
import { salePayable, salePayScreen } from './cashier-pay-screen';

/** A second press within this time is the same press. */
const guardTime = 3000;

const newClosingMarks = (): ClosingMarks => ({
  isShopMode: false,
  isO2oMode: false,
  isSalesPointMode: false,
  isSalesRebateMode: false,
});

/** A sale that was sent already goes on with all that was entered. */
const leftBy = ({ entered }: ReadyPayment): Partial<PayDialogState> => ({
  ...(JSON.parse(JSON.stringify(entered)) as PayDialogState),
  ...{ isEnterAccount: true, isUseEsc: true, isPayError: false, authcode: '', paymentMessage: '' },
});

function lastStoredText(): string {
  const last = lastStoredOrder();
  return last ? `本机最近保存的一单：${last.salesDate}，${moneyText(last.totalPrice)}元。` : '';
}

/** What the till knows of a payment that the store doesn't hold. */
function paymentState({ online }: SavedSale): string {
  if (online.confirmed) return '已收款但尚未入账';
  return online.uncertain ? '付款结果还不清楚' : '尚未付款';
}

/** What is known of the sale that was sent before the cart changed, and what the cashier can do. */
function earlierSaleText(saved: SavedSale | null, charged: boolean): string {
  const number = saved?.document.salesNo ?? '';
  if (charged) return `上一单${number}已经收款，请先完成该单。之后改动的商品请重新录入。`;
  if (saved && unpaidOnlineWay(saved) && !saved.online.uncertain)
    return (
      `销售单${number}已经保存，尚未付款，之后商品有改动。\n` +
      '按原来的商品付款：请取消，把商品恢复原样后再收款。\n' +
      '按现在的商品付款：请继续，将另存一张新单，原单留在销售记录中处理。'
    );
  const known = saved?.online.uncertain ? paymentState(saved) : '已经保存，但没有确认付款';
  const state = saved ? known : '可能已经保存';
  return `上一单${number}${state}，请先核对。${lastStoredText()}继续收款将另存一张新的销售单。`;
}

export function useSettleAction(cashier: Cashier, paid: () => void) {
  const { sale } = cashier;
  const marks = reactive(newClosingMarks());
  let guard: ReturnType<typeof setTimeout> | undefined;

  /** A press comes without the argument. A run that goes on after a question brings it, and passes the guard. */
  function settlementModal(skipSelectPromotion?: boolean): void {
    const goesOn = skipSelectPromotion !== undefined;
    const free = openDialogs.length === 0 && !currentPayDialog() && app.canSales;
    if (goesOn || free) settle();
  }

  function settle(): void {
    closeGuard();
    sale.collectContinue = false;
    settleKindOfSale();
    const { stage } = sale;
    if (stage && stage.cart !== cartText(sale)) askAboutEarlierSale(stage.saved);
    else if (!stage) check();
    else if (!stage.saved) openPayment(leftBy(stage.payment));
    else if (unpaidOnlineWay(stage.saved) && !stage.saved.online.confirmed)
      openPayment(leftBy(stage.saved.payment));
    else finish(stage.saved);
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

  /** Goods that stay in the shop are neither sent home nor picked up now. */
  function settleKindOfSale(): void {
    const { handOver } = sale;
    if (handOver.isDeposit || handOver.depositList.length > 0)
      handOver.isSendHome = handOver.isSalesPick = false;
    else if (handOver.isSendHome) handOver.isSalesPick = false;
  }

  /** The store has this sale already, so it is only booked and completed. */
  async function finish(saved: SavedSale): Promise<void> {
    const trouble = (await paySaleOnline(sale, saved)) ?? confirmPaid(sale, saved);
    openGuard();
    if (trouble) showBox({ title: '操作提示', kind: 'warning', ...trouble.box, text: trouble.text });
    else complete(saved);
  }

  function complete(saved: SavedSale): void {
    completeSale(sale, saved);
    paid();
  }

  /** The cart has changed since it was sent, so only the cashier can know whether this is another sale. */
  async function askAboutEarlierSale(saved: SavedSale | null): Promise<void> {
    const charged = saved !== null && (await isCharged(sale, saved));
    const confirm = charged ? '完成上一单' : '继续收款';
    const text = earlierSaleText(saved, charged);
    const question = showBox({ title: '操作提示', text, kind: 'warning', confirm, cancel: '取消' });
    const goesOn = (await question.answer) === 'confirm';
    openGuard();
    if (!goesOn) return;
    if (charged) {
      sale.salesGoodsList = saved.lines.map((line) => ({ ...line }));
      finish(saved);
      return;
    }
    sale.stage = null;
    settle();
  }

  // An emptied cart is another customer's. What the last one may have paid all the same is asked and booked now.
  watch(
    () => getBaseList(sale).length === 0,
    (empty) => {
      const { stage } = sale;
      if (!empty || !stage) return;
      sale.stage = null;
      tellOfLeftSale(stage.saved);
    },
  );

  async function tellOfLeftSale(saved: SavedSale | null): Promise<void> {
    const number = saved?.document.salesNo ?? '';
    let text = `清空的商品${saved ? '已经' : '可能已经'}保存为销售单${number}，请先核对上一单，不要重复收款。`;
    let stored = true;
    if (saved && unpaidOnlineWay(saved)) {
      const charged = await isCharged(sale, saved);
      if (!charged && !saved.online.uncertain) return;
      stored = charged && (await paySaleOnline(sale, saved)) === null;
      const end = stored ? '顾客已付款，已经入账' : `${paymentState(saved)}，请在销售记录中处理`;
      text = `上一单${number}${end}。`;
    }
    if (stored) sale.lastOrder = lastStoredOrder();
    else findUnbookedPayments();
    showBox({ title: '操作提示', text, kind: 'warning' });
  }

  function check(): void {
    for (const cartCheck of cartChecks) {
      const stop = cartCheck(sale);
      if (stop) {
        refuse(stop);
        return;
      }
    }
    openPayment();
  }

  function openPayment(earlier?: Partial<PayDialogState>): void {
    Object.assign(marks, newClosingMarks());
    if (isAnyDeposit(sale)) sale.handOver.pickUp ??= initFirstDesShop();
    const events = { paid: () => sale.stage?.saved && complete(sale.stage.saved), redirectRepeatPay };
    openPayDialog(salePayScreen(sale, marks), salePayable(sale), events, earlier);
    openGuard();
  }

  /** The saved sale is paid or cancelled among the sales records, and no longer here. */
  function redirectRepeatPay(): void {
    const saved = sale.stage?.saved;
    const notice = saved ? `销售单${saved.document.salesNo}${paymentState(saved)}，已留在销售记录中` : '';
    closePayDialog();
    serveNextCustomer(sale, 'records');
    cashier.screen.notice = notice;
    runOperation('redirectPath', '/pay/sale-data');
    findUnbookedPayments();
  }

  async function refuse({ box, opens, keepsGuard, goesOn }: Stop): Promise<void> {
    if (!goesOn && !keepsGuard) openGuard();
    opens?.();
    const answer = box ? await showBox(box).answer : 'confirm';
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
