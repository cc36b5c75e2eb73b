/** The checks of a payment that every screen makes. What only one screen asks stands in its own setting. */
import type { ShopPayWay } from '@/core/application';
import type { Money } from '@/services/money';
import { inLine, type PayDialog, type Refusal, type SettleCheck } from './pay-screen';
import type { PayWayKey } from './payable';
import { receivedMoney, receivedRefusal } from './received-money';

export function receivedMoneyFits(pay: PayDialog): Refusal | null {
  const refusal = receivedRefusal(pay);
  return refusal === null ? null : inLine(refusal);
}

/** What a chosen pay way brings; a single one brings everything. */
export const moneyOf = (pay: PayDialog, key: PayWayKey): Money =>
  pay.state.combinationPay ? (pay.state.payMoney[key] ?? 0) : receivedMoney(pay);

/** What one of the chosen pay ways still lacks; null for nothing. */
export type WayCheck = (pay: PayDialog, way: ShopPayWay) => string | null;

/** All chosen ways are asked, in the order of choice; of what they lack the cashier is told the last. */
export const eachWay =
  (...checks: WayCheck[]): SettleCheck =>
  (pay) => {
    const { combinationPay, payMoney, paytype } = pay.state;
    const ways = pay.screen.ways.allowed();
    const lacking = (combinationPay ? Object.keys(payMoney) : [paytype])
      .flatMap((key) => ways.filter(({ type }) => type === key))
      .flatMap((way) => checks.map((check) => check(pay, way)))
      .findLast((text) => text !== null);
    return lacking ? inLine(lacking) : null;
  };

const notes: Record<string, string> = {
  moneyticket: '请输入代金券供货商或使用品牌备注或代金券号',
  app_pay: '请输入网上订单交易号',
};

/** Vouchers and web orders can only be traced by what the cashier notes about them. */
export const remarksGiven: WayCheck = ({ state }, { type }) =>
  state.remarks.trim() ? null : (notes[type] ?? null);

export function childPaysComplete({ state }: PayDialog): Refusal | null {
  const children = Object.values(state.ext3PayList);
  const complete = children.every((lines) => lines.length > 0 && lines.every(({ useMoney }) => useMoney > 0));
  return complete ? null : inLine('请输入子支付方式金额!');
}

/** One way is no combination, unless it is made of child pays. */
export function severalWays({ state }: PayDialog): Refusal | null {
  if (!state.combinationPay || Object.keys(state.ext3PayList).length > 0) return null;
  return Object.keys(state.payMoney).length < 2 ? inLine('请选择至少两种支付方式!') : null;
}
