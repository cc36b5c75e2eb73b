import type { Operator, Registration } from './operator';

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
}
