import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { Operator, Registration } from './operator';

/** A sales assistant of the shop or of one of its counters. */
export interface GuideRecord {
  id: string;
  no: string;
  name: string;
  loginName: string;
  officeId: string;
  /** The counter; empty for a guide of the whole shop. */
  containerId?: string;
  /** "9" marks a service technician. */
  userType?: string;
}

/** A shop of the chain. */
export interface UseableShop {
  id: string;
  name: string;
  shopType: string;
}

/** The shop of an account, beside that of the till. */
export interface UserShopInfo {
  /** "error" when there is none: the remarks say why. */
  code: string;
  name: string;
  remarks: string;
  oldShopCode: string;
}

/** A bank that takes the shop's money. */
export interface DepositBank {
  id: string;
  name?: string;
}

/** Whose business brought the cash: the shop's own, or that of its partners. A stored deposit may not say. */
export type CashKind = 'tax' | 'notax' | '';

/** Cash that is taken to a bank. Times are "yyyy-MM-dd HH:mm:ss". */
interface CashLog {
  type: CashKind;
  cashMoney: number;
  amount: number;
  /** What stays in the shop. */
  totalBalance: number;
  beginTime: string;
  endTime: string;
}

export interface StoredCashLog extends CashLog {
  id: string;
  /** Who took it there. */
  cashierName: string;
  loginName: string;
  /** What had stayed in the shop the time before. */
  oldCashMoney: number;
}

export interface NewCashLog extends CashLog {
  bankId: string;
  /** Who takes it there. */
  cashierId: string;
  oldcashMoney: number;
}

export interface ChangedCashLog extends CashLog {
  id: string;
  name: string;
  loginName: string;
  /** In yuan, unlike the others. */
  oldcashMoney: number;
}

export interface LoginControl {
  /**
   * The operator with the stored password, which the caller compares itself; null when there is no such
   * operator. The purpose is "login", "thirdPartyAuthorization" or "checkedPassword".
   */
  login(
    loginName: string,
    typedPassword: string,
    encryptedPassword: string,
    purpose: string,
    cashier: boolean,
  ): Operator | null;
  /** The shop of an operator, asked before his till is registered. */
  queryLoginFromShop(loginName: string): { shopType: string | number };
  /** Enrols the till for the operator's shop; the type is "tax" for the till of a telesales shop. */
  posRegister(loginName: string, encryptedPassword: string, type?: string | null): Registration;

  getShopByUserInfo(loginName: string): UserShopInfo;
  /** Moves the till to the shop of that account, which proves it. Answers the new registration. */
  changePos(loginName: string, encryptedPassword: string, force: `ChangePos-${boolean}`): Registration;

  /** A token with which the back office opens in the browser. */
  loginQom(): { access_token: string };

  /** An account with its stored password, guides included; null when there is none. */
  authUser(loginName: string, nothing: ''): Operator | null;
  queryUser(id: string): Pick<GuideRecord, 'id' | 'no' | 'name'> | null;

  /** The shops for which a telesales till may sell. */
  getZyUseableShop(): UseableShop[];
  getAllUseableShop(): UseableShop[];

  /** The banks to which the shop's takings go. */
  queryBankInfo(): DepositBank[];

  /** What stayed in the shop after the last deposit of the kind; null before the first. */
  getLastShopCashBalance(kind: CashKind): { totalBalance: number } | null;
  submitShopCashLog(log: JsonText<NewCashLog>): unknown;
  /** The shop's last deposit of either kind; null before the first. */
  getLastShopCashLog(): StoredCashLog | null;
  editCashLog(log: JsonText<ChangedCashLog>): unknown;

  /** Guides by number or part of the name; "", null and "ALL_GUIDE_SHOW" give all. */
  queryGuider(guide: string | null): GuideRecord[];
  /** Guides for an exchange: those of the shop, or all. */
  queryGuiderExchange(kind: string): GuideRecord[];
  /** Guides who may sell all of the goods. */
  queryGoodsGuider(lines: JsonText<Partial<SalesGoodsLine>[]>, guide: string | null): GuideRecord[];
  queryGoodsGuiderExchange(lines: JsonText<Partial<SalesGoodsLine>[]>, kind: string): GuideRecord[];
}
