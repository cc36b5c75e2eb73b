/** What a stored delivery says of its sender, and how far it is. */
import type { SendGoodsOrder } from '@/backend/contract/ms-send-home-utils';
import type { Courier } from '@/backend/contract/send-home';
import { deliverySubjects, newSender, type Sender } from './senders';

/** How far its goods are. */
export const stockUpStates: Record<string, string> = {
  0: '待备货',
  1: '备货完成',
  2: '备货中',
  3: '备货取消',
};

export const stockUpState = (status = '0'): string => stockUpStates[status] ?? stockUpStates[0]!;

export const onlyMembers = '只允许会员订单转为送货上门！';

export function senderOfBill(bill: SendGoodsOrder, couriers: Courier[]): Sender {
  const { deliveryMode = '', isTaday = '0', sendTimeSlot = '' } = bill;
  const subject = deliverySubjects().find(({ value }) => value === deliveryMode);
  return {
    ...newSender({ value: deliveryMode, name: subject?.name ?? '' }, isTaday),
    expectationSendTime: sendTimeSlot,
    expectationSendTimeStr: bill.expectationSendTime,
    courier: deliveryMode === 'logistics' ? courierOfBill(bill, couriers) : null,
    logisticsBill: bill.logisticsBill ?? '',
    weight: bill.weight ?? '',
  };
}

/** A courier whom the shop no longer offers still brings what he was given. */
function courierOfBill(bill: SendGoodsOrder, couriers: Courier[]): Courier | null {
  const { logisticsCompany: value, logisticsCompanyName, exField2: dockingWay = '' } = bill;
  if (!value) return null;
  const offered = couriers.find((courier) => courier.value === value);
  return offered ?? { value, name: logisticsCompanyName || value, dockingWay };
}
