/** What a quick key or a menu entry does, and whether the shop has the function behind it. */
import { nextTick } from 'vue';
import { app } from '@/core/application';
import { has } from '@/core/rights';
import { showBox } from '@/core/screen/message-boxes';
import { hasScreen } from '@/core/screen/navigation';
import { hasOperation, refusalOf, runByName, runIfOffered, runOperation } from '@/core/screen/operations';
import {
  type FunctionName,
  isOwnKey,
  type Shortcut,
  type ShortcutEntry,
  short,
} from '@/core/screen/shortcuts';
import { isCovered } from '@/core/screen/uncovered';
import { setting } from '@/core/settings';
import { machineTax } from '@/core/start/registration';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import { isTelesales } from '@/services/places/shop-type';
import { type Authoriser, isUnable, runWithRight } from './authorisation';

interface QuickKeyRule {
  holds: () => boolean;
  /** The operation takes other arguments than the entry's. */
  takes?: (given: string[]) => string[];
}

const nothing = () => [];
const deployed = (...switches: string[]) => switches.every((name) => Boolean(app.funConfig[name]));
const inUse = (token: string) => app.usableTokenList.includes(token);
const recordsShown = () =>
  setting('isOpenSendHome') || setting('isDeliveryOrder') || setting('posSalesIsSalesMenu');
const buysGroups = () => 'group_third_platform' in app.mapDict;
const preSellsActivities = preSaleModels.pre_activity.offered;
const preSellsGoods = preSaleModels.pre_goods.offered;
const takesDeposits = () => deployed('isDepositFunc') && app.memuDeposit === 'true';
const sellsServices = () => deployed('serviceSalsesFunc') && !isTelesales();
const rechargesCards = () => deployed('cardRechargeFunc', 'cardSalesFunc') && !isTelesales();
const sendsHome = () => setting('isOpenSendHome');
const hasSuperMembers = () => deployed('isSupermemberFunc');
const topsUpMembers = () => deployed('isNeedMemberCard') && setting('isNeedMemberCardRechange');
const exchangesGoods = () => deployed('isExChangeFunc');
const takesDeductionTickets = () => setting('deductionTicketOpen');

/** By the entry's name. A name that is not here has no condition. */
const config: Partial<Record<string, QuickKeyRule>> = {
  showThirdGroupVerify: { holds: buysGroups },
  thirdPartyTicketVerify: { holds: buysGroups },
  thirdPartyTicketList: { holds: buysGroups },
  onlineOrder: { holds: () => deployed('isO2OFunc') },
  buyCard: { holds: () => deployed('cardSalesFunc') && !isTelesales() },
  payCardList: {
    holds: () => setting('posCardSalesMenu') && rechargesCards(),
    takes: (given) => (given.length ? given : ['']),
  },
  rechargeCard: { holds: rechargesCards },
  serviceSalsesSale: { holds: () => sellsServices() && !deployed('serviceSalsesNoSaleFunc') },
  serviceOrder: { holds: sellsServices },
  serviceQuery: { holds: sellsServices },
  serviceList: { holds: sellsServices },
  salesQuery: { holds: recordsShown },
  selfPayOrder: { holds: () => setting('selfpayGoodsSales') && recordsShown(), takes: nothing },
  sendHome: { holds: sendsHome },
  salesSendHome: { holds: sendsHome },
  salesTakeOut: { holds: sendsHome },
  smgOrderAuth: { holds: () => has('smgOrderAuth') && setting('smgOrderQuery') },
  shopPromotion: { holds: () => setting('showPromotionFuncFlag') },
  depositForm: {
    holds: () => takesDeposits() && setting('depositFuncOpenFlag').includes('2'),
    takes: nothing,
  },
  depositList: { holds: takesDeposits, takes: nothing },
  singleDeposit: { holds: takesDeposits },
  wholeDeposit: { holds: takesDeposits },
  showDepositDetail: { holds: takesDeposits },
  superSale: { holds: hasSuperMembers },
  supermemberSale: { holds: hasSuperMembers },
  supermemberList: { holds: hasSuperMembers },
  supermemberRenew: { holds: hasSuperMembers },
  exchangeGoodsToken: { holds: exchangesGoods },
  exchangeGoodsListToken: { holds: exchangesGoods },
  deductionTicket: { holds: takesDeductionTickets },
  deductionTicketList: { holds: takesDeductionTickets },
  salesExchangeForm: { holds: () => inUse('salesExchangeForm') },
  salesExchangeRecord: { holds: () => inUse('salesExchangeRecord') },
  creditOrder: { holds: () => setting('membercreditOpen') && deployed('cardRechargeFunc') },
  preActivitySale: { holds: preSellsActivities },
  preActivityOrder: { holds: preSellsActivities, takes: nothing },
  preActivityList: { holds: preSellsActivities, takes: nothing },
  preActivityPick: { holds: preSellsActivities },
  preGoodsSale: { holds: preSellsGoods },
  preGoodsOrder: { holds: preSellsGoods, takes: nothing },
  preGoodsPick: { holds: preSellsGoods, takes: nothing },
  pointWithdraw: { holds: () => !isTelesales() && inUse('pointWithdraw') },
  popPrint: { holds: () => deployed('popPrintFunc') },
  goodspricelabel: { holds: () => deployed('priceLabelFunc') },
  phonesale: {
    holds: () =>
      deployed('isPhoneFunc') &&
      (machineTax() === 'tax' || isTelesales() || setting('isAllowPhoneSalesNoLimit')),
  },
  payRecharge: { holds: topsUpMembers },
  payRechargeFail: { holds: topsUpMembers },
  deliveryOrder: { holds: () => setting('isDeliveryOrder') },
  posDataSyn: { holds: () => setting('posDataSyn') !== '' },
} satisfies Partial<Record<FunctionName, QuickKeyRule>>;

/** Functions that need the right of their name. The last four stand only in tables that shops have made. */
const guarded = new Set<string>([
  'settlementSales',
  'delGoodsList',
  'clearGoodsList',
  'memberAdd',
  'salesQuery',
  'sendHome',
  'serviceSalsesSale',
  'showTempOrder',
  'hideTempOrder',
  'onlineOrder',
  'queryPromotion',
  'serviceCardTransfer',
  'serviceCardRevoke',
  'serviceCardReturn',
  'serviceCardUse',
  'serviceChangePreserve',
  'exchangeGoodsToken',
  'exchangeGoodsListToken',
  'deductionTicketList',
  'deductionTicket',
  'groupVerify',
  'groupVerifyCanel',
  'pointWithdraw',
  'salesExchangeForm',
  'salesExchangeRecord',
  'groupVerifyRefund',
  'singleDeposit',
  'membercreditOpenAuth',
  'zeroDiscBillType',
  'groupVerifyQuery',
  'msgOrder',
]);

/** Discounts by hand ask for their right themselves, but a page of that name doesn't. */
const guardedPages = new Set(['billdiscGoodsType', 'billdiscBillType', 'customerBilldiscBillType']);

const isGuarded = ({ type, name }: ShortcutEntry) =>
  guarded.has(name) || (type === 'href' && guardedPages.has(name));

/** The shop has the function. An entry of any other type in a shop's table is no function. */
const isSwitchedOn = ({ type, name }: ShortcutEntry): boolean =>
  type === 'fun' ? (config[name]?.holds() ?? true) : type === 'modal' || type === 'href';

/** The shop has the function, and the till the screen or the operation behind it. */
function isOffered(entry: ShortcutEntry): boolean {
  const { type, id, param = [] } = entry;
  const address = type === 'href' ? id : id === 'redirectPath' ? param[0] : undefined;
  return isSwitchedOn(entry) && (address === undefined ? hasOperation(id) : hasScreen(address));
}

/**
 * The functions of its key set that the screen shown has. Screens that share a set may use one key for different
 * functions: the last one in the table gets it.
 */
export function offeredFunctions(): Shortcut[] {
  const functions = short().filter(({ entry }) => isOffered(entry));
  const holders = new Map(functions.map((each) => [each.key, each]));
  return functions.map((each) =>
    holders.get(each.key) === each && !isOwnKey(each.key) ? each : { ...each, key: '', keyCap: '' },
  );
}

/** F4 is the customer, on every screen but where a function has that key. */
export const leadsToMember = (): boolean => offeredFunctions().every(({ key }) => key !== 'f4');

/**
 * The shop lacks the function, or the operator its right where nobody may lend it, or it can't be used now: buttons and
 * menus show it grey.
 */
export const isBarred = (entry: ShortcutEntry): boolean =>
  !isSwitchedOn(entry) ||
  refusalOf(entry.id) !== null ||
  ((isGuarded(entry) || inUse(entry.name)) && isUnable(entry.name));

/** Arguments travel as one text, so that none can hold a comma. */
function argumentsOf({ name, param = [] }: ShortcutEntry): string[] {
  const text = param.join(',');
  const given = text ? text.split(',') : [];
  return config[name]?.takes?.(given) ?? given;
}

/** These begin another entry, or look at the fields themselves. */
const seesToFields = new Set(['resetAccount', 'settlementModal']);

/** Runs one entry of the table, once a member who was typed without Enter is found. A question about him ends the press. */
export function shortFun(entry: ShortcutEntry, inMenu = false): void {
  const found = seesToFields.has(entry.id) ? null : runIfOffered('findTyped');
  if (found) found.then(nextTick).then(() => isCovered.value || run(entry, inMenu));
  else run(entry, inMenu);
}

/** Without its right a page opens only from the menu, where another operator may lend it. */
function run(entry: ShortcutEntry, inMenu: boolean): void {
  const { name } = entry;
  if (entry.type === 'href') {
    const open = () => runOperation('redirectPath', entry.id, true);
    if (!isGuarded(entry) || has(name)) open();
    else if (inMenu) runWithRight(name, open);
    return;
  }
  const args = argumentsOf(entry);
  if (!isSwitchedOn(entry) || args.length > 3) return;
  const refusal = refusalOf(entry.id);
  if (refusal !== null) {
    if (refusal) showBox({ text: refusal, kind: 'warning' });
    return;
  }
  // The operator who lent the right is passed after the entry's own arguments.
  const runBy = (by: Authoriser | null) => runByName(entry.id, ...args, ...(by ? [by] : []));
  // Nobody is asked to authorise what this screen doesn't have.
  if (isGuarded(entry) && hasOperation(entry.id)) runWithRight(name, runBy);
  else runBy(null);
}
