/** Which rows a slip has, and with which amounts. Everything here is in whole money units. */
import type { TakenAmount, TakingsDetail } from '@/backend/contract/goods-shift-cycle-utils';
import { convertToDBData, type Money, toFen } from '@/services/money';
import type { TakingsScreen } from './takings-screens';
import type { TakingsShop } from './takings-shop';

interface TerminalRow {
  mposCode: string;
  payMoney: Money | '';
}

export interface SlipRow extends Omit<TakingsDetail, 'payMoney' | 'autoPayMoney' | 'childPayList'> {
  /** Empty while nothing is typed. */
  payMoney: Money | '';
  /** What the system reckons, where the screen has it. */
  reckoned?: Money;
  childPayList?: TerminalRow[];
  /** The sum that was known before, where the amounts of the terminals don't add up to it. */
  toSplit?: Money;
}

export const POCKET_MONEY = 'pocketMoney';
const BANK_CARD = 'unionpay';

/** What the store has told about a slip. */
export interface SlipFacts {
  status: string;
  /** Null for a slip that has no rows yet. */
  stored: TakingsDetail[] | null;
  /** Null where nothing is to be filled in, or where the store couldn't tell. */
  takings: TakenAmount[] | null;
  pocketMoney: Money | null;
  terminals: { mposCode: string }[];
}

/** The slip can still be handed over or corrected. */
export const isOpen = (status: string): boolean => ['0', '3', '5'].includes(status);

export function slipRows(facts: SlipFacts, shop: TakingsShop, screen: TakingsScreen): SlipRow[] {
  const rows = facts.stored ? storedRows(facts, facts.stored, shop, screen) : newRows(facts, shop, screen);
  // Where the shop allows no amounts below 0, one from the store counts as 0: nobody has typed it.
  const mayBeBelowZero = shop.allowsMinus || !isOpen(facts.status);
  return rows.map(({ autoPayMoney, childPayList, ...row }) => {
    const payMoney = mayBeBelowZero ? row.payMoney : Math.max(0, row.payMoney);
    const reckoned = autoPayMoney == null ? payMoney : Number(convertToDBData(autoPayMoney));
    return {
      ...row,
      payMoney,
      demandMoneyShowFlag: isShown(row, shop),
      ...(screen.reckons ? { reckoned } : {}),
      ...(screen.splitsBankCards && row.payType === BANK_CARD ? terminalRows(row, facts) : {}),
    };
  });
}

/** A cashier who is to count without knowing what should be there doesn't see the system's figures. */
const isShown = (row: Pick<SlipRow, 'ext5' | 'payType'>, { showsMoney }: TakingsShop) =>
  showsMoney || !isAutomatic(row);

/** The store knows the amount. All others are counted by the cashier. */
export const isAutomatic = ({ ext5, payType }: Pick<SlipRow, 'ext5' | 'payType'>): boolean =>
  ext5 === 'auto' || payType === POCKET_MONEY;

function storedRows(
  { status, takings, pocketMoney }: SlipFacts,
  stored: TakingsDetail[],
  shop: TakingsShop,
  screen: TakingsScreen,
): TakingsDetail[] {
  const rows = stored.map((row) => {
    const payWay = shop.payWays.find(({ type }) => type === row.payType);
    const other = screen.hasDefaults ? shop.otherTypes[row.payType] : undefined;
    const isCurrent = row.payType === POCKET_MONEY && (screen.pocketMoney === 'always' || isOpen(status));
    const taken = payWay?.ext5 === 'auto' ? takenBy(takings, row.payType) : undefined;
    return {
      ...row,
      ...(payWay ? { onlineType: payWay.onlineType, ext5: payWay.ext5 } : {}),
      ...(other ? { payName: other.itemName, other: true, isDefault: other.ext1 === 'default' } : {}),
      ...(isCurrent && pocketMoney !== null ? { payName: pocketMoneyName, payMoney: pocketMoney } : {}),
      ...(taken === undefined ? {} : { payMoney: taken }),
    };
  });
  if (screen.ways !== 'taken') return rows;
  const taken = new Set(takings?.map(({ payWay }) => payWay));
  for (const { payType } of rows) taken.delete(payType);
  const missing = [...taken].flatMap((payWay) => {
    const way = shop.payWays.find(({ type }) => type === payWay);
    return way ? rowOf(way, takenBy(takings, payWay) ?? 0) : [];
  });
  return [...rows, ...missing.filter(belongsOnSlip)];
}

/** When several records name a way, the last one counts. */
function takenBy(takings: TakenAmount[] | null, way: string): Money | undefined {
  const taken = takings?.findLast(({ payWay }) => payWay === way);
  return taken && toFen(taken.payAmount);
}

const rowOf = (
  { type, name, able, ext5, onlineType }: TakingsShop['payWays'][number],
  payMoney: Money,
): TakingsDetail => ({
  payType: type,
  payName: name,
  payMoney,
  preActivitySales: '',
  remarks: '',
  able,
  ext5,
  onlineType,
  other: false,
});

const isInUse = ({ able, payType }: TakingsDetail) => able === 'true' || payType === 'pointpay';

const belongsOnSlip = (row: TakingsDetail) => isInUse(row) || (row.ext5 === 'auto' && row.payMoney !== 0);

function newRows({ takings, pocketMoney }: SlipFacts, shop: TakingsShop, screen: TakingsScreen) {
  const isWanted = { inUse: isInUse, taken: belongsOnSlip, all: () => true }[screen.ways];
  const rows = shop.payWays
    .map((way) => {
      const isFilled = way.ext5 === 'auto' || screen.ways === 'all';
      return rowOf(way, (isFilled && takenBy(takings, way.type)) || 0);
    })
    .filter(isWanted);
  const hasPocketMoney =
    screen.pocketMoney === 'always' || (screen.pocketMoney === 'whileOpen' && shop.showsMoney);
  if (pocketMoney === null || !shop.hasMemberCards || !hasPocketMoney) return rows;
  return [pocketMoneyRow(pocketMoney), ...rows];
}

export const pocketMoneyName = '零钱转存';

const pocketMoneyRow = (payMoney: Money): TakingsDetail => ({
  payType: POCKET_MONEY,
  payName: pocketMoneyName,
  payMoney,
  remarks: '会员零钱转存',
  able: true,
  other: false,
});

function terminalRows(
  { childPayDetailList }: Pick<TakingsDetail, 'childPayDetailList'>,
  { terminals }: SlipFacts,
) {
  if (terminals.length === 0) return {};
  const childPayList = terminals.map((terminal): TerminalRow => {
    const stored = childPayDetailList?.find(({ payobjectCode }) => payobjectCode === terminal.mposCode);
    return { ...terminal, payMoney: stored?.payMoney ?? '' };
  });
  return { childPayList, childPayShow: true, posm: true };
}

/** The amount for bank cards is the sum of their terminals, also where another sum was known before. */
export function byTerminals(row: SlipRow): SlipRow {
  if (!row.childPayList) return row;
  const payMoney = terminalsTotal(row.childPayList);
  return { ...row, payMoney, toSplit: payMoney === row.payMoney ? undefined : row.payMoney || 0 };
}

export const terminalsTotal = (terminals: TerminalRow[]): Money =>
  terminals.reduce((sum, { payMoney }) => sum + (payMoney || 0), 0);
