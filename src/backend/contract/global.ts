import type { JsonBack, JsonText } from './json-text';
import type { Registration } from './operator';

/** One POS parameter. Its value is a text: switches are "true" or "false", numbers are decimal. */
export interface PosParamItem {
  itemKey: string;
  itemName: string;
  itemValue: string;
  ext1?: string;
  ext2?: string;
  ext3?: string;
  ext4?: string;
  ext5?: string;
  ext6?: string;
  ext7?: string;
  ext8?: string;
  ext9?: string;
  ext10?: string;
  ext11?: string;
  /** What an amount of this type does to the takings: "1" adds, "-1" subtracts. */
  dataPattern?: string;
}

export type ParameterGroup = Record<string, PosParamItem>;

/** All parameter groups by name; a refresh adds its two flags. */
export type PosEnv = {
  [group: string]: ParameterGroup | boolean | undefined;
  netWorkCheck?: boolean;
  paramsIsChange?: boolean;
};

export interface DictionaryEntry {
  label: string;
  value: string;
}

/** The shop's reference data and the operator's rights. */
export interface PosConfiguration {
  /** Dictionary type to key to label. */
  mapDict: Record<string, Record<string, string>>;
  /** The same dictionaries as ordered lists. */
  sortedMapDict: Record<string, DictionaryEntry[]>;
  /** Member levels by id. */
  mapMsLevl: Record<string, { id: string; name: string }>;
  /** Where deposited goods may be picked up. */
  desShopTypeDictList: { key: string; value: string }[];
  /** The usable child pay ways: dictionary type to key to name. */
  mapUsableDict: Record<string, Record<string, string>>;
  /** The operator's rights; some carry a limit as their value. Without them he keeps those that he has. */
  mapUserToken?: Record<string, string | number | boolean>;
  /** The rights in use at this shop. */
  usableTokenList: string[];
  /** The rights that the operator holds. */
  userTokenList: string[];
}

export interface NoticeMessage {
  id: string;
  message: string;
  createTime: string;
  /** "ChgPriceNotice|id|number|type" leads to a price change in the back office. */
  messageParam?: string | null;
}

/** A table of the till's own database. */
export interface SynTable {
  id: string;
  tableName: string;
  remarks: string;
}

/** What a till can fetch anew from the back office. */
export interface DataSynItem {
  synTable: string;
  /** Its caption. */
  tableName: string;
  remarks: string;
}

export interface ShopAdvert {
  advertType: string;
  advertInfo: string;
}

/** A province, city or district; each parent comes before its children. */
export interface Area {
  id: string;
  parentId: string;
  name: string;
  type: string;
}

export interface Global {
  /** Refusals by `data`: "checkDB", "autoRepaireDB", "TenantError". */
  initGlobalCfg(nothing: null): PosEnv;
  flushGlobalCfg(): PosEnv;
  /** Gives the backend the till's registration for this run; refused for a till that isn't registered. */
  putContextMap(registration: JsonText<Registration>): boolean;
  /** Whether the backend has nothing left to do, so that the program may close. */
  stopCheck(): boolean;
  /** The `result` is neither "success" nor "error" while the till's clock agrees with the server's. */
  checkCurMachineDate(): boolean;
  /** Refused when the clock is wrong: `info` holds the earliest time that is possible, or "FAILED". */
  checkDate(): boolean;
  initPosConfigure(): PosConfiguration;
  /** Whether a full synchronisation is due. */
  checkSyncDate(): boolean;
  FlushData(): boolean;
  getNoticeMsg(count: number): NoticeMessage[];
  getShopAdvert(): ShopAdvert[];
  getAreaInfo(): Area[];
  /** Whether an account holds a right. */
  authReCheck(operatorId: string, token: string): boolean;
  /** The node's settings; `config` is the text of the function switches. */
  loadCenterData(programFolder: string, key: string, secret: string): { config?: string };
  /** A new pay id, for money that is taken before its document is saved. */
  getPaySeqNo(): string;
  getSynTableList(): SynTable[] | Record<string, SynTable>;
  /** Repairs one table. */
  repairH2DB(table: JsonBack<SynTable>): unknown;
  /** Fetches it anew from the back office. */
  repairSynH2DB(item: JsonBack<DataSynItem>): unknown;
  /** Makes the till's database anew for a shop; `info` and the answer are the title and text of the outcome. */
  InitH2DB(shopId: string): string;
  autoPrepaidH2DB(shopId: string, tillCode: string): boolean;
  getJvmMemorySnapshot(): { heapUsedMB: number; heapTotalMB: number; heapMaxMB: number };
  /** Refused when the till has no room left to save a sale. */
  isHaveFreeSpace(): boolean;
}
