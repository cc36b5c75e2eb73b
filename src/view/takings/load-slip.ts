/** Asks the store for all that belongs to one slip. */
import { MEMBERS, SHIFTS } from '@/backend/contract/classes';
import type { TakingsSlip } from '@/backend/contract/goods-shift-cycle-utils';
import { askAloud } from '@/core/calls/ask-aloud';
import { answerTo } from '@/core/calls/backend';
import type { Money } from '@/services/money';
import { isOpen, POCKET_MONEY, pocketMoneyName, type SlipFacts, type SlipRow, slipRows } from './slip-rows';
import { takingsTotal } from './slip-totals';
import type { TakingsScreen } from './takings-screens';
import { type TakingsShop, takingsShop } from './takings-shop';

export interface SlipAmounts {
  rows: SlipRow[];
  /** What was sold in the shift. */
  salesTotal: Money;
  /** Without it nothing can be said of the total. */
  knowsSales: boolean;
  /** Names of the amounts that the store couldn't tell. A closed slip has those that were sent. */
  untold: string[];
}

export const statusOf = ({ status }: Partial<TakingsSlip>): string => String(status ?? '0');

/** The slip's amounts were checked and found wrong: the cashier corrects them. */
export const hasFailed = (slip: Partial<TakingsSlip>): boolean => ['3', '5'].includes(statusOf(slip));

/** Null while the store doesn't give the slip's amounts. */
export function loadSlip(slip: TakingsSlip, screen: TakingsScreen): SlipAmounts | null {
  const shop = takingsShop();
  const status = statusOf(slip);
  const detail = screen.lists
    ? answerTo([SHIFTS, 'queryGoodsShiftCycleDetail', slip.id])
    : { end: 'done' as const, data: null };
  if (detail.end !== 'done') return null;
  const kept = detail.data && !Array.isArray(detail.data) ? detail.data : null;
  const stored = kept?.demandDetail ?? null;

  const isCounted = shop.counts && (!stored || isOpen(status));
  const asked = isCounted ? askTakings(slip, screen) : [];
  const takings = asked?.length ? asked : null;

  const wantsPocketMoney = stored
    ? stored.some(({ payType }) => payType === POCKET_MONEY)
    : shop.hasMemberCards && screen.pocketMoney !== 'never';
  const pocketMoney = wantsPocketMoney && shop.hasMemberCards ? askPocketMoney(slip) : 0;
  const terminals = screen.splitsBankCards ? (askAloud([SHIFTS, 'getPosMachine']) ?? []) : [];

  const facts: SlipFacts = { status, stored, takings, pocketMoney, terminals };
  const rows = slipRows(facts, shop, screen);
  const automatic = rows.filter(({ ext5 }) => ext5 === 'auto');
  const untold = [
    ...(pocketMoney === null ? [pocketMoneyName] : []),
    ...(asked ? [] : automatic.map(({ payName }) => payName)),
  ];
  return {
    rows,
    salesTotal: takingsTotal(takings ?? kept?.payAmountList ?? []),
    knowsSales: Boolean((isCounted && asked) || kept?.payAmountList),
    untold: isOpen(status) ? untold : [],
  };
}

/** Other types that stand on every slip, with their usual amounts. */
export function usualRows({ otherTypes }: TakingsShop): SlipRow[] {
  const types = Object.entries(otherTypes).filter(([, { ext1 }]) => ext1 === 'default');
  const amounts = (types.length > 0 && askAloud([SHIFTS, 'getOtherDefaultDemand'])) || {};
  return types.map(([payType, { itemName }]) => ({
    payType,
    payName: itemName,
    payMoney: amounts[payType] ?? 0,
    remarks: '',
    other: true,
    isDefault: true,
    demandMoneyShowFlag: true,
  }));
}

/** Null when the store can't tell. */
function askTakings({ id, cashierId }: TakingsSlip, { lists }: TakingsScreen) {
  const answer = lists
    ? answerTo([SHIFTS, 'queryGoodsShiftCyclePayAmount', id, cashierId])
    : answerTo([SHIFTS, 'queryGoodsShiftCyclePayAmount']);
  return answer.end === 'done' ? (answer.data ?? []) : null;
}

function askPocketMoney({ id }: TakingsSlip): Money | null {
  const answer = answerTo([MEMBERS, 'getCycleMemberCardAmount', id]);
  return answer.end === 'done' ? Number(answer.data || 0) : null;
}
