import type { Operator } from './operator';

/** An operator who may authorise by SMS code. */
export interface SmsAuthoriser {
  id: string;
  loginName: string;
  /** The stored, encrypted form; present for an account that can log in. */
  password?: string;
  mobile: string;
  no: string;
  name: string;
  officeId: string;
}

export interface UserController {
  /** Who is logged in, and in which shop. */
  currentUser(): Operator | null;
  /** The answer's `success` flag is true beside the list. */
  posSmsCaptchaAuthUserList(): SmsAuthoriser[];
}
