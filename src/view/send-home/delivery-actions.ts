/** What can be done with one delivery. The store decides whether its state allows it. */
import { toJson } from '@/backend/contract';
import type { Courier } from '@/backend/contract/send-home';
import type { SendHomeBill } from '@/backend/contract/take-out';
import { type Answer, answerTo } from '@/core/calls/backend';
import { agreesTo, type BoxOptions } from '@/core/screen/message-boxes';
import { tellInPassing } from '@/core/screen/passing-notice';
import { outcomeOf, SEND_HOME } from '@/view/delivery/stored-delivery';
import { tellRefusal } from '@/view/delivery/tell-refusal';
import type { RecordAction } from '@/view/records/record-action';

/** The only code that is known for a delivery that was given up. */
const GIVEN_UP = '3';

/** Once it is given up only its note can be had; a waybill belongs to couriers. */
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

export interface Change {
  /** Without it the store is asked at once. */
  question?: BoxOptions;
  call(): Answer<unknown>;
  /** Without it the store says itself what it has done. */
  done?: string;
}

type Delivery = Pick<SendHomeBill, 'sendHomeId' | 'deliveryMode'>;

export const changes = {
  giveUp: ({ sendHomeId }: Delivery): Change => ({
    question: { text: '确定取消送货上门吗!' },
    call: () => answerTo([SEND_HOME, 'cancelSendHomeBill', sendHomeId, GIVEN_UP]),
    done: '取消送货上门成功',
  }),
  packed: ({ sendHomeId, deliveryMode }: Delivery): Change => ({
    question: { text: '请确认是否备货完成!', confirm: '备货完成' },
    call: () => answerTo([SEND_HOME, 'editSendHomeStockStatus', deliveryMode, sendHomeId, '1']),
    done: '备货成功',
  }),
  remarks: ({ sendHomeId }: Delivery, text: string): Change => ({
    call: () => answerTo([SEND_HOME, 'editSendHomeStockUpRemarks', text, sendHomeId]),
    done: '修改备货备注成功',
  }),
  numberWaybill: ({ sendHomeId }: Delivery): Change => ({
    call: () => answerTo([SEND_HOME, 'setLogisticsBill', sendHomeId]),
    done: '生成快递单号成功',
  }),
  cancelWaybill: ({ sendHomeId }: Delivery): Change => ({
    question: { text: '退款给消费者时取消快递订单，确认退款请继续!' },
    call: () => answerTo([SEND_HOME, 'cancelLogisticsNoBySendHomeId', sendHomeId]),
    done: '取消快递单成功',
  }),
  courier: ({ sendHomeId: id }: Delivery, kd: Courier, logisticsBill: string): Change => {
    const { value: logisticsCompany, dockingWay } = kd;
    const courier = toJson({ id, kd, logisticsCompany, dockingWay, logisticsBill });
    return { call: () => answerTo([SEND_HOME, 'modifyLogisticsInfo', courier]), done: '物流信息成功' };
  },
};

/** False: the cashier has thought better of it, or the store refuses. Otherwise the list has to be read anew. */
export async function makeChange({ question, call, done }: Change): Promise<boolean> {
  if (question && !(await agreesTo({ kind: 'warning', cancel: '取消', ...question }))) return false;
  const unknown = '没有收到门店系统的答复，派送单可能已经修改，请在列表中核对。';
  const answer = call();
  const told = done ?? (answer.end === 'done' ? answer.info : '');
  const { end, text } = outcomeOf(answer, { done: told, unknown });
  if (end === 'done') tellInPassing(text);
  else tellRefusal(text, '操作提示');
  return end !== 'refused';
}
