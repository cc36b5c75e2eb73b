import { reactive } from 'vue';
import type { PosEnv } from '@/backend/contract/global';

/** The till's registration as the backend gave it; literal keys, kept in posRegister.json. */
export interface Registration {
  'pos.code'?: string;
  'pos.tax'?: string;
  'pos.node'?: string;
  'pos.shopId'?: string;
  [key: string]: unknown;
}

/** The operator logged in, as the backend describes him. */
export interface Operator {
  id: string;
  loginName: string;
  name: string;
  no: string;
  /** The stored, encrypted form. */
  password: string;
  officeId: string;
  shopName: string;
  shopCode: string;
  shopType: string;
  shopAddress?: string;
  shopPhone?: string;
  areaId?: string;
  shopStockSwitch?: string;
  [key: string]: unknown;
}

/** One way of paying that the shop offers. */
export interface ShopPayWay {
  /** The pay-way key: "cash", "memberpay", … */
  type: string;
  name: string;
  /** "true" when the shop uses it. */
  able: string;
  onlineType?: string;
  /** "F2", "Ctrl+F3", … */
  shortcut?: string;
  /** Whether the dialog that is open shows it. */
  trigger?: boolean;
  [key: string]: unknown;
}

export interface DictionaryEntry {
  label: string;
  value: string;
  [key: string]: unknown;
}

/** What the whole program knows about itself, the till and its operator. */
export interface Application {
  /** The parameter groups as served last; empty until the start-up has loaded them. */
  posEnv: PosEnv;
  /** The groups from which settings are read; replaced only when a parameter has changed. */
  settingGroups: PosEnv;
  netOnline: boolean;
  /** The operator closed the offline notice for this outage. */
  hideWifi: boolean;
  registration: Registration | null;
  currentUser: Operator | null;
  /** The operator's rights: token name to value. */
  userToken: Record<string, unknown>;
  usableTokenList: string[];
  userTokenList: string[];
  mapDict: Record<string, DictionaryEntry[]>;
  sortedMapDict: Record<string, DictionaryEntry[]>;
  mapMsLevl: Record<string, unknown>;
  shopPayWays: ShopPayWay[];
  /** The deployment's function switches. */
  funConfig: Record<string, unknown>;
  /** The version record of the page files. */
  basePos: { version: string };
  /** The goods shift cycle and the backend's text about it. */
  initCycle: string;
  initCycleInfo: string;
}

/** The record as it stands before the start-up has run. */
export const newApplication = (): Application => ({
  posEnv: {},
  settingGroups: {},
  netOnline: true,
  hideWifi: false,
  registration: null,
  currentUser: null,
  userToken: {},
  usableTokenList: [],
  userTokenList: [],
  mapDict: {},
  sortedMapDict: {},
  mapMsLevl: {},
  shopPayWays: [],
  funConfig: {},
  basePos: { version: '' },
  initCycle: '',
  initCycleInfo: '',
});

export const app = reactive(newApplication());
