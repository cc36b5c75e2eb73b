/** The pay ways that are paid in parts: cards, books, receipts, vouchers of several kinds, payments made outside. */
import type {
  ChildPayEntry,
  MemberPayEntry,
  OtherPayInfo,
  PayCardEntry,
  StaticCodeReceipt,
} from '@/backend/contract/pay-parts';
import type { ShopPayWay } from '@/core/application';
import { type Money, yuan } from '@/services/money';
import { isMembersMoney } from '@/services/payments/pay-ways';
import type { PayDialogState } from '../pay-dialog-state';
import type { PayMap } from '../pay-screen';

export interface PayPart {
  key: string;
  name: string;
  useMoney: Money;
  /** A balance, the limit of a book, what a receipt has left; null where nothing limits it. */
  most: Money | null;
  /** What the store is told of it, but for its amount. */
  record: object;
  /** The store has shared the amount over what is paid, and nobody has typed another since. */
  isShared?: true;
}

interface PartsWay {
  is(way: ShopPayWay): boolean;
  /** What stands in the pay map for the way. */
  inMap(parts: PayPart[], money: Money): PayMap[string];
  /** Why it can't be settled; null when nothing is missing. */
  lacks(parts: PayPart[], money: Money, way: ShopPayWay): string | null;
}

const listed = (parts: PayPart[]) =>
  parts.filter(({ useMoney }) => useMoney > 0).map(({ record, useMoney }) => ({ ...record, useMoney })) as
    | ChildPayEntry[]
    | PayCardEntry[]
    | MemberPayEntry[];
const inUnits = (_: PayPart[], money: Money) => String(Math.round(money));
const missing = (text: string) => (parts: PayPart[]) =>
  parts.some(({ useMoney }) => useMoney > 0) ? null : text;

export const referenceOf = ({ record }: PayPart): string =>
  (record as { payInformation: string }).payInformation.trim();

/** A payment whose amount and text were emptied is taken out. */
const paidOutside = (parts: PayPart[]) =>
  parts.filter((part) => part.useMoney > 0 || referenceOf(part) !== '');

function lacksReference(entered: PayPart[], _: Money, { name }: ShopPayWay): string | null {
  const parts = paidOutside(entered);
  const references = parts.map(referenceOf);
  if (parts.length === 0 || parts.some(({ useMoney }) => useMoney <= 0))
    return `${name}支付金额为空或金额小于等于0，请修改`;
  if (references.includes('')) return `${name}支付第三方信息为空，请填写`;
  return new Set(references).size < references.length ? `${name}支付第三方信息重复` : null;
}

export const sumOf = (parts: Pick<PayPart, 'useMoney'>[] = []): Money =>
  parts.reduce((sum, { useMoney }) => sum + useMoney, 0);

export const theirSumDiffers = '选择的收款单此次消费总金额不等于此次静态码支付总额';

export const nothingForReceipts = '静态码支付金额必须大于0';

function receiptsMiss(parts: PayPart[], money: Money): string | null {
  const sum = sumOf(parts);
  if (money <= 0) return nothingForReceipts;
  if (sum === 0) return '静态码支付未选择收款单';
  return Math.abs(sum - money) > yuan ? theirSumDiffers : null;
}

const inCouponMap = (parts: PayPart[]) =>
  parts.map(({ key, name, useMoney, record }) => {
    const { idValue, couponCode } = record as ChildPayEntry;
    return { idValue, couponCode, key, name, useMoney };
  });

const partsWays = {
  /** A brand's coupon: what it pays was worked out for these goods, and nobody types it. */
  coupons: {
    is: ({ type }) => type === 'brand_coupon',
    inMap: inCouponMap,
    lacks: missing('请选择品牌券'),
  },
  children: {
    is: ({ ext2 }) => ext2 === 'parents',
    inMap: listed,
    lacks: missing('请输入子支付方式金额!'),
  },
  giftCards: {
    is: ({ type }) => type === 'card_pay',
    inMap: listed,
    lacks: missing('请先输入卡号!'),
  },
  books: {
    is: ({ type, ext2 }) => isMembersMoney(type) && ext2 === 'combination',
    inMap: listed,
    lacks: missing('请选择会员消费卡支付!'),
  },
  /** Paid outside the till: each payment has the number by which the other side knows it. */
  references: {
    is: ({ otherInfoType }) => otherInfoType === 'other',
    inMap: inUnits,
    lacks: lacksReference,
  },
  /** Paid to the shop's fixed QR code before. Here alone the amount is typed, and the parts must come to it. */
  receipts: {
    is: ({ type }) => type === 'static_code_pay',
    inMap: inUnits,
    lacks: receiptsMiss,
  },
} satisfies Record<string, PartsWay>;

export type PartsKind = keyof typeof partsWays;

/** Undefined: the way is paid with one plain amount. */
export const partsKind = (way: ShopPayWay | undefined): PartsKind | undefined =>
  way && (Object.keys(partsWays) as PartsKind[]).find((kind) => partsWays[kind].is(way));

export const partsWay = (kind: PartsKind): PartsWay => partsWays[kind];

/** What one part brings; nothing while it isn't chosen. */
export const moneyOfPart = ({ parts }: PayDialogState, { type }: ShopPayWay, key: string): Money =>
  parts[type]?.find((part) => part.key === key)?.useMoney ?? 0;

/** The way's amount follows its parts. */
export function setParts(state: PayDialogState, { type }: Pick<ShopPayWay, 'type'>, parts: PayPart[]): void {
  state.parts[type] = parts;
  state.payMoney[type] = sumOf(parts);
}

/** One part brings another amount, but no more than it can; a new part comes to the end. */
export function enterPart(state: PayDialogState, way: ShopPayWay, part: PayPart): void {
  const entered = { ...part, useMoney: Math.min(part.useMoney, part.most ?? part.useMoney) };
  const parts = state.parts[way.type] ?? [];
  const isNew = parts.every(({ key }) => key !== part.key);
  setParts(
    state,
    way,
    isNew ? [...parts, entered] : parts.map((each) => (each.key === part.key ? entered : each)),
  );
}

/** The receipts and the payments outside go to the store beside the pay map. */
export const sentReceipts = (state: PayDialogState): StaticCodeReceipt[] =>
  (listed(state.parts.static_code_pay ?? []) as unknown as StaticCodeReceipt[]).map((receipt) => ({
    ...receipt,
    afterMoney: receipt.surplusSettlementMoney - (receipt.useMoney ?? 0),
  }));

export const sentReferences = (state: PayDialogState, ways: ShopPayWay[]): OtherPayInfo[] =>
  ways
    .filter((way) => partsKind(way) === 'references' && way.type in state.parts)
    .map(({ type }) => ({
      type,
      payList: paidOutside(state.parts[type]!).map((part) => ({
        payMoney: part.useMoney,
        payInformation: referenceOf(part),
      })),
    }));
