/*
 * Builds the till's route table as an array of plain records. `screen` fills in path, component,
 * props and the key set in `meta`. `online` takes such a record and returns a copy whose `meta`
 * also holds `online`, so it has to be the outer call of the two. The login is imported at the top
 * and is there from the start, while the other screens are given as functions around a dynamic
 * `import()`, which the router runs when their address is first opened. Nothing is checked here:
 * `access`, `keySet` and `online` are marks for the code that reads `meta`.
 */
import type { RouteComponent, RouteLocation } from 'vue-router';
import type { ScreenRoute } from '@/core/screen/router';
import type { KeySet } from '@/core/screen/shortcuts';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import LoginScreen from './login/LoginScreen.vue';

/** A screen at its address, with the key set that says what it can do. */
const screen = (
  path: string,
  keySet: KeySet,
  component: () => Promise<RouteComponent>,
  props: Record<string, unknown> | ((to: RouteLocation) => Record<string, unknown>) = {},
): ScreenRoute => ({ path, component, props, meta: { keySet } });

/** A screen that needs the network. `toldWithout`: what is told without it, in words of its own. */
const online = (route: ScreenRoute, toldWithout: true | string = true): ScreenRoute => ({
  ...route,
  meta: { ...route.meta, online: toldWithout },
});

/**
 * Hands the whole query of an address to the screen as its props. An address such as
 * `/point/exchange?model=…`, which `leadingTo` builds, gives the screen a prop `model` with the
 * JSON still as text, already decoded by the router but not parsed. A key that appears twice
 * arrives as an array, and one without `=` as null. A route without this function or one of its
 * own gets nothing from the query as props.
 */
const fromAddress = ({ query }: RouteLocation) => query;

/**
 * Shared by three `/demand` routes that differ in `kind`: list, accountList and runningShift.
 * Unless the router view is keyed, Vue keeps the same instance when the cashier goes from one of
 * them to another, so `kind` can change on a screen that is already mounted.
 */
const takings = () => import('./takings/TakingsScreen.vue');
/**
 * Serves buying and renewing, told apart by `kind`. Both need the network, but only the sale has a
 * text of its own for its absence; the renewal carries the plain `true`.
 */
const membership = () => import('./super-member/MembershipScreen.vue');
/**
 * Shared by the posters and the price labels. `prints` selects which of the two the screen deals
 * with, and neither route is marked as needing the network.
 */
const printJobs = () => import('./print-settings/PrintJobs.vue');
/**
 * Its two routes pass a whole model object, looked up once when this module loads.
 * `/pre/pre-order-pick` instead chooses its model from the query at navigation: without `model` it
 * takes `pre_activity`, and with a text other than `activity` it takes `pre_goods`.
 */
const preSaleOrders = () => import('./pre-sales/PreSaleOrdersScreen.vue');

/** Every screen of the till. All but the login need an operator. */
export const routes: ScreenRoute[] = [
  { path: '/login', component: LoginScreen, meta: { access: true } },
  screen('/collect/index', 'collect', () => import('./collect/CashierScreen.vue')),

  screen('/pay/sale-data', 'paySaleData', () => import('./sales-records/SalesRecordsScreen.vue')),
  screen('/pay/sale-data-selfpay', 'selfPayOrder', () => import('./self-pay/SelfPayScreen.vue')),
  screen('/pay/sale-delivery', 'paySaleData', () => import('./paid-at-door/PaidAtDoorScreen.vue')),
  online(
    screen(
      '/sales/sales-exchange-form',
      'salesExchangeForm',
      () => import('./exchange/ExchangeFormScreen.vue'),
    ),
  ),
  screen(
    '/sales/sales-exchange-record',
    'salesExchangeRecord',
    () => import('./exchange/ExchangeRecordsScreen.vue'),
  ),
  online(
    screen('/exchangeGoods/form', 'payWebSaleData', () => import('./goods-exchange/GoodsExchangeScreen.vue')),
  ),
  online(
    screen(
      '/exchangeGoods/list',
      'payWebSaleData',
      () => import('./goods-exchange/GoodsExchangeRecordsScreen.vue'),
    ),
  ),

  screen(
    '/pay/goodssale-sendhome',
    'paySaleData',
    () => import('./delivery-conversion/DeliveryConversionScreen.vue'),
  ),
  screen('/pay/takeout-sendhome', 'paySaleData', () => import('./delivery-bills/DeliveryBillsScreen.vue')),
  screen('/pay/sale-sendhome', 'paySaleData', () => import('./send-home/SendHomeScreen.vue')),
  online(screen('/deposit/form', 'paySaleData', () => import('./deposit/DepositScreen.vue'))),
  online(screen('/deposit/list', 'payWebSaleData', () => import('./deposit/DepositPickUpScreen.vue'))),

  screen('/pre/activity-order', 'preActivityOrder', preSaleOrders, { model: preSaleModels.pre_activity }),
  screen('/pre/goods-order', 'preGoodsOrder', preSaleOrders, { model: preSaleModels.pre_goods }),
  screen('/pre/activity-list', 'preActivityList', () => import('./pre-sales/BatchIssueScreen.vue')),
  screen(
    '/pre/pre-order-pick',
    'preActivityPick',
    () => import('./pre-sales/PickUpRecordsScreen.vue'),
    ({ query: { model = 'activity' } }) => ({
      model: preSaleModels[model === 'activity' ? 'pre_activity' : 'pre_goods'],
    }),
  ),
  online(screen('/pay/websale-data', 'payWebSaleData', () => import('./web-orders/MallOrdersScreen.vue'))),
  screen('/oto/index', 'plain', () => import('./web-orders/PickUpScreen.vue')),
  online(
    screen('/pay/phonesale-data', 'payphoneSaleData', () => import('./web-orders/PhoneOrdersScreen.vue')),
  ),

  screen('/pay/recharge', 'payRechange', () => import('./recharge/RechargeScreen.vue'), fromAddress),
  screen('/pay/history', 'payHistory', () => import('./recharge/BookRecordsScreen.vue'), fromAddress),
  screen('/pay/recharge-fail', 'payRechargeFail', () => import('./recharge/FailedChangesScreen.vue')),
  screen('/card/recharge', 'cardRecharge', () => import('./recharge/GiftCardScreen.vue')),
  screen('/card/history', 'cardHistory', () => import('./recharge/CardLogScreen.vue')),
  online(screen('/pay/card-list', 'payCardList', () => import('./card-orders/CardOrdersScreen.vue'))),
  screen('/creditOrder/repayment', 'payWebSaleData', () => import('./credit/CreditScreen.vue')),
  online(
    screen('/point/exchange', 'paySaleData', () => import('./points/PointsExchangeScreen.vue'), fromAddress),
  ),
  online(screen('/point/withdraw', 'payWebSaleData', () => import('./points/PointsWithdrawalScreen.vue'))),

  online(
    screen('/supermember/index', 'paySaleData', membership, { kind: 'sale' }),
    '网络未连接,暂不能购买超级会员',
  ),
  online(screen('/supermember/renew', 'supermemberRenew', membership, { kind: 'manualRenew' })),
  screen('/supermember/list', 'supermemberList', () => import('./super-member/MembershipListScreen.vue')),
  screen('/supermember/sale', 'supermemberSale', () => import('./super-member/MembershipSalesScreen.vue')),
  screen('/service/index', 'paySaleData', () => import('./service-cards/ServiceCardsScreen.vue')),
  screen('/service/list', 'paySaleData', () => import('./service-sales/ServiceSalesScreen.vue')),
  screen('/service/order', 'paySaleData', () => import('./service-cards/ReservationsScreen.vue')),
  online(screen('/deduction/ticket', 'payWebSaleData', () => import('./deduction/DeductionScreen.vue'))),
  online(screen('/deduction/list', 'payWebSaleData', () => import('./deduction/DeductionRecordsScreen.vue'))),
  screen(
    '/thirdParty/ticket-data',
    'payWebSaleData',
    () => import('./platform-vouchers/VoucherScreen.vue'),
    ({ query }) => ({ tab: query.tab === 'records' ? 'records' : 'verify' }),
  ),

  online(screen('/demand/list', 'demand', takings, { kind: 'list' })),
  online(screen('/demand/account/list', 'demand', takings, { kind: 'accountList' })),
  online(screen('/demand/index', 'demand', takings, { kind: 'runningShift' })),

  screen('/print/pop-print', 'paySaleData', printJobs, { prints: 'posters' }),
  screen('/print/goods-pricelabel', 'paySaleData', printJobs, { prints: 'labels' }),
  screen('/config/print', 'paySaleData', () => import('./print-settings/PrintTemplates.vue')),
  screen('/help/shortcut', 'helpShortcut', () => import('./shortcuts/ShortcutEditor.vue')),
  screen('/iframe/index', 'plain', () => import('./back-office/OfficeFrame.vue')),
  screen('/account/list', 'plain', () => import('./account/AccountList.vue')),
];
