/*
 * Checks a text message code by deriving it again from the mobile number, so the sending methods
 * have nothing to store. A wrong code throws a Refusal, and notices are filed as JSON.
 */
import type { CommonUtils } from '@/backend/contract/common-utils';
import { type Answering, Refusal } from '../answer';
import { codeFor } from '../codes';
import { fileRecord } from '../records/shop/filed-records';
import type { Shop } from '../records/shop/shop';

export const commonUtils = ({ db }: Shop): Answering<CommonUtils> => ({
  posSendSmsCode: () => true,
  posSendSmsCaptcha: () => true,
  PosCheckSmsCode: (mobile, code) => {
    if (code !== codeFor(mobile)) throw new Refusal('短信验证码不正确');
    return true;
  },
  posNotice: (mobile, noticeCode, parameters) =>
    fileRecord(db, 'notice', JSON.stringify({ mobile, noticeCode, parameters })),
});
