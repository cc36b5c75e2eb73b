/** How pay ways are chosen and given up, and what follows at once. */
import type { ShopPayWay } from '@/core/application';
import { setting } from '@/core/settings';
import type { Money } from '@/services/money';
import type { PayDialog } from './pay-screen';
import type { PayWayKey } from './payable';
import { dueNow, restToPay } from './received-money';

export const isChosen = ({ state }: PayDialog, key: PayWayKey): boolean =>
  state.combinationPay ? key in state.payMoney : state.paytype === key;

export const isOnline = (way: ShopPayWay | undefined): boolean => way?.onlineType === 'online';
export const isParent = (way: ShopPayWay | undefined): boolean => way?.ext2 === 'parents';

const wayOf = (pay: PayDialog, key: PayWayKey) => pay.screen.ways.allowed().find((way) => way.type === key);

/** The shop's default way, where this payment allows it. */
export function defaultWay(pay: PayDialog): PayWayKey {
  const key = setting('posPayTypeDefault');
  return wayOf(pay, key) ? key : '';
}

/** A click on a pay way, or its key. In a combination a second click gives the way up. */
export function changePayType(pay: PayDialog, way: ShopPayWay): void {
  const { state } = pay;
  state.paymentMessage = '';
  // A way that is made of several child pays is a combination by itself.
  if (isParent(way) && !state.combinationPay) selectCombinationPay(pay, true);
  if (!state.combinationPay) chooseAlone(pay, way.type);
  else if (way.type in state.payMoney) giveUp(pay, way.type);
  else if (isSecondOnlineWay(pay, way)) state.paymentMessage = '不允许两种以上在线支付';
  else if (isParent(way)) {
    state.payMoney[way.type] = 0;
    state.ext3PayList[way.type] = [];
  } else enterPayMoney(pay, way.type, restToPay(pay, way.type));
}

/** The way for which the customer shows his phone. */
export const chosenOnlineWay = (pay: PayDialog): ShopPayWay | undefined =>
  pay.screen.ways.allowed().find((way) => isOnline(way) && isChosen(pay, way.type));

/** One sale takes one online payment. */
export const isSecondOnlineWay = (pay: PayDialog, way: ShopPayWay): boolean =>
  isOnline(way) &&
  Object.keys(pay.state.payMoney).some((key) => key !== way.type && isOnline(wayOf(pay, key)));

function chooseAlone(pay: PayDialog, key: PayWayKey): void {
  pay.state.paytype = key;
  presetReceivedMoney(pay);
}

function giveUp({ state }: PayDialog, key: PayWayKey): void {
  delete state.payMoney[key];
  delete state.ext3PayList[key];
}

/** Every switch between one way and several starts the inputs anew. */
export function selectCombinationPay(pay: PayDialog, on = !pay.state.combinationPay): void {
  const { state } = pay;
  Object.assign(state, { combinationPay: on, payMoney: {}, ext3PayList: {}, paymentMessage: '' });
  chooseAlone(pay, on ? '' : defaultWay(pay));
}

/** The cashier finds the amount due as the money received, ready to be confirmed or typed over. */
export function presetReceivedMoney(pay: PayDialog): void {
  pay.state.receivedMoney = Math.max(0, dueNow(pay).stillDue);
}

/** An amount in a combination chooses its way; nothing or 0 gives it up. */
export function enterPayMoney(pay: PayDialog, key: PayWayKey, money: Money | ''): void {
  if (money) pay.state.payMoney[key] = money;
  else giveUp(pay, key);
}

/** The pay way that a key of the keyboard stands for: "f2", "ctrl+f3". */
export const wayOfKey = (ways: ShopPayWay[], keyName: string): ShopPayWay | undefined =>
  ways.find((way) => way.shortcut?.toLowerCase() === keyName);
