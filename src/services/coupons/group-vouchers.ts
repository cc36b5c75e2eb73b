/** Group-buying vouchers of other platforms: from the code that a customer shows to the coupons that he gets for it. */
import { toJson } from '@/backend/contract';
import type { TicketKind } from '@/backend/contract/member-ticket';
import type { GroupVerifyResult, GroupVoucherItem } from '@/backend/contract/third-platform-group-utils';
import { app, ownShopId } from '@/core/application';
import { type Answer, answerLater, refusalIn } from '@/core/calls/backend';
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

/** Which vouchers a screen can do something with. */
export interface VoucherRules {
  /** The coupons that it takes, what it calls them, and what it sells. */
  kind: TicketKind;
  kindName: string;
  sells: string;
  /** How many certificates are redeemed unless the cashier changes it. */
  preset: (certificates: number) => number;
}

/** What a code can be redeemed for, with the certificates that are left and those to be redeemed now. */
export interface VoucherItem extends GroupVoucherItem {
  canVerifyCount: number;
  verifyCount: number;
}

const GROUPS = 'com.qom.pos.goods.ThirdPlatformGroupUtils';

export async function verifyPrepare(
  code: string,
  platform: Platform,
  { sells, preset }: VoucherRules,
): Promise<{ items: VoucherItem[] } | { refusal: string }> {
  if (!code) return { refusal: '请输入团购券码' };
  const answer = await behind('数据处理中....', answerLater([GROUPS, 'verifyPrepare', code, platform.value]));
  if (answer.end !== 'done') return { refusal: refusalIn(answer) };
  if (!answer.data?.length) return { refusal: '没有查找到核销数据' };
  if (answer.data.some(({ entityType }) => entityType !== 'T'))
    return {
      refusal: `该${platform.name}券可兑换的为非${sells}优惠券，无法用来购买${sells}，请确认！如果需要核销，请通过【团购券核销】菜单入口进行核销`,
    };
  const items = answer.data.map((item) => {
    const canVerifyCount = item.certificates?.length ?? 0;
    return { ...item, canVerifyCount, verifyCount: preset(canVerifyCount) };
  });
  return { items };
}

/** Why this item can't be redeemed here; null when it can. */
export function itemRefusal(item: VoucherItem, { kind, kindName }: VoucherRules): string | null {
  const { entitySubType, detail, subDetailList = [], verifyCount, canVerifyCount } = item;
  const isOf = ({ classifyMode }: { classifyMode?: TicketKind }) => classifyMode === kind;
  const elsewhere = `【${kindName}】，请使用单独核销功能进行核销。`;
  if (!verifyCount) return '请输入此次核销券数量';
  if (!Number.isInteger(verifyCount) || verifyCount < 0 || verifyCount > canVerifyCount)
    return `此次核销券数量应为1到${canVerifyCount}`;
  if (entitySubType === 'T' && !isOf(detail ?? {})) return `核销的优惠券不是${elsewhere}`;
  return entitySubType === 'TP' && !subDetailList.some(isOf) ? `核销的优惠券包没有${elsewhere}` : null;
}

/** Redeems the voucher for the member. Without an answer only his coupons tell whether it was. */
export function douVerify(
  item: VoucherItem,
  memberId: string,
  platform: Platform,
): Promise<Answer<GroupVerifyResult | null>> {
  const { verifyToken, orderId, extProdDefId, verifyCount, certificates } = item;
  const request = toJson({
    officeId: ownShopId(),
    memberId,
    verifyItems: [{ verifyToken, orderId, extProdDefId, verifyCount, certificates }],
    platformType: platform.value,
  });
  return behind('请稍候,团购券核销处理中...', answerLater([GROUPS, 'douVerify', request]));
}
