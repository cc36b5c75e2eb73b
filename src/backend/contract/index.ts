import type { DataBaseHelper } from './data-base-helper';
import type { DataSynForPos } from './data-syn-for-pos';
import type { DepositSalesUtils } from './deposit-sales-utils';
import type { Global } from './global';
import type { GoodsBaseUtils } from './goods-base-utils';
import type { GoodsSalesController } from './goods-sales-controller';
import type { GoodsShiftCycleUtils } from './goods-shift-cycle-utils';
import type { LoginControl } from './login-control';
import type { MsMemberUtils } from './ms-member-utils';
import type { UserController } from './user-controller';

/**
 * What the store backend can be asked: each class by its full name, each method as a type that takes the
 * arguments in their order and gives the `data` of a good answer.
 */
export interface StoreBackend {
  'com.qom.common.config.Global': Global;
  'com.qom.common.jdbc.DataBaseHelper': DataBaseHelper;
  'com.pos.datasyn.DataSynForPos': DataSynForPos;
  'com.qom.pos.deposit.DepositSalesUtils': DepositSalesUtils;
  'com.qom.pos.goods.GoodsBaseUtils': GoodsBaseUtils;
  'com.qom.pos.goods.GoodsShiftCycleUtils': GoodsShiftCycleUtils;
  'com.qom.pos.login.LoginControl': LoginControl;
  'com.qom.pos.login.UserController': UserController;
  'com.qom.pos.msmember.MsMemberUtils': MsMemberUtils;
  'com.qom.pos.promotion.GoodsSalesController': GoodsSalesController;
}

export type ClassName = keyof StoreBackend;
export type MethodName<C extends ClassName> = keyof StoreBackend[C] & string;

type Method<C extends ClassName, M extends MethodName<C>> = StoreBackend[C][M] extends (
  ...args: infer A
) => infer R
  ? { args: A; data: R }
  : never;

export type MethodArguments<C extends ClassName, M extends MethodName<C>> = Method<C, M>['args'];
export type MethodData<C extends ClassName, M extends MethodName<C>> = Method<C, M>['data'];

export type { JsonText } from './json-text';
export { fromJson, toJson } from './json-text';
