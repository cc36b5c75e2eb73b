/** What the pay dialogs of sale and refund ask about pay ways. */
import { app, type ShopPayWay } from '@/core/application';

/** As the cashier knows it. A way that the shop has given up keeps its key. */
export const nameOfWay = (payWay: string): string =>
  app.shopPayWays.find(({ type }) => type === payWay)?.name ?? payWay;

/** A member's card, or his books of stored value and credit. */
export const isMembersMoney = (payWay: string): boolean => ['memberpay', 'membercredit'].includes(payWay);

const groupPayWays = ['dou_grp_pay', 'mei_grp_pay', 'kwai_grp_pay'];

/** A voucher of an outside group-buying platform. */
export const isGroupPay = (payWay: string | null | undefined): boolean => groupPayWays.includes(payWay ?? '');

/** Whether a text of pay-way keys names such a voucher. */
export const isContainGroupPay = (payWays: string | null | undefined): boolean =>
  groupPayWays.some((payWay) => payWays?.includes(payWay));

/**
 * Whether a payment would hold more than one scan-to-pay way, with its amounts as they are or with a pay way
 * that is being added.
 */
export function checkOnlinePay(
  payWays: Pick<ShopPayWay, 'type' | 'onlineType'>[],
  amounts: Record<string, number | string | undefined>,
  added?: string,
): boolean {
  const online = payWays.filter(({ onlineType }) => onlineType === 'online').map(({ type }) => type);
  const paid = online.filter((type) => Number(amounts[type]) > 0).length;
  if (added === undefined) return paid > 1;
  return online.includes(added) && paid > 0;
}
