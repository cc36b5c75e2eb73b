/** Members who are expected for a service: how the store is asked for them, and how one is changed or cancelled. */

import type { Ref } from 'vue';
import { SERVICES } from '@/backend/contract/classes';
import type { ServicePreserve, ServiceTimetable } from '@/backend/contract/service-cards';
import { asItCame } from '@/core/calls/as-it-came';
import { answerTo, refusalIn } from '@/core/calls/backend';
import { dayOf, today } from '@/core/dates';
import { agreesTo, warn } from '@/core/screen/message-boxes';
import { tellInPassing, warnInPassing } from '@/core/screen/passing-notice';
import { dict } from '@/services/display-filters';
import { askStore } from '@/view/records/ask-store';
import type { DatedFilter, RecordScreen } from '@/view/records/record-list';

/** By code, in the order in which they are offered; the empty one asks for all. */
export const dist_service_order_state = new Map([
  ['', '全部'],
  ['00', '预约'],
  ['10', '已取消'],
  ['20', '已爽约'],
  ['30', '迟到'],
  ['40', '服务完成'],
]);

export const stateOf = ({ status }: ServicePreserve): string =>
  (status && dist_service_order_state.get(status)) || '';

/** The customer has been served, or isn't expected any more. */
export const isOver = ({ status }: ServicePreserve): boolean => ['10', '20', '40'].includes(status);

/** "婴儿护理 抚触" */
export const wantedService = ({ serviceCategory, serviceTypeName }: ServicePreserve): string =>
  [serviceCategory && dict(serviceCategory, 'CARDSTYPE'), serviceTypeName].filter(Boolean).join(' ') ||
  '未指定服务';

/** The reservation with its day as the till shows and sends it, in whatever form it has come. */
export const withDay = (reservation: ServicePreserve): ServicePreserve => ({
  ...reservation,
  preserveDate: dayOf(reservation.preserveDate),
});

/** True: the store was asked to cancel, and its list says whether it did. */
export async function cancelPreserve(reservation: ServicePreserve): Promise<boolean> {
  const { id, memberName, preserveDate, periodName } = reservation;
  if (isOver(reservation)) {
    warnInPassing(`该预约${stateOf(reservation)}，不能取消`);
    return false;
  }
  const about = [memberName, preserveDate, periodName, wantedService(reservation)].filter(Boolean);
  const text = `${about.join(' ')}\n确定取消本次预约？`;
  if (!(await agreesTo({ title: '提示', text, kind: 'warning', cancel: '取消', cancelFirst: true })))
    return false;
  const answer = answerTo([SERVICES, 'canclePreserve', id]);
  if (answer.end === 'done' && answer.data !== null) tellInPassing('预约取消成功');
  else warn(refusalIn(answer) ?? '没有查找到数据', { kind: 'error' });
  return true;
}

interface ReservationFilter extends DatedFilter {
  status: string;
}

/** The reservations of today. */
export const newReservationFilter = (): ReservationFilter => ({
  text: '',
  begin: today(),
  end: today(),
  status: '',
});

/** The list brings all details of a reservation. `categories` gets the services that the operator sees to. */
export const reservationRecords = (
  categories: Ref<string>,
): RecordScreen<ServicePreserve, ServicePreserve, ReservationFilter> => ({
  query: ({ begin, end, status, text }) =>
    askStore(null, [SERVICES, 'searchPreserveRecord', begin, end, status, text.trim()], (found) => {
      categories.value = (found?.userCategoryAuthList ?? []).map(({ label }) => label).join('、');
      return (found?.servicePreserveAuthList ?? []).map(withDay);
    }),
  idOf: ({ id }) => id,
  detail: (row) => row,
  found: (rows) => rows,
});

/** The times and technicians on the day of a reservation. None, where the store doesn't say. */
export function timetableOf({ officeId, serviceCategory, preserveDate }: ServicePreserve): ServiceTimetable {
  const day = [officeId, serviceCategory ?? '', preserveDate] as const;
  const answer = answerTo([SERVICES, 'getPreservePeriodAndTechnician', ...day]);
  const none = { servicePreservePeriodList: [], technicianUserRelationList: [] };
  return (answer.end === 'done' && answer.data) || none;
}

export const saveChange = (reservation: ServicePreserve) =>
  answerTo([SERVICES, 'saveChange', asItCame(reservation)]);
