/** A delivery on its way to the store, with the document to which it belongs. */
import type { DeliveredLine } from '@/backend/contract/send-home';
import type { SalesInfo } from '@/backend/contract/settlement';
import { type Delivery, freightFields, salesDeliveryModeList, saveSendParams } from './delivery';
import { severalSenders } from './senders';

/** What a header says of it; goods that their customer takes along cost no freight. */
export const deliveryFields = (delivery: Delivery | null, salesRemarks: string): Partial<SalesInfo> => ({
  sendHomeFlag: delivery !== null,
  saveSendParams: { ...(delivery && saveSendParams(delivery)), salesRemarks },
  salesDeliveryModeList: delivery ? salesDeliveryModeList(delivery) : [],
  coordinationSalesSendFlag: severalSenders(),
  ...freightFields(delivery),
});

/** Copies of the document's lines with what each of several senders brings of them. */
export function withSentUnits<L extends { goodsId: string }>(
  lines: readonly L[],
  delivery: Delivery | null,
): (L & Partial<DeliveredLine>)[] {
  const { split } = delivery ?? {};
  if (!split) return [...lines];
  const rows = new Map(split.rows.map((row) => [row.place, row]));
  return lines.map((line, place) => {
    const deliveryIndex = `${line.goodsId}${place}`;
    const opened = { ...line, deliveryIndex, shopChecked: false, wmsChecked: false } as const;
    const row = rows.get(place);
    // Nobody brings a coupon.
    if (!row) return opened;
    const { shopSendNum, logisticsSendNum, wmsSendNum, checkWmsQuantity } = row;
    const wmsQuantity = row.wmsQuantity ?? undefined;
    return { ...opened, shopSendNum, logisticsSendNum, wmsSendNum, wmsQuantity, checkWmsQuantity };
  });
}
