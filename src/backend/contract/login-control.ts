import type { SalesGoodsLine } from './goods-record';
import type { JsonText } from './json-text';
import type { Operator, Registration } from './operator';

/** A sales assistant who is credited with a sale or with single lines. */
export interface GuideRecord {
  id: string;
  no: string;
  name: string;
  loginName: string;
  officeId: string;
  /** The guide's counter. */
  containerId?: string;
  /** "9" marks a service technician. */
  userType?: string;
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
  /** The shop's guides by number or part of the name; an empty text or null for all. */
  queryGuider(numberOrName: string | null): GuideRecord[];
  /** The guides who may sell these goods. */
  queryGoodsGuider(lines: JsonText<Partial<SalesGoodsLine>[]>, numberOrName: string): GuideRecord[];
  /** An account with its stored password. */
  authUser(loginName: string, nothing: ''): Operator;
  queryUser(id: string): { id: string; no: string; name: string };
}
