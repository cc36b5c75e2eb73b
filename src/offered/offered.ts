/**
 * What the till offers and none of its own screens uses: code outside of this program may call it, and a later
 * screen finds it here. Whatever comes into use moves to the others of its kind.
 */
import { bytesToUtf8, utf8ToBytes } from '@noble/ciphers/utils.js';
import type { ConfigType } from 'dayjs';
import { GLOBAL } from '@/backend/contract/classes';
import { app } from '@/core/application';
import { nodeAjax } from '@/core/calls/backend';
import { fromBase64, toBase64 } from '@/core/calls/base64';
import { datafomat } from '@/core/dates';
import { host, hostLater } from '@/core/host';
import { setting } from '@/core/settings';
import { closeProgram } from '@/core/start/program-end';
import { hiddenMilldeMobile, hiddenMobile, textOf } from '@/services/display-filters';
import { passwordCipher, recordCipher } from '@/services/people/password-encryption';

export { checkValidReceiveMoney } from '@/global/money-checks';
export { isContainGroupPay } from '@/services/payments/pay-ways';
/** The refund of a member's recharge is one like any other. */
export { localQuery, refund as refundRecharge } from '@/services/payments/payment-service';

export const transYN = textOf({ Y: '是' }, '否');

/** When a card or voucher takes effect. */
export const transEffMode = textOf({ 0: '购买生效', 1: '使用生效' }, '指定时间生效');

/** 0.125 is "12.5%". */
export const substrFloat = (share: number): string => `${Number((share * 100).toFixed(2))}%`;

export const hiddenData = (
  value: string | null | undefined,
  type: 'Mobile' | 'MilldeMobile' = 'Mobile',
): string => (type === 'Mobile' ? hiddenMobile(value) : hiddenMilldeMobile(value));

/** With the time on the 12-hour clock. */
export const datafomatHis = (value: ConfigType, format = 'YYYY-MM-DD hh:mm:ss'): string =>
  datafomat(value, format);

/** The items that hold one of the texts in the property that it is given for. */
export function propsFilter<T>(items: T[], texts: { [P in keyof T]?: string }): T[] {
  const wanted = Object.entries(texts) as [keyof T, string][];
  const holds = (item: T) =>
    wanted.some(([property, text]) => String(item[property]).toLowerCase().includes(text.toLowerCase()));
  return Array.isArray(items) ? items.filter(holds) : items;
}

export const decrypt = (text: string, loginName: string): string =>
  bytesToUtf8(passwordCipher(loginName).decrypt(fromBase64(text)));

export const encrypted = (record: object): string =>
  toBase64(recordCipher().encrypt(utf8ToBytes(JSON.stringify(record))));

/** The JSON text of an encrypted record. */
export const decrypted = (text: string): string => bytesToUtf8(recordCipher().decrypt(fromBase64(text)));

/** Moves a file, or a folder with all that it holds, into a folder; false when that fails. */
export const moveFileOrDirSync = (source: string, targetFolder: string): boolean =>
  host().moveFileOrDir(source, targetFolder);

/** Compares the till's clock with the backend's. */
export function fixDate(now = new Date()): void {
  nodeAjax([GLOBAL, 'checkDate'], {
    error: ({ info }) => {
      const wrong = info.includes('FAILED') || now < new Date(info.replaceAll('-', '/'));
      if (wrong) closeProgram('主机时间错误', '本地主机时间无效,请修改操作系统时间后再启动收银系统 ');
    },
  });
}

const mostTried = 3;

/** Whether the till reaches anybody outside, without asking the store backend. */
export async function PingCheck(): Promise<void> {
  app.netOnline = true;
  const hosts = setting('checkIpList').slice(0, mostTried);
  for (const name of hosts) {
    try {
      await hostLater().ping(name);
      console.log(`${name}:success`);
      // The next outage is worth a new notice.
      Object.assign(app, { netOnline: true, hideWifi: false });
      return;
    } catch (failure) {
      console.log(`${name}: `, failure);
      console.log(`${name}:error`);
    }
  }
  if (hosts.length > 0) app.netOnline = false;
}
