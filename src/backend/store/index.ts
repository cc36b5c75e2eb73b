/*
 * Answers backend calls by name from an example shop that is kept in a database of its own. One
 * shop object, holding the database connection, folder and program version, goes to the factories
 * that take one, so what one group of methods writes on it is there for the others. openStore
 * flattens the groups into a single map, and call then finds a method by class and method name,
 * runs it and returns its answer as text. In terse mode the arguments and the answer are also
 * reworked on the way in and out. Closing the store closes the connection that these methods
 * share.
 */
import type { ClassName, StoreBackend } from '../contract';
import * as classes from '../contract/classes';
import { answerShape } from '../contract/shapes';
import { type Answering, answerText } from './answer';
import { openDatabase } from './database';
import { fillExampleShop } from './example-shop/fill';
import { brandCouponController } from './methods/brand-coupon-controller';
import { commonUtils } from './methods/common-utils';
import { dataBaseHelper } from './methods/data-base-helper';
import { dataSynForPos } from './methods/data-syn-for-pos';
import { deductionTicketService } from './methods/deduction-ticket-service';
import { depositSalesUtils } from './methods/deposit-sales-utils';
import { excelUtils } from './methods/excel-utils';
import { global } from './methods/global';
import { goodsBaseRefundCash } from './methods/goods-base-refund-cash';
import { goodsBaseUtils } from './methods/goods-base-utils';
import { goodsExchangeUtils } from './methods/goods-exchange-utils';
import { goodsKindService } from './methods/goods-kind-service';
import { goodsLogisticsCodeUtils } from './methods/goods-logistics-code-utils';
import { goodsPackageController } from './methods/goods-package-controller';
import { goodsSalesController } from './methods/goods-sales-controller';
import { goodsSalesDetailExtendUtils } from './methods/goods-sales-detail-extend-utils';
import { goodsSalesRefundExchangeUtils } from './methods/goods-sales-refund-exchange-utils';
import { goodsShiftCycleUtils } from './methods/goods-shift-cycle-utils';
import { goodsTicketService } from './methods/goods-ticket-service';
import { localStorageUtils } from './methods/local-storage-utils';
import { loginControl } from './methods/login-control';
import { msAcctBookUtils } from './methods/ms-acct-book-utils';
import { msCardUtils } from './methods/ms-card-utils';
import { msMemberJointUtils } from './methods/ms-member-joint-utils';
import { msMemberPropertyVerifyUtils } from './methods/ms-member-property-verify-utils';
import { msMemberUtils } from './methods/ms-member-utils';
import { msSendHomeUtils } from './methods/ms-send-home-utils';
import { msSuperMemberUtil } from './methods/ms-super-member-util';
import { o2oPreSalesUtils } from './methods/o2o-pre-sales-utils';
import { payMent } from './methods/pay-ment';
import { phonePreSalesUtils } from './methods/phone-pre-sales-utils';
import { pointWithdrawController } from './methods/points-answers';
import { popDataPrintUtils, posterPrinting } from './methods/pop-data-print-utils';
import { preSalesOrderUtils } from './methods/pre-sales-order-utils';
import { printPriceLabelUtils } from './methods/print-price-label-utils';
import { salesRecordUtils } from './methods/sales-record-utils';
import { serviceCardDefService } from './methods/service-card-answers';
import { serviceSalesController } from './methods/service-sales-controller';
import { serviceUtils } from './methods/service-utils';
import { thirdPlatformGroupUtils } from './methods/third-platform-group-utils';
import { userController } from './methods/user-controller';
import type { Shop } from './records/shop/shop';
import { readTexts, tersely, withoutKnown } from './terse';

/**
 * The mapped type ties the table to the contract: a ClassName without an entry, or an entry whose
 * methods don't fit its class, fails to compile. The computed keys are the names by which callers
 * ask, so a factory under the wrong constant would be reached under the wrong class name.
 * Factories run once for each opened store, so what they keep in their closures lasts until the
 * store is dropped.
 */
const answeringClasses = (shop: Shop): { [C in ClassName]: Answering<StoreBackend[C]> } => ({
  [classes.DATA_SYNC]: dataSynForPos(),
  [classes.GLOBAL]: global(shop),
  [classes.DATABASE]: dataBaseHelper(shop),
  [classes.COMMON]: commonUtils(shop),
  [classes.CARDS]: msCardUtils(shop),
  [classes.DEPOSITS]: depositSalesUtils(shop),
  [classes.EXCEL]: excelUtils(),
  [classes.EXCHANGES]: goodsSalesRefundExchangeUtils(shop),
  [classes.CASH_REFUNDS]: goodsBaseRefundCash(shop),
  [classes.GOODS]: goodsBaseUtils(shop),
  [classes.GOODS_EXCHANGES]: goodsExchangeUtils(shop),
  [classes.LOGISTICS_CODES]: goodsLogisticsCodeUtils(shop),
  [classes.CODES]: goodsSalesDetailExtendUtils(shop),
  [classes.SHIFTS]: goodsShiftCycleUtils(shop),
  [classes.LOCAL_STORAGE]: localStorageUtils(shop),
  [classes.SEND_HOME]: msSendHomeUtils(shop),
  [classes.PRE_SALES]: preSalesOrderUtils(shop),
  [classes.PLATFORM_VOUCHERS]: thirdPlatformGroupUtils(shop),
  [classes.LOGIN]: loginControl(shop),
  [classes.USERS]: userController(shop),
  [classes.JOINT_ACTIVITIES]: msMemberJointUtils(shop),
  [classes.BOOKS]: msAcctBookUtils(shop),
  [classes.MEMBER_PROPERTIES]: msMemberPropertyVerifyUtils(shop),
  [classes.MEMBERS]: msMemberUtils(shop),
  [classes.WITHDRAWALS]: pointWithdrawController(shop),
  [classes.MALL]: o2oPreSalesUtils(shop),
  [classes.PAYMENT]: payMent(shop),
  [classes.PHONE_ORDERS]: phonePreSalesUtils(shop),
  [classes.PRICE_LABELS]: printPriceLabelUtils(shop),
  [classes.POSTER_PRINTING]: posterPrinting(shop),
  [classes.POSTERS]: popDataPrintUtils(shop),
  [classes.VOUCHERS]: deductionTicketService(shop),
  [classes.GOODS_KINDS]: goodsKindService(shop),
  [classes.PACKAGES]: goodsPackageController(shop),
  [classes.PROMOTIONS]: goodsSalesController(shop),
  [classes.COUPONS]: goodsTicketService(shop),
  [classes.SERVICE_PROMOTIONS]: serviceSalesController(shop),
  [classes.BRAND_COUPONS]: brandCouponController(shop),
  [classes.SALES_RECORDS]: salesRecordUtils(shop),
  [classes.SERVICE_CARDS]: serviceCardDefService(shop),
  [classes.SERVICES]: serviceUtils(shop),
  [classes.MEMBERSHIPS]: msSuperMemberUtil(shop),
});

/**
 * Both methods are synchronous: call hands back finished text, not a promise, so a slow query
 * holds up its caller.
 */
export interface Store {
  /** The answer as JSON text; null for a method that the store doesn't have. */
  call(className: string, methodName: string, args: readonly unknown[]): string | null;
  close(): void;
}

/**
 * Arguments arrive untyped from outside, so the precise signatures are given up here. Nothing
 * checks the number or types of arguments before a method gets them.
 */
type Method = (...args: unknown[]) => unknown;

/** The example shop, for trying, testing and training: it takes the place of a shop's store backend. */
export function openStore({
  dataFolder,
  programVersion,
  terse = process.env.TILL_TERSE_SHOP ? 'details' : undefined,
}: {
  /**
   * Serves twice: the database is opened in it, and methods find it on the shop object for what
   * they need there.
   */
  dataFolder: string;
  programVersion: string;
  /**
   * It answers as a store that leaves out all that it may. "details": of a document that it has listed too, so that only the
   * cashier can say what became of an answer that was lost.
   */
  terse?: 'fields' | 'details';
}): Store {
  // The filling function is handed over, not called, so openDatabase decides when it runs. This
  // has to come before the factories, which are given the open connection.
  const db = openDatabase(dataFolder, fillExampleShop);
  // Within this function the name hides the imported class constants, so those can't be used below
  // this line. The object literal is the one shop that the factories share; passing copies instead
  // would cut off what one of them writes from the rest.
  const classes = answeringClasses({ db, dataFolder, programVersion, operatorId: '', tillCode: '' });
  // Turns the nested table into pairs such as "SomeClass.someMethod" and its function.
  // Object.entries sees only own enumerable properties, so an answering object has to be a plain
  // object; methods on a prototype would be left out without an error. The functions are later
  // called apart from their object, so they must not use "this".
  const methods = new Map<string, Method>(
    Object.entries(classes).flatMap(([className, answers]) =>
      Object.entries(answers).map(([name, method]): [string, Method] => [
        `${className}.${name}`,
        method as Method,
      ]),
    ),
  );
  return {
    call: (className, methodName, args) => {
      // The lookup is exact, including upper and lower case. A Map, unlike a plain object, has no
      // inherited keys that a name could hit by accident.
      const method = methods.get(`${className}.${methodName}`);
      // Shapes what the method returned before it becomes text. Without terse, the data passes
      // through untouched.
      const worded = (data: unknown) => {
        // This step needs the arguments as they were sent, and goes by the method name alone,
        // without the class. It runs before tersely, so it still sees the full data; with "fields"
        // it is skipped.
        const told = terse === 'details' ? withoutKnown(methodName, args, data) : data;
        return terse ? tersely(told, answerShape(className, methodName)) : data;
      };
      // The arguments are converted inside the callback, so an error there arises in the same
      // place as a Refusal thrown by the method itself. As map also passes index and array,
      // readTexts must not gain an optional second parameter without a change here.
      if (method) return answerText(() => method(...(terse ? args.map(readTexts) : args)), worded);
      // An unknown name is logged and answered with null rather than thrown, which keeps it apart
      // from a method that exists and refuses.
      console.warn(`the example shop has no ${className}.${methodName}`);
      return null;
    },
    // The map still holds its methods afterwards, but they share this connection, so call must not
    // be used for queries once it is closed.
    close: () => db.close(),
  };
}
