import type { BrandCouponController } from './brand-coupon-controller';
import * as classes from './classes';
import type { CommonUtils } from './common-utils';
import type { DataBaseHelper } from './data-base-helper';
import type { DataSynForPos } from './data-syn-for-pos';
import type { DeductionTicketService } from './deduction-ticket-service';
import type { DepositSalesUtils } from './deposit-sales-utils';
import type { ExcelUtils } from './excel-utils';
import type { Global } from './global';
import type { GoodsBaseRefundCash } from './goods-base-refund-cash';
import type { GoodsBaseUtils } from './goods-base-utils';
import type { GoodsExchangeUtils } from './goods-exchange-utils';
import type { GoodsKindService } from './goods-kind-service';
import type { GoodsLogisticsCodeUtils } from './goods-logistics-code-utils';
import type { GoodsPackageController } from './goods-package-controller';
import type { GoodsSalesController } from './goods-sales-controller';
import type { GoodsSalesDetailExtendUtils } from './goods-sales-detail-extend-utils';
import type { GoodsSalesRefundExchangeUtils } from './goods-sales-refund-exchange-utils';
import type { GoodsShiftCycleUtils } from './goods-shift-cycle-utils';
import type { GoodsTicketService } from './goods-ticket-service';
import type { LocalStorageUtils } from './local-storage-utils';
import type { LoginControl } from './login-control';
import type { PointWithdrawController } from './member-points';
import type { MsAcctBookUtils } from './ms-acct-book-utils';
import type { MsCardUtils } from './ms-card-utils';
import type { MsMemberJointUtils } from './ms-member-joint-utils';
import type { MsMemberPropertyVerifyUtils } from './ms-member-property-verify-utils';
import type { MsMemberUtils } from './ms-member-utils';
import type { MsSendHomeUtils } from './ms-send-home-utils';
import type { MsSuperMemberUtil } from './ms-super-member-util';
import type { O2OpreSalesUtils } from './o2o-pre-sales-utils';
import type { PayMent } from './pay-ment';
import type { PhonePreSalesUtils } from './phone-pre-sales-utils';
import type { PopDataPrintUtils, PosterPrinting } from './pop-data-print-utils';
import type { PreSalesOrderUtils } from './pre-sales-order-utils';
import type { PrintPriceLabelUtils } from './print-price-label-utils';
import type { SalesRecordUtils } from './sales-record-utils';
import type { ServiceCardDefService } from './service-cards';
import type { ServiceSalesController } from './service-sales-controller';
import type { ServiceUtils } from './service-utils';
import type { ThirdPlatformGroupUtils } from './third-platform-group-utils';
import type { UserController } from './user-controller';

/**
 * What the store backend can be asked: each class by its full name, each method as a type that takes the
 * arguments in their order and gives the `data` of a good answer.
 *
 * A Java library writes null for what is empty, or leaves it out, and some numbers as texts. A field that these types have
 * without `?` or `| null` is there all the same when an answer has come in: as an empty text, list or record, as 0 or
 * false; and what can only be a number is one. Where such a value would mean more than nothing, the field is
 * optional, or its comment tells what it is read as:
 *
 * - `@otherwise salesPrice`, or a product of fields: what they say.
 * - `@vital`: without it there is no such record, and where that is the whole answer, no `data`.
 *
 * An argument that holds the store's own records is `JsonBack`: they go back as they came. What the till makes is `JsonText`.
 */
export interface StoreBackend {
  [classes.DATA_SYNC]: DataSynForPos;
  [classes.GLOBAL]: Global;
  [classes.DATABASE]: DataBaseHelper;
  [classes.COMMON]: CommonUtils;
  [classes.CARDS]: MsCardUtils;
  [classes.DEPOSITS]: DepositSalesUtils;
  [classes.EXCEL]: ExcelUtils;
  [classes.EXCHANGES]: GoodsSalesRefundExchangeUtils;
  [classes.CASH_REFUNDS]: GoodsBaseRefundCash;
  [classes.GOODS]: GoodsBaseUtils;
  [classes.GOODS_EXCHANGES]: GoodsExchangeUtils;
  [classes.LOGISTICS_CODES]: GoodsLogisticsCodeUtils;
  [classes.CODES]: GoodsSalesDetailExtendUtils;
  [classes.SHIFTS]: GoodsShiftCycleUtils;
  [classes.LOCAL_STORAGE]: LocalStorageUtils;
  [classes.SEND_HOME]: MsSendHomeUtils;
  [classes.PRE_SALES]: PreSalesOrderUtils;
  [classes.PLATFORM_VOUCHERS]: ThirdPlatformGroupUtils;
  [classes.LOGIN]: LoginControl;
  [classes.USERS]: UserController;
  [classes.JOINT_ACTIVITIES]: MsMemberJointUtils;
  [classes.BOOKS]: MsAcctBookUtils;
  [classes.MEMBER_PROPERTIES]: MsMemberPropertyVerifyUtils;
  [classes.MEMBERS]: MsMemberUtils;
  [classes.WITHDRAWALS]: PointWithdrawController;
  [classes.MALL]: O2OpreSalesUtils;
  [classes.PAYMENT]: PayMent;
  [classes.PHONE_ORDERS]: PhonePreSalesUtils;
  [classes.PRICE_LABELS]: PrintPriceLabelUtils;
  [classes.POSTER_PRINTING]: PosterPrinting;
  [classes.POSTERS]: PopDataPrintUtils;
  [classes.VOUCHERS]: DeductionTicketService;
  [classes.GOODS_KINDS]: GoodsKindService;
  [classes.PACKAGES]: GoodsPackageController;
  [classes.PROMOTIONS]: GoodsSalesController;
  [classes.COUPONS]: GoodsTicketService;
  [classes.SERVICE_PROMOTIONS]: ServiceSalesController;
  [classes.BRAND_COUPONS]: BrandCouponController;
  [classes.SALES_RECORDS]: SalesRecordUtils;
  [classes.SERVICE_CARDS]: ServiceCardDefService;
  [classes.SERVICES]: ServiceUtils;
  [classes.MEMBERSHIPS]: MsSuperMemberUtil;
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

export type { JsonBack, JsonText } from './json-text';
export { toJson } from './json-text';
