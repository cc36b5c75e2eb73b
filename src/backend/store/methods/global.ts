/*
 * Answers for the till as a whole: its parameters, dictionaries, rights, registration, table
 * upkeep and health. Parameters are read anew on each request and compared with the text last
 * served, which is how the till learns of a change. putContextMap sets the till code on the shared
 * shop object, where other answers read it. Much of the rest is constant, as the store runs beside
 * the till.
 */
import { randomInt } from 'node:crypto';
import { statfsSync } from 'node:fs';
import type { Global, PosConfiguration } from '@/backend/contract/global';
import { fromJson } from '@/backend/contract/json-text';
import { type Answering, Refusal, Reply } from '../answer';
import { first } from '../database';
import { SHOPS } from '../example-shop/address';
import { ADVERTS } from '../example-shop/adverts';
import { AREAS } from '../example-shop/areas';
import { DICTIONARIES, MEMBER_LEVELS, ORDERS, PICK_UP_SCOPES } from '../example-shop/dictionaries';
import { NOTICES, TABLES } from '../example-shop/maintenance';
import { ALL_RIGHTS } from '../example-shop/operators';
import { rightsOf } from '../records/shop/operators';
import { parameterGroups } from '../records/shop/parameters';
import type { Shop } from '../records/shop/shop';

const MEGABYTE = 1024 * 1024;
/** Below this the till saves no further sale. */
const LEAST_FREE_SPACE = 50 * MEGABYTE;

export const global = (shop: Shop): Answering<Global> => {
  const { db } = shop;
  // JSON text of the parameters last handed out. It starts empty, so the first reading counts as a
  // change.
  let served = '';
  // Lives as long as this set of answers, so a restart brings the refused first attempt back.
  const repaired = new Set<string>();

  // Reading also marks as served: a change is reported once, and initGlobalCfg uses it up as well.
  const currentGroups = () => {
    const groups = parameterGroups(db);
    const before = served;
    served = JSON.stringify(groups);
    return { groups, changed: served !== before };
  };

  // Rights are read for the operator signed on at the moment of the call.
  const configuration = (): PosConfiguration => {
    const rights = rightsOf(db, shop.operatorId);
    // sortedMapDict follows ORDERS where it has the type, else the key order of the dictionary. A
    // value listed in ORDERS needs an entry there, or its label is undefined.
    return {
      mapDict: DICTIONARIES,
      sortedMapDict: Object.fromEntries(
        Object.entries(DICTIONARIES).map(([type, entries]) => [
          type,
          (ORDERS[type] ?? Object.keys(entries)).map((value) => ({ value, label: entries[value]! })),
        ]),
      ),
      mapMsLevl: MEMBER_LEVELS,
      desShopTypeDictList: PICK_UP_SCOPES,
      mapUsableDict: {
        voucher_type: DICTIONARIES.voucher_type!,
        brand_coupon_type: DICTIONARIES.brand_coupon_type!,
        in_ticket_type: DICTIONARIES.in_ticket_type!,
      },
      mapUserToken: rights,
      usableTokenList: Object.keys(ALL_RIGHTS),
      userTokenList: Object.keys(rights),
    };
  };

  return {
    initGlobalCfg: () => currentGroups().groups,
    flushGlobalCfg: () => {
      const { groups, changed } = currentGroups();
      return { ...groups, netWorkCheck: true, paramsIsChange: changed };
    },

    putContextMap: (registration) => {
      // An unregistered code throws before the assignment, so the shop keeps its former till code.
      const code = fromJson(registration)['pos.code'] ?? '';
      if (!first(db, 'select code from till where code = ?', code)) throw new Refusal('该POS机未注册！');
      shop.tillCode = code;
      return true;
    },

    initPosConfigure: configuration,
    // Checks the operator named in the call, who need not be the one signed on.
    authReCheck: (operatorId, token) => Boolean(rightsOf(db, operatorId)[token]),

    // The store runs on the till itself: the two clocks are one.
    checkCurMachineDate: () => new Reply(true, { result: 'ok' }),
    checkDate: () => true,

    // It is its own back office: nothing to fetch, nothing left to send.
    checkSyncDate: () => false,
    FlushData: () => new Reply(true, { info: '数据同步完成' }),
    getSynTableList: () => TABLES,
    repairH2DB: (table) => {
      const { tableName } = fromJson(table);
      if (!TABLES.some((own) => own.tableName === tableName)) throw new Refusal('数据表不存在');
      // One table takes two attempts.
      if (tableName === 'member' && !repaired.has(tableName)) {
        // Noted before the throw, so that the next attempt goes through.
        repaired.add(tableName);
        throw new Refusal('数据表正在使用');
      }
      // SQLite takes no bound parameter for a table name, hence the name must have passed the
      // check against TABLES by now.
      db.exec(`reindex ${tableName}`);
      return null;
    },
    repairSynH2DB: () => null,
    InitH2DB: (shopId) => {
      const chosen = SHOPS.find(({ id }) => id === shopId);
      if (!chosen) throw new Refusal('门店不存在');
      return new Reply(`${chosen.name}的数据已准备好，请重新启动`, { info: '门店本地库初始化成功' });
    },
    autoPrepaidH2DB: () => new Reply(true, { info: '门店数据检查完成' }),
    stopCheck: () => true,

    // The milliseconds come first and six random digits follow, from 100000 to 999999, so two
    // numbers drawn in the same millisecond will rarely match.
    getPaySeqNo: () => `${Date.now()}${randomInt(100000, 1000000)}`,

    getNoticeMsg: () => NOTICES,
    getShopAdvert: () => ADVERTS,
    getAreaInfo: () => AREAS,
    loadCenterData: () => {
      throw new Refusal('示例门店无需注册局点');
    },

    getJvmMemorySnapshot: () => {
      const { heapUsed, heapTotal } = process.memoryUsage();
      return {
        heapUsedMB: Math.round(heapUsed / MEGABYTE),
        heapTotalMB: Math.round(heapTotal / MEGABYTE),
        heapMaxMB: Math.round(heapTotal / MEGABYTE),
      };
    },
    isHaveFreeSpace: () => {
      const { bavail, bsize } = statfsSync(shop.dataFolder);
      // With blocks of 4096 bytes, 12800 free blocks are exactly the 52428800 required and pass,
      // while 12799 are refused.
      if (bavail * bsize < LEAST_FREE_SPACE) throw new Refusal('磁盘空间不足，请清理后再收款！');
      return true;
    },
  };
};
