/** Group-buying vouchers of other platforms: from the code that a customer shows to the coupons that he gets for it. */
import { PLATFORM_VOUCHERS } from '@/backend/contract/classes';
import type { TicketKind } from '@/backend/contract/member-ticket';
import {
  type GroupVerifyRequest,
  type GroupVoucherItem,
  type PlatformErrorInfo,
  sentBack,
  type VoucherDetail,
} from '@/backend/contract/third-platform-group-utils';
import { app, ownShopId } from '@/core/application';
import { answerLater, refusalIn } from '@/core/calls/backend';
import { pick } from '@/core/pick';
import { behind } from '@/core/screen/busy-overlay';

export interface Platform {
  value: string;
  name: string;
}

const shortNames = ['抖音', '美团', '快手'];

/** In the dictionary's order. */
export const getPlatformList = (): Platform[] =>
  Object.entries(app.mapDict.group_third_platform ?? {}).map(([value, label]) => ({
    value,
    name: shortNames.find((name) => label.includes(name)) ?? label,
  }));

/** The coupons that a screen can do something with, and what it does with them: "购买" "商品". */
export interface WantedCoupons {
  kind: TicketKind;
  act: '购买' | '续费';
  sells: string;
}

export interface VoucherRules {
  /** Null: any coupons will do. */
  coupons: WantedCoupons | null;
  /** How many of a code's vouchers are redeemed unless the cashier changes it. */
  presets: 'one' | 'all';
}

/** What a code can be redeemed for, with the vouchers that are left and those to be redeemed now. */
export interface VoucherItem extends GroupVoucherItem {
  canVerifyCount: number;
  verifyCount: number;
}

/** What a code stands for, which may be nothing; or why it isn't redeemed, with what the platform itself has said. */
export type Preparation =
  { items: VoucherItem[] } | { refusal: string; platformError?: PlatformErrorInfo | null; isUnknown?: true };

/** The platform has nothing for the code: it may be another platform's. */
export const isElsewhere = (found: Preparation): boolean =>
  'items' in found ? found.items.length === 0 : found.isUnknown === true;

export async function verifyPrepare(
  code: string,
  platform: Platform,
  { coupons, presets }: VoucherRules,
): Promise<Preparation> {
  if (!code) return { refusal: '请输入团购券码' };
  const answer = await behind(
    '数据处理中....',
    answerLater([PLATFORM_VOUCHERS, 'verifyPrepare', code, platform.value]),
  );
  if (answer.end === 'refused')
    return {
      refusal: refusalIn(answer),
      platformError: answer.data as PlatformErrorInfo | null,
      isUnknown: true,
    };
  if (answer.end !== 'done') return { refusal: refusalIn(answer) };
  if (!answer.data) return { refusal: '没有查找到核销数据', isUnknown: true };
  if (coupons && answer.data.some(({ entityType }) => entityType !== 'T')) {
    const { act, sells } = coupons;
    return {
      refusal: `该${platform.name}券可兑换的为非${sells}优惠券，无法用来${act}${sells}，请确认！如果需要核销，请通过【团购券核销】菜单入口进行核销`,
    };
  }
  return { items: answer.data.map((item) => counted(item, presets)) };
}

/** Goods to be fetched are counted by what was bought, and all go at once. */
function counted(item: GroupVoucherItem, presets: VoucherRules['presets']): VoucherItem {
  const isFetched = item.grouponType === '7';
  const canVerifyCount = isFetched ? item.pickupTicketBuyNumber || 1 : (item.certificates?.length ?? 0);
  const all = isFetched || presets === 'all';
  return { ...item, canVerifyCount, verifyCount: all ? canVerifyCount : Math.min(1, canVerifyCount) };
}

export const nameOfVoucher = ({ detail, subDetailList = [] }: GroupVoucherItem): string =>
  detail?.name || subDetailList.map(({ name }) => name).join('，');

/** Why so many of an item can't be redeemed; null when they can. */
export function countRefusal({ verifyCount, canVerifyCount }: VoucherItem): string | null {
  if (!verifyCount) return '请输入此次核销券数量';
  return Number.isInteger(verifyCount) && verifyCount > 0 && verifyCount <= canVerifyCount
    ? null
    : `此次核销券数量应为1到${canVerifyCount}`;
}

/** Why the screen can do nothing with this item's coupons; null when it can. */
export function kindRefusal(item: VoucherItem, { kind, sells }: WantedCoupons): string | null {
  const { entitySubType, detail, subDetailList = [] } = item;
  const isWanted = ({ classifyMode }: VoucherDetail) => classifyMode === kind;
  const elsewhere = `【${sells}券】，请使用单独核销功能进行核销。`;
  if (entitySubType === 'T' && !isWanted(detail ?? {})) return `核销的优惠券不是${elsewhere}`;
  return entitySubType === 'TP' && !subDetailList.some(isWanted) ? `核销的优惠券包没有${elsewhere}` : null;
}

/** What is sent to redeem a voucher. One for goods also says what becomes of them. */
export function verifyRequest(item: VoucherItem, memberId: string, platform: Platform): GroupVerifyRequest {
  const { verifyCount, grouponType, pickupTicketBuyNumber } = item;
  return {
    officeId: ownShopId(),
    memberId,
    verifyItems: [{ ...pick(item, sentBack), verifyCount, number: item.number ?? 1 }],
    platformType: platform.value,
    verifyCount,
    grouponType,
    pickupTicketBuyNumber,
  };
}
