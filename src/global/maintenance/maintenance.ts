/** What keeps the till itself in order: its database, its data from the back office, its shop. */

import { reactive } from 'vue';
import { GLOBAL, LOGIN } from '@/backend/contract/classes';
import type { DataSynItem, SynTable } from '@/backend/contract/global';
import type { UseableShop } from '@/backend/contract/login-control';
import { app } from '@/core/application';
import { ask, nodeAjax } from '@/core/calls/backend';
import { setting } from '@/core/settings';
import { readRegistration } from '@/core/start/registration';
import { moneyOnItsWay } from '@/services/payments/payment-list';
import type { Step } from './step-run';

export type ShopRow = UseableShop & { checked?: boolean; initSuccess?: boolean };

/** What the dialogs keep from one opening to the next, until the program ends. */
export const maintenance = reactive({
  open: null as 'localDatabase' | 'synchronisation' | 'shopSwitch' | null,
  shoplist: [] as ShopRow[],
  tablelist: [] as (SynTable & Step)[],
  synTableList: [] as (DataSynItem & Step)[],
});

export function closeMaintenance(): void {
  maintenance.open = null;
}

/** Before the login this dialog makes a shop's database anew, afterwards it repairs tables. */
export function initDbModal(): void {
  if (!app.currentUser) getShopData();
  else if (maintenance.tablelist.length === 0) getTableData();
  maintenance.open = 'localDatabase';
}

function getTableData(): void {
  const tables = ask([GLOBAL, 'getSynTableList'], { alert: true });
  maintenance.tablelist = Object.values(tables ?? {});
}

function getShopData(): void {
  nodeAjax([LOGIN, 'getAllUseableShop'], {
    alert: true,
    success: ({ data }) => {
      const isInitialised = (id: string) =>
        maintenance.shoplist.some((shop) => shop.id === id && shop.initSuccess);
      maintenance.shoplist = (data ?? []).map((shop) => ({ ...shop, initSuccess: isInitialised(shop.id) }));
    },
  });
}

export const ownShop = (): string => readRegistration()?.['pos.shopId'] ?? '';

/** Offered in this order, in whatever order the setting names them. */
const dataToFetch: DataSynItem[] = [
  { synTable: 'sys_user', tableName: '营业员同步', remarks: '营业员信息' },
  { synTable: 'goods_promotion', tableName: '促销同步', remarks: '包括促销基本定义信息和规则信息' },
  { synTable: 'goods_ticket', tableName: '优惠券同步', remarks: '优惠券规则信息' },
  { synTable: 'goods_inv_ctrl', tableName: '门店库存同步', remarks: '门店库存信息' },
  {
    synTable: 'goods_base',
    tableName: '商品资料同步',
    remarks: '包括商品基本信息、扩展信息及本门店例外信息(此项请谨慎选择，需要较长时间)',
  },
];

export function posDataSynFunction(): void {
  maintenance.synTableList = dataToFetch
    .filter(({ synTable }) => setting('posDataSyn').includes(synTable))
    .map((item) => ({ ...item, checked: false, status: '' }));
  maintenance.open = 'synchronisation';
}

export function ChangePosShop(): void {
  maintenance.open = 'shopSwitch';
}

/** Why maintenance has to wait: the till restarts afterwards, and the cart would be lost. Null: the cart is empty. */
export const unfinishedSale = (): string | null =>
  app.salesGoodsList.length > 0 ? '购物车有商品，请先结算、挂单或清空' : null;

/** Payments without an end keep the till in its shop: nobody could finish them from another. Null: there are none. */
export function unfinishedPayment(): string | null {
  const open = moneyOnItsWay();
  return open.length > 0 ? `以下业务还没有处理完，请先处理：\n${open.join('\n')}` : null;
}
