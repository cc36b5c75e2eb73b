import type { JsonText } from './json-text';
import type { SmsAuthoriser } from './user-controller';

export interface CommonUtils {
  posSendSmsCode(mobile: string): boolean;
  /** The third argument is "captach.sms.params" for a code of an authorisation. */
  PosCheckSmsCode(mobile: string, code: string, kind?: string): boolean;
  posSendSmsCaptcha(authoriser: JsonText<SmsAuthoriser>): boolean;
  posNotice(mobile: string, noticeCode: string, parameters: JsonText<unknown>): boolean;
}
