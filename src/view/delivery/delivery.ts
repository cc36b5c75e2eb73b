/**
 * One delivery: to whom, by whom, when, and what it costs. It is a record that is replaced whole: a change that the
 * store doesn't agree to has never been there. It gets the store's names only when it is sent.
 */
import type { Member } from '@/backend/contract/member';
import type {
  Courier,
  DeliveryDay,
  DeliveryInfo,
  FreightFields,
  MemberDeliveries,
  Receiver,
  SaveSendParams,
  UsedFreightTicket,
} from '@/backend/contract/send-home';
import { freightDiscount } from '@/services/coupons/freight-coupons';
import type { Money } from '@/services/money';
import type { DeliverySplit } from './delivery-split';
import type { QuotedFreight } from './freight-quote';
import { receiverOfMember } from './receiver-address';
import { type CourierKinds, courierKindsOf, deliverySubjects, newSender, type Sender } from './senders';

export interface Delivery {
  /** Empty for a customer whom nobody knows. */
  memberId: string;
  receiver: Receiver;
  /** The entry of his address book that was saved last. */
  sendAddressId: string;
  /** What the store says of his deliveries: his addresses, and the hours to choose from. */
  terms: MemberDeliveries;
  courierKinds: CourierKinds;
  /** Who brings everything, where one does. */
  sender: Sender;
  /** Who brings what, where several do; null until it is agreed on. */
  split: DeliverySplit | null;
  /** Null: nobody has said yet what it costs. */
  freight: QuotedFreight | null;
  /** In the order in which they were chosen. */
  coupons: UsedFreightTicket[];
}

/** For a customer of whom the store knows nothing: no addresses, no hours. */
export const noTerms = (): MemberDeliveries => ({ isSendHomeFlag: true });

export function newDelivery(member: Member | null, terms = noTerms()): Delivery {
  const [first] = deliverySubjects();
  return {
    memberId: member?.id ?? '',
    receiver: receiverOfMember(member),
    sendAddressId: '',
    terms,
    courierKinds: courierKindsOf(first?.value ?? ''),
    sender: newSender(first, firstDayOf(terms)),
    split: null,
    freight: null,
    coupons: [],
  };
}

/** Today, as long as somebody still comes. */
const firstDayOf = ({ msSendGoodsTodayTimesList = [] }: MemberDeliveries): DeliveryDay =>
  msSendGoodsTodayTimesList.length > 0 ? '0' : '1';

/** The member chooses the hour himself, where the shop itself comes. */
export const choosesTime = ({ terms }: Delivery, { deliveryMode }: Sender): boolean =>
  (terms.msSendGoodsTimesList ?? []).length > 0 && deliveryMode !== 'logistics' && deliveryMode !== 'wms';

/** What the customer pays for it, and what his coupons take off. */
export const freightOf = (delivery: Delivery | null): { freight: Money; freightDiscount: Money } => ({
  freight: delivery?.freight?.freightPrice ?? 0,
  freightDiscount: freightDiscount(delivery?.coupons ?? []),
});

const courierFields = (courier: Courier | null) => ({
  kd: courier,
  logisticsCompany: courier?.value ?? null,
  dockingWay: courier?.dockingWay ?? null,
});

export function saveSendParams(delivery: Delivery): SaveSendParams {
  const { memberId, receiver, sendAddressId, terms, sender, freight } = delivery;
  const { deliveryMode, name, expectationSendTime, courier, logisticsBill, weight, isTaday } = sender;
  return {
    ...receiver,
    memberId,
    sendAddressId,
    isSendHomeFlag: terms.isSendHomeFlag,
    minSendHomeMoney: terms.minSendHomeMoney,
    lmode: deliveryMode ? { value: deliveryMode, name } : undefined,
    deliveryMode,
    isTaday,
    expectationSendTime,
    ...courierFields(courier),
    logisticsBill,
    weight,
    logisticsSendType: freight?.logisticsSendType,
  };
}

/** What each of several senders delivers by; empty where one brings everything. */
export const salesDeliveryModeList = ({ split }: Delivery): DeliveryInfo[] =>
  (split?.senders ?? []).map(({ deliveryMode, name, isTaday, expectationSendTime, ...sender }) => ({
    deliveryMode,
    value: deliveryMode,
    name,
    isTaday,
    expectationSendTime,
    expectationSendTimeStr: sender.expectationSendTimeStr,
    ...(deliveryMode === 'logistics' && {
      ...courierFields(sender.courier),
      logisticsBill: sender.logisticsBill,
      weight: sender.weight,
    }),
  }));

export const freightFields = (delivery: Delivery | null): FreightFields => {
  const { freight = null, coupons = [], split = null } = delivery ?? {};
  return {
    freightPrice: freight?.freightPrice ?? 0,
    freightDiscount: freightDiscount(coupons),
    freightTicketsList: coupons,
    freightPriceReason: freight?.freightPriceReason ?? '',
    freightTemplateId: freight?.freightTemplateId ?? '',
    freightRuleId: freight?.freightRuleId ?? '',
    defaultDeliveryModeWms: split?.defaultDeliveryModeWms ?? '3',
    logisticsSendType: freight?.logisticsSendType ?? '',
  };
};
