/** What can be done with one delivery. The store decides whether its state allows it. */

import { toJson } from '@/backend/contract';
import { SEND_HOME } from '@/backend/contract/classes';
import type { Courier } from '@/backend/contract/send-home';
import type { SendHomeBill } from '@/backend/contract/take-out';
import { agreesTo, type BoxOptions } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { sendOnce } from '@/services/sent-once';
import { callOf, type DeliveryChange, deliveryOnce } from '@/view/delivery/changed-once';
import type { RecordAction } from '@/view/records/record-action';
import { tellNotDone } from '@/view/submissions/finish-unanswered';

/** The only code that is known for a delivery that was given up. */
const GIVEN_UP = '3';
const PACKED = '1';

/** Of a delivery that was given up only the driver's note can be printed. Only couriers have waybills. */
export function deliveryActions({ stockUpStatus, deliveryMode }: SendHomeBill): RecordAction[] {
  const note: RecordAction = { name: 'rePrintSales', text: '打印派送单' };
  if (stockUpStatus === GIVEN_UP) return [note];
  const waybill: RecordAction[] = [
    { name: 'setLogisticsBill', text: '生成快递单号' },
    { name: 'modifyLogisticsInfo', text: '修改快递' },
    { name: 'cancelLogisticsNo', text: '取消快递单' },
  ];
  return [
    { name: 'editSendHomeData', text: '修改配送' },
    { name: 'setSendAddressInfoNew', text: '更换收货人' },
    { name: 'openStockUpRemarksModal', text: '备货备注' },
    ...(deliveryMode === 'logistics' ? waybill : []),
    { name: 'cancelSendHomeData', text: '取消送货' },
    note,
    { name: 'editSendHomeStockStatus', text: '备货完成', isMain: true },
  ];
}

export interface Change extends DeliveryChange {
  /** Without it the store is asked at once. */
  question?: BoxOptions;
  /** Without it the store says itself what it has done. */
  done?: string;
}

type Delivery = Pick<SendHomeBill, 'sendHomeId' | 'deliveryMode' | 'logisticsBill'>;

export const changes = {
  giveUp: ({ sendHomeId: no }: Delivery): Change => ({
    no,
    name: '取消送货上门',
    question: { text: '确定取消送货上门吗!', cancelFirst: true },
    call: callOf([SEND_HOME, 'cancelSendHomeBill', no, GIVEN_UP]),
    after: { stockUpStatus: GIVEN_UP },
    done: '取消送货上门成功',
  }),
  packed: ({ sendHomeId: no, deliveryMode }: Delivery): Change => ({
    no,
    name: '备货完成',
    question: { text: '请确认是否备货完成!', confirm: '备货完成' },
    call: callOf([SEND_HOME, 'editSendHomeStockStatus', deliveryMode, no, PACKED]),
    after: { stockUpStatus: PACKED },
    done: '备货成功',
  }),
  remarks: ({ sendHomeId: no }: Delivery, stockUpRemarks: string): Change => ({
    no,
    name: `备货备注“${stockUpRemarks}”`,
    call: callOf([SEND_HOME, 'editSendHomeStockUpRemarks', stockUpRemarks, no]),
    after: { stockUpRemarks },
    done: '修改备货备注成功',
  }),
  numberWaybill: ({ sendHomeId: no, logisticsBill }: Delivery): Change => ({
    no,
    name: '生成快递单号',
    call: callOf([SEND_HOME, 'setLogisticsBill', no]),
    after: {},
    before: { logisticsBill },
    done: '生成快递单号成功',
  }),
  cancelWaybill: ({ sendHomeId: no }: Delivery): Change => ({
    no,
    name: '取消快递单',
    question: { text: '退款给消费者时取消快递订单，确认退款请继续!', cancelFirst: true },
    call: callOf([SEND_HOME, 'cancelLogisticsNoBySendHomeId', no]),
    after: { logisticsBill: '' },
    done: '取消快递单成功',
  }),
  courier: ({ sendHomeId: no }: Delivery, kd: Courier, logisticsBill: string): Change => {
    const { value: logisticsCompany, dockingWay } = kd;
    const courier = toJson({ id: no, kd, logisticsCompany, dockingWay, logisticsBill });
    return {
      no,
      name: `修改快递 ${kd.name} ${logisticsBill}`,
      call: callOf([SEND_HOME, 'modifyLogisticsInfo', courier]),
      after: { logisticsCompany, logisticsBill },
      done: '物流信息成功',
    };
  },
};

/** False: the cashier has thought better of it, or it isn't done. Otherwise the list has to be read anew. */
export async function makeChange({ question, done, ...change }: Change): Promise<boolean> {
  if (question && !(await agreesTo({ kind: 'warning', cancel: '取消', ...question }))) return false;
  const end = await sendOnce(deliveryOnce, change);
  if (end.end === 'done') tellInPassing(done ?? (end.info || `${change.name}成功`));
  else tellNotDone(end);
  return end.end === 'done';
}
