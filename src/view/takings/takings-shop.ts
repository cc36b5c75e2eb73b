/** What the shop has decided about its takings. */
import type { ParameterGroup } from '@/backend/contract/global';
import { app, type ShopPayWay } from '@/core/application';
import { parameterItems, setting } from '@/core/settings';

export interface TakingsShop {
  payWays: Pick<ShopPayWay, 'type' | 'name' | 'able' | 'ext5' | 'onlineType'>[];
  /** What else is handed over, by its key. */
  otherTypes: ParameterGroup;
  /** The store's figures are filled in. */
  counts: boolean;
  /** The cashier sees what the system knows, and the totals. */
  showsMoney: boolean;
  allowsMinus: boolean;
  hasMemberCards: boolean;
}

export const takingsShop = (): TakingsShop => ({
  payWays: app.shopPayWays,
  otherTypes: parameterItems('qom-pos.otherpaytype'),
  counts: setting('posDemandAutocount'),
  showsMoney: setting('demandMoneyShow'),
  allowsMinus: setting('isAllowDemandMinus'),
  hasMemberCards: Boolean(app.funConfig.isNeedMemberCard),
});

interface PayType {
  type: string;
  name: string;
  able: string;
}

/** Everything that can stand on a slip, with its name. */
export const allPaytype = ({ payWays, otherTypes }: TakingsShop): PayType[] => [
  ...payWays,
  ...Object.entries(otherTypes).map(([type, { itemName, itemValue }]) => ({
    type,
    name: itemName,
    able: itemValue,
  })),
];
