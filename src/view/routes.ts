import type { RouteRecordRaw } from 'vue-router';
import { preSaleModels } from '@/services/goods/pre-sale-models';
import LoginScreen from './login/LoginScreen.vue';

declare module 'vue-router' {
  interface RouteMeta {
    /** Opens without a login. */
    access?: true;
    /** The set of quick keys that work on this screen. */
    keySet?: string;
  }
}

/** Every screen of the till. All but the login need an operator. */
export const routes: RouteRecordRaw[] = [
  { path: '/login', component: LoginScreen, meta: { access: true } },
  {
    path: '/collect/index',
    component: () => import('./collect/CashierScreen.vue'),
    meta: { keySet: 'collect' },
  },
  {
    path: '/pay/goodssale-sendhome',
    component: () => import('./delivery-conversion/DeliveryConversionScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/pay/sale-data',
    component: () => import('./sales-records/SalesRecordsScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/pay/sale-sendhome',
    component: () => import('./send-home/SendHomeScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/pay/takeout-sendhome',
    component: () => import('./delivery-bills/DeliveryBillsScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/sales/sales-exchange-form',
    component: () => import('./exchange/ExchangeFormScreen.vue'),
    meta: { keySet: 'salesExchangeForm' },
  },
  {
    path: '/sales/sales-exchange-record',
    component: () => import('./exchange/ExchangeRecordsScreen.vue'),
    meta: { keySet: 'salesExchangeRecord' },
  },
  ...(
    [
      ['/print/pop-print', 'posters'],
      ['/print/goods-pricelabel', 'labels'],
    ] as const
  ).map(([path, prints]) => ({
    path,
    component: () => import('./print-settings/PrintJobs.vue'),
    props: { prints },
    meta: { keySet: 'paySaleData' },
  })),
  {
    path: '/service/index',
    component: () => import('./service-cards/ServiceCardsScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/service/list',
    component: () => import('./service-sales/ServiceSalesScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/service/order',
    component: () => import('./service-cards/ReservationsScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  ...(
    [
      ['/supermember/index', 'sale', 'paySaleData'],
      ['/supermember/renew', 'manualRenew', 'supermemberRenew'],
    ] as const
  ).map(([path, kind, keySet]) => ({
    path,
    component: () => import('./super-member/MembershipScreen.vue'),
    props: { kind, keySet },
    meta: { keySet },
  })),
  {
    path: '/supermember/list',
    component: () => import('./super-member/MembershipListScreen.vue'),
    meta: { keySet: 'supermemberList' },
  },
  {
    path: '/supermember/sale',
    component: () => import('./super-member/MembershipSalesScreen.vue'),
    meta: { keySet: 'supermemberSale' },
  },
  {
    path: '/config/print',
    component: () => import('./print-settings/PrintTemplates.vue'),
    meta: { keySet: 'paySaleData' },
  },
  ...(
    [
      ['/demand/list', 'list'],
      ['/demand/account/list', 'accountList'],
      ['/demand/index', 'runningShift'],
    ] as const
  ).map(([path, kind]) => ({
    path,
    component: () => import('./takings/TakingsScreen.vue'),
    props: { kind },
    meta: { keySet: 'demand' },
  })),
  {
    path: '/pay/recharge',
    component: () => import('./recharge/RechargeScreen.vue'),
    props: ({ query }) => query,
    meta: { keySet: 'payRechange' },
  },
  {
    path: '/pay/history',
    component: () => import('./recharge/BookRecordsScreen.vue'),
    props: ({ query }) => query,
    meta: { keySet: 'payHistory' },
  },
  {
    path: '/pay/recharge-fail',
    component: () => import('./recharge/FailedChangesScreen.vue'),
    meta: { keySet: 'payRechargeFail' },
  },
  {
    path: '/card/recharge',
    component: () => import('./recharge/GiftCardScreen.vue'),
    meta: { keySet: 'cardRecharge' },
  },
  {
    path: '/card/history',
    component: () => import('./recharge/CardLogScreen.vue'),
    meta: { keySet: 'cardHistory' },
  },
  {
    path: '/creditOrder/repayment',
    component: () => import('./credit/CreditScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/point/exchange',
    component: () => import('./points/PointsExchangeScreen.vue'),
    props: ({ query }) => query,
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/point/withdraw',
    component: () => import('./points/PointsWithdrawalScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/pay/card-list',
    component: () => import('./card-orders/CardOrdersScreen.vue'),
    meta: { keySet: 'payCardList' },
  },
  {
    path: '/help/shortcut',
    component: () => import('./shortcuts/ShortcutEditor.vue'),
    meta: { keySet: 'helpShortcut' },
  },
  { path: '/iframe/index', component: () => import('./back-office/OfficeFrame.vue') },
  {
    path: '/deposit/form',
    component: () => import('./deposit/DepositFormScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  {
    path: '/deposit/list',
    component: () => import('./deposit/DepositListScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/deduction/ticket',
    component: () => import('./deduction/DeductionScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/exchangeGoods/form',
    component: () => import('./goods-exchange/GoodsExchangeScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/exchangeGoods/list',
    component: () => import('./goods-exchange/GoodsExchangeRecordsScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/deduction/list',
    component: () => import('./deduction/DeductionRecordsScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  ...(
    [
      ['/pre/activity-order', 'preActivityOrder', 'pre_activity'],
      ['/pre/goods-order', 'preGoodsOrder', 'pre_goods'],
    ] as const
  ).map(([path, keySet, type]) => ({
    path,
    component: () => import('./pre-sales/PreSaleOrdersScreen.vue'),
    props: { model: preSaleModels[type] },
    meta: { keySet },
  })),
  {
    path: '/pre/activity-list',
    component: () => import('./pre-sales/BatchIssueScreen.vue'),
    meta: { keySet: 'preActivityList' },
  },
  {
    path: '/pre/pre-order-pick',
    component: () => import('./pre-sales/PickUpRecordsScreen.vue'),
    props: ({ query }) => ({
      model:
        preSaleModels[['activity', undefined].includes(query.model as string) ? 'pre_activity' : 'pre_goods'],
    }),
    meta: { keySet: 'preActivityPick' },
  },
  {
    path: '/pay/websale-data',
    component: () => import('./web-orders/MallOrdersScreen.vue'),
    meta: { keySet: 'payWebSaleData' },
  },
  {
    path: '/pay/phonesale-data',
    component: () => import('./web-orders/PhoneOrdersScreen.vue'),
    meta: { keySet: 'payphoneSaleData' },
  },
  {
    path: '/pay/sale-data-selfpay',
    component: () => import('./self-pay/SelfPayScreen.vue'),
    meta: { keySet: 'selfPayOrder' },
  },
  {
    path: '/pay/sale-delivery',
    component: () => import('./paid-at-door/PaidAtDoorScreen.vue'),
    meta: { keySet: 'paySaleData' },
  },
  { path: '/oto/index', component: () => import('./web-orders/PickUpScreen.vue') },
  {
    path: '/thirdParty/ticket-data',
    component: () => import('./platform-vouchers/VoucherScreen.vue'),
    props: ({ query }) => ({ tab: query.tab === 'records' ? 'records' : 'verify' }),
    meta: { keySet: 'payWebSaleData' },
  },
  { path: '/account/list', component: () => import('./account/AccountList.vue') },
];
