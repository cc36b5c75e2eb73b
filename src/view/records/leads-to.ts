import type { BoxOptions } from '@/core/screen/message-boxes';
import { runOperation } from '@/core/screen/operations';

/** Under a box that tells of an unpaid document: its records open where it is paid or cancelled, and find it by `key`. */
export const leadsTo = (address: string, key: string, value = ''): BoxOptions => ({
  confirm: '去取消或重新支付',
  cancel: '关闭',
  onConfirm: () => {
    localStorage.setItem(key, value);
    runOperation('redirectPath', address);
  },
});
