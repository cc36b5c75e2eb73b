/** Verifications as the store lists them. */

import { toJson } from '@/backend/contract';
import { PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { GroupVerifyDetail, GroupVerifyRecord } from '@/backend/contract/third-platform-group-utils';
import { today } from '@/core/dates';
import { askStore } from '@/view/records/ask-store';
import type { DatedFilter, RecordScreen } from '@/view/records/record-list';

/** `text` is the voucher's code. */
export interface VerifyFilter extends DatedFilter {
  platform: string;
  member: string;
  thing: string;
  status: string;
  subType: string;
  /** The times on the first and on the last day, as "HH:mm". */
  from: string;
  to: string;
}

/**
 * Starts with the whole of today and no other condition than the platform. It is a function so
 * that `today()` is read anew for each filter.
 */
export const newVerifyFilter = (platform = '01'): VerifyFilter => ({
  text: '',
  member: '',
  thing: '',
  status: '',
  subType: '',
  platform,
  begin: today(),
  end: today(),
  from: '00:00',
  to: '23:59',
});

/**
 * The keys are the store's own values; '2' is also the one for which `detail` asks the store.
 */
export const statusMap: Record<string, string> = {
  '1': '待确认',
  '2': '已核销',
  '3': '可重试',
  '4': '已撤销',
  '5': '失败',
};

export const subTypeMap: Record<string, string> = {
  T: '优惠券',
  TP: '优惠券包',
  S: '服务卡',
  G: '单品',
  GP: '商品组合',
  GC: '自选商品',
};

/**
 * The words here go before the store's `statusName`. A status '9' that has neither is shown as
 * '9'.
 */
export const statusOf = ({ status, statusName }: GroupVerifyRecord): string =>
  statusMap[status] ?? statusName ?? status;

export const verifyRecords: RecordScreen<GroupVerifyRecord, GroupVerifyDetail, VerifyFilter> = {
  idOf: ({ id }) => id,
  keepsDays: true,
  textIsForStore: true,
  missing: ({ begin, end }) => {
    // The first day is asked for first: with both missing, only that is told, and the last day at
    // the next try.
    const text = (!begin && '核销开始时间必须') || (!end && '核销结束时间必须');
    return text ? { title: '操作提示', text, kind: 'error' } : null;
  },
  query(filter) {
    // The seconds are added so that both minutes count in full: "00:00" to "23:59" becomes
    // 00:00:00 to 23:59:59. Only the code is trimmed; the other conditions go out as they were
    // entered.
    const condition = toJson({
      platformType: filter.platform,
      memberCond: filter.member,
      entityDefCond: filter.thing,
      certificateId: filter.text.trim(),
      verifyDateStart: `${filter.begin} ${filter.from}:00`,
      verifyDateEnd: `${filter.end} ${filter.to}:59`,
      verifyStatus: filter.status,
      exchangeSubType: filter.subType,
    });
    // An answer without a list is shown as an empty one.
    return askStore(
      '核销记录查询中，请稍候....',
      [PLATFORM_VOUCHERS, 'queryVerifyByCond', condition],
      (data) => data?.grpExtExchangeList ?? [],
    );
  },
  /** The store has more details only of a voucher that was redeemed. */
  detail: (row) =>
    row.status === '2' ? askStore(null, [PLATFORM_VOUCHERS, 'douVerifyDetail', row.id], (data) => data) : row,
};
