import { reactive } from 'vue';
import type { DictionaryEntry, PosEnv } from '@/backend/contract/global';
import type { Operator, Registration } from '@/backend/contract/operator';

export type { DictionaryEntry, Operator, Registration };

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
  /** The rights that the screen shown has found held: "ACCESS_DENIED_" and the token's name in capitals. */
  accessList: string[];
  usableTokenList: string[];
  userTokenList: string[];
  /** Dictionary type to key to label. */
  mapDict: Record<string, Record<string, string>>;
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
  accessList: [],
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
