import type { ClassName, StoreBackend } from '../contract';
import { type Answering, answerText } from './answer';
import { dataBaseHelper } from './data-base-helper';
import { dataSynForPos } from './data-syn-for-pos';
import { openDatabase } from './database';
import { fillExampleShop } from './example-shop/fill';
import { global } from './global';
import { goodsBaseUtils } from './goods-base-utils';
import { goodsShiftCycleUtils } from './goods-shift-cycle-utils';
import { loginControl } from './login-control';
import { msMemberUtils } from './ms-member-utils';
import type { Shop } from './shop';
import { userController } from './user-controller';

const answeringClasses = (shop: Shop): { [C in ClassName]: Answering<StoreBackend[C]> } => ({
  'com.qom.common.config.Global': global(shop),
  'com.qom.common.jdbc.DataBaseHelper': dataBaseHelper(shop),
  'com.pos.datasyn.DataSynForPos': dataSynForPos(),
  'com.qom.pos.goods.GoodsBaseUtils': goodsBaseUtils(),
  'com.qom.pos.goods.GoodsShiftCycleUtils': goodsShiftCycleUtils(),
  'com.qom.pos.login.LoginControl': loginControl(shop),
  'com.qom.pos.login.UserController': userController(shop),
  'com.qom.pos.msmember.MsMemberUtils': msMemberUtils(),
});

export interface Store {
  /** The answer as JSON text; null for a method that the store doesn't have. */
  call(className: string, methodName: string, args: unknown[]): string | null;
  close(): void;
}

type Method = (...args: unknown[]) => unknown;

/** The example shop, for trying, testing and training: it takes the place of a shop's store backend. */
export function openStore({
  dataFolder,
  programVersion,
}: {
  dataFolder: string;
  programVersion: string;
}): Store {
  const db = openDatabase(dataFolder, fillExampleShop);
  const classes = answeringClasses({ db, dataFolder, programVersion, loginName: '' });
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
      const method = methods.get(`${className}.${methodName}`);
      if (method) return answerText(() => method(...args));
      console.warn(`the example shop has no ${className}.${methodName}`);
      return null;
    },
    close: () => db.close(),
  };
}
