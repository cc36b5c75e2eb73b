/** How pay ways are chosen and given up, and what follows at once. */
import type { LineShares } from '@/backend/contract/goods-record';
import { app, type ShopPayWay } from '@/core/application';
import { setting } from '@/core/settings';
import type { PreSaleModel } from '@/services/goods/pre-sale-models';
import { fen, type Money, moneyText } from '@/services/money';
import { checkOnlinePay } from '@/services/payments/pay-ways';
import { asksProof } from '../account-proofs';
import type { PayDialog, PayScreen } from '../pay-screen';
import type { PayWayKey } from '../payable';
import { dueNow, moneyOf, restToPay, surplus, toPay } from '../received-money';
import { addPayOtherinfo } from './outside-payments';
import { proposeBooks } from './pay-from-books';
import { type PartsKind, type PayPart, partsKind, setParts } from './pay-parts';
import { dropShares } from './pay-shares';
import { clearPoints } from './points';

export const isChosen = ({ state }: PayDialog, key: PayWayKey): boolean =>
  state.combinationPay ? key in state.payMoney : state.paytype === key;

export const isOnline = (way: ShopPayWay | undefined): boolean => way?.onlineType === 'online';

/** What the shop takes at all. Points are no way of their own: they pay beside the others. */
export const waysInUse = (): ShopPayWay[] =>
  app.shopPayWays.filter(({ able, type }) => able === 'true' && type !== 'pointpay');

/** What is ordered ahead is paid over the ways that the shop has chosen for it. */
export const waysToPayAhead = ({
  name,
  payWays,
}: PreSaleModel): Pick<PayScreen['ways'], 'allowed' | 'noneAllowed' | 'fixed'> => ({
  allowed: () => waysInUse().filter(({ type }) => setting(payWays).includes(type)),
  noneAllowed: `${name}下单没有可用的支付方式，请联系管理员！`,
  fixed: noSelfPay(name),
});

/** The way with one plain amount, whatever it is made of elsewhere. */
export const plainly = (way: ShopPayWay): ShopPayWay => ({ ...way, ext2: undefined, otherInfoType: null });

/** The `allowed` ways that bring one plain amount, a member's money too. Ways that are paid in other parts are left out. */
export const plainWays = (allowed: PayWayKey[]): ShopPayWay[] =>
  app.shopPayWays
    .filter(({ type, ext2 }) => allowed.includes(type) && ext2 !== 'parents')
    .map(plainly)
    .filter((way) => partsKind(way) === undefined);

/** The ways to choose from: a way with an input of its own is offered only where the screen has that. */
export const waysOf = ({ screen }: PayDialog): ShopPayWay[] =>
  screen.ways.allowed().filter((way) => {
    const kind = partsKind(way);
    if (kind === 'books') return screen.books !== undefined;
    if (kind === 'coupons') return screen.ways.chosen !== undefined;
    return kind !== 'receipts' || screen.receipts !== undefined;
  });

export const wayOf = (pay: PayDialog, key: PayWayKey) => waysOf(pay).find((way) => way.type === key);

export const whyFixed = (pay: PayDialog, way: ShopPayWay): string | null =>
  pay.screen.ways.fixed?.(pay, way) ?? null;

export const isFixed = (pay: PayDialog, way: ShopPayWay): boolean => whyFixed(pay, way) !== null;

/** `kind`: what is sold or done, and can't wait for a customer who pays later by himself. */
export const noSelfPay =
  (kind: string) =>
  (_: PayDialog, { type }: ShopPayWay): string | null =>
    type === 'self_pay' ? `${kind}，暂时不支持使用【线下自助付款】支付方式` : null;

/** The ways that pay, in the shop's order. */
export const chosenWaysOf = (pay: PayDialog): ShopPayWay[] =>
  waysOf(pay).filter(({ type }) => isChosen(pay, type));

export const otherWayText = '更换付款方式：请按 Esc 返回后重新收款';

/** A click on a pay way, or its key. In a combination a second click gives the way up. */
export function changePayType(pay: PayDialog, way: ShopPayWay): void {
  const { state, screen } = pay;
  const fixed = whyFixed(pay, way);
  state.paymentMessage = fixed ?? '';
  if (fixed !== null) return;
  const kind = partsKind(way);
  if (kind === 'coupons' && !isChosen(pay, way.type)) {
    screen.ways.chosen?.(pay, way);
    return;
  }
  if (state.isPayError && !isChosen(pay, way.type)) passOnPhone(pay);
  if (takesThePlace(pay, way)) selectCombinationPay(pay, false);
  // A way that is made of several parts is a combination by itself.
  if (kind && !state.combinationPay) selectCombinationPay(pay, true);
  if (!state.combinationPay) chooseAlone(pay, way.type);
  else if (way.type in state.payMoney) {
    giveUp(pay, way.type);
    // The way had begun this combination by itself, and ends it.
    if (kind && nothingChosen(pay)) selectCombinationPay(pay, false);
  } else if (isSecondOnlineWay(pay, way)) state.paymentMessage = '不允许两种以上在线支付';
  else if (kind) begin(pay, way, kind);
  else {
    enterPayMoney(pay, way.type, restToPay(pay, way.type));
    if (screen.ways.tooMuch && surplus(pay) >= fen) state.paymentMessage = screen.ways.tooMuch;
  }
}

/** The phone has refused: what it was to pay is left for the way that is chosen now. */
function passOnPhone(pay: PayDialog): void {
  const phone = pay.state.combinationPay && chosenOnlineWay(pay);
  if (phone) giveUp(pay, phone.type);
}

const nothingChosen = ({ state }: PayDialog) => Object.keys(state.payMoney).length === 0;

/** A single way that is made of parts pays all, or nothing: a cashier who chooses another one wants that in its place. */
function takesThePlace(pay: PayDialog, way: ShopPayWay): boolean {
  const [only, ...more] = Object.keys(pay.state.payMoney);
  if (!only || more.length > 0 || only === way.type || !partsKind(wayOf(pay, only))) return false;
  return pay.state.payMoney[only] === 0 || restToPay(pay) === 0;
}

function begin(pay: PayDialog, way: ShopPayWay, kind: PartsKind): void {
  const { state } = pay;
  state.payMoney[way.type] = 0;
  state.parts[way.type] = [];
  if (kind === 'references') addPayOtherinfo(pay, way);
  if ((kind === 'books' || kind === 'receipts') && !asksProof(pay, way.type)) payWithRest(pay, way);
}

/**
 * Books and receipts pay what is left. A way that pays nothing is given up, unless it is the only one while something
 * is due: then it stays, and the next way takes its place.
 */
export function payWithRest(pay: PayDialog, way: ShopPayWay): void {
  const { state } = pay;
  if (partsKind(way) === 'books') {
    const refusal = proposeBooks(pay, way);
    if (refusal !== null) state.paymentMessage = refusal;
  } else {
    if (setting('acctPayOpen') && state.points) {
      if (state.points.money) state.paymentMessage = '积分抵现已取消';
      clearPoints(state);
      state.points = null;
    }
    state.payMoney[way.type] = restToPay(pay, way.type);
  }
  const isAlone = Object.keys(state.payMoney).length === 1 && restToPay(pay) > 0;
  if (state.payMoney[way.type] === 0 && !isAlone) giveUp(pay, way.type);
}

/** A coupon was worked out for the whole of the goods: whatever else was to pay begins anew beside it. */
export function payWithCoupon(pay: PayDialog, way: ShopPayWay, coupon: PayPart, lines: LineShares[]): void {
  const { state } = pay;
  selectCombinationPay(pay, true);
  Object.assign(state, { points: null, shares: { lines, freight: [] } });
  setParts(state, way, [coupon]);
}

/** The way for which the customer shows his phone; not when points leave nothing for it. */
export const chosenOnlineWay = (pay: PayDialog): ShopPayWay | undefined =>
  chosenWaysOf(pay).find((way) => isOnline(way) && moneyOf(pay, way.type) > 0);

/** One sale takes one online payment. */
export const isSecondOnlineWay = (pay: PayDialog, way: ShopPayWay): boolean =>
  !isChosen(pay, way.type) && checkOnlinePay(waysOf(pay), pay.state.payMoney, way.type);

function chooseAlone(pay: PayDialog, key: PayWayKey): void {
  const { screen, state } = pay;
  const typed = Number(state.receivedMoney);
  const isPart = typed > 0 && typed < toPay(pay);
  state.paytype = key;
  // Where the customer may pay less, the amount that was typed holds for any way.
  if (screen.takesLess) return;
  state.receivedMoney = null;
  // He may have given it as his part.
  if (isPart) state.paymentMessage = `没有录入 ${moneyText(typed)}`;
}

function giveUp({ state }: PayDialog, key: PayWayKey): void {
  delete state.payMoney[key];
  delete state.parts[key];
  dropShares(state, key);
}

/** Every switch between one way and several starts the inputs anew; only points stay. */
export function selectCombinationPay(pay: PayDialog, on = !pay.state.combinationPay): void {
  const { state, screen } = pay;
  if (on && !state.combinationPay) state.keptRounding = dueNow(pay).gainsLoss;
  for (const key of Object.keys(state.payMoney)) giveUp(pay, key);
  state.combinationPay = on;
  state.paymentMessage = '';
  const { atOpening, afterSeveral = atOpening } = screen.ways;
  const first = wayOf(pay, afterSeveral);
  const isOpen = first && !partsKind(first) && !isFixed(pay, first);
  chooseAlone(pay, !on && isOpen ? first.type : '');
}

/** An amount in a combination chooses its way; nothing or 0 gives it up. */
export function enterPayMoney(pay: PayDialog, key: PayWayKey, money: Money | ''): void {
  if (!money) {
    giveUp(pay, key);
    return;
  }
  pay.state.payMoney[key] = money;
  // The books share it anew.
  if (partsKind(wayOf(pay, key)) === 'books') pay.state.parts[key] = [];
}

/** The pay way that a key of the keyboard stands for: "f2", "ctrl+f3". */
export const wayOfKey = (ways: ShopPayWay[], keyName: string): ShopPayWay | undefined =>
  ways.find((way) => way.shortcut?.toLowerCase() === keyName);
