/** What it costs to bring goods, worked out from the district, the units and how the courier comes. */
import type { TakeOutFreightQuote } from '@/backend/contract/send-home';
import { Refusal } from '../../answer';
import {
  FREIGHTS,
  FURTHER_PARCEL,
  HOURLY_AREA,
  PARCEL_UNITS,
  PARCEL_WEIGHT,
  UNREACHED_DISTRICT,
} from '../../example-shop/deliveries';
import { sum } from '../../money';
import { differ } from '../payments/pay-lines';
import type { DocumentInfo } from '../sales/settlement';
import { unitsSent } from './delivered-units';

interface Asked {
  district: string;
  units: number;
  hourly: boolean;
  /** In kilograms; empty where nobody has weighed it. */
  weight?: string | null;
}

export function checkReached(district: string): void {
  if (district === UNREACHED_DISTRICT) throw new Refusal('该地区暂不支持送货上门');
}

export function freightFor({ district, units, hourly, weight }: Asked): TakeOutFreightQuote {
  if (!district) throw new Refusal('收货地址不完整');
  checkReached(district);
  if (hourly && !district.startsWith(HOURLY_AREA)) throw new Refusal('小时达仅支持同城配送');
  const place = FREIGHTS.findIndex(({ area }) => district.startsWith(area));
  const { price, reason } = FREIGHTS[place]!;
  const parcels = Math.max(
    1,
    Math.ceil(units / PARCEL_UNITS),
    Math.ceil((Number(weight) || 0) / PARCEL_WEIGHT),
  );
  const further = price > 0 ? (parcels - 1) * FURTHER_PARCEL : 0;
  return {
    freightPrice: (price + further) * (hourly ? 2 : 1),
    freightTemplateId: 'freight-1',
    freightRuleId: `freight-1-${place + 1}`,
    freightPriceReason: hourly ? `${reason}（小时达）` : reason,
  };
}

/** A document is refused whose freight isn't that of its own address and units, or whose coupons take off more. */
export function checkFreight(info: DocumentInfo, lines: object[]): void {
  if (!info.sendHomeFlag) return;
  const { freightPrice = 0, freightDiscount = 0, freightTicketsList = [], saveSendParams } = info;
  const { freightPrice: due } = freightFor({
    district: saveSendParams?.district ?? '',
    units: unitsSent(info, lines),
    hourly: info.logisticsSendType === '2',
    weight: saveSendParams?.weight,
  });
  if (due !== freightPrice) throw new Refusal('运费已变化，请重新获取运费');
  const covered = sum(freightTicketsList.map(({ useMoney }) => useMoney));
  if (covered !== freightDiscount || covered > freightPrice) throw new Refusal('运费券金额与运费不符');
}

/** A document that is about the freight alone costs what its coupons leave of it, but for the cash rounding. */
export function checkFreightPaid(info: DocumentInfo): void {
  const { freightPrice = 0, freightDiscount = 0, gainsLoss = 0, realPay } = info;
  if (differ(freightPrice - freightDiscount + gainsLoss, realPay)) throw new Refusal('单据金额与运费不符');
}
