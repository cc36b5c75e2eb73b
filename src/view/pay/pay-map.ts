import type { Money } from '@/services/money';
import type { PayDialog, PayMap } from './pay-screen';
import type { PayWayKey } from './payable';
import { receivedMoney } from './received-money';
import { memberCard } from './ways/member-books';
import { partsKind, partsWay } from './ways/pay-parts';
import { wayOf } from './ways/pay-way-choice';

/** How the document is paid, as the store books it: the single way, or all ways in the order in which they were chosen. */
export function payMap(pay: PayDialog): PayWayKey | PayMap {
  const { combinationPay, paytype, payMoney, points } = pay.state;
  if (!combinationPay && !points?.money) return paytype;
  const ways = combinationPay ? Object.entries(payMoney) : [[paytype, receivedMoney(pay)] as const];
  const map = Object.fromEntries(ways.map(([key, money]) => [key, inMap(pay, key, money)]));
  return points?.money ? { ...map, pointpay: String(points.money) } : map;
}

function inMap(pay: PayDialog, key: PayWayKey, money: Money): PayMap[string] {
  const { combinationPay, parts } = pay.state;
  const kind = partsKind(wayOf(pay, key));
  if (kind) return partsWay(kind).inMap(parts[key] ?? [], money);
  const member = pay.payable.member();
  // Alone, the member's card is one amount; beside his points it is one of his books.
  if (key === 'memberpay' && member && !combinationPay) {
    const card = memberCard(member, 0);
    return [{ ...card, maxMoney: card.balance, useMoney: money }];
  }
  return String(Math.round(money));
}
