import { reactive } from 'vue';
import type { DictionaryEntry, PosEnv } from '@/backend/contract/global';
import type { SalesGoodsLine } from '@/backend/contract/goods-record';
import type { UseableShop } from '@/backend/contract/login-control';
import type { Member } from '@/backend/contract/member';
import type { Operator, Registration } from '@/backend/contract/operator';
import type { O2oOrderDetail } from '@/backend/contract/outside-orders';

export type { DictionaryEntry, Operator, Registration };

/** One way of paying that the shop offers. The numbered fields keep the names of their columns. */
export interface ShopPayWay {
  /** The pay-way key: "cash", "memberpay", … */
  type: string;
  name: string;
  /** "true" when the shop uses it. */
  able: string;
  /** "F2", "CTRL+F3", …; empty for a pay way that isn't in use. */
  shortcut: string;
  /** "online" for scan-to-pay, "offOnline" for a payment taken outside the till and recorded here. */
  onlineType?: string;
  /** "parents" with child pay ways, "combination" when paid from several chosen books of a member. */
  ext2?: string;
  /** The dictionary type of the child pay ways. */
  ext3?: string;
  child: { key: string; name: string }[];
  /** How many child pay ways one payment may combine; 0 for any number. */
  ext4?: string;
  /** "auto": the takings hand-over fills in its amount. */
  ext5?: string;
  /** "demand": the takings hand-over lists its child pay ways. */
  ext6?: string;
  ext7?: string;
  /** "1": refunds of a sale from an earlier day may not use it. */
  ext8?: string;
  /** Its place in the order. */
  ext9?: string;
  ext10?: string;
  /** "false": refunds may not go back over it. */
  ext11?: string;
  /** "other" when the pay dialog asks for the payment's other details. */
  otherInfoType: 'other' | null;
}

/** What the whole program knows about itself, the till and its operator. */
interface Application {
  /** The parameter groups as served last; empty until the start-up has loaded them. */
  posEnv: PosEnv;
  /** The groups from which settings are read; replaced only when a parameter has changed. */
  settingGroups: PosEnv;
  /** The groups as they were at the start; null until a parameter has changed. */
  groupsAtStart: PosEnv | null;
  /** Nothing that is sold here is real. */
  isExampleShop: boolean;
  netOnline: boolean;
  /** The operator closed the offline notice for this run. */
  hideWifi: boolean;
  registration: Registration | null;
  /** The name of the till's own shop, before anybody has logged in. */
  ownShopName: string;
  currentUser: Operator | null;
  /** His login has led to the first screen: the shop's data are there, and up to date. */
  isLoginComplete: boolean;
  /** For which shop a telesales till sells. */
  selectSalesShop: UseableShop | null;
  /** The operator's rights: token name to value. */
  userToken: Record<string, unknown>;
  /** Rights that another operator has lent, each for the length of one action. */
  accessList: string[];
  usableTokenList: string[];
  userTokenList: string[];
  /** Dictionary type to key to label. */
  mapDict: Record<string, Record<string, string>>;
  sortedMapDict: Record<string, DictionaryEntry[]>;
  mapMsLevl: Record<string, { name?: string }>;
  shopPayWays: ShopPayWay[];
  /** The deployment's function switches. */
  funConfig: Record<string, unknown>;
  /** The version record of the page files. */
  basePos: { version: string };
  /** The goods shift cycle and the backend's text about it. */
  initCycle: string;
  initCycleInfo: string;
  /** The backend's own synchronisation loop has been started in this run. */
  synComandReady: boolean;
  companyLogoUrl: string;
  netChecked: boolean;
  /** The current member, with his paid membership while it counts for prices. */
  msMember: Member | null;
  superMemberId: string;
  superInstanceId: string;
  /** The current member proved who he is when he was looked up. */
  isCheckedByQryMode: boolean;
  /** The cart of the cashier screen. */
  salesGoodsList: SalesGoodsLine[];
  /** The online order that the cashier screen has found by its customer's number, for the screen that hands it out. */
  current_oto_info: O2oOrderDetail | null;
  /** The gift card that was last read to put money onto it. */
  msRechargeCardNo: string;
  /** Bill and day of a delivery that has to be cancelled before a return; for the screen that cancels it. */
  cancelTakeOutId: string;
  cancelTakeOutDate: string;
  /** Closed while a settle action runs; guards every action that must not run twice. */
  canSales: boolean;
  /** "true" while the shop takes goods on deposit, as the cashier screen's start data tell. */
  memuDeposit: string;
  /** "true" where the cashier can mark a sale as an exchange. */
  exchangeGoods: string;
}

/** The record as it stands before the start-up has run. */
export const newApplication = (): Application => ({
  posEnv: {},
  settingGroups: {},
  groupsAtStart: null,
  isExampleShop: false,
  netOnline: true,
  hideWifi: false,
  registration: null,
  ownShopName: '',
  currentUser: null,
  isLoginComplete: false,
  selectSalesShop: null,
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
  synComandReady: false,
  companyLogoUrl: '',
  netChecked: true,
  msMember: null,
  superMemberId: '',
  superInstanceId: '',
  isCheckedByQryMode: false,
  salesGoodsList: [],
  current_oto_info: null,
  msRechargeCardNo: '',
  cancelTakeOutId: '',
  cancelTakeOutDate: '',
  canSales: true,
  memuDeposit: 'true',
  exchangeGoods: 'false',
});

export const app = reactive(newApplication());

/** The shop in which the till stands; empty before somebody has logged in. */
export const ownShopId = (): string => app.currentUser?.officeId ?? '';
