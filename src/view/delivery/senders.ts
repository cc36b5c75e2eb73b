/** Who can bring the goods, and how a courier comes. */
import type { Courier, CourierKind, DeliveryDay, DeliverySubject } from '@/backend/contract/send-home';
import { app } from '@/core/application';
import { setting } from '@/core/settings';

/** One of those who deliver, with what belongs to his part. */
export interface Sender {
  /** Empty while the shop offers nobody. */
  deliveryMode: string;
  name: string;
  isTaday: DeliveryDay;
  /** The hour that was agreed on. */
  expectationSendTime: string;
  /** Day and hour as the stored delivery was promised. */
  expectationSendTimeStr?: string;
  courier: Courier | null;
  logisticsBill: string;
  weight: string;
}

/** Nothing is known of a courier yet, nor of the parcel that he weighs. */
export const noCourier = { courier: null, logisticsBill: '', weight: '' };

export const newSender = (subject: DeliverySubject | undefined, isTaday: DeliveryDay): Sender => ({
  deliveryMode: subject?.value ?? '',
  name: subject?.name ?? '',
  isTaday,
  expectationSendTime: '',
  ...noCourier,
});

/** The hour that was agreed on, as the cashier reads it. */
export const hourText = (isTaday: DeliveryDay, time: string): string =>
  `${isTaday === '0' ? '今天' : '次日起'} ${time}`;

/** How couriers come, as the cashier ticks it. Where the shop ticks both, they come as ordinary ones. */
export interface CourierKinds {
  hourlyChecked: boolean;
  commonChecked: boolean;
}

export const noKinds: CourierKinds = { hourlyChecked: false, commonChecked: false };

export const courierKind = ({ hourlyChecked, commonChecked }: CourierKinds): CourierKind =>
  hourlyChecked && !commonChecked ? '2' : '1';

export const hasKind = ({ hourlyChecked, commonChecked }: CourierKinds): boolean =>
  hourlyChecked || commonChecked;

/** Several senders may share one delivery. */
export const severalSenders = (): boolean => setting('coordinationSalesSendFlag');

/** The kinds of courier that the shop fixes, where a courier can come at all. */
export function courierKindsOf(deliveryMode: string): CourierKinds {
  const isAsked = severalSenders() ? setting('posLogisticsDelivery') : deliveryMode === 'logistics';
  if (!isAsked || !setting('deliveryTypesReadonly')) return noKinds;
  return { hourlyChecked: setting('deliveryHourly'), commonChecked: setting('deliveryCommon') };
}

function isOffered(key: string): boolean {
  if (key === 'logistics') return setting('posLogisticsDelivery');
  if (key === 'wms') return setting('posWarehouse');
  return key !== 'lwms' && setting('posShop');
}

/** Those whom the shop offers, in the order of its dictionary. */
export const deliverySubjects = (): DeliverySubject[] =>
  Object.entries(app.mapDict.logistics_mode ?? {}).flatMap(([value, name]) =>
    isOffered(value) ? [{ value, name }] : [],
  );
